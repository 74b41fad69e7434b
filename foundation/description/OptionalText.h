#pragma once

#include "foundation/core/CharString.h"

#include <optional>

namespace Ardel::DataModel {

// A text that can be null. A CCharString would become empty instead.
class COptionalText {
public:
    COptionalText(const char* text = nullptr) {
        if (text) text_.emplace(text);
    }
    const char* GetString() const { return text_ ? text_->GetString() : nullptr; }

private:
    std::optional<Core::CCharString> text_;
};

} // namespace Ardel::DataModel
