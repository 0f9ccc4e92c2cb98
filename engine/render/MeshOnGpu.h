#pragma once
#include "engine/render/Gpu.h"

/// A mesh as the graphics card has it.
struct MeshOnGpu {
	Gpu::Buffer corners, triangles;
	int count = 0, roughCount = 0; // corners of its triangles; those of its rough form follow them
};
