// The time of a formula against the same expression in C++. Formulas are evaluated for every
// pixel of a graph: they may cost some fifteen times as much, and must not allocate.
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
    double (*plain)(double x);
    double mostTimes;
} formulas[] = {
    {"sin(2*pi*x) * (1 - x)^2",
     [](double x) { return std::sin(2 * std::numbers::pi * x) * std::pow(1 - x, 2); }, 15},
    {"x*x*x - 2*x*x + 3*x - 1", [](double x) { return x * x * x - 2 * x * x + 3 * x - 1; }, 20},
};

// Nanoseconds for one value: the best of some runs, since other programs only add to it.
template <class F>
double Measure(F&& evaluate, double& sum) {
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
    for (const auto& [text, plain, mostTimes] : formulas) {
        const auto formula = Ardel::Math::CreateFunctionFromFormula(text, "x");
        if (!formula) return EXIT_FAILURE;
        double expected = 0;
        double sum = 0;
        const double compiled = Measure(plain, expected);
        const long before = GetAllocationCount();
        const double evaluated = Measure([&](double x) { return formula->Evaluate(x); }, sum);
        const long allocated = GetAllocationCount() - before;
        std::printf("%s: %.1f ns, C++ %.1f ns: %.1f times, %ld allocations\n", text, evaluated, compiled,
                    evaluated / compiled, allocated);
        good &= sum == expected && evaluated <= mostTimes * compiled && allocated == 0;
    }
    return good ? EXIT_SUCCESS : EXIT_FAILURE;
}
