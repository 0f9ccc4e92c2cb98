#pragma once
#include <cstddef>
#include <cstdint>

constexpr size_t CacheLine = 64; // bytes

/// Asks the processor for memory that will be needed in a moment. Any address will do, null too.
inline void Prefetch(const void* place, size_t bytes) {
	for (size_t at = 0; at < bytes; at += CacheLine)
		__builtin_prefetch(reinterpret_cast<const void*>(reinterpret_cast<uintptr_t>(place) + at));
}

/// For a loop over a list of pointers that is at `i`: fetches an item that comes soon, and for a nearer one, which has
/// arrived by now, what `next` says it leads to.
template <class List, class Next>
void FetchAhead(const List& items, size_t i, Next&& next) {
	if (i + 4 < items.size()) Prefetch(items[i + 4], sizeof(*items[0]));
	if (i + 2 < items.size() && items[i + 2]) Prefetch(next(*items[i + 2]), 2 * CacheLine);
}
