/*
 * Turns a taken pickup into its effect: an amount booked, health, a magnet's pull, possession
 * time, the end of a stage or a panel. LootItem is the common entry, and each override removes its
 * own pickup, so a refused weapon, or a box touched while the game is not running, stays where it
 * is. Amounts go either to the run's temporary purse or to the lasting one; GainRes makes that
 * choice and LootRes adds its exceptions. PayAhead may book a LootRes before it arrives, and
 * isPaid_ then keeps LootItem from booking it twice.
 */
#include "game/flow/loot/Pickups.h"

#include "engine/anim/Animator.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/enemies/kinds/Runners.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/rooms/ModeCalls.h"
#include "game/flow/rooms/RoomFinish.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/ModeReach.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/hud/ResFlyTipTime.h"
#include "game/ui/widgets/PanelBase.h"
#include "game/ui/widgets/ResFlyTip.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(LootRes)
REGISTER_COMPONENT(LootHeart)
REGISTER_COMPONENT(LootMagnet)
REGISTER_COMPONENT(LootClock)
REGISTER_COMPONENT(LootKey)
REGISTER_COMPONENT(LootBossItem)
REGISTER_COMPONENT(LootBox)
REGISTER_COMPONENT(LootCardBox)
REGISTER_COMPONENT(LootShopBox)
REGISTER_COMPONENT(LootBossShopBox)
REGISTER_COMPONENT(LootSmallItem)

void GainRes(ResType type, int amount) {
	// Gold and hammers are temporary; every other type is lasting here, keys included. A key that
	// should count for the run only must be booked by the caller, as LootRes::LootItem does.
	if (type == ResType::Gold || type == ResType::Hammer)
		GameData::Instance()->AddTempRes(type, amount);
	else
		GameData::Instance()->AddResourceByType(type, amount);
	ResFlyTip::AddResTip(type, amount);
}

void GainPossessionTime(float seconds) {
	auto* party = PlayerContainer::Instance();
	if (!party || !party->IsControlled()) return;
	Sound2D::PlayEffect("Audio/getprop");
	party->SlavePlayer->AddAttachDuration(seconds);
	ResFlyTipTime::Show(int(seconds));
}

// ---- Resources

/// A lost chapter stage sums up what was picked up in it.
void LootRes::SumUp() const {
	// This comes on top of the lasting payment: FailPanel shows these temporary counts. It must
	// run once per piece, so either PayAhead or LootItem calls it, depending on isPaid_.
	if (GameData::CurrentGameType() == GameType::MainStage && (resType == ResType::Coin || resType == ResType::Diamond))
		GameData::Instance()->AddTempRes(resType, Price);
}

void LootRes::PayAhead() {
	bool lasts = resType != ResType::Gold && resType != ResType::Hammer && resType != ResType::Key;
	// The exchange stands last so that the flag is set only for a piece that is booked here. Gold,
	// hammers, keys and merge pieces leave it false and are paid on arrival; a second call finds
	// it true and pays nothing.
	if (!lasts || isMergeRes || std::exchange(isPaid_, true)) return;
	GameData::Instance()->AddResourceByType(resType, Price);
	SumUp();
}

void LootRes::LootItem() {
	if (isPaid_) {
		ResFlyTip::AddResTip(resType, Price);
	} else if (resType == ResType::Key && !isMergeRes) { // those from fights last for the run only
		GameData::Instance()->AddTempRes(resType, Price);
		ResFlyTip::AddResTip(resType, Price);
	} else {
		// A key gets here only as a merge piece and is then lasting. Under EffectZeroDollar gold
		// is still collected, but counts 0.
		GainRes(resType, resType == ResType::Gold && TheRun().HaveEffect(ItemEffectType::EffectZeroDollar) ? 0 : Price);
	}
	if (!isPaid_) SumUp();
	LootControl::Instance()->Clink();
	End();
}
void LootRes::EatByEnemy(EnemyChest& enemyChest) {
	if (resType == ResType::Gold) enemyChest.CollectGold(Price);
	End();
}
void LootRes::End() {
	// The callback is moved out before the call, so it runs once even if it leads back here, and
	// it sees the piece before Remove.
	if (auto callback = std::exchange(ED_OnLootRemove, {})) callback(*this);
	Remove();
}
void LootRes::OnDisable() {
	LootBase::OnDisable();
	// A piece disabled without End drops its callback unheard. Clearing both fields lets it be
	// enabled again as an unpaid one.
	ED_OnLootRemove = {};
	isPaid_ = false;
}

// ---- Helpers

void LootHeart::OnEnable() {
	LootBase::OnEnable();
	if (GameData::CurrentGameType() == GameType::EndlessStage && lootObject == LootObject::Heart)
		restoreRatio = BuilderDataControl::GetValue(BuilderItemType::BattleDropHeart);
	Ui::SetText(healText, [this] { return FillText(StringTemplate::TextOf("Rest:Heart"), {PercentText(restoreRatio)}); });
}
void LootHeart::LootItem() {
	Remove();
	Sound2D::PlayEffect("Audio/getprop");
	EventManager::TriggerEvent(EVENT_RESTORE_HP, restoreRatio);
	TheRun().TriggerCondition(ConditionType::OnGetHeart, 0);
	ModeCalls::RoomGave(lootObject == LootObject::HeartBox);
}

void LootMagnet::LootItem() {
	Remove();
	Sound2D::PlayEffect("Audio/world/magnet");
	LootControl::Instance()->CollectAll();
	TheRun().TriggerCondition(ConditionType::OnGetMagnet, 0);
}

void LootClock::LootItem() {
	Remove();
	GainPossessionTime(addTime);
}

// ---- What ends a stage or a zone

void LootKey::LootItem() {
	auto* party = PlayerContainer::Instance();
	// Without a party the flag stays false, so the key can still be taken later. There is no
	// Remove here, because OnUpdate needs the key to follow the player.
	if (!party || std::exchange(isLoot_, true)) return;
	party->HaveKey = true;
	TavroUtils::SetActive(lootEffectGo, false);
	Sound2D::PlayEffect("Audio/levelgetkey");
	for (RoomFinish* finish : world->FindAll<RoomFinish>())
		if (finish->object->Name() == "MainStageFinishLogic") return finish->GameFinish();
	LogWarning("请添加 MainStageFinishLogic");
}
void LootKey::OnUpdate(float) {
	auto* party = isLoot_ ? PlayerContainer::Instance() : nullptr;
	if (!party || !party->ControlledPlayerTrans()) return;
	// HaveKey going false is the sign that the key was used; only then does it leave the scene.
	if (!party->HaveKey) return Remove();
	object->SetPosition(party->ControlledPlayerTrans()->Position() + Up * 2.0f);
}

void LootBossItem::LootItem() {
	Remove();
	Sound2D::PlayEffect("Audio/levelgetkey");
	GainRes(resType, Price);
	LootControl::Instance()->Clink();
	ModeCalls::BossCardTaken();
}

// ---- Boxes

static constexpr float OneGrab = 3; // m around a box that is taken

void LootBox::LootItem() {
	if (!GameManager::IsRunning()) return; // it stays
	std::vector<LootBox*> boxes = {this};
	// Distance is measured from the box that was touched, not from box to box: with others at 2 m
	// and 4 m, only the nearer one comes along.
	for (LootBox* box : world->FindAll<LootBox>())
		if (box != this && box->IsLying() && FlatDistance(box->object->Position(), object->Position()) < OneGrab)
			boxes.push_back(box);
	// Contents are fetched before each Remove and run later, so a closure must carry copies of
	// what it needs and never the box itself.
	std::vector<std::function<void()>> contents;
	for (LootBox* box : boxes) contents.push_back(box->Content()), box->Remove();
	Sound2D::PlayEffect("Audio/getprop");
	for (auto& open : contents) ModalPanel::InTurn(open);
}

static void RummageInBox(int least, int most) {
	if (TheRun().HaveEffect(ItemEffectType::TrashCan)) GainRes(ResType::Gold, TavroUtils::RandomInt(least, most));
}

std::function<void()> LootCardBox::Content() const {
	return [kind = cardType] { ModeCalls::OfferCards(kind); };
}

std::function<void()> LootBossShopBox::Content() const {
	return [] {
		ModeCalls::OpenRelicShop();
		RummageInBox(30, 49);
	};
}

std::vector<LootShopBox::ShopBoxType> LootShopBox::Chances(ShopBoxType lastRewardType) {
	bool hasPartners = TheRun().GetHostageSlimeCount() > 0;
	int rescues = !hasPartners ? 4 : TheRun().IsHostageSlimeSlotFull() ? 1 : 2;
	int smithies = ModeReach::SmithyHasWork() && GameData::Instance()->GetTempResByType(ResType::Hammer) > 3;
	std::vector<ShopBoxType> entries;
	using enum ShopBoxType;
	// The last reward loses 2 from its weight. With no slimes, work for the smithy and 4 hammers,
	// the weights are 3, 4, 1 and 2, so the relic shop has 3 chances in 10; if it was last, 1 in
	// 8. The max stops a smithy's 1 - 2 from becoming a huge size_t. The relic shop keeps at least
	// one entry, so the list is never empty.
	for (auto [type, weight] : {std::pair(RelicShop, 3), {RescueSlime, rescues}, {Smithy, smithies}, {Elite, 2}})
		entries.insert(entries.end(), size_t(std::max(0, type == lastRewardType ? weight - 2 : weight)), type);
	return entries;
}

static void OpenShopBox(Vec3 at) {
	using Kind = LootShopBox::ShopBoxType;
	struct LastReward {
		Kind type = Kind::None;
	};
	World& world = *World::Current();
	// A reference into the world's own storage: the draw below reads the previous reward through
	// it and then overwrites it for the next box.
	Kind& drawn = world.Get<LastReward>().type;
	drawn = TavroUtils::RandomList(LootShopBox::Chances(drawn));
	if (drawn == Kind::RelicShop) ModeCalls::OpenRelicShop();
	if (drawn == Kind::Smithy) ModeCalls::OpenSmithy();
	if (drawn == Kind::Elite) ModeCalls::OpenEliteShop();
	if (drawn == Kind::RescueSlime)
		if (SceneObject* made = world.Instantiate("Prefabs/AllItem/Hostage/HostageSlime", {.pose = Pose{at}}))
			made->GetComponent<HostageSlime>()->Rescue();
	RummageInBox(20, 29);
}

std::function<void()> LootShopBox::Content() const {
	return [at = object->Position()] { OpenShopBox(at); };
}

void LootSmallItem::LootItem() {
	auto* slots = SonSlimeContainer::Instance();
	// Merging may free a slot, which is why the same question is asked again below.
	if (slots && !slots->CanLootSmallWeapon(lootObject)) slots->CheckAutoMergeWeapon();
	if (slots && slots->CanLootSmallWeapon(lootObject)) {
		Remove();
		slots->AddWeaponFollower(lootObject);
	} else if (lootAnimator && TavroUtils::CanClick("refuse" + std::to_string(Id()), 1)) {
		lootAnimator->SetTrigger("Fast");
	}
}
