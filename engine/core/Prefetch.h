#pragma once
#include <cstddef>
#include <cstdint>

constexpr size_t CacheLine = 64; // bytes

/// Asks the processor for memory that will be needed in a moment. Any address will do, null too.
inline void Prefetch(const void* place, size_t bytes) {
	for (size_t at = 0; at < bytes; at += CacheLine)
		__builtin_prefetch(reinterpret_cast<const void*>(reinterpret_cast<uintptr_t>(place) + at));
}

/// For a loop over `count` items that is at `i`: `fetch` gets the number of one that comes soon, and `follow` that of a
/// nearer one, which has arrived by now and tells what else to fetch.
template <class Fetch, class Follow>
void FetchAhead(size_t i, size_t count, Fetch&& fetch, Follow&& follow) {
	if (i + 4 < count) fetch(i + 4);
	if (i + 2 < count) follow(i + 2);
}
/// The same for a list of pointers; `next` says where an item leads to.
template <class List, class Next>
void FetchAhead(const List& items, size_t i, Next&& next) {
	FetchAhead(
	    i, items.size(), [&](size_t soon) { Prefetch(items[soon], sizeof(*items[0])); },
	    [&](size_t near) {
		    if (items[near]) Prefetch(next(*items[near]), 2 * CacheLine);
	    });
}
