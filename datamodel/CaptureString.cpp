#include "datamodel/CaptureString.h"

#include "foundation/core/Text.h"

namespace Ardel::DataModel {

void Objects::CCaptureString::SetValue(const char* text) {
    constexpr int lengthPerStep = 100;
    Core::CChainStep step;
    if (!step || !step.Spend(Core::StringLength(text) / lengthPerStep) || text_ == text) return;
    StoreValue(text);
    valueChanged_.Notify();
}

void Objects::CCaptureString::StoreValue(const char* text) {
    text_ = text;
    text_.Truncate(MaxLength);
}

void CCaptureText::SetValue(const char* text) {
    text_ = text;
    valueChanged_.Notify();
}

} // namespace Ardel::DataModel
