// What the sanitizers shall not blame on us.

// Mesa keeps some memory of each context and of its display. Its newer versions have other files.
// Fontconfig keeps its defaults until FcFini, which is not ours to call: a host may use it, too.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:swrast_dri.so\nleak:libgallium-\nleak:libEGL_mesa.so\nleak:libfontconfig.so\n";
}

extern "C" __attribute__((visibility("default"))) const char* __lsan_default_options() {
    return "print_suppressions=0";
}

// The sanitizers would guess where libraries keep what belongs to a thread, and read or clear beside it.
static constexpr char guessNothing[] = "intercept_tls_get_addr=0";
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
    return guessNothing;
}
extern "C" __attribute__((visibility("default"))) const char* __tsan_default_options() {
    return guessNothing;
}
