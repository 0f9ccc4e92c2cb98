/*
 * Runs the blind box skill, from dropping a box to its last shot. Each Fire takes a box from the
 * pool, puts it near the skill's object and gives it a copy of the current skill data. The box
 * draws its cards at once, and Show then plays them, fires one volley, adds a laser for three of a
 * kind and returns the box to the pool. The explosion of the branch is separate: DebuffExplosion
 * has to be called for a hit enemy, and uses the skill's own weapon.
 */
#include "game/skills/upgrades/BlindBox.h"

#include <algorithm>

#include "engine/render/MeshShape.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/skills/items/SkillParts.h"
#include "game/weapons/Hits.h"
#include "game/weapons/small/SmallWeapons.h"

REGISTER_COMPONENT(UpgradeSkillBlindBox)
REGISTER_COMPONENT(BlindBoxControl)

namespace {
constexpr std::array BoxElements{
    DebuffType::Thunder, DebuffType::Fire, DebuffType::Ice, DebuffType::Water, DebuffType::Toxin, DebuffType::Hypnotized};
constexpr std::array BoxElementTags{
    ItemTag::Thunder, ItemTag::Fire, ItemTag::Ice, ItemTag::Water, ItemTag::Toxin, ItemTag::Hypnotized};
constexpr size_t ElementsInABox = 4;
constexpr int CardsForLaser = 3;
constexpr int CardFlips = 20;
constexpr float CardFlipTime = 0.05f, CardShowTime = 1.8f; // s
constexpr float BoxShotTime = 0.3f, BoxLaserTime = 0.8f, BoxIdleTime = 0.5f; // s

std::string CardIconOf(DebuffType element) { return "UI/Texture/UITexture/skillshop/debuff_icon/icon_Debuff" + ToText(element); }
} // namespace

// ---- The skill

void UpgradeSkillBlindBox::Fire() {
	auto* box = blindBoxGo ? Take<BlindBoxControl>(blindBoxGo.Path(), EnemyContainer::Instance()->object) : nullptr;
	if (!box) return;
	box->object->SetPosition(BuildingSiteNear(*object));
	box->SetupBlindBox(SkillData);
}

void UpgradeSkillBlindBox::DebuffExplosion(Vec3 position, int debuffCount) {
	if (!SkillData.bigExplosionSwitch || debuffCount < SkillData.debuffCount) return;
	explosionWeapon->object->SetPosition(position);
	// The tag is replaced for each explosion, so each one carries a single random element.
	explosionWeapon->damageTags = {{world->random.Pick(BoxElementTags), 1}};
	AttackWith(*explosionWeapon, explosionMasterDmgRatio * (1 + SkillData.skillDmgAdd));
}

std::vector<std::string> UpgradeSkillBlindBox::CheckConfig() const {
	std::vector<std::string> faults = TimedSkill::CheckConfig();
	// Looks at the template itself, so a missing element is found without putting a box into play.
	auto* box = blindBoxGo ? blindBoxGo->Original()->GetComponent<BlindBoxControl>() : nullptr;
	for (DebuffType element : BoxElements)
		if (!box || !box->Find(element)) faults.push_back("its box has no shots of " + ToText(element));
	return faults;
}

// ---- The box

void BlindBoxControl::SetupBlindBox(const BlindBoxData& data) {
	data_ = data;
	std::vector<DebuffType> offered(BoxElements.begin(), BoxElements.end());
	TavroUtils::Reshuffle(offered);
	// The shuffle decides which four elements stay; every card of this box comes from them.
	offered.resize(ElementsInABox);
	// A pooled box still holds the cards of its last use.
	cards_.clear();
	// Elements may repeat, which three of a kind depends on. Nine cards over four elements are
	// bound to hold three alike.
	for (int i = 0; i < data.cardCount; i++) cards_.push_back(TavroUtils::RandomList(offered));
	Run(Show());
}

DebuffType BlindBoxControl::LaserOf(const std::vector<DebuffType>& cards) {
	DebuffType laser = DebuffType::None;
	// The find lets each element count only at its first appearance, and a later one overwrites
	// the laser. Fire, Ice, Ice, Fire, Fire, Ice has three of both and gives Ice, which appeared
	// second.
	for (auto card = cards.begin(); card != cards.end(); ++card)
		if (std::ranges::find(cards, *card) == card && std::ranges::count(cards, *card) >= CardsForLaser) laser = *card;
	return laser;
}

const BlindBoxControl::BlindBulletData* BlindBoxControl::Find(DebuffType element) const {
	auto it = std::ranges::find(allBullet, element, &BlindBulletData::debuffType);
	return it == allBullet.end() ? nullptr : &*it;
}

Task BlindBoxControl::Show() {
	ShowEffect(createParticle, {object->Position()});
	// Also hides cards that an earlier use of the box had shown.
	for (size_t i = 0; i < cardGoList.size(); i++) TavroUtils::SetActive(cardGoList[i], i < cards_.size());
	for (size_t i = 0; i < std::min(cards_.size(), cardSpriteList.size()); i++)
		Run(SpriteChangeAni(cardSpriteList[i], cards_[i]));
	// The flips take 20 times 0.05 s, about 1 s, so the final pictures stand for some 0.8 s before
	// the shots.
	co_await Seconds(CardShowTime);
	FireNormalWeapon();
	co_await Seconds(BoxShotTime);
	// Without three of a kind this looks up None and normally finds nothing. A box lasts about 2.9
	// s with a laser and 2.6 s without.
	const BlindBulletData* laser = Find(LaserOf(cards_));
	if (laser) FireSuperWeapon(*laser);
	co_await Seconds(laser ? BoxLaserTime : BoxIdleTime);
	// Has to be last: after this the object may be handed out again as another box.
	PoolManager::RecycleObj(object);
}

Task BlindBoxControl::SpriteChangeAni(Ref<MeshShape> picture, DebuffType element) {
	// The picture is tested again after each wait, as it may be gone by then.
	for (int flip = 0; flip < CardFlips && picture; flip++) {
		picture->texture = CardIconOf(world->random.Pick(BoxElements));
		co_await Seconds(CardFlipTime);
	}
	if (picture) picture->texture = CardIconOf(element);
}

void BlindBoxControl::FireNormalWeapon() {
	// The two lists run in parallel, a shot and its tags at the same index, so an element without
	// data is left out of both.
	std::vector<std::string> shots;
	std::vector<std::vector<DamageTag>> tags;
	for (DebuffType card : cards_)
		if (const BlindBulletData* element = Find(card)) {
			shots.push_back(element->bulletPrefab.Path());
			tags.push_back(TagsOf(*element));
		}
	Prepare(*normalWeapon, normalWeaponMasterDmgRatio);
	normalWeapon->Attack(std::move(shots), std::move(tags));
}

void BlindBoxControl::FireSuperWeapon(const BlindBulletData& element) {
	// Shot, tags and aim must all be set before Attack, as the one weapon serves every element.
	superWeapon->mBulletGo = element.laserPrefab.Path();
	superWeapon->damageTags = TagsOf(element);
	Prepare(*superWeapon, superWeaponMasterDmgRatio);
	superWeapon->Attack();
}

void BlindBoxControl::Prepare(SmallRangeWeapon& weapon, float damageRatio) const {
	weapon.SetDamageType(DamageType::BlindBox);
	// Set from the base ratio each time, so a reused box doesn't pile up bonuses: 3 with
	// skillDmgAdd 0.5 gives 4.5.
	weapon.MasterDmgRatio = damageRatio * (1 + data_.skillDmgAdd);
	auto* room = EnemyContainer::Instance();
	// Without an enemy in range the weapon keeps its direction and still fires.
	if (EnemyBase* target = room ? room->GetNearestTarget(object->Position(), weapon.searchRange, {}, true) : nullptr)
		weapon.object->SetRotation(LookRotation(Flat(target->object->Position() - object->Position())));
}

std::vector<DamageTag> BlindBoxControl::TagsOf(const BlindBulletData& element) const {
	// Works on a copy, or each volley would raise the configured chance further. A triggerRatio of
	// 0.2 with debuffMulti 0.5 becomes 0.3.
	std::vector<DamageTag> tags = element.damageTags;
	for (DamageTag& tag : tags) tag.triggerRatio *= 1 + data_.debuffMulti;
	return tags;
}
