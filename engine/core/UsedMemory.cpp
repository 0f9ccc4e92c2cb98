#include "engine/core/UsedMemory.h"

#include "engine/core/World.h"

#if defined(__SANITIZE_ADDRESS__) || __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>

static size_t AllocatedMemory() { return __sanitizer_get_current_allocated_bytes(); }
#else
#include <malloc.h>

/// The C library keeps a few freed blocks of each small size at hand and counts them as used. Filled to the
/// brim, that store weighs the same at every measurement.
static void FillStoreOfSmallBlocks() {
	for (size_t size = 24; size <= 1032; size += 16) {
		void* volatile blocks[16];
		for (auto& block : blocks) block = malloc(size);
		for (auto& block : blocks) free(block);
	}
}

static size_t AllocatedMemory() {
	FillStoreOfSmallBlocks();
	struct mallinfo2 info = mallinfo2();
	return info.uordblks + info.hblkhd; // large blocks are counted apart
}
#endif

size_t UsedMemory() { return AllocatedMemory() + (World::Current() ? World::Current()->ObjectBytes() : 0); }
