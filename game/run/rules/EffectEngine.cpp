/*
 * Keeps a running sum for each effect type and changes it as items, states, events and timers come
 * and go. ChangeItem sums plain effects at once and files items with conditions in registry_,
 * where SetWhenConditionState and TriggerCondition find them. Values that depend on CalcFactor
 * stay out of the sum and are worked out at each question. Whatever is taken back needs the value
 * and count it was added with, or a rest stays in the sum.
 */
#include "game/run/rules/EffectEngine.h"

#include <algorithm>
#include <climits>
#include <utility>

#include "engine/core/World.h"

constexpr float TimerStep = 0.1f; // s

static bool IsCalculated(ConditionType condition) {
	return condition == ConditionType::CalcMaxWeaponChange || condition == ConditionType::CalcCoinChange ||
	    condition == ConditionType::CalcMechCountChange;
}
// Relies on the order of the enum: each type from EnemyAtkModifier on counts as one for enemies.
static bool IsForEnemies(ItemEffectType type) { return type >= ItemEffectType::EnemyAtkModifier; }

void EffectEngine::ClearEffects() {
	sums_ = {};
	for (auto& items : registry_) items.clear();
	entered_ = {};
	calculated_.clear();
	timed_.clear();
	temporary_.clear();
}

void EffectEngine::AddEffect(ItemEffectType type, float value, int count) {
	Sum& sum = sums_[type];
	sum.value += double(value) * count;
	sum.count += count;
}

// ---- Questions

double EffectEngine::CalculatedValue(ItemEffectType type) const {
	double value = 0;
	// The factor is asked for anew and capped: value 2, cap 10 and factor 14 add 20.
	for (const Calculated& c : calculated_)
		if (c.type == type) value += double(c.value) * std::min(CalcFactor(c.condition), c.cap);
	return value;
}

float EffectEngine::GetConsumeEffectValue(ItemEffectType type) const {
	const Sum& sum = sums_[type];
	// stackValue stays behind when the last stack is used, so the stacks decide.
	return sum.stacks > 0 ? sum.stackValue : 0;
}
void EffectEngine::UseConsumeEffect(ItemEffectType type) {
	Sum& sum = sums_[type];
	sum.stacks = std::max(sum.stacks - 1, 0);
}

// ---- Held items

void EffectEngine::ChangeItem(const ItemDataSO& item, int change) {
	if (item.conditions.empty()) {
		for (const EffectData& e : item.effects) {
			AddEffect(e.effectType, e.effectValue, change);
			IsEnemyStatDirty |= IsForEnemies(e.effectType);
		}
		IsStatDirty = true;
		return;
	}
	// The next report of a state counts the copies anew.
	RemoveActiveWhenCondition();
	for (ConditionType condition : item.conditions) {
		auto& items = registry_[condition];
		auto held = std::find_if(items.begin(), items.end(), [&](const HeldItem& h) { return h.item == &item; });
		if (held == items.end()) held = items.insert(items.end(), {&item, 0});
		held->count += change;
		// An item without copies must not stay listed, as HaveCondition only asks whether the list
		// is empty.
		if (held->count <= 0) items.erase(held);
		IsStatDirty |= IsCalculated(condition);
	}
	ListCalculated();
	for (const EffectData& e : item.effects) {
		// Base values count whether or not the condition holds, which is why the conditional paths
		// skip them.
		if (!e.IsBaseValue) continue;
		AddEffect(e.effectType, e.effectValue, change);
		IsEnemyStatDirty |= IsForEnemies(e.effectType);
	}
}

/// So that a question walks over a handful of numbers, not over items.
void EffectEngine::ListCalculated() {
	calculated_.clear();
	// While this is 0, GetEffectValue answers without walking over calculated_.
	for (Sum& sum : sums_) sum.calculated = 0;
	for (ConditionType condition :
	    {ConditionType::CalcMaxWeaponChange, ConditionType::CalcCoinChange, ConditionType::CalcMechCountChange}) {
		bool isCoin = condition == ConditionType::CalcCoinChange; // two copies give as much as one
		for (const HeldItem& held : GetConditionEffects(condition)) {
			for (const EffectData& e : held.item->effects) {
				if (e.IsBaseValue) continue;
				float value = isCoin ? e.effectValue : e.effectValue * float(held.count);
				calculated_.push_back({condition, e.effectType, value, isCoin && e.haveMaxStack ? e.maxStack : INT_MAX});
				sums_[e.effectType].calculated++;
			}
		}
	}
}

// ---- States that hold for a while

void EffectEngine::SetWhenConditionState(ConditionType condition, bool state) {
	if (CheckWhenConditionActive(condition) == state) return;
	entered_[condition] = state;
	if (!HaveCondition(condition)) return;
	AddConditional(condition, state ? 1 : -1);
	IsStatDirty = true;
}
void EffectEngine::AddConditional(ConditionType condition, int sign) {
	for (const HeldItem& held : GetConditionEffects(condition))
		for (const EffectData& e : held.item->effects)
			if (!e.IsBaseValue) AddEffect(e.effectType, e.effectValue, sign * held.count);
}
// Has to run before registry_ changes, since it subtracts by the counts held there. With two
// copies of +5 active it takes off 10; after a third copy comes in, the next report adds 15.
void EffectEngine::RemoveActiveWhenCondition() {
	for (ConditionType condition : AllOf<ConditionType>()) {
		if (!CheckWhenConditionActive(condition)) continue;
		AddConditional(condition, -1);
		IsStatDirty = true;
	}
	entered_ = {};
}

// ---- Events

void EffectEngine::TriggerCondition(ConditionType condition, float value) {
	if (!HaveCondition(condition)) return;
	// One more than the frame, so that the 0 of a condition that has not fired yet does not match
	// frame 0.
	int64_t frame = World::Current()->time.frame + 1;
	if (std::exchange(lastFired_[condition], frame) == frame) return;
	auto items = GetConditionEffects(condition); // a copy: what happens now may change what is held
	for (const HeldItem& held : items) {
		for (const EffectData& e : held.item->effects) {
			if (e.IsBaseValue || ActAtOnce(e, held.count, value)) continue;
			TriggerEffect(e, held.count);
			IsStatDirty = true;
		}
	}
}

// Equal entries share one record. The reference holds only until the next new entry, which may
// move timed_.
EffectEngine::Timed& EffectEngine::TimedOf(const EffectData& entry) {
	for (Timed& t : timed_)
		if (t.triggered.entry == entry) return t;
	return timed_.emplace_back(Timed{{entry}});
}

void EffectEngine::TriggerEffect(const EffectData& entry, int count) {
	if (entry.IsBaseValue) return;
	if (!entry.haveDuration && entry.IsConsume) {
		Sum& sum = sums_[entry.effectType];
		// With 2 waiting, 2 fired and a maximum of 3 it ends at 3. The value of the last firing
		// then holds for all of them.
		sum.stacks = std::min(entry.consumeMaxStack, sum.stacks + count);
		sum.stackValue = entry.effectValue;
		return;
	}
	Timed& timed = TimedOf(entry);
	if (entry.haveDuration) { // it never stacks: firing again renews it
		// Adds just the difference: with 2 copies running and 3 fired, one more goes into the sum.
		AddEffect(entry.effectType, entry.effectValue, count - timed.timedCount);
		IsStatDirty |= count != timed.timedCount;
		timed.timedCount = count;
		timed.left = entry.duration;
		return;
	}
	if (entry.haveMaxStack && timed.triggered.count >= entry.maxStack) return;
	AddEffect(entry.effectType, entry.effectValue, count);
	timed.triggered.value += entry.effectValue * float(count);
	timed.triggered.count += count;
}

std::vector<EffectEngine::Triggered> EffectEngine::GetTriggeredEffects() const {
	std::vector<Triggered> lasting;
	// Effects with a duration never raise this count, so they are left out even while they run.
	for (const Timed& t : timed_)
		if (t.triggered.count) lasting.push_back(t.triggered);
	for (ItemEffectType type : AllOf<ItemEffectType>())
		if (const Sum& sum = sums_[type]; sum.stacks > 0) {
			// The stacks serve as their own maximum, so firing this entry with its count brings
			// back just as many.
			EffectData entry{.effectType = type, .effectValue = sum.stackValue, .IsConsume = true, .consumeMaxStack = sum.stacks};
			lasting.push_back({entry, sum.stackValue * float(sum.stacks), sum.stacks});
		}
	return lasting;
}

void EffectEngine::TickTimers(float dt) {
	tickTime_ += dt;
	if (tickTime_ < TimerStep || dt <= 0) return;
	// Time left over is carried on: a frame of 0.25 s leaves 0.15 s, and the next frame takes
	// another step.
	tickTime_ -= TimerStep; // one step a frame at most
	for (Timed& t : timed_) {
		if (!t.timedCount) continue;
		t.left -= TimerStep;
		if (t.left > 0) continue;
		AddEffect(t.triggered.entry.effectType, t.triggered.entry.effectValue, -t.timedCount);
		// The record stays for the next firing, which then adds all its copies again.
		t.timedCount = 0;
		IsStatDirty = true;
	}
}

// ---- Buffs that their owners take back

void EffectEngine::AddTempEffectData(const EffectData& entry) {
	temporary_.push_back(entry);
	AddEffect(entry.effectType, entry.effectValue, 1);
	IsStatDirty = true;
	IsEnemyStatDirty |= IsForEnemies(entry.effectType);
}
void EffectEngine::RemoveTempEffectData(const EffectData& entry) {
	auto held = std::find(temporary_.begin(), temporary_.end(), entry);
	// Taking back what is not held changes nothing, so a second call cannot pull the sum down.
	if (held == temporary_.end()) return;
	temporary_.erase(held);
	AddEffect(entry.effectType, entry.effectValue, -1);
	IsStatDirty = true;
	IsEnemyStatDirty |= IsForEnemies(entry.effectType);
}
