// Settings that the sanitizers read when the program starts.

// Leaks of other libraries. Mesa doesn't free all memory of its contexts and displays; the names of its files
// depend on the version. Fontconfig would free its defaults in FcFini, but a host may still be using them.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:swrast_dri.so\nleak:libgallium-\nleak:libEGL_mesa.so\nleak:libfontconfig.so\n";
}

extern "C" __attribute__((visibility("default"))) const char* __lsan_default_options() {
    return "print_suppressions=0";
}

// Otherwise, the sanitizers guess where the thread-local variables of libraries are. If they are wrong, they
// read or clear other memory.
static constexpr char guessNothing[] = "intercept_tls_get_addr=0";
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
    return guessNothing;
}
extern "C" __attribute__((visibility("default"))) const char* __tsan_default_options() {
    return guessNothing;
}
