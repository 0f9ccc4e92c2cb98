#pragma once
#include <cstddef>
#include <cstdint>

/// Asks the processor for memory that will be needed in a moment. Any address will do, null too.
inline void Prefetch(const void* place, size_t bytes) {
	constexpr size_t CacheLine = 64;
	for (size_t at = 0; at < bytes; at += CacheLine)
		__builtin_prefetch(reinterpret_cast<const void*>(reinterpret_cast<uintptr_t>(place) + at));
}
