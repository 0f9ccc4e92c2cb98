#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class AudioSource;
class EnemyChest;
class LootBase;
class LootRes;

/// Everything that fights leave behind comes through here. It knows the scene's pickups, moves those that are in the air, and
/// decides which of them fly to a collector.
class LootControl : public Component {
	COMPONENT(LootControl, Component)

public:
	using LootObject = GameConstant::LootObject;
	/// The scene's; made at the first request.
	static LootControl* Instance();

	// --- Resources. Nothing falls for an amount below 1.
	/// The template of a resource's pickup; empty for other kinds.
	static std::string GetResPathOnly(LootObject resType);
	/// In at most `maxThrowNumber` pieces; -1 means one or two.
	static void ThrowRes(LootObject resType, Vec3 pos, int number, int maxThrowNumber = -1);
	/// One piece, flung far, that tells when it is gone: for the defence of the home base.
	static void ThrowRes(LootObject resType, Vec3 pos, int number, std::function<void(LootRes&)> callback);
	/// What an opened cage held.
	static void ThrowResBuilder(LootObject resType, Vec3 pos, int number);
	/// On the farm, which owes each piece until it has arrived.
	static void ThrowResMerge(LootObject resType, Vec3 pos, int number, bool scaleDown);

	// --- Things
	static void ThrowItem(LootObject item, Vec3 pos, bool isThrow);
	static void ThrowWeapon(LootObject weapon, Vec3 pos);
	static void ThrowWeaponBox(Vec3 pos);
	static void ThrowHeartBox(Vec3 pos);
	static void ThrowShopBox(Vec3 pos);
	static void ThrowBossShopBox(Vec3 pos);
	/// The card that a boss of the endless run leaves.
	static void ThrowBossItem(Vec3 pos);

	// --- Collecting
	float CollectRange() const { return collectRange_; } // m
	/// A magnet: the room's loot comes, and with the right item goes on coming.
	void CollectAll();
	static void CollectByEnemyChest(EnemyChest& enemyChest);
	/// On the farm everything flies to this place.
	void InitMerge(SceneObject* targetTrans) { mergeTarget_ = targetTrans; }
	/// The oldest that lies about and can be pulled; null when there is none.
	LootBase* FirstLoose() const;
	/// All that lie or fly.
	size_t LootCount() const { return loots_.size(); }
	/// All that would fly to the player from a room that is won is his at once.
	void GrantRoomsLoot();
	/// The round or a wave is over: what flies to the player is paid, and so is what will when `allComes`. It is still seen to
	/// arrive. Whoever ends a round with this saves then, for the program may end at any moment.
	void PayAhead(bool allComes);
	/// The player leaves the room: what flies to him is his, what lies is gone.
	void ClearLoots();
	/// The clink of a pickup; it rises while they keep coming.
	void Clink();

private:
	friend class LootBase;
	void AddLoot(LootBase& loot);
	void RemoveLoot(LootBase& loot);

	void OnCreate() override;
	void OnUpdate(float dt) override;
	void StatUpdate();
	void OnGameStateChange(GameState state);
	void CollectByRadius();
	void CollectAllRes();
	template <class Start>
	void ForEachInReach(Vec3 center, float distance, Start start);

	std::vector<LootBase*> loots_; // oldest first; one that leaves makes a gap until the next frame
	Ref<SceneObject> mergeTarget_;
	Ref<AudioSource> clink_;
	float collectRange_ = 1; // m
	float magnetTime_ = 0, leftMagnetTime_ = 0; // s
	double lastClink_ = -1; // real s
	bool isLevelClearCollect_ = false, hasGaps_ = false;
};

/// The black hole of the home base: once it is built it pulls in what lies about, one piece at a time.
class MainSceneAutoLoot : public Component {
	COMPONENT(MainSceneAutoLoot, Component)

	Needed<SceneObject> blackHoleTrans;
	float collectInterval = 0.1f; // s
	float flySpeed = 5; // m/s
	FIELDS(blackHoleTrans, collectInterval, flySpeed)

	void OnUpdate(float dt) override;
	float interval_ = 0;
};
