#pragma once
#include "engine/anim/Feedback.h"
#include "game/core/PoolManager.h"
#include "game/run/rules/ItemDataSO.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/weapons/HitRecords.h"

class EnemyBase;
class SmallWeaponBase;

/// What one copy of a card adds to a skill. Each skill's record opens with `RECORD(Self, UpgradeSkillDataBase)` and lists
/// numbers, which start at 0, and switches, which start off.
struct UpgradeSkillDataBase {
	std::string Remark; // the designer's note
	ItemEffectType effectType{}; // the skill's main type or one of its branches
	Asset<ItemDataSO> itemData; // the card
	FIELDS(Remark, effectType, itemData)
};

/// A skill that held cards build up piece by piece: its main card, and branch cards that raise its numbers or switch
/// something on. This is the half that doesn't depend on the kind of record; skills derive from UpgradeSkillBase or TimedSkill.
class UpgradeSkill : public ItemSkillBase {
	COMPONENT(UpgradeSkill, ItemSkillBase)

public:
	UpgradeSkill() { needUpgrade = true; }

	std::vector<DamageTag> damageTags; // of its hits
	Ref<Feedback> useFeedback; // for skills that sound as they fire
	FIELDS(damageTags, useFeedback)

	/// It is held, and a room is being played.
	bool CanUseSkill() override;
	void RefreshSkillData() override;
	/// Copies held of a branch; 0 for one that no record names.
	int GetEffectCount(ItemEffectType type) const;
	bool HasBranch(ItemEffectType type) const { return GetEffectCount(type) > 0; }
	/// What is wrong with its template, a sentence each; --check asks.
	virtual std::vector<std::string> CheckConfig() const;

protected:
	using Records = std::vector<const UpgradeSkillDataBase*>;
	struct Card {
		const UpgradeSkillDataBase* record;
		int copies;
	};

	/// Builds the first `SkillData`: an override calls it first.
	void InitSkill() override;
	/// `SkillData` has changed.
	virtual void RefreshSkillView() {}

	void PlayUseFeedback() const;
	/// To the skill's object; null when there is none in reach.
	EnemyBase* NearestEnemy(float radius, bool passWall, const std::vector<EnemyBase*>& exclude = {}) const;
	/// The record of a shot that carries the skill's tags.
	BulletData ShotData(DamageType type) const;
	/// From the pool, below the room, with which it goes; null without a room or a template.
	static SceneObject* PlaceInRoom(const std::string& path, const Pose& at);
	/// The `Thing` on a pooled template, not placed yet; null, with a message, without one.
	template <class Thing>
	static Thing* Take(const std::string& path, SceneObject* parent) {
		SceneObject* made = PoolManager::CreatePool(path, parent);
		Thing* thing = made ? made->GetComponent<Thing>() : nullptr;
		if (!thing) Reject(made);
		return thing;
	}
	/// Sends off a shot of class `Shot`, whose fields `prepare` sets first; null without a room or such a template.
	template <class Shot, class Prepare>
	static Shot* Launch(const std::string& path, const Pose& from, const BulletData& data, Prepare&& prepare) {
		SceneObject* made = PlaceInRoom(path, from);
		Shot* shot = made ? made->GetComponent<Shot>() : nullptr;
		if (!shot) return Reject(made), nullptr;
		prepare(*shot);
		shot->InitBullet(true, made->Forward(), data);
		return shot;
	}
	/// Sets off a BulletSkillExplosion with the skill's tags and a share of the player's damage. Returns its object, or null.
	SceneObject* Explode(const std::string& path, Vec3 at, float damageRatio, float radius) const;

	/// One attack of a small weapon, with that share of the player's damage.
	static void AttackWith(SmallWeaponBase& weapon, float damageRatio);

	/// Adds the numbers of one record to another, so many times, and switches on what it has on.
	static void AddRecord(const FieldList& fields, void* sum, const void* record, int times);

private:
	virtual Records RecordsOf(bool potato) const = 0;
	virtual void SumUp(const std::vector<Card>& cards) = 0;
	static void Reject(SceneObject* made);

	std::vector<Card> cards_;
	std::map<ItemEffectType, int> effectCounts_;
};

/// An upgrade skill with records of type T.
template <class T>
class UpgradeSkillBase : public UpgradeSkill {
public:
	using Base_ = UpgradeSkill;

	std::vector<T> skillDataList; // one for each card, the main card's first
	std::vector<T> potatoSkillDataList; // in wave survival, unless it is empty
	FIELDS(skillDataList, potatoSkillDataList)

	/// The sum of the records of all held copies. Read it at the moment of use: it changes with the items.
	T SkillData;

private:
	Records RecordsOf(bool potato) const final {
		Records records;
		for (const T& record : potato ? potatoSkillDataList : skillDataList) records.push_back(&record);
		return records;
	}
	void SumUp(const std::vector<Card>& cards) final {
		SkillData = T();
		for (auto [record, copies] : cards) AddRecord(FieldsOf<T>(), &SkillData, static_cast<const T*>(record), copies);
	}
};

/// A skill that counts down, waits until it is ready (for a target in sight, say), fires, and counts down anew. Its first
/// turn is due at once. T has an `intervalTime`.
template <class T>
class TimedSkill : public UpgradeSkillBase<T> {
public:
	using Base_ = UpgradeSkillBase<T>;

	bool CanUseSkill() override { return this->leftInterval_ <= 0 && Base_::CanUseSkill() && IsReady(); }
	void UseSkill(int) override {
		this->leftInterval_ = Interval();
		Fire();
	}
	/// Also: no set of cards that the shops sell brings the interval down to nothing.
	std::vector<std::string> CheckConfig() const override {
		std::vector<std::string> faults = Base_::CheckConfig();
		for (auto* list : {&this->skillDataList, &this->potatoSkillDataList}) {
			float shortest = 0;
			for (const T& record : *list) {
				int limit = record.itemData ? record.itemData->limit : 1;
				if (record.intervalTime < 0 && limit == 0) faults.push_back("a card without a limit shortens the interval");
				if (record.intervalTime < 0 || &record == &list->front())
					shortest += record.intervalTime * float(record.intervalTime < 0 ? limit : 1);
			}
			if (!list->empty() && shortest <= 0) faults.push_back("the cards leave nothing of the first record's interval");
		}
		return faults;
	}

protected:
	virtual void Fire() = 0;
	/// Asked in every frame once the time is up.
	virtual bool IsReady() { return true; }
	/// From one turn to the next, s.
	virtual float Interval() const { return this->SkillData.intervalTime; }
	/// False for a skill that only cools down by itself and is set off by the fight.
	virtual bool FiresByItself() const { return true; }

	void SkillUpdate(float dt) override {
		this->leftInterval_ -= dt;
		if (FiresByItself() && !this->IsPlayerAway() && CanUseSkill()) UseSkill(0);
	}
};

/// The held skill of that effect, when it is a `Skill`; else null.
template <class Skill>
Skill* HeldSkill(ItemEffectType type) {
	ItemSkillBase* skill = ItemSkillControl::GetSkill(type);
	return skill ? SceneObject::As<Skill>(skill) : nullptr;
}
