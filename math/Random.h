// Random numbers, from one generator that the whole plug-in shares.
#pragma once

namespace Ardel::Math {

void SeedRandom();                       // with the current time
float RandomFloat(float a, float b);     // from a to b, both included
double RandomDouble(double a, double b); // from a to b, both included
int RandomInt(int a, int b);             // from a to b - 1; returns a if b isn't greater

struct CRandomSeeder {
    CRandomSeeder() { SeedRandom(); }
};

} // namespace Ardel::Math
