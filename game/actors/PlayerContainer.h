#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/core/util/Numbers.h"

class EnemyBase;
class FollowCamera;
class HostageSlime;
class PatrolPath;
class PlayerBase;
class PlayerFollowGroup;
class QuibPlayer;
class WeaponDataSO;

/// The player's party, one in each scene with a player: the slime, the body it fights in, and the rescued slimes
/// that follow on the trail.
class PlayerContainer : public Component {
	COMPONENT(PlayerContainer, Component)

public:
	/// The scene's party, or null.
	static PlayerContainer* Instance();

	/// The body that the player steers; null without one.
	static SceneObject* Steered() {
		auto* party = Instance();
		return party ? party->ControlledPlayerTrans() : nullptr;
	}

	// --- Set in the scene
	Ref<FollowCamera> virtualCamera;
	int separeteTime = 10; // trail points between two followers
	int maxFollowerCount = 30;
	float defaultPossessBonusDamage = 0.15f; // a possessed body's damage over the slime's
	FIELDS(virtualCamera, separeteTime, maxFollowerCount, defaultPossessBonusDamage)

	Ref<PlayerBase> ControlledPlayerBase; // whichever the player steers
	Ref<QuibPlayer> MasterPlayer;
	Ref<PlayerBase> SlavePlayer; // the possessed body
	bool IsPlayerDebug = false; // for developers: the player loses neither hit points nor his body
	bool IsAttackDisable = false; // the same for enemies: no hit counts
	bool HaveKey = false;
	int manualQuitCount = 0, playerHitCount = 0;
	FairRounding defended; // what his armour leaves of hits: small ones would hardly be lessened
	std::vector<int> m_savedHostageSlime; // levels of the rescued slimes in the pocket
	std::vector<Ref<HostageSlime>> m_followItems;
	Ref<PlayerFollowGroup> FollowGroup;

	SceneObject* ControlledPlayerTrans() const { return controlledPlayerTrans_; }
	/// The camera follows it from now on.
	void SetControlledPlayerTrans(SceneObject* body);
	/// The player gets that body, wherever it stands: the slime swallows it, a body jumps straight into it.
	void TakeBody(EnemyBase& enemy);
	bool IsControlled() const { return bool(SlavePlayer); }

	void ResetFollowerPos(Vec3 pos);
	void AddSavedHostageSlime(int slimeLevel) { m_savedHostageSlime.push_back(slimeLevel); }
	void AddFollower(HostageSlime* follower);
	void RemoveFollower(HostageSlime* follower);
	void RemoveFollowerByChange(int index);
	/// A follower gives itself up for a hit; false without followers.
	bool PartnerShield();
	int GetFollowerNumber() const { return int(m_followItems.size()); }
	Vec3 GetSkillFollowPos(int index = 0) const;
	/// The farm gets the saved slimes, and those who follow walk off to it.
	void SendFollowerToMerge(PatrolPath* path);
	/// The same, but they set out one by one, each on any of the paths.
	void SendFollowerToMerge(std::vector<Ref<PatrolPath>> paths);
	/// Sends the pocket's slimes home, to those who are on their way already.
	void SaveFollower();
	void ClearFollower();
	void ScaleHideFollower();
	void ScaleShowFollower();

	/// The share that item effects add to damage by distance.
	float CalculateDistanceDmg(const SceneObject* targetEnemy);
	/// The player's damage from a share of the slime's attack; `extraBonus` counts as the items' bonuses do.
	int CalculateMasterDmg(float damageRatio, float extraBonus = 0);
	/// The one formula of the player's damage: a base value with all bonuses, for the slime or for a body.
	int MasterDamage(float baseDamage, float ratio, bool bySlime, float extraBonus = 0) const;
	/// That of what has a number of its own, as crashes, keys and wounds do: whatever raises the player's damage raises it, but
	/// not his being in a body.
	double ImpactDamage(int baseDamage) const;
	/// What fighting in a body adds, or what the slime gets for doing without.
	float PossessBonus(bool bySlime) const;

private:
	void OnCreate() override;
	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnPhysicsStep(float dt) override;
	/// They may come in any scene, but follow in that of the home base only.
	void LoadFollower(const std::vector<int>& levels);
	void LoadPartner(int slimeLevel, const WeaponDataSO* weapon, int weaponLevel);
	void MoveSavedToFarm();
	std::vector<HostageSlime*> DismissFarmSlimes();
	Task TakeNext(Ref<EnemyBase> enemy);
	static Task SendAlongPaths(Ref<PlayerContainer> self, std::vector<Ref<PatrolPath>> paths);

	Ref<SceneObject> controlledPlayerTrans_, audioListener_;
	std::vector<Vec3> followPos_; // newest first
	std::vector<int> creditedLevels_; // of followers that the farm has, but that have not left for it yet
	Vec3 prevPos_{0, 0, 0};
	int64_t calculationFrame_ = -1;
	bool haveNear_ = false, haveFar_ = false;
};
