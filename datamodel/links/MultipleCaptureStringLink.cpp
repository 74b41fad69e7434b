/*
 * Joins the sources' texts in the order of their places and writes the result to the destinations.
 */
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
    for (const auto& [place, item] : sources_) {
        // Places needn't start at 0, so the first source is recognised by its key. Testing for
        // empty text instead would drop the separator after an empty first source.
        const bool isFirst = place == sources_.begin()->first;
        if (!isFirst) text.Append(separator_);
        text.Append(item.source->GetValue());
        if (text.GetLength() >= CCaptureString::MaxLength) break; // longer texts are truncated
    }
    WriteDestinations([&](ICaptureString& string) { string.SetValue(text.GetString()); });
}

} // namespace Ardel::DataModel::Objects
