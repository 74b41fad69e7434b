// A formula whose free names are slots that can be set, again and again, while the function
// stays the same object.
#pragma once

#include "foundation/containers/Containers.h"
#include "foundation/functions/Function.h"
#include "math/Constant.h"

#include <memory>

namespace Ardel::Math {

// T is IConstant, IFunction or IBinaryFunction. A name may stand for slots of several kinds:
// "f + f(x)". Until they are set, values are 0, functions x and binary functions (x + y) / 2.
//
// The setters answer whether the formula has a slot of that name and kind and took the value.
// They and the evaluation of the function belong to one thread at a time.
template <class T>
class TIParametrizedFunction {
public:
    using INames = Containers::IConstValueIterator<const char*>;

    virtual const T& GetFunction() const = 0; // lives and changes with this object
    virtual bool SetParameter(const char* name, double value) = 0;
    // The formula keeps a copy. Functions that would nest too deep for storing are refused.
    virtual bool SetFunctionParameter(const char* name, const IFunction& function) = 0;
    virtual bool SetBinaryFunctionParameter(const char* name, const IBinaryFunction& function) = 0;

    // The names of each kind of slot, each once, in no order.
    virtual std::unique_ptr<INames> CreateParametersIterator() const = 0;
    virtual std::unique_ptr<INames> CreateFunctionParametersIterator() const = 0;
    virtual std::unique_ptr<INames> CreateBinaryFunctionParametersIterator() const = 0;

    virtual ~TIParametrizedFunction() = default;
};

} // namespace Ardel::Math
