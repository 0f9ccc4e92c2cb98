#pragma once
#include <cstddef>

/// How many bytes the program holds right now, for checks that nothing is left over.
size_t UsedMemory();

/// Freed memory goes back to the system a second later. Without a graphics card each picture asks for the same megabytes.
void HoldFreedMemory();
