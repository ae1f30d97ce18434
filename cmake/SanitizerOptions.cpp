// Linked into every sanitized program: it reports nothing that happens inside drivers and packaged libraries.

extern "C" {
// Freed memory and the stack frames of functions that have returned are kept for a while, to find late accesses. With the
// defaults (256 MB, and 11 MB for each thread) the tests spend much of their time on page faults and cache misses.
const char* __asan_default_options();
const char* __asan_default_options() {
    return "quarantine_size_mb=16:max_uar_stack_size_log=16:allocator_release_to_os_interval_ms=-1";
}
const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions() {
    return "leak:libLLVM\nleak:_dri.so\nleak:libgallium\nleak:libEGL\nleak:libGLdispatch\nleak:libdbus\nleak:"
           "libglib\n";
}
// They synchronize in ways that the thread sanitizer can't see.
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
