/// Asked by the address checks: Mesa 25 never frees what it keeps of its shader cache.
extern "C" const char* __lsan_default_suppressions() { return "leak:libgallium"; }
