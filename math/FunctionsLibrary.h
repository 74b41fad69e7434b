// The mathematical functions that formulas and response curves use.
//
// Most of them don't check their arguments: the logarithm of 0, for example, is minus infinity.
#pragma once

#include <cmath>

namespace Ardel::Math::FunctionsLibrary {

inline double Identity(double x) { return x; }
inline double Negate(double x) { return -x; }
inline double Square(double x) { return x * x; }
inline double SquareRoot(double x) { return std::sqrt(x > 0 ? x : 0); }
inline double Exp(double x) { return std::exp(x); }
inline double Log(double x) { return std::log(x); }

// Response curves from [0, 1] to [0, 1]. The higher the number in the name, the more they are bent. NormExp
// and NormLog with the same number are inverse functions.
inline double NormExp(double x) { return std::pow(2.0, x) - 1; }
inline double NormLog(double x) { return std::log(x + 1) / std::log(2.0); }
inline double NormExp1(double x) { return (std::pow(11.0, x) - 1) * 0.1; }
inline double NormLog1(double x) { return std::log(10 * x + 1) / std::log(11.0); }
inline double NormExp2(double x) { return (std::pow(101.0, x) - 1) * 0.01; }
inline double NormLog2(double x) { return std::log(100 * x + 1) / std::log(101.0); }
inline double NormExp3(double x) { return (std::pow(1001.0, x) - 1) * 0.001; }
inline double NormLog3(double x) { return std::log(1000 * x + 1) / std::log(1001.0); }

inline double TodB(double x) { return 20 * std::log10(x); }
inline double FromdB(double x) { return std::pow(10.0, x * 0.05); }
inline double Not(double x) { return x == 0; }
inline double Cos(double x) { return std::cos(x); }
inline double Sin(double x) { return std::sin(x); }
inline double Tan(double x) { return std::tan(x); }
inline double Cosh(double x) { return std::cosh(x); }
inline double Sinh(double x) { return std::sinh(x); }
inline double Tanh(double x) { return std::tanh(x); }
inline double Floor(double x) { return std::floor(x); }
inline double Ceil(double x) { return std::ceil(x); }
inline double Round(double x) { return std::trunc(x > 0 ? x + 0.5 : x - 0.5) + 0.0; } // + 0.0 turns -0 into 0
inline double Abs(double x) { return std::fabs(x); }

inline double Average(double x, double y) { return (x + y) * 0.5; }
inline double Max(double x, double y) { return y > x ? y : x; }
inline double Min(double x, double y) { return x > y ? y : x; }
inline double Sum(double x, double y) { return x + y; }
inline double Difference(double x, double y) { return x - y; }
inline double Product(double x, double y) { return x * y; }
inline double Power(double x, double y) { return std::pow(x, y); }
inline double Division(double x, double y) { return x / y; }
inline double Module(double x, double y) { return std::sqrt(x * x + y * y); }
inline double Distance(double x, double y) { return std::fabs(x - y); }
inline double Equality(double x, double y) { return x == y; }
inline double NotEqual(double x, double y) { return x != y; }
inline double LowerThan(double x, double y) { return x < y; }
inline double LowerThanEqual(double x, double y) { return x <= y; }
inline double GreaterThan(double x, double y) { return x > y; }
inline double GreaterThanEqual(double x, double y) { return x >= y; }
inline double And(double x, double y) { return x != 0 && y != 0; }
inline double Or(double x, double y) { return x != 0 || y != 0; }

// Truncates both numbers before the division. The result has the sign of x, and is 0 if y is truncated to 0.
inline double Modulo(double x, double y) {
    const double divisor = std::trunc(y);
    return divisor == 0 ? 0 : std::fmod(std::trunc(x), divisor) + 0.0;
}
inline double X(double x, double) { return x; }
inline double Y(double, double y) { return y; }

// Map [a, b] to [0, 1], and back.
inline double Normalize(double x, double a, double b) { return b == a ? x - a : (x - a) / (b - a); }
inline double Denormalize(double x, double a, double b) { return a + (b - a) * x; }

} // namespace Ardel::Math::FunctionsLibrary
