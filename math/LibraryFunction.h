// The functions of FunctionsLibrary.h as function objects. Each function has its own class.
#pragma once

#include "foundation/functions/Function.h"
#include "math/FunctionsLibrary.h"

#include <iterator>
#include <type_traits>

namespace Ardel::Math {

using CUnary = double(double);
using CBinary = double(double, double);

template <class F>
struct TLibraryEntry {
    F* function;
    const char* typeId;
};

// Saved function objects contain these identifiers, which are case-sensitive.
namespace FunctionsLibrary {

// clang-format off
inline constexpr TLibraryEntry<CUnary> Unary[] = {
    {Identity, "{83A9F6B1-2360-44f2-9EA2-C0A75A47A554}"},
    {Negate, "{69196412-EAD8-45aa-B0F6-BD128B2E5E8E}"},
    {Square, "{F31A0DDB-1670-420a-AA0B-4AED41271DBC}"},
    {SquareRoot, "{9BA5267D-D300-4315-8C25-BDF46423F139}"},
    {Exp, "{40211AEA-B310-4254-BE94-B7E5B99CE707}"},
    {Log, "{7367BBAB-A156-48b9-A512-4F1912C56839}"},
    {NormExp, "{FB1F81BF-F8E7-40ba-8EBE-403988A2E994}"},
    {NormLog, "{94E073D9-BACD-49be-B08C-A70980F5E84E}"},
    {NormExp1, "{8D0E0F88-5C79-4f48-AD24-1C6BE1A8904B}"},
    {NormLog1, "{10DF14BD-357A-4458-905B-369AD2FD8B21}"},
    {NormExp2, "{47C095AC-4502-4b60-97D3-B3D3F3A7A87A}"},
    {NormLog2, "{716AB1B3-FEA8-4dec-B3EA-99B1CCDF852D}"},
    {NormExp3, "{F9CA1474-22AE-400b-AFC8-D9A077738A81}"},
    {NormLog3, "{7F4CF089-3DF2-40e4-83F3-736603B40160}"},
    {TodB, "{9C5BC273-DBD2-4900-B2C7-BAA8A4284487}"},
    {FromdB, "{18C4A2D7-BD79-486a-B12E-B21F32FBBF0F}"},
    {Not, "{F6D3F1CB-9FC7-414e-A0EF-A5D60928AC52}"},
    {Cos, "{8D84EA0E-1D78-4169-96A2-A6C37A8ACD46}"},
    {Sin, "{50F1B4E0-13CD-42b1-AD49-4D63F0CF2432}"},
    {Tan, "{4E0F4888-B561-4e5a-9563-315B667D1E18}"},
    {Cosh, "{83C7C189-D7BB-4b92-899F-892D82545E44}"},
    {Sinh, "{07429AE8-D018-4df8-B2F3-C9534773818F}"},
    {Tanh, "{37350F24-0D6A-43ac-BAF2-EC78838DA237}"},
    {Floor, "{D40F8690-718C-4618-8C0F-0557C0DE4093}"},
    {Ceil, "{BC7532AE-67AC-4498-9173-B49FBADBBCD8}"},
    {Round, "{D5FB4F0A-614D-422e-877F-87FB9894ADCB}"},
    {Abs, "{7D162F87-5903-4052-9DE6-1A40211A5812}"},
};

inline constexpr TLibraryEntry<CBinary> Binary[] = {
    {Average, "{9038848C-7E52-4f6e-AE4A-ED90434DA85A}"},
    {Max, "{B48E24EF-CB0D-4bc6-B55E-370474A89CE7}"},
    {Min, "{95C6E20A-3D3C-4087-AE9E-33900A0BE55C}"},
    {Sum, "{A5E6BA89-DBC5-4659-BCAB-6CAD11C0FDB3}"},
    {Difference, "{B32E9916-D75D-4a9f-B240-C07B49A87E16}"},
    {Product, "{6CD1764A-CCA1-4872-B522-E5D286388A08}"},
    {Power, "{F9BD87B6-6B43-4678-BF35-84EB34DC47C2}"},
    {Division, "{B5669294-5F80-4c67-B405-5D4B61363532}"},
    {Module, "{5300A115-1DD0-4694-B21A-6D6E1232AF8A}"},
    {Distance, "{9704DD1D-629D-45ea-AB62-D54657D47EC9}"},
    {Equality, "{63B8D979-D152-438a-87B6-B48231AA2B6E}"},
    {NotEqual, "{BA4B3571-18B4-41af-90BE-C43889CFB186}"},
    {LowerThan, "{A8DC6D2E-36B4-4c13-859A-A79594E40ABA}"},
    {LowerThanEqual, "{AEE0F237-8EEC-43fc-B440-EFA3DC05AA2E}"},
    {GreaterThan, "{7C4EE5B2-03D0-4d5c-A040-35E565535C0A}"},
    {GreaterThanEqual, "{1840E00F-B2A7-46e7-B48B-79ECC2E61AEA}"},
    {And, "{CB069C1A-0CF5-46e2-B43F-E0DDDCDC739F}"},
    {Or, "{31547569-62DE-4f2d-817B-E272ACD7E188}"},
    {Modulo, "{531FD5C1-F795-41af-8E20-BB3B4C1DAEA4}"},
    {X, "{665E9CCB-3130-40d1-A010-CF45501EF826}"},
    {Y, "{5B8476AC-CC3B-4cd5-9F3B-3AB71CE7E2D0}"},
};
// clang-format on

} // namespace FunctionsLibrary

template <auto F>
struct TFunctionTag;

// Finds the identifier of function F in a table, beginning with entry i. The functions are compared as
// template arguments, because some builds can't compare their addresses at compile time.
template <auto F, const auto& table, std::size_t i = 0>
constexpr const char* FindLibraryTypeId() {
    if constexpr (i == std::size(table))
        return nullptr;
    else if constexpr (std::is_same_v<TFunctionTag<F>, TFunctionTag<table[i].function>>)
        return table[i].typeId;
    else
        return FindLibraryTypeId<F, table, i + 1>();
}

// GetInstance returns a shared object, which must not be deleted. To own one, clone it.
template <CUnary* F>
class TFunction final : public virtual IFunction {
public:
    static constexpr const char* TypeId = FindLibraryTypeId<F, FunctionsLibrary::Unary>();
    static_assert(TypeId);

    static IFunction* GetInstance() {
        static TFunction instance;
        return &instance;
    }
    double Evaluate(double x) const override { return F(x); }
    std::unique_ptr<IFunction> Clone() const override { return std::make_unique<TFunction>(); }
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerializeFrom(const Serialization::IReadDataStream&) override { return true; }
};

template <CBinary* F>
class TBinaryFunction final : public virtual IBinaryFunction {
public:
    static constexpr const char* TypeId = FindLibraryTypeId<F, FunctionsLibrary::Binary>();
    static_assert(TypeId);

    static IBinaryFunction* GetInstance() {
        static TBinaryFunction instance;
        return &instance;
    }
    double Evaluate(double x, double y) const override { return F(x, y); }
    std::unique_ptr<IBinaryFunction> Clone() const override { return std::make_unique<TBinaryFunction>(); }
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerializeFrom(const Serialization::IReadDataStream&) override { return true; }
};

// Return the shared object for a function name in a formula, such as "sqrt", or null if it is unknown.
const IFunction* FindNamedFunction(const char* name);
const IBinaryFunction* FindNamedBinaryFunction(const char* name);

} // namespace Ardel::Math
