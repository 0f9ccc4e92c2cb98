#pragma once
#include <string>

#include "engine/core/Math.h"
#include "game/core/GameConstant.h"

class SceneObject;

/// How a kind of resource appears in the interface.
struct ResLook {
	GameConstant::ResType type;
	const char* name; // in the paths of its pictures
	float badgeFrom, badgeTo; // units, the way of the badge that counts its gains
	bool fliesToCounter, showers; // which flights it has

	/// Those without a look of their own share one.
	static const ResLook& Of(GameConstant::ResType type);
	bool IsOwn() const { return type != GameConstant::ResType::None; }
	/// Credits for adverts mean nothing where the player can buy.
	static bool IsUnused(GameConstant::ResType type);
	std::string Icon() const { return std::string("UI/Texture/UITexture/card/resIcon/icon_") + name; }
	std::string FlyingIcon() const { return std::string("UI/Prefabs/Success/") + name + "Fly"; }
};

/// The flight of some icons over the screen, in real time; each takes its own bow and ends at the goal.
struct IconFlight {
	Vec3 from, to; // pixels
	float bow; // pixels by which the middle of a way lies aside at most
	float shortest, longest; // s

	void Start(const std::string& iconPath, SceneObject* parent, int icons) const;
};
