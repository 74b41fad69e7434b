#include "math/Random.h"

#include <chrono>
#include <mutex>
#include <random>

namespace Ardel::Math {

namespace {

std::mutex generatorLock;
std::minstd_rand generator;

int Draw() { return static_cast<int>(generator() >> 16); } // 0 to 32767

int DrawLocked() {
    const std::lock_guard lock(generatorLock);
    return Draw();
}

} // namespace

void SeedRandom() {
    const auto now = std::chrono::system_clock::now().time_since_epoch().count();
    const std::lock_guard lock(generatorLock);
    generator.seed(static_cast<unsigned>(now));
    generator.seed(static_cast<unsigned>(Draw()));
    generator.discard(static_cast<unsigned>(Draw() % 10)); // seeds close together start alike
}

float RandomFloat(float a, float b) {
    constexpr float scale = 1.0F / 32767;
    return a + static_cast<float>(DrawLocked()) * scale * (b - a);
}

double RandomDouble(double a, double b) { return a + DrawLocked() * (1.0 / 32767) * (b - a); }

int RandomInt(int a, int b) {
    if (b <= a) return a;
    return static_cast<int>(a + DrawLocked() % (static_cast<long long>(b) - a));
}

} // namespace Ardel::Math
