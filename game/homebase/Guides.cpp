/*
 * Guides the player around home in three ways: an arrow that leads to the next place to visit, a
 * panel of newly unlocked items and relics, and notes that appear to who stands near. The arrow
 * keeps its chosen target in target_ until HideTip drops it, and while there is one, Point places
 * the arrow and its mark anew in each late update. Unlock events make it hide and choose again.
 * The panel is opened by a static check, which compares the number of finished runs with the one
 * stored when news was last shown.
 */
#include "game/homebase/Guides.h"

#include "engine/ui/Layout.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/homebase/Buildings.h"
#include "game/input/UIManager.h"
#include "game/missions/rules/TaskManager.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/widgets/OfferCard.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(MainBaseArrowTip)
REGISTER_COMPONENT(NewSkillPanel)

static constexpr const char* LastCheckStageKey = "LastCheckStage";

// ---- MainBaseArrowTip

void MainBaseArrowTip::OnEnable() {
	EventManager::StartListening(EVENT_UNLOCK_GAMETYPE, this, [this](GameType) { ChooseAgainIn(0.1f); });
	EventManager::StartListening(EVENT_BUILDING_UNLOCK, this, [this](BuilderItemType) { ChooseAgainIn(0.5f); });
}
void MainBaseArrowTip::OnDisable() {
	EventManager::StopListening(EVENT_UNLOCK_GAMETYPE, this);
	EventManager::StopListening(EVENT_BUILDING_UNLOCK, this);
}
void MainBaseArrowTip::OnStart() {
	HideTip();
	ShowTip();
}

// ShowTip keeps a target it already has, so the old one must be dropped before a new choice can be
// made. If two events come close together, the first timer to find a target settles it, and the
// later one changes nothing.
void MainBaseArrowTip::ChooseAgainIn(float realSeconds) {
	HideTip();
	world->After(this, realSeconds, [this] { ShowTip(); }).Real();
}

// The order is the priority. Until the first stage is finished the main stage wins over all else,
// then comes the first listed building that asks for the tip, then the main stage again between
// learning to merge and finishing the second stage. Null means that there is nothing to point to,
// and keeps arrow and mark hidden.
SceneObject* MainBaseArrowTip::ChooseTarget() const {
	GameData& data = *GameData::Instance();
	if (!data.IsGameProcessFinish(Process_FinishFirstStage)) return MainStageBuilding;
	for (auto& building : MainBaseBuildings)
		if (building && building->NeedShowTip()) return building->tipArrowPoint;
	bool isSecondRunDue =
	    data.IsGameProcessFinish(Process_FinishLearnMerge) && !data.IsGameProcessFinish(Process_FinishSecondStage);
	return isSecondRunDue ? MainStageBuilding.Get() : nullptr;
}

void MainBaseArrowTip::ShowTip() {
	if (target_) return;
	target_ = ChooseTarget();
	Ui::ShowAll({rootGo, rootArrowGo}, bool(target_));
	// Places them at once instead of at the next late update. It must follow ShowAll, as it may
	// switch the mark off again when the target is near.
	Point();
}

void MainBaseArrowTip::HideTip() {
	target_ = nullptr;
	Ui::ShowAll({rootGo, rootArrowGo}, false);
}

void MainBaseArrowTip::Point() {
	if (!target_) return;
	Vec3 from = followTrans->Position(), goal = target_->Position();
	object->SetPosition(from);
	rootArrowGo->SetPosition(goal);
	// The mark above has taken the target's full height; from here on that height must not count
	// in the distance or the arrow's direction.
	goal.y = 0;
	float distance = Distance(from, goal);
	if (distance > minDistance) rotateLayer->LookAt(goal);
	rootArrowGo->SetActive(distance > minDistance); // it would lie on his face
	// With the default 2 and 10 m, a distance of 6 gives (6 - 2) / 8 = 0.5 and so a scale of 1;
	// from 10 m on it stays at 2, and within 2 m it is 0.
	scaleLayer->SetLocalScale(Vec3(2 * std::clamp((distance - minDistance) / (maxDistance - minDistance), 0.0f, 1.0f)));
}

// ---- NewSkillPanel

void NewSkillPanel::CheckShowNewSkillPanel() {
	int runs = EndlessGameData::Instance().GetFinishStageNo();
	if (runs == GamePlayerPrefs::GetInt(LastCheckStageKey)) return;
	const auto& items = ItemDataControl::Instance()->itemDataList;
	std::vector<const ItemDataSO*> news;
	// as_const gives both pointers the same type, without which the braced list would not compile.
	for (auto* catalogue : {&items, &std::as_const(RelicDataControl::Instance()->itemDataList)})
		for (const ItemDataSO* item : *catalogue)
			if (item->IsUnlock() && !item->IsDefaultUnlock() && !item->IsUsed() && !item->hideInShowcase) news.push_back(item);
	// The count is stored only when a panel is there and has something to show; otherwise the next
	// call looks again.
	if (auto* panel = SceneInstance<NewSkillPanel>(); panel && !news.empty()) {
		GamePlayerPrefs::SetInt(LastCheckStageKey, runs);
		panel->ShowNewSkill(std::move(news));
	}
	// Comes after the panel, which marks what it shows as used, so the last new items can complete
	// the task in this same call. Relics don't count here.
	if (std::ranges::all_of(items, &ItemDataSO::IsUsed)) TaskManager::TaskFireMax(TaskName::UnlockAllSkill, 1);
}

void NewSkillPanel::ShowNewSkill(std::vector<const ItemDataSO*> items) {
	ItemDataControl::FinishSetNewItem();
	// Below, the first card is taken without a check, so an empty list must not get there.
	if (items.empty()) return Close();
	std::ranges::stable_sort(items, {}, &ItemDataSO::sortKey);
	Show();
	Ui::FillList(*parentGo, items, [](SceneObject& card, const ItemDataSO* item) {
		card.GetComponent<OfferCard>()->Show([item] { return Offer::Of(*item); });
		item->Use();
	});
	// Arranged now, because the width read below has to be that of the new cards.
	parentGo->GetComponent<Layout>()->Arrange();
	Rect& list = Rect::Of(*parentGo->Parent());
	list.SetWidth(std::min(list.Size().x, Rect::Of(*parentGo).Size().x)); // a few stand in the middle
	SceneObject* first = parentGo->Children().front();
	if (auto* navigation = GetComponent<UINavBind>()) navigation->firstSelectUIGo = first;
	world->Get<UiSystem>().Select(first);
}

// ---- NearNote

/// Shows a note in the world to who stands before it: those of all places together would be a crowd.
class NearNote : public Component {
	COMPONENT(NearNote, Component)

	Needed<SceneObject> note;
	Vec2 reach{2.3f, 7}; // m: to each side, and to the south
	FIELDS(note, reach)

	void OnLateUpdate(float) override {
		SceneObject* player = PlayerContainer::Steered();
		// With nobody steered the note stays as it was.
		if (!player) return;
		Vec3 way = player->Position() - object->Position();
		// The vector runs from this object to the player, so a negative z is south of it. With the
		// default reach, 2 m aside and 5 m south shows the note; 1 m north of it does not.
		note->SetActive(std::abs(way.x) < reach.x && way.z < 0 && way.z > -reach.y);
	}
};
REGISTER_COMPONENT(NearNote)
