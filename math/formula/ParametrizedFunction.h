// Formulas with *slots*: names whose values or functions can be set without creating a new object.
#pragma once

#include "foundation/containers/Containers.h"
#include "foundation/functions/Function.h"
#include "math/Constant.h"

#include <memory>

namespace Ardel::Math {

// T is IConstant, IFunction or IBinaryFunction. In "f + f(x)", for example, the name f has slots of two
// kinds. Until they are set, values are 0, functions are x, and binary functions are (x + y) / 2.
//
// The setters return false if there is no such slot or the function is refused. Only one thread at a time may
// call them or evaluate the function.
template <class T>
class TIParametrizedFunction {
public:
    using INames = Containers::IConstValueIterator<const char*>;

    virtual const T& GetFunction() const = 0; // owned by this object, and changed by the setters
    virtual bool SetParameter(const char* name, double value) = 0;
    // The slots get a copy of the function. It is refused if the result would be too large or too deep.
    virtual bool SetFunctionParameter(const char* name, const IFunction& function) = 0;
    virtual bool SetBinaryFunctionParameter(const char* name, const IBinaryFunction& function) = 0;

    // The iterators visit each name with a slot of their kind once, in unspecified order.
    virtual std::unique_ptr<INames> CreateParametersIterator() const = 0;
    virtual std::unique_ptr<INames> CreateFunctionParametersIterator() const = 0;
    virtual std::unique_ptr<INames> CreateBinaryFunctionParametersIterator() const = 0;

    virtual ~TIParametrizedFunction() = default;
};

} // namespace Ardel::Math
