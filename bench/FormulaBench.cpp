// Compares the time of formulas with that of the same expressions in C++. Graphs evaluate a formula for every
// pixel, so it must not allocate memory, nor take more than maxRatio times as long as the C++ code.
#include "math/formula/Formula.h"
#include "tests/AllocationCount.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <numbers>

namespace {

constexpr int Count = 1000000;

const struct {
    const char* text;
    double (*compiled)(double x);
    double maxRatio;
} formulas[] = {
    {"sin(2*pi*x) * (1 - x)^2",
     [](double x) { return std::sin(2 * std::numbers::pi * x) * std::pow(1 - x, 2); }, 15},
    {"x*x*x - 2*x*x + 3*x - 1", [](double x) { return x * x * x - 2 * x * x + 3 * x - 1; }, 20},
};

// Returns the time of the fastest run, the one that other programs have disturbed least. `sum` gets the sum
// of all values, which shows whether they are right.
template <class F>
double MeasureNsPerValue(F&& evaluate, double& sum) {
    using Clock = std::chrono::steady_clock;
    double best = INFINITY;
    for (int run = 0; run < 5; ++run) {
        const auto start = Clock::now();
        sum = 0;
        for (int i = 0; i < Count; ++i)
            sum += evaluate(static_cast<double>(i) / Count);
        best = std::min(best, std::chrono::duration<double, std::nano>(Clock::now() - start).count() / Count);
    }
    return best;
}

} // namespace

int main() {
    bool good = true;
    for (const auto& [text, compiled, maxRatio] : formulas) {
        const auto formula = Ardel::Math::CreateFunctionFromFormula(text, "x");
        if (!formula) {
            std::printf("%s: cannot be parsed\n", text);
            return EXIT_FAILURE;
        }
        double compiledSum = 0;
        double formulaSum = 0;
        const double compiledNs = MeasureNsPerValue(compiled, compiledSum);
        const long allocationsBefore = GetAllocationCount();
        const double formulaNs =
            MeasureNsPerValue([&](double x) { return formula->Evaluate(x); }, formulaSum);
        const long allocations = GetAllocationCount() - allocationsBefore;
        const double ratio = formulaNs / compiledNs;
        std::printf(
            "%s: formula %.1f ns, C++ %.1f ns, ratio %.1f (at most %.0f), %ld allocations (at most 0)\n",
            text, formulaNs, compiledNs, ratio, maxRatio, allocations);
        if (formulaSum != compiledSum) std::printf("%s: the formula's results are wrong\n", text);
        good &= formulaSum == compiledSum && ratio <= maxRatio && allocations == 0;
    }
    return good ? EXIT_SUCCESS : EXIT_FAILURE;
}
