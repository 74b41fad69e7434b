// Mouse cursors. Copies of a CCursor share one handle, which is destroyed with the last copy.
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

// `id` is an EStandardCursor. These functions return null for any other value.
std::unique_ptr<ICursor> CreateSystemCursor(int id);
HCURSOR GetStandardCursor(int id); // shared, so the caller must not destroy it
HCURSOR LoadBuiltInCursor(int id); // supports only OpenHandCursor; the caller must destroy the new cursor
std::unique_ptr<ICursor> CreateCursorFromFile(const char* path);
void SetCursorHandle(HCURSOR handle);
HCURSOR GetCursorHandle(); // the cursor that is shown now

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
