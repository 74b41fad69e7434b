#pragma once

#include "platform/drawing/Object.h"
#include "platform/drawing/Typeface.h"

namespace drawing {

class Font : public Object {
public:
    explicit Font(const LOGFONTA& about) : about(about) {}
    int Describe(int size, void* description) const override { return Copy(about, size, description); }

    // Looked up at the first use; call it under the typeface lock.
    Typeface& Face() const {
        if (!face_) face_ = FindTypeface(about);
        return *face_;
    }

    const LOGFONTA about; // exactly as given

private:
    mutable std::shared_ptr<Typeface> face_;
};

} // namespace drawing
