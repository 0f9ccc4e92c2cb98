#include <algorithm>
#include <cmath>

#include "engine/render/Camera.h"

/// The farm doesn't scroll: on a narrow screen its camera opens until what stands beside the pen is in the picture.
class FarmCamera : public Component {
	COMPONENT(FarmCamera, Component)

	Needed<Camera> camera;
	float designAspect = 16 / 9.0f; // width to height of the narrowest screen that the camera's own angle suits
	FIELDS(camera, designAspect)

	void OnCreate() override {
		halfHeight_ = std::tan(camera->fieldOfView * DegToRad / 2);
		Fit();
	}
	void OnUpdate(float) override { Fit(); }
	void Fit() {
		Vec2 screen = glm::max(Vec2(camera->GetView().screen), Vec2(1));
		camera->fieldOfView = 2 * std::atan(halfHeight_ * std::max(1.0f, designAspect * screen.y / screen.x)) / DegToRad;
	}

	float halfHeight_ = 0; // m, at one metre
};
REGISTER_COMPONENT(FarmCamera)
