// Capture objects for texts. A null text counts as an empty one.
#pragma once

#include "datamodel/CaptureObjectBase.h"

namespace Ardel::DataModel::Objects {

class CConstCaptureString : public TCaptureObjectBase<CStringKind> {
public:
    explicit CConstCaptureString(const char* text) : text_(text) {}
    const char* GetValue() const override { return text_.GetString(); }

protected:
    Core::CCharString text_;
};

class CCaptureString : public CConstCaptureString, public virtual ICaptureString {
public:
    // Longer texts are truncated: links that join texts could otherwise make them grow forever.
    static constexpr int MaxLength = 1 << 20;

    explicit CCaptureString(const char* text = nullptr) : CConstCaptureString(text) {}
    void SetValue(const char* text) override;
    void BeginCapture() override { SetCaptured(true); }
    void EndCapture() override { SetCaptured(false); }

protected:
    // Called when the text differs from the current one, before listeners are notified.
    virtual void StoreValue(const char* text);
};

} // namespace Ardel::DataModel::Objects

namespace Ardel::DataModel {

// A text without a description. Setting an equal text notifies listeners, too.
class CCaptureText : public Core::CCapture, public virtual TICaptureValue<const char*> {
public:
    explicit CCaptureText(const char* text = nullptr) : text_(text) {}
    const char* GetValue() const override { return text_.GetString(); }
    void SetValue(const char* text) override;
    Core::IEventProvider& GetValueChangedEvent() override { return valueChanged_; }

private:
    Core::CCharString text_;
    Core::CEventProvider valueChanged_;
};

} // namespace Ardel::DataModel
