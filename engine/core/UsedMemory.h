#pragma once
#include <cstddef>

/// How many bytes the program holds right now, for checks that nothing is left over.
size_t UsedMemory();
