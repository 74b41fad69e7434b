// Texts. A null text counts as the empty one.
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
    // What is longer ends there: links may join texts again and again.
    static constexpr int MaxLength = 1 << 20;

    explicit CCaptureString(const char* text = nullptr) : CConstCaptureString(text) {}
    void SetValue(const char* text) override;
    void BeginCapture() override { SetCaptured(true); }
    void EndCapture() override { SetCaptured(false); }

protected:
    // Called for a text that is new, before its change is notified.
    virtual void StoreValue(const char* text);
};

} // namespace Ardel::DataModel::Objects

namespace Ardel::DataModel {

// A text without description. Every set notifies.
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
