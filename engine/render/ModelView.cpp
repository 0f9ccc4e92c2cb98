/*
 * Keeps a texture of the wanted size, dropping the old target before its texture.
 */
#include "engine/render/ModelView.h"

REGISTER_COMPONENT(ModelView)

const Texture& ModelView::Picture() {
	Int2 wanted = glm::max(size, Int2(1));
	if (!picture_ || picture_->Size() != wanted) target_ = nullptr, picture_ = std::make_unique<Texture>(wanted);
	return *picture_;
}
