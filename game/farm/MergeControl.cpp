/*
 * Runs one visit to the farm, from loading the saved herd to the last save on leaving. record_
 * holds the levels of what lives and lies here, while slimes_ and droppings_ refer to the objects
 * that show them; the two have to change together. A new slime is recorded by Enlist and then made
 * by Scatter, WalkIn or MakeSlime, and one that goes leaves both lists in Dismiss. Droppings are
 * also made up for time away, counted from a saved stamp that moves on whenever they change.
 */
#include "game/farm/MergeControl.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "engine/render/Particles.h"
#include "engine/ui/Graphic.h"
#include "game/core/EventManager.h"
#include "game/core/GameApplication.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/GameClock.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/effects/PlaceEffect.h"
#include "game/enemies/PatrolPath.h"
#include "game/farm/MergeBuildingLevel.h"
#include "game/farm/MergeGuide.h"
#include "game/farm/MergeSlime.h"
#include "game/farm/SlimeEgg.h"
#include "game/farm/SlimeShit.h"
#include "game/farm/panels/FarmPanels.h"
#include "game/farm/panels/Wardrobe.h"
#include "game/farm/rules/FarmDues.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/flow/loot/LootControl.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/missions/rules/TaskManager.h"
#include "game/skills/WingControl.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(MergeControl)
REGISTER_COMPONENT(MergeResManage)

static constexpr float SavedSlimeSpread = 10, BatchSpread = 4, DroppingSpread = 5; // m
static constexpr float FloorReach = 15, EntryStep = 0.2f; // m
static constexpr float NoticeDelay = 0.5f, PairInterval = 0.5f, FarmClickGap = 0.1f; // s
static constexpr int LessonEggLevel = 3, MostStartEggs = 2, DebugEggLevel = 13;
static constexpr size_t MostListedPairs = 3;

namespace {
/// The time that passed outside of the visit: it stood still, or only the network's answer told of it.
struct FarmAside {
	double seen = 0; // s that have brought what they bring with the game closed

	static FarmAside& Get() { return World::Current()->Get<FarmAside>(); }
	static double Total() { return DateUtils::GetTimeAside() + DateUtils::GetTimeCaughtUp(); }
	double Left() const { return Total() - seen; }
};
} // namespace

/// Up to now the farm has produced all that it could, but for the time aside.
static void SetLastShitTime() {
	// Time aside that hasn't been made up for yet stays owed: with 120 s left, the stamp lies two
	// minutes before now.
	DateTime upTo = DateUtils::GetDateTimeNowCheckCheat() + -FarmAside::Get().Left();
	GamePlayerPrefs::SetString(MergeControl::KEY_LAST_MAKE_SHIT_TIME, upTo.Text());
}

static void ProduceWhileAway(MergeControl& farm, double away) {
	const MergeResCreateSO& tuning = *MergeResCreateSO::Instance();
	int rolls = tuning.GetMaxShitCount(GameData::Instance()->GetMergeTopLevel()) - int(farm.Record().shitLevelList.size());
	// Each wait is taken off `away`, and a dropping is due while something remains: 100 s with
	// waits of 40 s give two, as the third wait ends at -20. `rolls` is the free room, and a roll
	// that picks no level uses it up as well. The stamp then moves on, so time beyond the room
	// isn't kept.
	for (; rolls > 0 && (away -= tuning.GetNextOfflineWaitTime()) > 0; rolls--)
		if (auto level = tuning.PickRandomShit(farm.Record().slimeLevelList))
			farm.CreateShit(*level, farm.AroundCentre(DroppingSpread), true);
	SetLastShitTime();
}

static void EraseFirstLevel(std::vector<int>& levels, int level) {
	// Takes out one entry, not all that are equal: {2, 2, 5} becomes {2, 5}. A level that isn't
	// listed changes nothing.
	if (auto found = std::ranges::find(levels, level); found != levels.end()) levels.erase(found);
}

MergeGuide& MergeControl::Guide() const { return *mergeGuide.Get(); }
SlimeRecyclePanel& MergeControl::RecyclePanel() const { return *slimeRecyclePanel.Get(); }
EggChangePanel& MergeControl::ChangePanel() const { return *eggChangePanel.Get(); }

// ---- A visit

/// A save may hold levels that no slime has.
static void KeepLevelsPossible(MergeGameData& herd) {
	// The levels choose templates later on, so 0 becomes 1 and one above the top becomes the top.
	auto mend = [](int& level) { level = std::clamp(level, 1, MergeResCreateSO::Instance()->MaxSlimeLevel); };
	std::ranges::for_each(herd.slimeLevelList, mend);
	std::ranges::for_each(herd.shitLevelList, mend);
	for (auto& egg : herd.hatchingEggDatas) mend(egg.eggLevel);
}

void MergeControl::OnCreate() {
	record_ = MergeGameData::LoadData(MergeGameDataKey);
	KeepLevelsPossible(record_);
	enteredAt_ = world->time.now;
	topLevel_ = GameData::Instance()->GetMergeTopLevel();
	// Time aside from before this visit lies within the span that LoadShit counts from the saved
	// stamp. Without this line OnUpdate would bring it a second time.
	FarmAside::Get().seen = FarmAside::Total();
	floor_ = surface->Area();
	EventManager::StartListening(EVENT_MERGE_TOPLEVEL_CHANGE, this, &MergeControl::OnTopLevelChange);
	EventManager::StartListening(EVENT_SLIME_SKIN_CHANGE, this, &MergeControl::InitShowSlime);
	EventManager::StartListening(EVENT_WING_SKIN_CHANGE, this, &MergeControl::InitShowWing);
	// At least 1, because SetBuyLevel clamps between 1 and this value, and std::clamp needs an
	// upper bound that isn't below the lower one.
	topBuySlimeLevel_ = std::max(1, MergeResCreateSO::Instance()->GetCurrentBuildingLevelData().maxSlimeLevel);
	SetBuyLevel(topBuySlimeLevel_);
	LootControl::Instance()->InitMerge(showSlimeStandPoint);
	FarmDues::Instance().PayAll(); // of a visit in which the program was killed
}

void MergeControl::OnStart() {
	const GameData& data = *GameData::Instance();
	// These levels are in the record already, so they are only placed. Enlist would add them
	// again, to the very list that this loop goes through.
	for (int level : record_.slimeLevelList) Scatter(level, SavedSlimeSpread, data.IsChooseGiftSlimeSkin(level));
	InitShowSlime();
	InitShowWing();
	Run(TakeInRescued());
	CheckHomeBtnRedDot();
	// Goes through a copy, so the loop holds even if making an egg changes the record's list.
	for (const auto& egg : std::vector(record_.hatchingEggDatas)) SlimeEgg::CreateEggInNest(*this, egg);
	CreateEgg();
	LoadShit();
	bool collectsNext =
	    data.IsGameProcessFinish(Process_FinishLearnMerge) && !data.IsGameProcessFinish(Process_FinishCollectPoop);
	// Has to follow LoadShit, which fills droppings_: the lesson needs something to collect.
	if (collectsNext && !droppings_.empty() && !mergeGuide->IsGuide()) mergeGuide->GuideCollect();
	TaskManager::TaskFireMax(TaskName::SlimeSkinLevel, data.GetMergeTopLevel());
	GameReportManager::Instance()->SetGameName("merge");
	GameReportManager::Instance()->ReportGameStart(0, 0);
}

void MergeControl::OnUpdate(float dt) {
	if (double aside = FarmAside::Get().Left(); aside > 0 && world->HasFocus()) {
		// Booked before anything is produced. CreateShit saves the stamp less the time still open,
		// so the other order would leave this time owed although it has been used.
		FarmAside::Get().seen += aside;
		ProduceWhileAway(*this, aside);
	}
	if (!isTouch_ && isShowLevel_ && (tipTimeCount_ += dt) >= hideLevelTime) ShowHint();
	if (IsAutoMergeEnable) AutoMergeSlime();
}

void MergeControl::OnDestroy() {
	// What must be kept comes before the return below, so it is also done when the whole program
	// ends.
	FarmDues::Instance().PayAll();
	SetLastShitTime();
	auto* reports = GameReportManager::Instance();
	if (!reports || !world->Find<GameApplication>()) return; // the program ends
	GameData::EngineAnalyticsCustom("MergeTime",
	    {{"mergeTime", std::to_string(int(world->time.now - enteredAt_))}, {"mergeCount", std::to_string(mergeCount_)},
	        {"collectCount", std::to_string(collectCount_)},
	        {"toplevel", std::to_string(GameData::Instance()->GetMergeTopLevel())}});
	reports->ReportGameComplete(0, 0);
}

// ---- The floor

Vec3 MergeControl::GetRandomPoint() const {
	Random& random = world->random;
	// The area is a plain box, so the point may lie where nobody can walk; OnFloor then moves it
	// to the nearest place within 15 m.
	return OnFloor({random.Range(floor_.min.x, floor_.max.x), 0, random.Range(floor_.min.z, floor_.max.z)}, FloorReach);
}
Vec3 MergeControl::AroundCentre(float radius, float reach) const {
	return OnFloor(Flat(floor_.Center()) + TavroUtils::RandomOnSphere(radius, true), reach);
}
Vec3 MergeControl::OnFloor(Vec3 point, float reach) const {
	Vec3 nearest;
	// With nothing walkable within reach the result is the origin, so callers get a point in any
	// case.
	return world->Get<Navigation>().NearestPoint(point, reach, &nearest) ? Flat(nearest) : Vec3(0);
}

// ---- Slimes come

Task MergeControl::TakeInRescued() {
	GameData& data = *GameData::Instance();
	MergeGameData& pocket = data.GetMergeInPocketData();
	KeepLevelsPossible(pocket);
	// Refers to the pocket's own list: SaveData writes what is taken out here, and a slime that is
	// added during a wait is still taken in.
	std::vector<int>& waiting = pocket.slimeLevelList;
	bool isNewcomer = !data.IsGameProcessFinish(Process_FinishLearnMerge);
	// A newcomer with one slime or none, counting both lists, has nothing to merge. Two more of
	// level 1 make sure of a pair.
	if (isNewcomer && record_.slimeLevelList.size() + waiting.size() <= 1) {
		waiting.insert(waiting.end(), {1, 1});
		pocket.SaveData();
	}
	// While this is false FarmPiece accepts no press, so a newcomer can't pick anything up until
	// the pocket is empty.
	CanMerge = !isNewcomer;
	for (;;) {
		co_await Seconds(freeAddTimeInterval);
		if (waiting.empty()) break;
		if (isBatchAddSlimes) {
			BatchAddNewSlime();
		} else {
			int level = waiting.front();
			waiting.erase(waiting.begin());
			AddNewSlime(level);
		}
		// Comes after Enlist has written the farm's record, so there is no moment at which a slime
		// is in neither save.
		pocket.SaveData();
	}
	CanMerge = true;
	if (!isNewcomer) co_return;
	co_await Until([this] { return FindTwins().first != nullptr; });
	// Asked again, because the player may have merged a pair during the wait, and Merge marks the
	// lesson as finished.
	if (!data.IsGameProcessFinish(Process_FinishLearnMerge)) mergeGuide->StartGuide();
}

void MergeControl::BatchAddNewSlime() {
	// Takes the whole list and leaves it empty, so the loop in TakeInRescued ends at its next turn
	// unless more have come.
	for (int level : std::exchange(GameData::Instance()->GetMergeInPocketData().slimeLevelList, {})) {
		Enlist(level);
		if (MergeSlime* slime = Scatter(level, BatchSpread, false)) slime->Born();
	}
}

void MergeControl::AddNewSlime(int slimeLevel) {
	Enlist(slimeLevel);
	// The paths take turns: with three of them the arrivals use 0, 1, 2 and 0 again. Without a
	// path the slime appears near the centre.
	if (PatrolPath* path = bornPath.empty() ? nullptr : bornPath[pathIndex_++ % bornPath.size()].Get())
		WalkIn(slimeLevel, *path);
	else
		Scatter(slimeLevel, BatchSpread, false);
}

void MergeControl::AddHatchedSlime(int eggLevel, PatrolPath& path, float delay) {
	// Recorded at once, although it may show only after the delay: if the visit ends before that,
	// the next one has it.
	Enlist(eggLevel);
	GameData::Instance()->SetMergeTopLevel(eggLevel);
	GameData::Instance()->FinishGameProcess(Process_FinishCollectEgg);
	if (delay <= 0) return WalkIn(eggLevel, path);
	// Holds a Ref, as the path may be gone when the time comes. The slime then stays in the record
	// and is placed on the next visit.
	world->After(this, delay, [this, eggLevel, way = Ref<PatrolPath>(&path)] {
		if (way) WalkIn(eggLevel, *way.Get());
	});
}

// Comes before the slime is made, so one whose template can't be created is missing from sight but
// not from the save.
void MergeControl::Enlist(int level) {
	record_.slimeLevelList.push_back(level);
	record_.SaveData();
	CheckHomeBtnRedDot();
}

MergeSlime* MergeControl::MakeSlime(const std::string& path, const Pose& pose) {
	SceneObject* made = world->Instantiate(path, {slimeRootGo, pose});
	// Null when the template gives no object or has no MergeSlime on it, so callers test the
	// result.
	auto* slime = made ? made->GetComponent<MergeSlime>() : nullptr;
	if (slime) slimes_.push_back(slime);
	// Starts the time of the levels anew, so they stay readable for a while after each arrival.
	ShowLevels();
	return slime;
}
MergeSlime* MergeControl::Scatter(int level, float radius, bool gift) {
	Pose pose{AroundCentre(radius), Euler({0, world->random.Int(0, 360), 0})};
	MergeSlime* slime = MakeSlime(MergeSlime::PathOf(level, gift), pose);
	if (slime) slime->GotoNextPlace();
	return slime;
}
void MergeControl::WalkIn(int level, const PatrolPath& path) {
	Pose pose{path.object->Position() - Forward * EntryStep, LookRotation(-Forward)};
	if (MergeSlime* slime = MakeSlime(MergeSlime::PathOf(level), pose)) slime->GotoMergePlace(path);
}

// ---- Slimes go

void MergeControl::Merge(MergeSlime& first, MergeSlime& second) {
	// The two levels aren't compared here: the caller has to bring twins, as FindTwins does.
	// Slimes of the top level stay as they are.
	if (first.Level() >= MergeResCreateSO::Instance()->MaxSlimeLevel || !first.CanMerge() || !second.CanMerge()) return;
	int level = first.Level() + 1;
	Pose pose{first.object->Position(), first.object->Rotation()};
	Dismiss(first, pose.position);
	Dismiss(second, pose.position);
	// This is the first save since the twins were taken out. Two slimes of level 3 leave and one
	// of level 4 comes in a single write, so no save holds half a merge.
	Enlist(level);
	mergeCount_++;
	if (MergeSlime* merged = MakeSlime(MergeSlime::PathOf(level), pose)) {
		merged->GotoNextPlace();
		merged->BigScale();
	}
	CreateShit(level, pose.position, false);
	PlaceEffect("Effect/Prefabs/mergeboom", pose.position);
	Sound2D::PlayEffect("Audio/slime/merge_leave");
	GameData::Instance()->SetMergeTopLevel(level);
	GameData::Instance()->FinishGameProcess(Process_FinishLearnMerge);
	mergeGuide->EndGuideMerge();
}

void MergeControl::Recycle(MergeSlime& slime) {
	GameData::EngineAnalyticsCustom("recycleSlime", {{"slimeLevel", std::to_string(slime.Level())}});
	Dismiss(slime, slime.object->Position());
	// Dismiss doesn't save, which lets Merge write once for both twins; here the save has to
	// follow.
	record_.SaveData();
	CheckHomeBtnRedDot();
}

void MergeControl::Dismiss(MergeSlime& slime, Vec3 into) {
	EraseFirstLevel(record_.slimeLevelList, slime.Level());
	// Off the list before it vanishes, so it is no longer found as a twin or given a hint.
	std::erase_if(slimes_, [&](const auto& other) { return other.Get() == &slime; });
	slime.VanishInto(into);
}

std::pair<MergeSlime*, MergeSlime*> MergeControl::FindTwins() const {
	std::vector<MergeSlime*> free;
	for (MergeSlime* slime : slimes_)
		if (slime->CanAutoMerge()) free.push_back(slime);
	// Sorting puts equal levels side by side, and the first equal neighbours are the lowest pair:
	// 4, 2, 4, 2 becomes 2, 2, 4, 4 and gives the twos. Without a pair both pointers are null.
	std::ranges::stable_sort(free, {}, &MergeSlime::Level);
	auto first = std::ranges::adjacent_find(free, {}, &MergeSlime::Level);
	if (first == free.end()) return {};
	return {first[0], first[1]};
}
MergeSlime* MergeControl::AutoMergeSlime() {
	// A refusal here gives null, just like a farm without twins, so callers can't tell the two
	// apart.
	if (!TavroUtils::CanClick("AutoMergeSlime", PairInterval)) return nullptr;
	auto [from, to] = FindTwins();
	if (from) from->AutoMerge(*to);
	return from;
}
void MergeControl::AutoMergeSlimes() {
	// Forgets the slimes that are gone or no longer on their way to a twin. What remains are the
	// pairs under way, and a new one starts only while there are fewer than three.
	std::erase_if(fromSlimeList_, [](const auto& from) { return !from || !from->IsAutoMerge(); });
	if (fromSlimeList_.size() >= MostListedPairs) return;
	if (MergeSlime* from = AutoMergeSlime()) fromSlimeList_.push_back(from);
}

// ---- Droppings

bool MergeControl::HasRoomForShit() const {
	return int(record_.shitLevelList.size()) <
	    MergeResCreateSO::Instance()->GetMaxShitCount(GameData::Instance()->GetMergeTopLevel());
}
void MergeControl::CreateShit(int level, Vec3 position, bool isLoading) {
	// For a new dropping, which has to enter the record. LoadShit calls PlaceShit alone for those
	// that are in it already.
	record_.shitLevelList.push_back(level);
	SaveDroppings();
	PlaceShit(level, position, isLoading);
}
void MergeControl::PlaceShit(int level, Vec3 position, bool isLoading) {
	if (SlimeShit* shit = SlimeShit::Create(*shitRootGo, level, position, isLoading)) droppings_.push_back(shit);
}
void MergeControl::RemoveShitData(SlimeShit& shit) {
	// The object is found by its identity, but the record knows levels only, so any one entry of
	// the same level goes with it.
	std::erase_if(droppings_, [&](const auto& other) { return other.Get() == &shit; });
	EraseFirstLevel(record_.shitLevelList, shit.Level());
	SaveDroppings();
	collectCount_++;
}
/// With the time: else a visit in which the program is killed would produce once more, as time away.
void MergeControl::SaveDroppings() {
	record_.SaveData();
	SetLastShitTime();
}

void MergeControl::LoadShit() {
	// Has to run before ProduceWhileAway, which records and places its own: the other way round
	// these would be placed twice.
	for (int level : record_.shitLevelList) PlaceShit(level, AroundCentre(DroppingSpread), true);
	DateTime left = DateUtils::GetTimeByKey(KEY_LAST_MAKE_SHIT_TIME);
	// Without a stamp there is no span to make up for, so the count begins now.
	if (left == DateTime()) return SetLastShitTime(); // a first visit
	ProduceWhileAway(*this, DateUtils::GetDateTimeNowCheckCheat() - left);
}

// ---- Eggs

void MergeControl::CreateEgg() {
	const GameData& data = *GameData::Instance();
	const MergeResCreateSO& tuning = *MergeResCreateSO::Instance();
	if (data.GetMergeTopLevel() < tuning.StartMergeLevel) return;
	// Until the egg lesson is finished, a visit brings this one egg of a fixed level in place of
	// the random ones.
	if (!data.IsGameProcessFinish(Process_FinishGetEgg)) {
		if (SlimeEgg* egg = SlimeEgg::CreateEggInGround(*this, LessonEggLevel)) mergeGuide->StartGuideEgg(*egg);
		return;
	}
	// One egg more than the nest count, but two at most: 0 gives 1, 1 gives 2 and 5 still gives 2.
	// A draw of level 0 below brings no egg and still uses up its turn.
	int eggs = std::clamp(data.GetMergeNestCount() + 1, 0, MostStartEggs);
	LogTrace("Prepare Create Egg:" + std::to_string(eggs));
	for (; eggs > 0; eggs--)
		if (int level = tuning.GetRandomEggByTopLevel(data.GetMergeTopLevel())) SlimeEgg::CreateEggInGround(*this, level);
}
void MergeControl::DebugAddEgg() { SlimeEgg::CreateEggInGround(*this, DebugEggLevel); }

SlimeNest* MergeControl::Nest(int nestNo) const {
	return TavroUtils::FindComponent<SlimeNest>(*eggRootGo, "nest" + std::to_string(nestNo));
}
void MergeControl::ShowNestTip(bool shown) const {
	for (SlimeNest* nest : eggRootGo->GetAllInChildren<SlimeNest>()) nest->ShowMergeTip(shown);
}

// ---- Buying

void MergeControl::BuyNewSlime() {
	if (!TavroUtils::CanClick("AddSlime", FarmClickGap)) return;
	GameData& data = *GameData::Instance();
	int price = MergeResCreateSO::Instance()->GetSlimePrice(currentBuySlimeLevel_);
	if (!CanPay(ResType::Diamond, price)) {
		// The tip has a key and a gap of its own, 1 s against 0.1 s for the button, so quick
		// presses don't pile up tips.
		if (TavroUtils::CanClick("Tip:diamonds", 1)) FlyTipPanel::ShowFlyTip(ShortageOf(ResType::Diamond, "Tip:diamonds"));
		return;
	}
	data.UseResourceByType(ResType::Diamond, price);
	AddNewSlime(currentBuySlimeLevel_);
	BuyNewSlimeEffect->Play();
	if (Animator* house = building->HouseAnimator()) house->SetTrigger("Buy");
	buySlimeBtnAnimator->SetTrigger("Buy");
	Sound2D::PlayEffect("Audio/buy/buy_goobin");
	DailyTaskManager::TaskFireOnce(DailyTaskName::BuySlime);
	data.FinishGameProcess(Process_FinishBuySlime);
}
void MergeControl::BuyLevelUp() {
	if (TavroUtils::CanClick("Up", FarmClickGap)) SetBuyLevel(currentBuySlimeLevel_ + 1);
}
void MergeControl::BuyLevelDown() {
	if (TavroUtils::CanClick("Down", FarmClickGap)) SetBuyLevel(currentBuySlimeLevel_ - 1);
}
void MergeControl::SetBuyLevel(int level) {
	// The clamped level is what is kept, so a step beyond either end changes nothing. At the ends
	// the matching arrow is hidden, and with a top level of 1 both are.
	level = currentBuySlimeLevel_ = std::clamp(level, 1, topBuySlimeLevel_);
	buySlimeDiamondText->SetText(std::to_string(MergeResCreateSO::Instance()->GetSlimePrice(level)));
	buyLevelText->SetText(FarmLevelText(level));
	buySlimeIcon->SetPicture(GameData::SkinIconPath(level));
	buyLevelDownBtn->SetActive(level > 1);
	buyLevelUpBtn->SetActive(level < topBuySlimeLevel_);
}

// ---- Skins

void MergeControl::OpenSkin() {
	skinPanel->Show();
	skinNewGo->SetActive(false);
}
void MergeControl::OnTopLevelChange() {
	int level = GameData::Instance()->GetMergeTopLevel();
	// Keeps the level that was known before, as the event brings none. A jump from 4 to 7 is thus
	// handled as one range, for the rewards and for the panel.
	int before = std::exchange(topLevel_, level);
	for (const auto& reward : MergeResCreateSO::Instance()->RewardsUpTo(level, before))
		FarmDues::Instance().Owe(reward.resType, reward.resCount);
	world->After(this, NoticeDelay, [this, level, before] { newSkinPanel->ShowByLevel(level, before); });
}

void MergeControl::InitShowSlime() {
	const GameData& data = *GameData::Instance();
	// A chosen skin whose template doesn't exist is shown as skin 1, and the name below goes with
	// what is shown.
	int skinNo = world->assets.Exists(MergeSlime::PathOf(data.GetSlimeSkinNo())) ? data.GetSlimeSkinNo() : 1;
	world->Destroy(showSlime_);
	showSlime_ = world->Instantiate(MergeSlime::PathOf(skinNo, data.IsChooseGiftSlimeSkin(skinNo)), {showSlimeStandPoint});
	Ui::SetText(slimeNameTMP, [skinNo] { return StringTemplate::TextOf("slimeName" + std::to_string(skinNo)); });
}
void MergeControl::InitShowWing() {
	TavroUtils::DestoryAllChildren(*skillPoint);
	WingControl::LoadModelWing(skillPoint);
}

// ---- Hints

void MergeControl::CheckHomeBtnRedDot() {
	GameData& data = *GameData::Instance();
	bool canBuy = CanPay(ResType::Diamond, GameConfig::Instance()->mergeAddSlimePrice);
	// The dot lights when nothing is left to do here: no slime waits in the pocket, there are no
	// diamonds for another and the record holds no pair.
	HomeBtnRedDot->SetActive(data.GetMergeInPocketData().slimeLevelList.empty() && !canBuy && !record_.CanPair());
}

void MergeControl::Touched(const MergeSlime* slime) {
	isTouch_ = true;
	ShowLevels();
	// A slime of the top level can't merge, so its equals aren't marked as targets.
	if (slime->Level() >= MergeResCreateSO::Instance()->MaxSlimeLevel) return;
	for (MergeSlime* other : slimes_)
		if (other != slime && other->Level() == slime->Level()) other->ShowMergeTip(true);
}
void MergeControl::Released() {
	isTouch_ = false;
	tipTimeCount_ = 0;
	// Clears the marker on all slimes, as those marked by Touched aren't remembered.
	for (MergeSlime* slime : slimes_) slime->ShowMergeTip(false);
}

void MergeControl::ShowLevels() {
	tipTimeCount_ = 0;
	// If the levels are showing already, only their time starts anew. Otherwise the happy face
	// from ShowHint has to go first.
	if (std::exchange(isShowLevel_, true)) return;
	if (showEmojiSlime_) showEmojiSlime_->ShowEmoji(false);
	for (MergeSlime* slime : slimes_) slime->ShowLevel(true);
}
/// The levels fade, and the best slime that has a twin looks happy.
void MergeControl::ShowHint() {
	isShowLevel_ = false;
	MergeSlime* best = nullptr;
	for (MergeSlime* slime : slimes_) {
		slime->ShowLevel(false);
		// Twins are counted in the record, so one that is still to appear counts too. With levels
		// 5, 3, 3, 2 and 2 the 5 has no twin and a 3 is chosen; among equals the first in the list
		// stays.
		if ((!best || slime->Level() > best->Level()) && std::ranges::count(record_.slimeLevelList, slime->Level()) > 1)
			best = slime;
	}
	// Remembered, also when it is null, so that ShowLevels can take the face away again.
	showEmojiSlime_ = best;
	if (best) best->ShowEmoji(true);
}
