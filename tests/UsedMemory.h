#pragma once
#include <cstddef>

// How much memory the program holds right now, for tests that nothing is left over.

#if defined(__SANITIZE_ADDRESS__) || __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
inline size_t UsedMemory() { return __sanitizer_get_current_allocated_bytes(); }
#else
#include <malloc.h>
inline size_t UsedMemory() { return mallinfo2().uordblks; }
#endif
