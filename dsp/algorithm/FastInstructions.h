// Runs a piece of work on the fastest instructions that the processor has.
#pragma once

namespace Ardel::Audio::DSP::Algorithm {

template <class Work>
[[gnu::target("avx2"), gnu::flatten]] void RunWithAVX2(const Work& work) {
    work();
}

template <class Work>
void RunFast(const Work& work) {
    static const bool hasAVX2 = __builtin_cpu_supports("avx2");
    hasAVX2 ? RunWithAVX2(work) : work();
}

} // namespace Ardel::Audio::DSP::Algorithm
