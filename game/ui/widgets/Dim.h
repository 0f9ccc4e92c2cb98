#pragma once
#include <vector>

#include "engine/core/World.h"

/// Darkens what lies behind a panel. However many panels lie on one another, only the topmost one's shows, so it is always as
/// dark.
class Dim : public Component {
	COMPONENT(Dim, Component)

public:
	/// A panel has the player to itself.
	static bool IsAnyShown(World& world);

private:
	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	static std::vector<Ref<Dim>>& All(World& world); // in the order in which they appeared
	static void ShowTopmost(World& world);

	float alpha_ = 0;
};
