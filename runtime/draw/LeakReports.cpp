// What the address sanitizer reports when a program ends, in every program that draws.
#if __has_feature(address_sanitizer)

// The GL driver keeps memory until the process ends. Unloading it would leave its leak reports without names to
// suppress them by.
extern "C" int dlclose(void*) {
    return 0;
}

extern "C" const char* __lsan_default_suppressions() {
    return "leak:swrast_dri.so\n"
           "leak:libEGL_mesa.so\n"
           "leak:libGLX_mesa\n"
           "leak:libLLVM\n"
           "leak:libfontconfig\n"; // its patterns point at each other by distances
}

extern "C" const char* __asan_default_options() {
    // What the sanitizer believes of the libraries' thread-local memory is sometimes wrong, and its leak check then
    // crashes. It finds the same leaks without.
    return "external_symbolizer_path=/usr/lib/llvm-16/bin/llvm-symbolizer:intercept_tls_get_addr=0";
}

#endif
