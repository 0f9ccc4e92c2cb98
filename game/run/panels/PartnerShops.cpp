/*
 * Runs the panels for a run's partners: arming a rescued slime, raising weapons for hammers, and
 * making room when the party is full. In the last case SlimeFullPanel offers a reward or opens
 * SlimeFullChangePanel, which swaps a partner out and passes the new slime on to WeaponShop.
 * Smithy and SlimeFullChangePanel both choose by `chooseIndex_`, a place in the run's
 * SlimeWeaponDataList. Slimes are held as Ref and tested before use, and a second slime waits
 * while a panel is open.
 */
#include "game/run/panels/PartnerShops.h"

#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/rules/EndlessStageConfig.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/input/UIManager.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/rules/SkillControl.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/panels/UIModelControl.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/ResLook.h"

using namespace GameConstant;

REGISTER_COMPONENT(WeaponShop)
REGISTER_COMPONENT(PartnerPanel)
REGISTER_COMPONENT(Smithy)
REGISTER_COMPONENT(SlimeFullPanel)
REGISTER_COMPONENT(SlimeFullChangePanel)

static constexpr int TopOfferedLevel = 4;

// ---- A new partner's weapon

std::vector<int> WeaponShop::RollLevels(size_t offers, float geneValue) {
	// With 3 offers and a gene value of 4, rolls of 2, 0 and 1 give levels 3, 1 and 2. One level
	// of the budget is left and goes to the last offer: 3, 1, 3.
	int budget = int(std::nearbyint(geneValue));
	std::vector<int> levels(offers, 1);
	for (int& level : levels) {
		// Capped before it is charged, so the budget only loses what the offer really gets.
		int more = std::min(World::Current()->random.Int(0, budget), TopOfferedLevel - 1);
		level += more;
		budget -= more;
	}
	// The last offer is capped too, and what exceeds the cap is lost. The test keeps back() off an
	// empty list.
	if (offers) levels.back() = std::min(levels.back() + std::max(0, budget), TopOfferedLevel);
	return levels;
}

void WeaponShop::ShowWeaponShop(HostageSlime& slime) {
	if (IsOpen())
		return Open([this, next = Ref(&slime)] {
			// The slime may be gone when its turn comes.
			if (next) ShowWeaponShop(*next.Get());
		});
	slime_ = &slime;
	Show();
}

void WeaponShop::OnOpen() {
	if (!slime_) return Close();
	weapons_ = Reduced(TheRun().GetShopWeaponList()); // first: the gene's levels go to what is left
	// Runs parallel to `weapons_`: Pick reads both with one index, so they are always renewed
	// together.
	levels_ = RollLevels(weapons_.size(), GeneDataControl::GetGeneValue(GeneType::WeaponLevelUp));
	// With nothing to offer, the slime still enters the run's list, with the None weapon, and the
	// panel closes.
	if (weapons_.empty()) return OnWeaponChoose(*WeaponDataSO::None(), 0);
	LayWeapons();
	preview->ShowHostageSlime(slime_->SlimeLevel);
	world->Get<UiSystem>().Rest(); // "Swap", or the last slime's card, lay under the finger
}

void WeaponShop::LayWeapons() {
	std::vector<OfferTeller> offers;
	// Weapon and level are captured by value, so a change to `levels_` shows only after laying out
	// again, as UpdateWeapons does.
	for (size_t i = 0; i < weapons_.size(); i++)
		offers.push_back([weapon = weapons_[i], level = levels_[i]] { return Offer::Of(*weapon, level); });
	Lay(offers);
}

void WeaponShop::UpdateWeapons() {
	if (!IsOpen()) return;
	// Bounded by the weapon's own maximum, not by TopOfferedLevel, which limits only the roll.
	for (int& level : levels_) level = std::min(level + 1, WeaponDataSO::MaxLevel);
	LayWeapons();
}

void WeaponShop::OnWeaponChoose(const WeaponDataSO& weapon, int level) {
	if (slime_) TheRun().AddWeapon(slime_, &weapon, level, slime_->SlimeLevel);
	if (slime_ && weapon.weaponType != LootObject::None) slime_->GetSmallWeapon(weapon.weaponType, level);
	Close();
}

// ---- Choosing a partner

void PartnerPanel::ListPartners() {
	size_t count = TheRun().SlimeWeaponDataList.size();
	auto rows = Ui::ShowRows(*partnerList.Get(), count);
	for (size_t i = 0; i < rows.size(); i++) {
		auto* slot = rows[i]->GetComponent<LevelSlot>();
		slot->InitByWeapon(i);
		slot->OnChoose(this, [this, i] { ChooseWeapon(i); });
	}
	// Keeps the choice if it still exists, else takes the first. An empty list passes 0 as well,
	// so overrides must check the index.
	ChooseWeapon(chooseIndex_ < count ? chooseIndex_ : 0);
}

void PartnerPanel::ChooseWeapon(size_t index) {
	chooseIndex_ = index;
	for (LevelSlot* slot : partnerList->GetAllInChildren<LevelSlot>())
		slot->SetChosen(size_t(slot->object->SiblingIndex()) == index);
}

// ---- The smithy

/// Keys and pad begin at the first weapon that can be raised, or else at the way out.
void Smithy::OnOpen() {
	// CanUpgrade reads `chooseIndex_`, so the field itself is the loop counter. If no weapon
	// qualifies it ends past the list, and ListPartners sets it back to 0.
	chooseIndex_ = 0;
	while (chooseIndex_ < TheRun().SlimeWeaponDataList.size() && !CanUpgrade()) chooseIndex_++;
	ListPartners();
	if (auto* focus = GetComponent<UINavBind>()) focus->firstSelectUIGo = CanUpgrade() ? upgradeBtn : leaveBtn;
	rewardBtn->SetActive(TheRun().GetHostageSlimeCount() > 0);
	rewardAddCountText->SetText(FillText("+{0}", {TheRun().GetHostageSlimeCount()}));
}
void Smithy::OnClose() { GiveGiftOf(BuilderItemType::BattleSmithyUp, EndlessPartType::Screw); }

int Smithy::Cost() const {
	// The price is the present level: going from 3 to 4 costs 3 hammers. 0 means that nothing can
	// be sold, and hides the button.
	auto& partners = TheRun().SlimeWeaponDataList;
	if (chooseIndex_ >= partners.size()) return 0;
	HostageSlime* slime = partners[chooseIndex_].slime;
	return slime && slime->WeaponLevel < WeaponDataSO::MaxLevel ? slime->WeaponLevel : 0;
}
bool Smithy::CanUpgrade() const { return Cost() > 0 && GameData::Instance()->GetTempResByType(ResType::Hammer) >= Cost(); }

void Smithy::ChooseWeapon(size_t index) {
	// Must come first, since Cost and CanUpgrade go by the index it stores.
	PartnerPanel::ChooseWeapon(index);
	upgradeBtn->SetActive(Cost() > 0);
	upgradeCostText->SetText(FillText("-{0}", {Cost()}));
	TintPrice(*upgradeCostText.Get(), CanUpgrade());
	if (index >= TheRun().SlimeWeaponDataList.size()) return preview->Hide();
	auto [slime, weapon, ownLevel, slimeLevel] = TheRun().SlimeWeaponDataList[index];
	// The level shown may differ from the weapon's own, while Cost goes by its own.
	int level = TheRun().GetShownLevel(ownLevel);
	preview->ShowHostageSlimeWithWeapon(slimeLevel, weapon->weaponType, level);
	Offer shown = Offer::Of(*weapon, level);
	weaponName->SetText(shown.name);
	ShowStars(weaponStars, shown.stars);
	weaponDesc->SetText(weapon->weaponType == LootObject::None ? "" : WithPictures(weapon->GetDescWithNextLevel(level)));
}

void Smithy::OnUpgradeClick() {
	if (!IsOpen() || !Cost() || !TavroUtils::CanClick("Upgrade", 0.2f)) return;
	if (!CanUpgrade()) return FlyTipPanel::ShowFlyTip(TavroUtils::GetString("Tip:hammers"));
	// Paid before the level rises, because Cost follows the level: afterwards the same step from 3
	// would take 4.
	GameData::Instance()->UseTempRes(ResType::Hammer, Cost());
	TheRun().SlimeWeaponDataList[chooseIndex_].slime->LevelUpSmallWeapon(1);
	ListPartners();
	preview->ShowUpdateParticle();
	Sound2D::PlayEffect("Audio/UI/powerup");
}

void Smithy::OnRewardClick() {
	// The panel may be gone when the advert ends. The button being on serves as the mark that the
	// reward is still due.
	AdManager::Instance()->ShowIncentivizedAd("SmithyAdd", [self = Ref(this)](bool) {
		if (!self || !self->rewardBtn->IsActiveSelf()) return;
		self->rewardBtn->SetActive(false);
		GameData::Instance()->AddTempRes(ResType::Hammer, TheRun().GetHostageSlimeCount());
		if (self->IsOpen()) self->ListPartners();
	});
}

// ---- A full party

void SlimeFullPanel::Show(HostageSlime& slime) {
	if (IsOpen())
		return Open([this, next = Ref(&slime)] {
			if (next) Show(*next.Get());
		});
	slime_ = &slime;
	ModalPanel::Show();
}

void SlimeFullPanel::OnOpen() {
	if (!slime_) return Close();
	// Kept in a field, so that OnGetClick gives the very reward that was shown.
	reward_ = TavroUtils::RandomList(ResInfos);
	resIcon->SetPicture(ResLook::Of(reward_.resType).Icon());
	goldPriceText->SetText("+" + std::to_string(reward_.resValue));
	numberText->SetText(FillText("{0}/{0}", {SkillControl::GetMaxHostageSlimeSlotNumber()}));
	preview->ShowHostageSlime(slime_->SlimeLevel);
}

void SlimeFullPanel::OnGetClick() {
	// Emptying the field first makes a second click do nothing.
	HostageSlime* slime = std::exchange(slime_, nullptr);
	if (!slime) return;
	LootControl::ThrowRes(reward_.lootType, slime->object->Position(), reward_.resValue);
	// Shrinking starts after 0.5 and takes 1, so the slime is destroyed just as it reaches zero.
	world->tweens.Scale(slime->object, 0.0f, 1).Delay(0.5f);
	world->Destroy(slime->object, 1.5f);
	Close();
}

void SlimeFullPanel::OnChangeClick() {
	if (!slime_) return;
	// This one stays below: the player may come back to it, and a second slime waits for both.
	SlimeFullChangePanel::GetSlimeFullChangePanel()->Show(*slime_.Get(), [this] {
		// If the player backed out of the change, the slime is no follower and this panel stays
		// open.
		if (!std::ranges::count(PlayerContainer::Instance()->m_followItems, slime_)) return;
		slime_ = nullptr;
		Close();
	});
}

void SlimeFullChangePanel::Show(HostageSlime& slime, std::function<void()> closeAction) {
	slime_ = &slime;
	Open(std::move(closeAction));
}

void SlimeFullChangePanel::OnChangeClick() {
	HostageSlime* slime = std::exchange(slime_, nullptr);
	if (!slime) return;
	PlayerContainer& party = *PlayerContainer::Instance();
	// The old partner leaves first, so the newcomer finds a free place.
	party.RemoveFollowerByChange(int(chooseIndex_));
	party.AddFollower(slime);
	if (TheRun().HaveEffect(ItemEffectType::EffectNoWeapon))
		TheRun().AddWeapon(slime, nullptr, 1, slime->SlimeLevel);
	else
		WeaponShop::GetWeaponShop()->ShowWeaponShop(*slime);
	// The close action looks for the slime among the followers, so AddFollower has to come before
	// this.
	Close();
}
