#pragma once

#include "platform/drawing/Object.h"
#include "platform/drawing/Typeface.h"

namespace drawing {

class Font : public Object {
public:
    explicit Font(const LOGFONTA& properties) : properties(properties) {}
    int CopyDescription(int size, void* description) const override {
        return CopyStructure(properties, size, description);
    }

    // Finds the typeface at the first call. Must be called while TypefaceLock() is held.
    Typeface& GetTypeface() const {
        if (!face_) face_ = FindTypeface(properties);
        return *face_;
    }

    const LOGFONTA properties;

private:
    mutable std::shared_ptr<Typeface> face_;
};

} // namespace drawing
