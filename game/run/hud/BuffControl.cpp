/*
 * Keeps the buffs gained in the current scene and shows them. AddBuff raises a level, looks up its
 * value and sends EVENT_BUFF_UPDATE, on which BuffSlotControl draws its slots again from BuffList.
 * The list sits on a component that the first buff creates, and ScenesBuffs remembers it for its
 * world. AttackRangeIndicator takes no part in this and follows the controlled body.
 */
#include "game/run/hud/BuffControl.h"

#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/data/GameConfig.h"
#include "game/run/widgets/OfferCard.h"
#include "game/ui/widgets/UiHelpers.h"

using GameConstant::LootObject;

REGISTER_COMPONENT(BuffControl)
REGISTER_COMPONENT(BuffSlotControl)
REGISTER_COMPONENT(AttackRangeIndicator)

/// Fights ask all the time, also in scenes without buffs, so it is not searched for.
struct ScenesBuffs {
	Ref<BuffControl> control;
};

// Levels count from 1, so level 2 reads ratioValue[1]; a level of 0 must not be passed. A row with
// too few values is passed over like one for another buff.
float BuffControl::SetBuffValue(LootObject buff, int level) {
	for (auto& row : GameConfig::Instance()->buffDataList)
		if (row.buffObject == buff && level <= int(row.ratioValue.size())) return row.ratioValue[size_t(level - 1)];
	LogError("Buff Data Error" + ToText(buff) + " " + std::to_string(level));
	return 1;
}

const std::vector<BuffControl::Held>& BuffControl::BuffList() {
	// Callers get a reference, so the empty answer has to outlive the call.
	static const std::vector<Held> none;
	BuffControl* control = World::Current()->Get<ScenesBuffs>().control;
	return control ? control->held_ : none;
}

BuffControl::Held BuffControl::Find(LootObject buff) {
	auto held = std::ranges::find(BuffList(), buff, &Held::buff);
	// A buff that is not held comes back with level 0 and value 0, which GetBuffRatio turns into
	// 1.
	return held == BuffList().end() ? Held{buff} : *held;
}

void BuffControl::AddBuff(LootObject buff) {
	Ref<BuffControl>& control = World::Current()->Get<ScenesBuffs>().control;
	if (!control) control = World::Current()->Create("BuffControl")->AddComponent<BuffControl>();
	auto held = std::ranges::find(control->held_, buff, &Held::buff);
	if (held == control->held_.end()) held = control->held_.insert(held, {buff});
	// At level 5 another card changes neither level nor value, but the event is still sent.
	held->level = std::min(held->level + 1, MaxLevel);
	held->value = SetBuffValue(buff, held->level);
	EventManager::TriggerEvent(GameConstant::EVENT_BUFF_UPDATE, buff);
}

void BuffSlotControl::OnCreate() {
	EventManager::StartListening(GameConstant::EVENT_BUFF_UPDATE, this, [this](LootObject) { Refresh(); });
	Refresh();
}

void BuffSlotControl::Refresh() {
	Ui::FillList(*object, BuffControl::BuffList(), [](SceneObject& slot, const BuffControl::Held& held) {
		slot.GetComponent<LevelSlot>()->Show(BuffControl::IconPath(held.buff), held.level);
	});
}

void AttackRangeIndicator::OnLateUpdate(float) {
	auto* party = PlayerContainer::Instance();
	PlayerBase* body = party ? party->ControlledPlayerBase.Get() : nullptr;
	if (!body) return;
	object->SetPosition(Flat(body->object->Position()) + Up * 0.03f);
	// Twice the range, since the scale spans the whole ring: a range of 4 gives 8.
	object->SetLocalScale(Vec3(2 * body->AttackRange));
}
