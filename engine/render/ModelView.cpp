#include "engine/render/ModelView.h"

REGISTER_COMPONENT(ModelView)

const Texture& ModelView::Picture() {
	if (!picture_ || picture_->Size() != size) picture_ = std::make_unique<Texture>(glm::max(size, Int2(1)));
	return *picture_;
}
