#pragma once
#include "game/core/GameConstant.h"
#include "game/core/Singleton.h"

class HudUI;
class ReleaseSkillBase;

/// "Config/ReleaseDataControl": the skills that a body may bring in place of its own.
class ReleaseDataControl : public DataAsset {
	DATA_ASSET(ReleaseDataControl, DataAsset)

public:
	static ReleaseDataControl* Instance();
	std::vector<GameConstant::RoleType> randomReleaseRoleTypeList;
	FIELDS(randomReleaseRoleTypeList)

	std::string GetRandomReleasePrefab() const;
};

/// Owns the charged attack of whichever body the player steers, and hands the attack input on to it. It outlives scenes.
class ReleaseSkillControl : public Singleton<ReleaseSkillControl> {
	COMPONENT(ReleaseSkillControl, Singleton<ReleaseSkillControl>)

public:
	/// The template of a role's skill; the slime has one for each skin.
	static std::string PathOf(GameConstant::RoleType role, int skinNo = 1);
	/// The skill that charges; null without the gene, and while its template is on the way.
	static ReleaseSkillBase* Current();
	/// Replaces the current skill by that role's. `hudUI` is the bar above its body.
	static void CreateReleaseSkill(GameConstant::RoleType role, HudUI* hudUI);
	/// The attack is pressed.
	static void Charge();
	/// It is let go: a full charge is released.
	static void StopCharge();
	/// The charge is thrown away.
	static void EndCharge();
	/// The share of damage that a body's skill loses by being repeated, or by firing a kept one too.
	static float CalculateReleaseDamageReduce();
	/// Forgets all skills and repeats.
	static void Reset();

	bool isLent = false; // skills come without the gene: for scenes in which they are tried

	// --- For the skills
	/// A full charge goes off without the attack being let go.
	bool CheckAutoRelease() const;
	void RecordSkillRelease(const ReleaseSkillBase& skill);
	/// Fires the skill that an insurance has kept from the body before.
	void ReleaseLastSkill();
	void ReleaseGush();

private:
	void ListenAnew();
	void InitGush();
	void RetireCurrent(GameConstant::RoleType next);
	void Adopt(SceneObject* made, HudUI* hudUI);

	Ref<ReleaseSkillBase> releaseSkill_, lastReleaseSkill_, gushSkill_;
	GameConstant::RoleType currentRoleType_ = GameConstant::RoleType::Goobin;
	std::string releasedName_; // of the skill that was released last
	int sameCount_ = 0; // releases of it after the first
	int lastRequest_ = 0;
	bool gushRequested_ = false;
};
