#pragma once
#include "game/run/rules/ItemDataSO.h"

/// Copies of one item.
struct HeldItem {
	const ItemDataSO* item;
	int count;
};

/// Sums up what all held items change, and fires the effects that depend on what happens in the fight.
/// Combat code asks it for every hit, so an answer costs a few nanoseconds.
class EffectEngine {
public:
	// --- Questions
	/// The sum of all that counts now; 0 without any.
	float GetEffectValue(ItemEffectType type) const {
		const Sum& sum = sums_[type];
		return float(sum.calculated ? sum.value + CalculatedValue(type) : sum.value);
	}
	/// How many contributions there are in the sum; one of two copies counts 2.
	int GetEffectCount(ItemEffectType type) const { return sums_[type].count; }
	bool HaveEffect(ItemEffectType type) const { return GetEffectCount(type) > 0; }
	/// Stacks that wait to be used up.
	bool HaveConsumeEffect(ItemEffectType type) const { return sums_[type].stacks > 0; }
	float GetConsumeEffectValue(ItemEffectType type) const;
	void UseConsumeEffect(ItemEffectType type);
	/// Some held item depends on this condition.
	bool HaveCondition(ConditionType condition) const { return !GetConditionEffects(condition).empty(); }
	/// The held items that depend on it, in the order of their gain.
	const std::vector<HeldItem>& GetConditionEffects(ConditionType condition) const { return registry_[condition]; }

	// --- What happens in the fight
	/// Something happened; `value` is the damage for OnCritic, else 0. A condition fires once a frame at most.
	void TriggerCondition(ConditionType condition, float value);
	/// A state that holds for a while begins or ends. Reporting it again does nothing.
	void SetWhenConditionState(ConditionType condition, bool state);
	bool CheckWhenConditionActive(ConditionType condition) const { return entered_[condition]; }
	/// Applies one effect as a condition does: for a time, as stacks, or for the rest of the run.
	void TriggerEffect(const EffectData& entry, int count);
	/// A buff that its owner takes back.
	void AddTempEffectData(const EffectData& entry);
	void RemoveTempEffectData(const EffectData& entry);

	/// What conditions have added for the rest of the run, and the stacks that wait: a saved run fires each entry once with its
	/// count.
	struct Triggered {
		EffectData entry;
		float value = 0;
		int count = 0;
	};
	std::vector<Triggered> GetTriggeredEffects() const;

	// --- Set by whoever wants the listeners to work out their attributes anew; each is announced once a frame
	bool IsStatDirty = false, IsEnemyStatDirty = false, IsItemDirty = false;

protected:
	~EffectEngine() = default;
	void ClearEffects();
	/// An item comes (+1) or goes (-1).
	void ChangeItem(const ItemDataSO& item, int change);
	void AddEffect(ItemEffectType type, float value, int count);
	/// Lets timed effects run out, in steps of 0.1 s.
	void TickTimers(float dt);

	/// What a value of CalcMaxWeaponChange, CalcCoinChange or CalcMechCountChange is multiplied by.
	virtual int CalcFactor(ConditionType condition) const = 0;
	/// Effects that act at once instead of being summed; false when this is none of them.
	virtual bool ActAtOnce(const EffectData& entry, int count, float value) = 0;

private:
	struct Sum {
		double value = 0; // floats add and subtract without a rest in it
		int count = 0;
		int calculated = 0; // entries in calculated_
		int stacks = 0;
		float stackValue = 0;
	};
	struct Calculated {
		ConditionType condition;
		ItemEffectType type;
		float value;
		int cap; // of the factor
	};
	struct Timed {
		Triggered triggered;
		int timedCount = 0; // copies in the sum while it runs
		float left = 0; // s
	};

	double CalculatedValue(ItemEffectType type) const;
	void ListCalculated();
	void AddConditional(ConditionType condition, int sign);
	void RemoveActiveWhenCondition();
	Timed& TimedOf(const EffectData& entry);

	PerMember<ItemEffectType, Sum> sums_;
	PerMember<ConditionType, std::vector<HeldItem>> registry_;
	PerMember<ConditionType, int64_t> lastFired_; // frame + 1
	PerMember<ConditionType, bool> entered_; // When-conditions
	std::vector<Calculated> calculated_;
	std::vector<Timed> timed_;
	std::vector<EffectData> temporary_;
	float tickTime_ = 0;
};
