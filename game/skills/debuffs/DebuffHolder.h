#pragma once
#include <map>

#include "game/skills/debuffs/Debuff.h"

/// The status effects of one enemy: who resists what, what lasts how long, and what two of them do together. Only enemies
/// that walk have any, in the endless run and in wave survival.
class DebuffHolder : public Component {
	COMPONENT(DebuffHolder, Component)

public:
	/// A hit carries an element; the run's items raise its chance.
	void AddDebuffByItemTag(ItemTag itemTag, float ratio);
	void AddDebuff(DebuffType type, float ratio);
	void ClearDebuff();
	bool HaveDebuff(DebuffType type) const { return Find(type) != nullptr; }
	Debuff* Find(DebuffType type) const;
	std::vector<Debuff*> Debuffs() const;
	/// 1 and more: immune.
	float GetResistant(DebuffType type) const;
	void ResetResistant();
	MovableEnemyBase* Enemy() const { return enemy_; }

private:
	friend class Debuff;
	void OnCreate() override;
	void OnEnable() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	void RemoveDebuffFromHolder(Debuff* debuff);
	void OnDebuffAddFinish(DebuffType finished);
	void RefreshDebuffUI();

	Ref<MovableEnemyBase> enemy_;
	bool isDisable_ = true;
	std::vector<Ref<Debuff>> debuffList_; // in the order in which they came
	std::vector<DebuffType> addingList_; // their templates are on the way
	std::map<DebuffType, float> resistant_;
};
