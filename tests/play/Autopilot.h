#pragma once
#include "engine/core/World.h"

class EnemyBase;
class EnemyContainer;
class PlayerBase;

/// Plays like a careful beginner: walks up to somebody and swallows him, keeps its distance where its weapon allows it,
/// steps out of the way of shots, fire and marks, and goes on through the door when the room is won. It rams with vehicles,
/// aims towers, and leaves both when they are of no more use; after a while it trades any body for one of another kind.
/// It makes up its mind four times a second, steers with a pad and taps with a finger.
class Autopilot {
public:
	/// How it fared in one room.
	struct Visit {
		std::string room;
		float seconds = 0;
		int bodies = 0, damage = 0, deaths = 0;
		int shops = 0, bought = 0; // of items
		int richShops = 0; // in which its gold would have bought everything
		bool won = false;
	};

	explicit Autopilot(World& world) : world_(world), random_(world.options.seed) {}

	/// Call it before each frame.
	void Steer();
	/// Plays until the run is won. Returns what kept it from that: nothing, when all went well.
	std::string PlayRun(const std::function<void()>& afterFrame = {});
	/// The same for the room that it is in.
	std::string PlayRoom(const std::function<void()>& afterFrame = {});

	std::string PlayUntil(const std::function<bool()>& done, const std::function<void()>& afterFrame = {});
	/// Plays until it stands at that place; a fight that is on comes first.
	std::string WalkTo(Vec3 place, const std::function<void()>& afterFrame = {});

	/// Holds a pad's stick that way; with none it lets go.
	void Push(Vec3 way);
	/// Of stick and trigger.
	void LetGo() { Push(Vec3(0)), HoldCharge(false); }
	/// Puts a finger on the button, and lifts it in the next frames. False, and nothing happens, while the button is hidden,
	/// covered or off the screen, the interface takes no press, or the last tap is not over.
	bool Tap(SceneObject* button);
	/// By name, path or the text on it, as in scenarios.
	bool Tap(std::string_view button);

	/// Taps one button of a panel that is open: it buys what it can pay, takes any other card, and watches no adverts.
	void AnswerPanel();

	/// Gives it what a player has after many runs: genes, strength, buildings, and the two far zones. It dashes and charges then.
	/// Call it before the run's scene is loaded.
	void BecomeVeteran();

	bool revives = true; // has always one more life, as elites give them, so that it sees all rooms; else a death may end the run
	bool knowsTricks = false; // it dashes and charges
	bool answersPanels = true; // else the panels that pause the game are the caller's to tap
	std::vector<Visit> visits;
	std::vector<float> frameWork; // ms of processor time, of each frame in which the player was in control

private:
	void Count(PlayerBase& body);
	bool IsFighting() const;
	Vec3 Decide(PlayerBase& body);
	bool IsTempted(PlayerBase& body, EnemyContainer& room);
	Vec3 Fight(PlayerBase& body, EnemyContainer& room);
	Vec3 Ram(Vec3 from, Vec3 way);
	Vec3 Unstuck(Vec3 from, Vec3 way);
	Vec3 Danger(Vec3 from);
	std::optional<Vec3> OffMarks(Vec3 from, Vec3 wanted);
	Vec3 WayTo(Vec3 from, Vec3 goal);
	SceneObject* Errand();
	SceneObject* BoxInFight();
	Vec3 WayOn(Vec3 from);
	Vec3 LeaveBody();
	void CountPurchases();
	void HoldCharge(bool held);
	void UseTricks(PlayerBase& body);
	Vec3 AroundWalls(Vec3 from, Vec3 way);
	bool Sees(Vec3 from, Vec3 to);
	std::string Situation();
	bool IsAstray();
	std::string Fault();

	World& world_;
	Random random_; // its own: its whims don't use up the game's chance
	Ref<EnemyContainer> room_;
	Ref<PlayerBase> body_;
	std::optional<Vec3> goal_; // of WalkTo
	std::optional<int> itemsHeld_; // while an item shop is open
	double tapEndsAt_ = 0; // real s
	bool hasUpgraded_ = false;
	double releaseAt_ = 0, swallowedAt_ = 0; // s of game time
	bool isVeteran_ = false, pushing_ = false, charging_ = false, inBody_ = false;
	int hp_ = 0, kills_ = 0, bossHp_ = 0, stalls_ = 0, revivals_ = 0;
	size_t looks_ = 0; // at panels
	float side_ = 1;
	Vec3 lastPlace_{0, 0, 0}; // at the last decision
	double decideAt_ = 0, backUntil_ = 0; // s of game time
	double progressAt_ = 0; // real s: a pause that never ends is a hang too
};

/// Else an advert that is watched at the speed of a test is too short to be rewarded.
inline World::Options WithClocksOfFrames(World::Options options) {
	static constexpr double Start = 1.7e9; // s since 1970
	auto played = [] { return World::Current() ? World::Current()->time.realNow : 0; };
	options.deviceClock = [played] { return Start + played(); };
	options.uptime = played;
	return options;
}
