/*
 * Turns the copies of cards that the player holds into one sum of numbers and switches, and gives
 * skills shared means to aim, launch and explode. InitSkill picks the record list and resets the
 * known counts. RefreshSkillData compares those with the run's counts and, on a change, has SumUp
 * rebuild the sum through AddRecord before RefreshSkillView lets the skill react. The cards keep
 * pointers into the record lists, so these must not grow or move after InitSkill.
 */
#include "game/skills/upgrades/UpgradeSkillBase.h"

#include <algorithm>

#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyContainer.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/weapons/shots/SkillBullets.h"
#include "game/weapons/small/SmallWeapons.h"

REGISTER_COMPONENT(UpgradeSkill)

// ---- Cards and records

void UpgradeSkill::InitSkill() {
	Records records = RecordsOf(GameData::CurrentGameType() == GameConstant::GameType::Potato);
	if (records.empty()) records = RecordsOf(false);
	cards_.clear();
	effectCounts_.clear();
	for (const UpgradeSkillDataBase* record : records) {
		// No real count is -1, so the first refresh sees a change even when zero copies are held,
		// and builds the sum.
		effectCounts_[record->effectType] = -1;
		// A record without a card still has its effect counted, but adds nothing to the sum.
		if (!record->itemData) continue;
		// When two records name the same card, the later one takes the place of the earlier, so a
		// card is summed once.
		std::erase_if(cards_, [=](const Card& card) { return card.record->itemData.Get() == record->itemData.Get(); });
		cards_.push_back({record, -1});
	}
	RefreshSkillData();
}

void UpgradeSkill::RefreshSkillData() {
	bool changed = false;
	// Stores the new count and compares the old one with it. As `|=` doesn't stop at the first
	// change, the remaining counts are brought up to date too.
	auto note = [&](int& known, int now) { changed |= std::exchange(known, now) != now; };
	for (auto& [type, count] : effectCounts_) note(count, TheRun().GetEffectCount(type));
	for (Card& card : cards_) note(card.copies, TheRun().GetItemCount(card.record->itemData.Get()));
	if (!changed) return;
	SumUp(cards_);
	RefreshSkillView();
}

int UpgradeSkill::GetEffectCount(ItemEffectType type) const {
	auto it = effectCounts_.find(type);
	return it == effectCounts_.end() ? 0 : it->second;
}

void UpgradeSkill::AddRecord(const FieldList& fields, void* sum, const void* record, int times) {
	for (const FieldInfo& field : fields) {
		// The argument's value is unused: it just picks V, and the field is skipped unless it is
		// exactly of that type. Texts, effect types and assets match none of the three calls below
		// and so stay out of the sum.
		auto addAs = [&]<class V>(V) {
			if (field.type != &ValueTypeOf<V>()) return;
			V& total = *static_cast<V*>(field.In(sum));
			// A number of 0.5 with 3 copies adds 1.5, and with 0 copies nothing. For a switch,
			// V(times) is true from one copy on, so an unheld card can't turn it on.
			total = V(total + *static_cast<const V*>(field.In(record)) * V(times)); // for a switch: either is on
		};
		addAs(0.0f), addAs(0), addAs(false);
	}
}

std::vector<std::string> UpgradeSkill::CheckConfig() const {
	std::vector<std::string> faults;
	Records common = RecordsOf(false);
	if (common.empty()) return {"the skill has no records"};
	// Branches are found by name: a main type called X expects a record for each type whose name
	// starts with X_Branch. The first record must therefore be the main card's.
	std::string branch = ToText(common.front()->effectType) + "_Branch";
	for (ItemEffectType type : AllOf<ItemEffectType>())
		if (ToText(type).starts_with(branch) && !std::ranges::count(common, type, &UpgradeSkillDataBase::effectType))
			faults.push_back(ToText(type) + " has no record");
	for (bool potato : {false, true})
		for (const UpgradeSkillDataBase* record : RecordsOf(potato)) {
			const ItemDataSO* card = record->itemData.Get();
			std::string name = std::string(potato ? "potato:" : "endless:") + record->Remark;
			if (!card || card->isPotato != potato)
				faults.push_back(name + " 卡片选错了");
			else if (!std::ranges::count(card->effects, record->effectType, &EffectData::effectType))
				faults.push_back(name + ": " + card->key() + " has no effect " + ToText(record->effectType));
		}
	return faults;
}

// ---- What the skills share

bool UpgradeSkill::CanUseSkill() { return IsLive() && EnemyContainer::Instance() && GameManager::IsPlaying(); }

void UpgradeSkill::PlayUseFeedback() const {
	if (useFeedback) useFeedback->Play();
}

EnemyBase* UpgradeSkill::NearestEnemy(float radius, bool passWall, const std::vector<EnemyBase*>& exclude) const {
	auto* room = EnemyContainer::Instance();
	return room ? room->GetNearestTarget(object->Position(), radius, exclude, passWall) : nullptr;
}

BulletData UpgradeSkill::ShotData(DamageType type) const {
	BulletData data;
	data.damageType = type;
	data.damageTags = damageTags;
	return data;
}

SceneObject* UpgradeSkill::PlaceInRoom(const std::string& path, const Pose& at) {
	auto* room = EnemyContainer::Instance();
	// An empty path counts as "no template" and never reaches the pool.
	SceneObject* made = room && !path.empty() ? PoolManager::CreatePool(path, room->object) : nullptr;
	if (made) made->SetPose(at);
	return made;
}

void UpgradeSkill::Reject(SceneObject* made) {
	if (!made) return;
	LogError(made->Name() + ": is not the kind of thing that its skill sends out");
	// The object was already taken from the pool, so it goes back there instead of staying in the
	// room without an owner.
	PoolManager::RecycleObj(made);
}

SceneObject* UpgradeSkill::Explode(const std::string& path, Vec3 at, float damageRatio, float radius) const {
	// Launch runs this setup before InitBullet, so the shot starts with its ratio and radius
	// already set.
	auto* charge = Launch<BulletSkillExplosion>(path, {at}, ShotData(DamageType::Explosion), [=](BulletSkillExplosion& shot) {
		shot.UseMasterDmg = true;
		shot.damageRatio = damageRatio;
		shot.explosionRadius = radius;
	});
	return charge ? charge->object : nullptr;
}

void UpgradeSkill::AttackWith(SmallWeaponBase& weapon, float damageRatio) {
	// Both fields are written anew before each attack, so the weapon follows a ratio that has
	// changed with the held cards.
	weapon.UseMasterDmg = true;
	weapon.MasterDmgRatio = damageRatio;
	weapon.Attack();
}
