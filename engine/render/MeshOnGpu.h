#pragma once
#include "engine/render/Gpu.h"

/// A mesh as the graphics card has it.
struct MeshOnGpu {
	Gpu::Buffer corners, triangles;
	int count = 0, lineCount = 0, roughCount = 0; // corners of the triangles: its own, of the line around it, of its rough form
};
