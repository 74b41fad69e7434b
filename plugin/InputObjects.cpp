#include "plugin/InputObjects.h"

namespace Ardel::Audio::Plugin {

namespace {

class CTypeDeSerializerTester : public virtual Serialization::IDeSerialize {
public:
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
        reader.ReadBool("isNull", isNull);
        Core::CCharString type;
        hasType = reader.ReadString("type", type);
        return true;
    }

    bool isNull = false;
    bool hasType = false;
};

} // namespace

bool TestIncrementalObject(const Serialization::IReadDataStream& reader, const char* key) {
    CTypeDeSerializerTester tester;
    return reader.IsIncremental() && reader.ReadObject(key, tester) && !tester.isNull && !tester.hasType;
}

template <class Kind>
bool TInputObjectsSerializer<Kind>::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const int count = inputs_.GetCount();
    if (count == 0) return true;
    bool ok = writer.WriteInt("count", count);
    for (int i = 0; i < count; ++i)
        ok &= Serialization::WriteTypedObject(writer, Serialization::ItemKey("obj", i).GetString(),
                                              inputs_.At(i).CreateValue().get());
    return ok;
}

template <class Kind>
bool TInputObjectsDeSerializer<Kind>::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool isCompleteState = !reader.IsIncremental();
    for (int i = 0; i < inputs_.GetCount(); ++i) {
        const Core::CCharString key = Serialization::ItemKey("obj", i);
        auto& input = inputs_.At(i);
        // ReadRuntimeObject applies mere changes to a copy of the current object. Otherwise, newValue is null
        // at first, and ReadRuntimeObject creates the stored object, if there is one.
        std::unique_ptr<I> newValue;
        if (TestIncrementalObject(reader, key.GetString())) newValue = input.CreateValue();
        const bool wasRead = Serialization::ReadRuntimeObject(reader, key.GetString(), newValue, observer_);
        if (!wasRead && isCompleteState) {
            newValue = GetDefaultOf(input.GetInfo()).Clone();
            if (observer_) observer_->Execute(newValue.get()); // as ReadRuntimeObject does with new objects
        }
        if (newValue) input.SetValue(*newValue); // otherwise, the input keeps its value
    }
    return true;
}

template class TInputObjectsSerializer<DataModel::CCurveKind>;
template class TInputObjectsSerializer<DataModel::CSurfaceKind>;
template class TInputObjectsSerializer<DataModel::CCustomPropertyKind>;
template class TInputObjectsDeSerializer<DataModel::CCurveKind>;
template class TInputObjectsDeSerializer<DataModel::CSurfaceKind>;
template class TInputObjectsDeSerializer<DataModel::CCustomPropertyKind>;

} // namespace Ardel::Audio::Plugin
