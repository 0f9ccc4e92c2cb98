#pragma once
#include "engine/core/World.h"

class MergeControl;

/// Works the farm with a player's input alone. Each errand is false when it didn't get done.
class FarmHand {
public:
	enum class Means { Finger, Mouse, Pad, Keys };

	explicit FarmHand(World& world, Means means = Means::Finger) : world_(world), means_(means) {}

	/// All that a visit is for, from arriving to standing at home again; it buys up to `purchases` slimes. Returns what kept it
	/// from that: nothing, when all went well.
	std::string DoChoresAndGoHome(int purchases = 0);

	/// Until the rescued have walked in.
	bool WaitForArrivals();
	/// Until no twins are left; takes the rewards of new levels.
	bool MergeAll();
	bool CollectDroppings();
	/// Fetches who has hatched, and fills the empty nests.
	bool TendEggs();
	/// Opens the wardrobe, presses cells and tabs by their names ("Special", "Skin114"), and closes it.
	bool Dress(const std::vector<std::string>& presses);
	bool GoHome();

	// --- Single moves
	/// Picks something up and holds it over something else, both of which may move.
	bool Hold(SceneObject* thing, SceneObject* over);
	void LetGo();
	bool Carry(SceneObject* thing, SceneObject* onto);
	void Tap(SceneObject* thing);
	/// A widget, by name or text.
	bool Press(std::string_view widget);
	void TakeRewards();
	void Wait(float seconds);

private:
	MergeControl& Farm() const;
	Vec2 OnScreen(const SceneObject& thing, float height) const;
	/// Follows a point until it is there.
	void MoveTo(const std::function<Vec2()>& point);
	void Down();
	/// One of the two, as its means are.
	void SetButton(const char* ofPad, const char* key, bool down);
	void Push(const char* ofPad, const char* key);
	void Steer(Vec2 way);
	bool HasOwnPointer() const { return means_ == Means::Finger || means_ == Means::Mouse; }
	bool Focus(SceneObject& widget);
	bool WaitUntil(const std::function<bool()>& done, float seconds);

	World& world_;
	Means means_;
	Vec2 at_{0, 0};
	bool isDown_ = false;
};
