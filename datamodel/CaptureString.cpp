#include "datamodel/CaptureString.h"

namespace Ardel::DataModel {

void Objects::CCaptureString::SetValue(const char* text) {
    if (text_ == text) return;
    StoreValue(text);
    valueChanged_.Notify();
}

void CCaptureText::SetValue(const char* text) {
    text_ = text;
    valueChanged_.Notify();
}

} // namespace Ardel::DataModel
