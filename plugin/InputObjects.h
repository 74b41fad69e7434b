// Saves and loads the input curves, surfaces and custom properties of a plug-in. The keys are "count",
// "obj0", "obj1" and so on. Each object is stored with its class identifier.
#pragma once

#include "foundation/serialization/RuntimeObject.h"
#include "plugin/MTCaptureObjectFactories.h"

#include <type_traits>

namespace Ardel::Audio::Plugin {

// Returns whether the entry contains only changes to the current object, instead of a new object or null.
bool TestIncrementalObject(const Serialization::IReadDataStream& reader, const char* key);

template <class Kind>
class TInputObjectsSerializer : public virtual Serialization::ISerialize {
public:
    explicit TInputObjectsSerializer(const TMTRefCountCaptureObjectFactories<Kind>& inputs)
        : inputs_(inputs) {}
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;

private:
    const TMTRefCountCaptureObjectFactories<Kind>& inputs_;
};

// Unless the stream is incremental, inputs that are missing or can't be read are set to their default values.
// `observer` is called with each new object before its content is read, and with each default value.
template <class Kind>
class TInputObjectsDeSerializer : public virtual Serialization::IDeSerialize {
public:
    using I = std::remove_cvref_t<typename Kind::T>;

    explicit TInputObjectsDeSerializer(TMTRefCountCaptureObjectFactories<Kind>& inputs,
                                       Core::TIArgCommand<I*>* observer = nullptr)
        : inputs_(inputs), observer_(observer) {}
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    TMTRefCountCaptureObjectFactories<Kind>& inputs_;
    Core::TIArgCommand<I*>* observer_;
};

} // namespace Ardel::Audio::Plugin
