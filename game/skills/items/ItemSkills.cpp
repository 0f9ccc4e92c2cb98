/*
 * Gives the item skills their actions on top of ItemSkillBase. Timed ones use themselves from
 * SkillUpdate, while others wait for a fight to call them through ItemSkillControl, with a number
 * and often a place. A use starts the interval through the base before it acts. The shield and the
 * star run on states of their own instead of the base's chance and interval; stamina and insurance
 * keep their marks in the run, apart from the skill object.
 */
#include "game/skills/items/ItemSkills.h"

#include "engine/anim/Animator.h"
#include "engine/render/Particles.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/EventManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/effects/DeadRagdoll.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/flow/rules/StageControl.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/widgets/GainPopups.h"
#include "game/weapons/arms/SummonWeapon.h"
#include "game/weapons/shots/BulletBase.h"
#include "game/weapons/small/SmallWeapons.h"

using namespace GameConstant;

REGISTER_COMPONENT(PlacedItemSkill)
REGISTER_COMPONENT(TimedItemSkill)
REGISTER_COMPONENT(EffectSecondAddHpByRatio)
REGISTER_COMPONENT(ItemSkillAutoShit)
REGISTER_COMPONENT(ItemSkillChargeShield)
REGISTER_COMPONENT(ItemSkillStartLight)
REGISTER_COMPONENT(ItemSkillLuckyStar)
REGISTER_COMPONENT(ItemSkillThunderSpear)
REGISTER_COMPONENT(ItemSkillFrighten)
REGISTER_COMPONENT(ItemSkillIceResidue)
REGISTER_COMPONENT(HotIceCheck)
REGISTER_COMPONENT(ItemSkillXyzSummon)
REGISTER_COMPONENT(ItemSkillGyroscope)
REGISTER_COMPONENT(ItemSkillStamina)
REGISTER_COMPONENT(ItemSkillInsure)
REGISTER_COMPONENT(ItemSkillSoulSinger)

static constexpr float SongVolume = 0.7f;
static constexpr float SongFadeTime = 0.6f; // s

// ---- From time to time

void TimedItemSkill::SkillUpdate(float) {
	// CanUseSkill looks at the master player and IsPlayerAway at the controlled one, so neither
	// may be hidden.
	if (!IsPlayerAway() && CanUseSkill()) UseSkill(0);
}

void EffectSecondAddHpByRatio::UseSkill(int value) {
	// Leaves before the interval starts, so a heal is not used up where there is no enemy
	// container.
	if (!EnemyContainer::Instance()) return;
	ItemSkillBase::UseSkill(value);
	EventManager::TriggerEvent(EVENT_RESTORE_HP, TheRun().GetEffectValue(ItemEffectType::EffectSecondAddHpByRatio));
}

void ItemSkillAutoShit::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	DeadRagdoll::CreateDeadShit(object, Vec3(1));
}

// ---- Against hits

void ItemSkillChargeShield::CreateShield() {
	auto* party = PlayerContainer::Instance();
	// Without a master player there is no shield yet; the timer has run out by then, so
	// SkillUpdate tries again at each update.
	haveShield_ = party && party->MasterPlayer;
	// A ratio of 0.3 and 200 full health give a shield of about 60.
	if (haveShield_) shieldHp_ = CeilMul(shieldHpRatio, party->MasterPlayer->MaxHp);
	shieldGo->SetActive(haveShield_);
}
void ItemSkillChargeShield::UseSkill(int damage) {
	ItemSkillBase::UseSkill(damage);
	if (auto* animator = shieldGo->GetComponent<Animator>()) animator->SetTrigger("Hit");
	// The shield breaks below zero, not at it: with 30 left, a hit of 30 leaves 0 and it holds,
	// and the next hit of 1 breaks it. What a hit has beyond the shield's rest is not carried on
	// here.
	if ((shieldHp_ -= damage) >= 0) return;
	haveShield_ = false;
	nextCreateTime_ = shieldCreateTime;
	shieldGo->SetActive(false);
	BulletBase::Launch(shieldExplosionBulletGo, {object->Position()}, true, {.damageType = DamageType::Explosion});
}
void ItemSkillChargeShield::SkillUpdate(float dt) {
	if (!haveShield_ && (nextCreateTime_ -= dt) <= 0) CreateShield();
}

// State, timer and both effects change together here, so the idle effect belongs to Up and the hit
// effect to Struck.
void ItemSkillStartLight::Become(Star star, float seconds) {
	star_ = star;
	leftTime_ = seconds;
	star == Star::Up ? idleEffect->Play() : idleEffect->Clear();
	star == Star::Struck ? hittedEffect->Play() : hittedEffect->Stop();
}
void ItemSkillStartLight::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	// Further hits while Struck are still answered but do not lengthen the moment.
	if (star_ == Star::Up) Become(Star::Struck, invincibleTime);
}
void ItemSkillStartLight::SkillUpdate(float dt) {
	// Up has no time limit and waits for a hit. With the default times the star is then Struck for
	// 0.5 s, Gone for 5 s, and Up again.
	if (star_ == Star::Up || (leftTime_ -= dt) > 0) return;
	star_ == Star::Struck ? Become(Star::Gone, createTime) : Become(Star::Up, 0);
}

static int CurrentRoomOrWave() {
	if (GameData::CurrentGameType() == GameType::Potato) return PotatoStageControl::Instance()->Wave;
	if (GameData::CurrentGameType() == GameType::MainStageNew) return StageControl::CurrentPartNo();
	return EndlessStageControl::Instance()->TotalShowPartCount;
}
bool ItemSkillStamina::CanUseSkill() {
	int used = TheRun().staminaUsePartNo;
	// -1 stands for not used yet. With intervalPart 3 and a use in room 4, rooms 5 and 6 refuse
	// and room 7 allows it.
	return used == -1 || CurrentRoomOrWave() - used >= intervalPart;
}
void ItemSkillStamina::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	TheRun().staminaUsePartNo = CurrentRoomOrWave();
	ShowEffect(useEffect, {object->Position()});
}

void ItemSkillInsure::SkillUpdate(float) {
	// Nothing is marked while no revive can be added, so the one chance is kept for later.
	if (TheRun().insureUseCount > 0 || !TheRun().CanAddRebornCount()) return;
	TheRun().insureUseCount = 1;
	TheRun().AddTempRebornCount();
}

// ---- On enemies

void ItemSkillLuckyStar::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	auto* room = EnemyContainer::Instance();
	// An average of 40 gold at a scale of 0.1 throws about 4; a poor room, or none, still gives 1.
	LootControl::ThrowRes(LootObject::Gold, object->Position(), std::max(1, CeilMul(dropGoldScale, room ? room->avgGold : 0)));
}

void ItemSkillThunderSpear::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	smallRangeWeapon->SetDamageType(DamageType::ThunderSpear);
	smallRangeWeapon->Attack();
}

void ItemSkillFrighten::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	auto* room = EnemyContainer::Instance();
	if (!room) return;
	// Walks a copy, so that a change to the room's list during EnterFrighten does no harm.
	for (auto& enemy : std::vector(room->aliveEnemyList))
		if (enemy && enemy->IsActive && !enemy->IsAdEnemy && !enemy->IsSupportEnemy) enemy->EnterFrighten();
}

void ItemSkillIceResidue::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	smallIceWeapon->object->SetPosition(Flat(object->Position()) + Up);
	smallIceWeapon->UseMasterDmg = true;
	smallIceWeapon->cooldown = 0;
	// Chosen at each use, because hot ice may be gained or lost after the skill was made.
	smallIceWeapon->damageTags = TheRun().HaveEffect(ItemEffectType::HotIce) ? hotIceDamageTags : normalDamageTags;
	smallIceWeapon->Attack();
}
void HotIceCheck::OnEnable() { hotIceGo->SetActive(TheRun().HaveEffect(ItemEffectType::HotIce)); }

// ---- Balls of lightning

void ItemSkillXyzSummon::SkillUpdate(float dt) {
	leftInterval_ -= dt; // a second time: it looks twice in each interval
	if (CanUseSkill()) UseSkill(0);
}
void ItemSkillXyzSummon::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	auto* room = EnemyContainer::Instance();
	if (!room || !room->IsActive || room->friendEnemyList.size() < 2) return;
	summonWeapon->CheckAliveEnemy();
	if (std::ssize(room->lightningBallEnemyList) >= maxLightningBall) return;
	// A copy, as the deaths below may change the room's list.
	auto friends = room->friendEnemyList;
	std::erase(friends, nullptr);
	// Takes the first pair in list order that is close enough, not the closest, and merges one
	// pair per use. Friends at x 0 and x 4 are 4 apart, under the default 5, and the ball appears
	// at x 2; exactly 5 apart is too far.
	for (size_t i = 0; i < friends.size(); i++)
		for (size_t j = i + 1; j < friends.size(); j++) {
			Vec3 a = friends[i]->object->Position(), b = friends[j]->object->Position();
			if (Distance(a, b) >= friendDistance) continue;
			friends[i]->Dead({});
			friends[j]->Dead({});
			object->SetPosition((a + b) / 2.0f);
			return summonWeapon->Attack();
		}
}

void ItemSkillGyroscope::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	summonWeapon->ClearAliveEnemy();
	summonWeapon->Attack();
}

// ---- Songs

void ItemSkillSoulSinger::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	// The former song must end first: its effects would stay in the run otherwise, and its music
	// would be remembered as the room's.
	EndSong();
	auto drawn = world->random.PickByWeight(buffEffectData, [](auto& song) { return song.Weight; });
	if (drawn == buffEffectData.end()) return;
	// Points into buffEffectData, which must therefore not change while a song is held.
	song_ = &*drawn;
	roomMusic_ = Sound2D::GetBackground();
	Sound2D::PlayBackground(song_->buffMusic, SongVolume, SongFadeTime);
	for (const EffectData& effect : song_->buffEffectDatas) TheRun().AddTempEffectData(effect);
	SoulSingerTipPanel::ShowSoulBuff(song_->buffKey);
}

void ItemSkillSoulSinger::EndSong() {
	// Cleared at once, so a second call, as from OnDisable after the song has ended, removes no
	// effects twice.
	const SoulEffectData* song = std::exchange(song_, nullptr);
	auto* run = PlayerGameState::Instance();
	if (!song || !run) return;
	for (const EffectData& effect : song->buffEffectDatas) run->RemoveTempEffectData(effect);
	if (Sound2D::GetBackground() != song->buffMusic) return; // a new room has begun its own
	roomMusic_.empty() ? Sound2D::StopBackground() : Sound2D::PlayBackground(roomMusic_, SongVolume, SongFadeTime);
}
