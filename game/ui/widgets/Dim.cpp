/*
 * Keeps a list of the enabled dims in the world and, when one joins or leaves, gives the topmost
 * its own alpha and the others 0.
 */
#include "game/ui/widgets/Dim.h"

#include <algorithm>

#include "engine/ui/Graphic.h"
#include "game/input/UIManager.h"

REGISTER_COMPONENT(Dim)

std::vector<Ref<Dim>>& Dim::All(World& world) {
	struct Shown {
		std::vector<Ref<Dim>> dims;
	};
	auto& dims = world.Get<Shown>().dims;
	// Refs whose dim is gone are dropped here, so the callers' loops can follow the rest.
	std::erase_if(dims, [](auto& dim) { return !dim; });
	return dims;
}
bool Dim::IsAnyShown(World& world) { return !All(world).empty(); }

// Read before ShowTopmost can set the picture to 0, or the template's darkness would be lost.
void Dim::OnCreate() { alpha_ = object->GetComponent<Image>()->color.a; }
void Dim::OnEnable() {
	All(*world).push_back(this);
	ShowTopmost(*world);
}
void Dim::OnDisable() {
	std::erase_if(All(*world), [this](auto& dim) { return dim == this; });
	ShowTopmost(*world);
}

void Dim::ShowTopmost(World& world) {
	Dim* top = nullptr;
	// With equal orders the later one wins: of 5, 7 and 7 the third is on top.
	for (auto& dim : All(world))
		if (!top || UISortOrder::Of(dim->object) >= UISortOrder::Of(top->object)) top = dim;
	for (auto& dim : All(world)) dim->object->GetComponent<Image>()->SetAlpha(dim == top ? dim->alpha_ : 0);
}
