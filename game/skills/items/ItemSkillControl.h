#pragma once
#include <map>

#include "engine/core/World.h"
#include "game/run/rules/ItemTypes.h"

/// A behaviour that a run item grants, for as long as it is held.
class ItemSkillBase : public Component {
	COMPONENT(ItemSkillBase, Component)

public:
	bool isFollowPlayer = true; // stays at the player's body
	bool needUpgrade = false; // answers every use
	bool haveCreateChance = true, haveCreateInterVal = true;
	int createChance = 50; // percent
	float createInterval = 0.1f; // s between two uses
	FIELDS(isFollowPlayer, needUpgrade, haveCreateChance, haveCreateInterVal, createChance, createInterval)

	bool IsLive() const { return isCreate_; }
	void CreateSkill();
	/// The held items may have changed.
	virtual void RefreshSkillData() {}
	virtual bool CanUseSkill();
	virtual void UseSkill(int value);
	virtual void DestroySkill();

protected:
	virtual void InitSkill() {}
	virtual void SkillUpdate(float dt) { (void)dt; }
	void OnUpdate(float dt) override;
	/// He is in a door or a rocket, and the skills that follow him are parked far away: what they placed now would be lost.
	static bool IsPlayerAway();
	float leftInterval_ = 0;

private:
	bool isCreate_ = false;
};

/// Makes, keeps and removes the skills of the held items. Fights reach a skill through it, by the item effect.
class ItemSkillControl : public Component {
	COMPONENT(ItemSkillControl, Component)

public:
	static ItemSkillControl* Instance();
	/// True when the skill is held and acted. `value` is a number that the skill may want, the damage as a rule.
	static bool UseSkill(ItemEffectType type, int value);
	static bool UseSkill(ItemEffectType type, Vec3 position, int value);
	static ItemSkillBase* GetSkill(ItemEffectType type);
	/// The template of the skill that an effect brings; empty when it brings none.
	static std::string SkillPath(ItemEffectType type);
	/// The run is over.
	void Clear();

private:
	void OnCreate() override;
	void RefreshSkillState(ItemEffectType type);
	void RemoveSkill(ItemEffectType type);
	std::map<ItemEffectType, Ref<ItemSkillBase>> skills_;
	std::map<ItemEffectType, int> loading_; // requests that are still wanted
	int lastRequest_ = 0;
};
