#include "math/Random.h"

#include <chrono>
#include <mutex>
#include <random>

namespace Ardel::Math {

namespace {

std::mutex generatorLock;
std::minstd_rand generator;

// Returns a number from 0 to 32767. generatorLock must be locked.
int DrawWithoutLocking() { return static_cast<int>(generator() >> 16); }

int Draw() {
    const std::lock_guard lock(generatorLock);
    return DrawWithoutLocking();
}

} // namespace

void SeedRandom() {
    const auto now = std::chrono::system_clock::now().time_since_epoch().count();
    const std::lock_guard lock(generatorLock);
    generator.seed(static_cast<unsigned>(now));
    // Generators with similar seeds, such as successive times, would begin with similar numbers.
    generator.seed(static_cast<unsigned>(DrawWithoutLocking()));
    generator.discard(static_cast<unsigned>(DrawWithoutLocking() % 10));
}

float RandomFloat(float a, float b) {
    constexpr float scale = 1.0F / 32767;
    return a + static_cast<float>(Draw()) * scale * (b - a);
}

double RandomDouble(double a, double b) { return a + Draw() * (1.0 / 32767) * (b - a); }

int RandomInt(int a, int b) {
    if (b <= a) return a;
    return static_cast<int>(a + Draw() % (static_cast<long long>(b) - a));
}

} // namespace Ardel::Math
