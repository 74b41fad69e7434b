// Implements TIParametrizedFunction, and the formula builders that create it: they turn each unknown name
// into a slot, where other formula builders fail.
#pragma once

#include "foundation/containers/Iterators.h"
#include "foundation/core/ChainStep.h"
#include "foundation/core/Text.h"
#include "math/FunctionProxy.h"
#include "math/formula/FormulaBuilder.h"
#include "math/formula/ParametrizedFunction.h"

#include <unordered_map>
#include <vector>

namespace Ardel::Math {

template <class T>
class TParametrizedFunction final : public virtual TIParametrizedFunction<T> {
public:
    using typename TIParametrizedFunction<T>::INames;
    using CValue = typename TFormulaParts<T>::CValue;

    void SetFunction(std::unique_ptr<T> function) {
        function_ = std::move(function);
        depth_ = GetNesting(*function_).depth;
    }

    // To be called for each occurrence of a name in the formula, since each gets its own slot.
    std::unique_ptr<CValue> AddParameter(const char* name) { return Add(parameters_, name); }
    std::unique_ptr<CFunctionProxy> AddFunction(const char* name) { return Add(functions_, name); }
    std::unique_ptr<CBinaryFunctionProxy> AddBinaryFunction(const char* name) {
        return Add(binaryFunctions_, name);
    }

    const T& GetFunction() const override { return *function_; }

    bool SetParameter(const char* name, double value) override {
        const auto found = parameters_.find(name);
        if (found == parameters_.end()) return false;
        for (CValue* const slot : found->second)
            slot->SetValue(value);
        return true;
    }
    bool SetFunctionParameter(const char* name, const IFunction& function) override {
        return SetFunctionInSlots(functions_, name, function);
    }
    bool SetBinaryFunctionParameter(const char* name, const IBinaryFunction& function) override {
        return SetFunctionInSlots(binaryFunctions_, name, function);
    }

    std::unique_ptr<INames> CreateParametersIterator() const override {
        return CreateNamesIterator(parameters_);
    }
    std::unique_ptr<INames> CreateFunctionParametersIterator() const override {
        return CreateNamesIterator(functions_);
    }
    std::unique_ptr<INames> CreateBinaryFunctionParametersIterator() const override {
        return CreateNamesIterator(binaryFunctions_);
    }

private:
    // The slots of each name. They are parts of function_, which owns them.
    template <class Slot>
    using TSlots =
        std::unordered_map<Core::CCharString, std::vector<Slot*>, Core::CCharHash, Core::CCharEquals>;

    template <class Slot>
    static std::unique_ptr<Slot> Add(TSlots<Slot>& slots, const char* name) {
        auto slot = std::make_unique<Slot>();
        slots[name].push_back(slot.get());
        return slot;
    }

    template <class Slot, class F>
    bool SetFunctionInSlots(TSlots<Slot>& slots, const char* name, const F& function) {
        const auto found = slots.find(name);
        Core::CChainStep step; // limits the work that a single change can cause
        if (found == slots.end() || !step) return false;
        const CNesting nesting = GetNesting(function);
        const bool isCopyAllowed = step.Spend(nesting.count); // a step for each function in the copy
        if (!isCopyAllowed) return false;
        if (!IsSmallEnough(nesting, found->second.size())) {
            Core::CChainStep::RecordRefusal(); // the step itself has recorded the other refusals
            return false;
        }
        const std::shared_ptr<const F> copy = function.Clone();
        for (Slot* const slot : found->second)
            slot->SetFunction(copy);
        return true;
    }

    // Whether the formula stays within the limits of CNesting if the slots of a name get such a function.
    bool IsSmallEnough(const CNesting& nesting, size_t slotsCount) const {
        // Assumes that a slot is at the deepest place. The function replaces a default with depth 1.
        constexpr int defaultDepth = 1;
        const int newDepth = depth_ - defaultDepth + nesting.depth;
        // The slots share one copy now, but each gets its own whenever the formula is copied.
        const int maxCountPerSlot = CNesting::MaxCount / static_cast<int>(slotsCount);
        return newDepth <= Serialization::MaxObjectDepth && nesting.count <= maxCountPerSlot;
    }

    template <class Slots>
    static std::unique_ptr<INames> CreateNamesIterator(const Slots& slots) {
        return std::make_unique<
            Containers::TStdConstValueIterator<const char*, Slots, Containers::CFirstAdapt>>(slots);
    }

    std::unique_ptr<T> function_;
    int depth_ = 0; // of function_, with the default functions in its slots
    TSlots<CValue> parameters_;
    TSlots<CFunctionProxy> functions_;
    TSlots<CBinaryFunctionProxy> binaryFunctions_;
};

// Base is a formula builder without slots, which knows the names of the variables.
template <class T, class Base>
class TParametrizedFunctionFormulaBuilder final : public Base {
public:
    using Base::Base;

    std::unique_ptr<TIParametrizedFunction<T>> CreateParametrized(const char* text) {
        target_ = std::make_unique<TParametrizedFunction<T>>();
        std::unique_ptr<T> function = this->CreateFromText(text);
        if (!function) return nullptr;
        target_->SetFunction(std::move(function));
        return std::move(target_);
    }

protected:
    std::unique_ptr<T> CreateParameter(const char* name) override {
        if (auto known = Base::CreateParameter(name)) return known;
        return target_->AddParameter(name);
    }
    std::unique_ptr<IFunction> CreateFunction(const char* name) override {
        if (auto known = Base::CreateFunction(name)) return known;
        return target_->AddFunction(name);
    }
    std::unique_ptr<IBinaryFunction> CreateBinaryFunction(const char* name) override {
        if (auto known = Base::CreateBinaryFunction(name)) return known;
        return target_->AddBinaryFunction(name);
    }

private:
    std::unique_ptr<TParametrizedFunction<T>> target_;
};

using CParametrizedConstantFormulaBuilder =
    TParametrizedFunctionFormulaBuilder<IConstant, CConstantFormulaBuilder>;
using CParametrizedFunctionFormulaBuilder =
    TParametrizedFunctionFormulaBuilder<IFunction, CFunctionFormulaBuilder>;
using CParametrizedBinaryFunctionFormulaBuilder =
    TParametrizedFunctionFormulaBuilder<IBinaryFunction, CBinaryFunctionFormulaBuilder>;

} // namespace Ardel::Math
