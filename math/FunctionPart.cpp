#include "math/FunctionPart.h"

#include "foundation/core/Text.h"
#include "math/LibraryFunction.h"

#include <algorithm>

namespace Ardel::Math {

namespace {

// Writes nothing and counts the runtime-typed objects within one another: each names its
// type once.
class CNestingMeter final : public Serialization::IWriteDataStream {
public:
    bool WriteObject(const char*, const Serialization::ISerialize& object) override {
        const int outer = depth_;
        object.SerializeTo(*this);
        depth_ = outer;
        return true;
    }
    bool WriteString(const char* key, const char*) override {
        if (!Core::AreStringsEqual(key, "type")) return true;
        nesting_.depth = std::max(nesting_.depth, ++depth_);
        ++nesting_.count;
        return true;
    }
    bool WriteData(const char*, const void*, int) override { return true; }
    bool WriteDouble(const char*, double) override { return true; }
    bool WriteFloat(const char*, float) override { return true; }
    bool WriteInt(const char*, int32_t) override { return true; }
    bool WriteBool(const char*, bool) override { return true; }

    template <class T>
    static CNesting Measure(const T& function) {
        CNestingMeter meter;
        Serialization::CTypeSerializer(&function).SerializeTo(meter);
        return meter.nesting_;
    }

private:
    int depth_ = 0;
    CNesting nesting_;
};

} // namespace

CNesting GetNesting(const IConstant& function) { return CNestingMeter::Measure(function); }
CNesting GetNesting(const IFunction& function) { return CNestingMeter::Measure(function); }
CNesting GetNesting(const IBinaryFunction& function) { return CNestingMeter::Measure(function); }

template <>
std::unique_ptr<IConstant> CreateDefaultPart() {
    return std::make_unique<CConstant>();
}
template <>
std::unique_ptr<IFunction> CreateDefaultPart() {
    return std::make_unique<TFunction<FunctionsLibrary::Identity>>();
}
template <>
std::unique_ptr<IBinaryFunction> CreateDefaultPart() {
    return std::make_unique<TBinaryFunction<FunctionsLibrary::Average>>();
}

template <class T>
bool TFunctionPart<T>::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool incremental = reader.IsIncremental();
    const Serialization::CDepthGuard depth;
    if (depth.IsTooDeep()) return incremental;
    bool isNull = false;
    const bool known = reader.ReadBool("isNull", isNull);
    if (!known && !incremental) return false;
    if (isNull) return true;
    Core::CCharString type;
    const bool typed = reader.ReadString("type", type);
    if (function_ && (typed ? type == function_->GetTypeId() : incremental))
        return Serialization::ReadContent(reader, *function_, function_->GetTypeId()) || incremental;
    std::unique_ptr<T> fresh = typed ? Runtime::Create<T>(type.GetString()) : nullptr;
    if (!fresh || !Serialization::ReadContent(reader, *fresh, type.GetString())) return incremental;
    function_ = std::move(fresh);
    return true;
}

template class TFunctionPart<IConstant>;
template class TFunctionPart<IFunction>;
template class TFunctionPart<IBinaryFunction>;

} // namespace Ardel::Math
