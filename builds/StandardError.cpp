// Expat uses the C library's variable `stderr`. Debian 13 compiles libexpat.a for programs, which have their
// own copy of this variable, but plug-ins don't. The linker therefore replaces the variable by the one below
// (see cmake/Products.cmake).
#include <cstdio>

extern "C" {
extern std::FILE _IO_2_1_stderr_; // the stream that `stderr` points to
std::FILE* __wrap_stderr = &_IO_2_1_stderr_;
}
