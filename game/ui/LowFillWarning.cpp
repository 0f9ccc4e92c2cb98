#include <cmath>

#include "engine/core/World.h"
#include "engine/ui/Graphic.h"

/// Lets the fill of a bar throb in red while little of it is left.
class LowFillWarning : public Component {
	COMPONENT(LowFillWarning, Component)

	float below = 0.3f; // part of the bar
	float beat = 0.7f; // s
	Color dim{0.91f, 0.2f, 0.16f, 1}, bright{1, 0.55f, 0.4f, 1};
	FIELDS(below, beat, dim, bright)

	void OnStart() override {
		if ((image_ = GetComponent<Image>())) calm_ = image_->color;
	}
	void OnLateUpdate(float dt) override {
		if (!image_) return;
		phase_ = std::fmod(phase_ + dt / beat, 1.0f);
		image_->color = image_->fill < below ? Lerp(bright, dim, phase_) : calm_;
	}

	Ref<Image> image_;
	Color calm_;
	float phase_ = 0;
};
REGISTER_COMPONENT(LowFillWarning)
