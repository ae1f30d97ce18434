// Linked into every sanitized program: what graphics drivers and their compilers keep for good is not ours to free.

extern "C" {
const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions() {
    return "leak:libLLVM\nleak:_dri.so\nleak:libgallium\nleak:libEGL\nleak:libGLdispatch\nleak:libdbus\n";
}
// Drivers stay loaded, or their leaks would have no name at the end.
int dlclose(void*);
int dlclose(void*) {
    return 0;
}
}
