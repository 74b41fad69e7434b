#include "datamodel/links/MultipleCaptureStringLink.h"

#include "datamodel/CaptureString.h"

namespace Ardel::DataModel::Objects {

void CMultipleCaptureStringLink::SetSeparator(const char* separator) {
    if (separator_ == separator) return;
    separator_ = separator;
    OnSettingChanged();
}

void CMultipleCaptureStringLink::ForwardValue(Source*) {
    Core::CCharString text;
    for (const CItem& item : sources_) {
        const bool isFirst = &item == &sources_.front();
        if (!isFirst) text.Append(separator_);
        text.Append(item.source->GetValue());
        if (text.GetLength() >= CCaptureString::MaxLength) break; // longer texts are truncated
    }
    for (const CTarget& target : destinations_)
        if (!KeepsRestoredValue(target)) target.object->SetValue(text.GetString());
}

} // namespace Ardel::DataModel::Objects
