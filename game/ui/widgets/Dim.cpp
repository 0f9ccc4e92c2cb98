#include <algorithm>

#include "engine/ui/Graphic.h"
#include "game/input/UIManager.h"

/// Darkens what lies behind a panel. However many panels lie on one another, only the topmost one's shows, so it is always as
/// dark.
class Dim : public Component {
	COMPONENT(Dim, Component)

	void OnCreate() override { alpha_ = object->GetComponent<Image>()->color.a; }
	void OnEnable() override {
		All().push_back(this);
		ShowTopmost();
	}
	void OnDisable() override {
		std::erase_if(All(), [this](auto& dim) { return dim == this; });
		ShowTopmost();
	}
	std::vector<Ref<Dim>>& All() const {
		struct Open {
			std::vector<Ref<Dim>> dims; // in the order in which they appeared
		};
		return world->Get<Open>().dims;
	}
	void ShowTopmost() {
		std::erase_if(All(), [](auto& dim) { return !dim; });
		Dim* top = nullptr;
		for (auto& dim : All())
			if (!top || UISortOrder::Of(dim->object) >= UISortOrder::Of(top->object)) top = dim;
		for (auto& dim : All()) dim->object->GetComponent<Image>()->SetAlpha(dim == top ? dim->alpha_ : 0);
	}

	float alpha_ = 0;
};
REGISTER_COMPONENT(Dim)
