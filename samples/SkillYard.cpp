#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "samples/FiringRange.h"

/// Runs the scene samples/skills: its lists hand out every skill card, item and body, and opponents keep coming to try
/// them on. Bodies have their charged attack there, gene or not.
class SkillYard : public Component {
	COMPONENT(SkillYard, Component)

	Needed<SceneObject> cardList, itemList, bodyList;
	Asset<Template> row;
	std::vector<std::string> opponents; // roles
	int opponentCount = 7;
	float opponentDistance = 8; // m from the middle, where they appear
	FIELDS(cardList, itemList, bodyList, row, opponents, opponentCount, opponentDistance)

	/// One more copy of the item or relic with this key.
	void Take(const std::string& key) {
		auto found = std::ranges::find(items_, key, [](auto& entry) { return entry.first->key(); });
		if (found == items_.end()) return LogError("there is no item '" + key + "'");
		auto [item, count] = *found;
		if (!item->limit || TheRun().GetItemCount(item) < item->limit) TheRun().AddItem(item);
		count->SetText(std::to_string(TheRun().GetItemCount(item)));
	}
	void DropAll() {
		for (auto& [item, count] : items_) {
			while (TheRun().GetItemCount(item) > 0) TheRun().RemoveItem(item);
			count->SetText("");
		}
	}
	/// Cards, items, bodies; any other number hides all three.
	void ShowList(int index) {
		for (SceneObject* list : {cardList.Get(), itemList.Get(), bodyList.Get()}) list->SetActive(index-- == 0);
	}
	OPERATIONS(Take, DropAll, ShowList)

	void OnCreate() override {
		GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage); // status effects need a run
		ReleaseSkillControl::Instance()->isLent = true;
	}
	void OnDestroy() override {
		if (auto* release = ReleaseSkillControl::Instance()) release->isLent = false;
	}
	void OnStart() override {
		for (auto* list : {&ItemDataControl::Instance()->itemDataList, &RelicDataControl::Instance()->itemDataList})
			for (const ItemDataSO* item : *list) AddItemRow(*item);
		for (auto& info : RoleTypeSO::Instance()->RoleInfos) {
			if (!info.canPossess) continue;
			AddRow(*bodyList, info.icon.Path(), info.roleTypeName, "",
			    [this, type = info.roleType] { GetComponent<FiringRange>()->Become(type); });
		}
		Run(BringOpponents());
	}

	void AddItemRow(const ItemDataSO& item) {
		bool isCard = item.IsEffectCard || item.key().find("_Branch") != std::string::npos;
		SceneObject& made = AddRow(isCard ? *cardList : *itemList, item.GetIconPath(), item.GetItemName(), item.GetItemDesc(),
		    [this, key = item.key()] { Take(key); });
		items_.emplace_back(&item, TavroUtils::FindComponent<Text>(made, "Right"));
	}
	SceneObject& AddRow(SceneObject& list, const std::string& icon, const std::string& name, const std::string& text,
	    std::function<void()> pick) {
		SceneObject& made = *world->Instantiate(*row, {list.FindDeep("Content")});
		TavroUtils::FindComponent<Image>(made, "Icon")->SetPicture(icon);
		TavroUtils::FindComponent<Text>(made, "Name")->SetText(name);
		TavroUtils::FindComponent<Text>(made, "Text")->SetText(text);
		made.GetComponent<Button>()->onClick.Add(this, std::move(pick));
		return made;
	}

	Task BringOpponents() {
		while (!opponents.empty()) {
			co_await Seconds(0.4f);
			auto* room = EnemyContainer::Instance();
			if (!room || std::ssize(room->aliveEnemyList) >= opponentCount) continue;
			Vec3 place = Euler({0, world->random.Range(-80, 80), 0}) * Forward * opponentDistance;
			room->AddRebornEnemy(RoleTypeSO::EnemyPath(world->random.Pick(opponents)), place);
		}
	}

	std::vector<std::pair<const ItemDataSO*, Ref<Text>>> items_; // each with the label that counts its copies
};
REGISTER_COMPONENT(SkillYard)
