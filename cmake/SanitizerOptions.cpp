// Linked into every sanitized program: it reports nothing that happens inside drivers and packaged libraries.

extern "C" {
const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions() {
    return "leak:libLLVM\nleak:_dri.so\nleak:libgallium\nleak:libEGL\nleak:libGLdispatch\nleak:libdbus\n";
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
