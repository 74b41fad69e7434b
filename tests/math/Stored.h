// Helpers that store function objects as XML, load them, and change them with incremental streams.
#pragma once

#include "foundation/serialization/IncrementalMemDataObject.h"
#include "foundation/serialization/RuntimeObject.h"
#include "foundation/serialization/XmlDataObject.h"

#include <memory>

namespace Ardel::Math {

template <class T>
Core::CCharString Store(const T& function) {
    Serialization::CXmlDataObject xml("State");
    EXPECT_TRUE(Serialization::WriteTypedObject(xml, "f", &function));
    Core::CCharString text;
    EXPECT_TRUE(xml.WriteToString(text));
    return text;
}

template <class T>
std::unique_ptr<T> Load(const Core::CCharString& text) {
    Serialization::CXmlDataObject xml("State");
    std::unique_ptr<T> function;
    if (xml.ReadFromString(text.GetString(), text.GetLength()))
        Serialization::ReadRuntimeObject(xml, "f", function);
    return function;
}

// Changes `target` from the state of `from` to that of `to`, as undo does.
inline bool ApplyDifference(const Serialization::ISerializable& from, const Serialization::ISerializable& to,
                            Serialization::IDeSerialize& target) {
    Serialization::CIncrementalMemDataObject before;
    from.SerializeTo(before);
    Serialization::CIncrementalMemDataObject after(&before);
    to.SerializeTo(after);
    Serialization::CIncrementalMemDataObject difference;
    EXPECT_TRUE(Serialization::CIncrementalMemDataObject::ComputeDifference(before, after, difference));
    return target.DeSerializeFrom(difference);
}

} // namespace Ardel::Math
