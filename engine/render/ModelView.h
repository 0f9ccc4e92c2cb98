#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Gpu.h"
#include "engine/render/Texture.h"

/// Draws what lies below its object, and nothing else, into a picture of its own: models in panels. The rest
/// of the world doesn't show them.
class ModelView : public Component {
	COMPONENT(ModelView, Component)

public:
	Int2 size{512, 512}; // pixels
	Vec3 from{0, 1.2f, -5}; // m: the camera, as seen from this object
	Vec3 lookAt{0, 0.6f, 0}; // m
	float fieldOfView = 30; // degrees
	Color background{0, 0, 0, 0};

	/// For an image in the interface. Drawn anew whenever it changes while this is active.
	const Texture& Picture();

private:
	friend struct RenderPasses;
	FIELDS(size, from, lookAt, fieldOfView, background)
	std::unique_ptr<Texture> picture_;
	uint64_t look_ = 0; // of what the picture shows
	std::unique_ptr<Gpu::Target> target_; // to draw into it
};
