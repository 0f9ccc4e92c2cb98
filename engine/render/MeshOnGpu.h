#pragma once
#include "engine/render/Gpu.h"

/// A mesh as the graphics card has it.
struct MeshOnGpu {
	Gpu::Buffer corners, triangles;
	Gpu::Layout layout;
	int count = 0; // indices
};
