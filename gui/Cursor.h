// Mouse cursors. Copies share one handle, which goes with the last of them.
#pragma once

#include "foundation/core/Geometry.h"
#include "platform/Handles.h"

#include <memory>

namespace Ardel::GUI {

class ICursor {
public:
    virtual HCURSOR GetHandle() const = 0;
    virtual std::unique_ptr<ICursor> Clone() const = 0;
    virtual ~ICursor() = default;
};

class CCursor : public virtual ICursor {
public:
    explicit CCursor(HCURSOR handle) { SetHandle(handle); }
    HCURSOR GetHandle() const override { return handle_.get(); }
    std::unique_ptr<ICursor> Clone() const override { return std::make_unique<CCursor>(*this); }
    HCURSOR SetHandle(HCURSOR handle);

private:
    std::shared_ptr<std::remove_pointer_t<HCURSOR>> handle_;
};

enum EStandardCursor {
    NormalCursor,
    HandCursor,
    CrossCursor,
    WaitCursor,
    UpCursor,
    SizeCursor,
    SizeHorizontalCursor,
    SizeVerticalCursor,
    SizeUpLeftCursor,
    SizeUpRightCursor,
    NoCursor,
    WorkingCursor,
    IBeamCursor,
    OpenHandCursor
};

// All three give null for an unknown one.
std::unique_ptr<ICursor> CreateSystemCursor(int id);
HCURSOR GetStandardCursor(int id); // lent: it belongs to all
HCURSOR LoadBuiltInCursor(int id); // only OpenHandCursor; a new one, which is the caller's
std::unique_ptr<ICursor> CreateCursorFromFile(const char* path);
void SetCursorHandle(HCURSOR handle);
HCURSOR GetCursorHandle(); // of the one that is shown

// Shows a system cursor as long as it lives.
class CTemporaryCursor {
public:
    explicit CTemporaryCursor(EStandardCursor id);
    CTemporaryCursor(const CTemporaryCursor&) = delete;
    CTemporaryCursor& operator=(const CTemporaryCursor&) = delete;
    ~CTemporaryCursor() { SetCursorHandle(before_); }

private:
    const HCURSOR before_;
    const std::unique_ptr<ICursor> shown_;
};

Core::C2DPoint GetCursorScreenPosition();

} // namespace Ardel::GUI
