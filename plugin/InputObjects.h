// Curves, surfaces and custom properties of a plug-in's inputs in a stream: "count", then
// "obj0", "obj1" and so on, each with its class.
#pragma once

#include "foundation/serialization/RuntimeObject.h"
#include "plugin/MTCaptureObjectFactories.h"

#include <type_traits>

namespace Ardel::Audio::Plugin {

// Whether the entry is a mere difference to the object that is there already.
bool TestIncrementalObject(const Serialization::IReadDataStream& reader, const char* key);

template <class Kind>
class TInputObjectsSerializer : public virtual Serialization::ISerialize {
public:
    explicit TInputObjectsSerializer(const TMTRefCountCaptureObjectFactories<Kind>& inputs)
        : inputs_(inputs) {}
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override; // nothing without inputs

private:
    const TMTRefCountCaptureObjectFactories<Kind>& inputs_;
};

// The inputs that the plug-in has decide what is read. One that a whole state lacks, or
// holds in a way that cannot be read, takes its default. The observer is told of each new
// object before its content is read, and of the defaults.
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
