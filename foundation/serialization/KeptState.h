#pragma once

#include "foundation/serialization/MemDataObject.h"

#include <map>
#include <string>

namespace Ardel::Serialization {

// Keeps a state that can't be interpreted at the moment, for example because the plug-in's model is missing,
// so that it isn't lost when the plug-in is saved. Incremental streams change single values in it, even in
// nested objects.
class CKeptState : public CMemDataObject {
public:
    void Clear() override {
        CMemDataObject::Clear();
        objects_.clear();
    }
    bool WriteObject(const char* key, const ISerialize& object) override {
        return object.SerializeTo(objects_[key]);
    }
    bool CopyTo(IWriteDataStream& writer) const override {
        bool ok = CMemDataObject::CopyTo(writer);
        for (const auto& [key, object] : objects_)
            ok &= writer.WriteObject(key.c_str(), CStreamCopy(object));
        return ok;
    }

    bool SerializeTo(IWriteDataStream& writer) const override { return CopyTo(writer); }
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        if (!reader.IsIncremental()) Clear();
        return reader.CopyTo(*this);
    }

private:
    std::map<std::string, CKeptState> objects_;
};

} // namespace Ardel::Serialization
