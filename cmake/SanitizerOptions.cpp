// Linked into every sanitized program: it reports nothing that happens inside drivers and packaged libraries.

extern "C" {
// How much freed memory is kept to find late accesses. With the default of 256 MB, packing the content spends two fifths
// of its time on page faults.
const char* __asan_default_options();
const char* __asan_default_options() {
    return "quarantine_size_mb=16";
}
const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions() {
    return "leak:libLLVM\nleak:_dri.so\nleak:libgallium\nleak:libEGL\nleak:libGLdispatch\nleak:libdbus\nleak:"
           "libglib\n";
}
// They synchronise in ways that the thread sanitizer can't see.
const char* __tsan_default_suppressions();
const char* __tsan_default_suppressions() {
    return "race:_dri.so\nrace:libgallium\nrace:libopenal\n";
}
// Drivers stay loaded, or their leaks could not be matched by library name at exit.
int dlclose(void*);
int dlclose(void*) {
    return 0;
}
}
