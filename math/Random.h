// Random numbers in a range, from one generator for the whole plug-in.
#pragma once

namespace Ardel::Math {

void SeedRandom();                       // from the time
float RandomFloat(float a, float b);     // both ends included
double RandomDouble(double a, double b); // both ends included
int RandomInt(int a, int b);             // b excluded; a where the range is empty

struct CRandomSeeder {
    CRandomSeeder() { SeedRandom(); }
};

} // namespace Ardel::Math
