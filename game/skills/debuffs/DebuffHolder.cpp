/*
 * Turns elemental hits on an enemy into lasting effects and lets certain pairs react. A hit's tag
 * is looked up in Elements, AddDebuff weighs the chance against the enemy's resistance, and a
 * pooled effect object arrives later through a callback. Until then its type waits in addingList_;
 * afterwards the object sits in debuffList_. New and repeated effects both end in
 * OnDebuffAddFinish, where reactions start. Clearing empties both lists, which also cancels what
 * is still on its way.
 */
#include "game/skills/debuffs/DebuffHolder.h"

#include <algorithm>

#include "engine/core/ScratchList.h"
#include "game/actors/PropHolder.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/MovableEnemyBase.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/run/rules/ModeReach.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/ui/hud/HpBarControl.h"
#include "game/ui/hud/HudUI.h"

using namespace GameConstant;

REGISTER_COMPONENT(DebuffHolder)

namespace {
// Added to 1 before use, so a melt deals 4.8 times the damage left in the fire: 100 left gives
// about 480.
constexpr float MeltDmgBonus = 3.8f;

struct Element {
	ItemTag tag;
	DebuffType type;
	ItemEffectType chance;
	PropType resistant;
};
constexpr Element Elements[] = {
    {ItemTag::Thunder, DebuffType::Thunder, ItemEffectType::StateThunderTriggerRatio, PropType::ResistantThunder},
    {ItemTag::Fire, DebuffType::Fire, ItemEffectType::StateFireTriggerRatio, PropType::ResistantFire},
    {ItemTag::Ice, DebuffType::Ice, ItemEffectType::StateIceTriggerRatio, PropType::ResistantIce},
    {ItemTag::Water, DebuffType::Water, ItemEffectType::StateWaterTriggerRatio, PropType::ResistantWater},
    {ItemTag::Toxin, DebuffType::Toxin, ItemEffectType::StateToxinTriggerRatio, PropType::ResistantToxin},
    {ItemTag::Hypnotized, DebuffType::Hypnotized, ItemEffectType::StateHypnotizedTriggerRatio, PropType::ResistantHypnotized},
};
} // namespace

void DebuffHolder::OnCreate() {
	enemy_ = GetComponent<MovableEnemyBase>();
	isDisable_ = !enemy_ || !ModeReach::Enemies();
}
// An enemy that is enabled again starts without its former effects and reads its resistances
// afresh.
void DebuffHolder::OnEnable() {
	if (isDisable_) return;
	ClearDebuff();
	ResetResistant();
}
void DebuffHolder::OnDisable() {
	if (debuffList_.empty()) return;
	world->After(this, 0, [this] { // not now: the whole scene may be going
		// The enemy may have been enabled again by then. OnEnable has cleared the old effects in
		// that case, and those gained since must stay.
		if (!IsActive()) ClearDebuff();
	});
}

void DebuffHolder::ResetResistant() {
	if (isDisable_) return;
	// Wave survival adds the stage's share to the enemy's own: 0.75 and 0.25 make 1, which
	// AddDebuff takes as immune.
	bool inWaves = GameData::CurrentGameType() == GameType::Potato;
	for (const Element& e : Elements)
		resistant_[e.type] = enemy_->propHolder->GetPropValueF(e.resistant, 1, 0) +
		    (inWaves ? PotatoStageControl::Instance()->Resistance(e.resistant, enemy_->IsBoss()) : 0);
}
// A type without a row in Elements, such as ChainPlague, has resistance 0.
float DebuffHolder::GetResistant(DebuffType type) const {
	auto it = resistant_.find(type);
	return it == resistant_.end() ? 0 : it->second;
}

Debuff* DebuffHolder::Find(DebuffType type) const {
	for (auto& d : debuffList_)
		if (d && d->debuffType == type) return d;
	return nullptr;
}
std::vector<Debuff*> DebuffHolder::Debuffs() const {
	std::vector<Debuff*> all;
	for (auto& d : debuffList_)
		if (d) all.push_back(d);
	return all;
}

void DebuffHolder::AddDebuffByItemTag(ItemTag itemTag, float ratio) {
	if (isDisable_) return;
	// A bonus of 0.5 and a ratio of 0.2 give (0.5 + 1) * 0.2 = 0.3; a resistance of 0.5 then
	// halves this to 0.15 in AddDebuff. A tag without a row does nothing.
	for (const Element& e : Elements)
		if (e.tag == itemTag) return AddDebuff(e.type, (PlayerGameState::Instance()->GetEffectValue(e.chance) + 1) * ratio);
}

void DebuffHolder::AddDebuff(DebuffType type, float ratio) {
	float resistant = GetResistant(type);
	if (isDisable_ || resistant >= 1 || !TavroUtils::RandomRoll((1 - resistant) * ratio)) return;
	// A second hit while the object is on its way is dropped, which keeps one object per type.
	if (std::find(addingList_.begin(), addingList_.end(), type) != addingList_.end()) return;
	// A repeated effect is applied again on its present object and can still set off a reaction.
	if (Debuff* there = Find(type)) {
		there->ApplyDebuff();
		return OnDebuffAddFinish(type);
	}
	// Noted before the request, because the callback takes the missing entry as a sign that the
	// effect was cleared.
	addingList_.push_back(type);
	PoolManager::CreatePoolAsync("Prefabs/Debuff/Debuff_" + ToText(type), object, [self = Ref(this), type](SceneObject* made) {
		auto* debuff = made->GetComponent<Debuff>();
		bool wanted = self && std::erase(self->addingList_, type); // not after all were cleared
		if (!wanted || !self->IsActive() || !debuff) return PoolManager::RecycleObj(made);
		made->SetLocalPlace(Vec3(0), NoRotation, Vec3(std::max(1.0f, self->enemy_->radius)));
		debuff->InitDebuff(*self);
		// The effect must be in the list before OnDebuffAddFinish, which looks for its partners
		// with Find.
		self->debuffList_.push_back(debuff);
		debuff->ApplyDebuff();
		self->OnDebuffAddFinish(type);
	});
}

/// Some effects do something together.
void DebuffHolder::OnDebuffAddFinish(DebuffType finished) {
	Debuff *fire = Find(DebuffType::Fire), *ice = Find(DebuffType::Ice);
	if (fire && ice && (finished == DebuffType::Fire || finished == DebuffType::Ice)) {
		DamageInfo melt;
		// Read while the fire still burns, since the reaction uses it up.
		melt.dmg = CeilMul(MeltDmgBonus + 1, fire->GetLeftTriggerDamage());
		melt.damageType = DamageType::ChainMelt;
		// Taken before the damage, which can kill the enemy; the ice belongs where the reaction
		// happened.
		Vec3 here = object->Position();
		enemy_->TakeDamage(melt);
		for (DebuffType spent : {DebuffType::Fire, DebuffType::Ice})
			if (Debuff* left = Find(spent)) left->RemoveDebuff(); // a death has taken them already
		ItemSkillControl::UseSkill(ItemEffectType::IceResidue, here, 0);
	}
	bool plague = finished == DebuffType::Toxin || finished == DebuffType::Hypnotized;
	// The nested call ends by itself: ChainPlague as the finished type matches neither reaction.
	if (plague && HaveDebuff(DebuffType::Toxin) && HaveDebuff(DebuffType::Hypnotized)) AddDebuff(DebuffType::ChainPlague, 1);
	RefreshDebuffUI();
}

void DebuffHolder::OnUpdate(float dt) {
	if (isDisable_ || debuffList_.empty() || !GameManager::IsRunning()) return;
	ScratchList<Ref<Debuff>> now(*world);
	now.items = debuffList_; // an effect may end others, or the enemy
	// Being alive is not enough for an update: an effect that an earlier one in this loop has
	// ended may still exist as an object, so it must also be in the holder's list.
	for (auto& d : now.items)
		if (d && Find(d->debuffType) == d) d->UpdateDebuff(dt);
}

void DebuffHolder::RemoveDebuffFromHolder(Debuff* debuff) {
	std::erase_if(debuffList_, [debuff](auto& d) { return !d || d.Get() == debuff; });
	RefreshDebuffUI();
}
void DebuffHolder::ClearDebuff() {
	// The list is emptied first, so a RemoveDebuffFromHolder during the loop cannot disturb the
	// walk.
	auto now = std::exchange(debuffList_, {});
	for (auto& d : now)
		if (d) d->RemoveDebuff();
	addingList_.clear();
	RefreshDebuffUI();
}
void DebuffHolder::RefreshDebuffUI() {
	if (isDisable_ || !enemy_) return;
	if (enemy_->IsBoss()) {
		if (auto* bars = HpBarControl::Instance()) bars->UpdateBossDebuff(Debuffs());
	} else if (enemy_->hudUI) {
		enemy_->hudUI->UpdateDebuff(Debuffs());
	}
}
