// Linked into every sanitized program: LeakSanitizer suppressions for graphics drivers and their compilers.

extern "C" {
const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions() {
    return "leak:libLLVM\nleak:_dri.so\nleak:libgallium\nleak:libEGL\nleak:libGLdispatch\nleak:libdbus\n";
}
// Drivers stay loaded, or their leaks could not be matched by library name at exit.
int dlclose(void*);
int dlclose(void*) {
    return 0;
}
}
