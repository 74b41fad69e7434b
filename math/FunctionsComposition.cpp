#include "math/FunctionsComposition.h"

namespace Ardel::Math {

CFunctionsComposition::CFunctionsComposition(std::unique_ptr<IFunction> first,
                                             std::unique_ptr<IFunction> second)
    : CFunctionsAggregate(2) {
    SetFunction(0, std::move(first));
    SetFunction(1, std::move(second));
}

double CFunctionsComposition::Evaluate(double x) const {
    for (const auto& item : items_)
        if (item) x = item.Evaluate(x);
    return x;
}

CConstantComposition::CConstantComposition()
    : CConstantComposition(CreateDefaultPart<IFunction>(), CreateDefaultPart<IConstant>()) {}

bool CConstantComposition::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const bool ok = writer.WriteObject("function", function_);
    return writer.WriteObject("constFunction", constFunction_) && ok;
}

bool CConstantComposition::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool ok = function_.ReadFrom(reader, "function");
    return constFunction_.ReadFrom(reader, "constFunction") && ok;
}

CBinaryFunctionComposition::CBinaryFunctionComposition()
    : CBinaryFunctionComposition(CreateDefaultPart<IFunction>(), CreateDefaultPart<IBinaryFunction>()) {}

bool CBinaryFunctionComposition::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const bool ok = writer.WriteObject("function", function_);
    return writer.WriteObject("binaryFunction", binaryFunction_) && ok;
}

bool CBinaryFunctionComposition::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool ok = function_.ReadFrom(reader, "function");
    return (binaryFunction_.ReadFrom(reader, "binaryFunction") && ok) || reader.IsIncremental();
}

} // namespace Ardel::Math

using namespace Ardel::Math;
template struct Ardel::Runtime::TStaticFactory<CFunctionsComposition, IFunction>;
template struct Ardel::Runtime::TStaticFactory<CConstantComposition, IConstant>;
template struct Ardel::Runtime::TStaticFactory<CBinaryFunctionComposition, IBinaryFunction>;
