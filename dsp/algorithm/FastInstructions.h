// The same loops, compiled once more for newer processors. Results are equal to the last bit.
#pragma once

namespace Ardel::Audio::DSP::Algorithm {

#ifdef __x86_64__
inline const bool HasAVX2 = __builtin_cpu_supports("avx2"); // asked at load: the first block must not wait

// Only what is inlined into the work gets the instructions; calls to other files do not.
template <class Work>
[[gnu::target("avx2"), gnu::flatten]] void RunWithAVX2(const Work& work) {
    work();
}
#else
inline constexpr bool HasAVX2 = false;

template <class Work>
void RunWithAVX2(const Work& work) {
    work();
}
#endif

template <class Work>
void RunFast(const Work& work) {
    HasAVX2 ? RunWithAVX2(work) : work();
}

} // namespace Ardel::Audio::DSP::Algorithm
