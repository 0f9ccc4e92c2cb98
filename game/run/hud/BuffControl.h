#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Image;

/// The buffs that cards give. They end with their scene.
class BuffControl : public Component {
	COMPONENT(BuffControl, Component)

public:
	using LootObject = GameConstant::LootObject;
	static constexpr int MaxLevel = 5;
	struct Held {
		LootObject buff;
		int level = 0;
		float value = 0;
	};

	static void AddBuff(LootObject buff);
	/// What it adds at that level: 0.1 is a tenth more.
	static float SetBuffValue(LootObject buff, int level);
	/// 1 without the buff.
	static float GetBuffRatio(LootObject buff) { return 1 + Find(buff).value; }
	static int GetBuffLevel(LootObject buff) { return Find(buff).level; }
	/// In the order in which they were first gained.
	static const std::vector<Held>& BuffList();
	static std::string IconPath(LootObject buff) { return "UI/Texture/UITexture/hud/bufficon/icon_" + ToText(buff); }

private:
	static Held Find(LootObject buff);
	std::vector<Held> held_;
};

/// Shows each buff that is held, in a slot of its own. Its child is a LevelSlot.
class BuffSlotControl : public Component {
	COMPONENT(BuffSlotControl, Component)
	void OnCreate() override;
	void Refresh();
};

/// A ring below a body that shows how far it shoots.
class AttackRangeIndicator : public Component {
	COMPONENT(AttackRangeIndicator, Component)
	void OnLateUpdate(float dt) override;
};
