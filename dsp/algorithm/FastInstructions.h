// Compiles code a second time, with the faster instructions of newer processors. The results are identical.
#pragma once

namespace Ardel::Audio::DSP::Algorithm {

#ifdef __x86_64__
// Checked when the plug-in is loaded, so that the first block isn't delayed.
inline const bool HasAVX2 = __builtin_cpu_supports("avx2");

// Functions that `work` calls use AVX2 only if they are inlined, so not if they are in another source file.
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
