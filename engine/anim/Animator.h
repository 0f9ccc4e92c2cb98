#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/Event.h"
#include "engine/core/Tween.h"
#include "engine/core/World.h"

/// The name of an animator's parameter or state, as a number that is made once:
/// `constexpr AnimId Moving = "Moving";`
struct AnimId {
	uint32_t hash = 0;
	constexpr AnimId() = default;
	constexpr AnimId(std::string_view name) {
		hash = 2166136261u;
		for (char c : name) hash = (hash ^ uint8_t(c)) * 16777619u;
	}
	constexpr AnimId(const char* name) : AnimId(std::string_view(name)) {}
	AnimId(const std::string& name) : AnimId(std::string_view(name)) {}
	constexpr bool operator==(const AnimId&) const = default;
};

namespace Anim {
struct Program;
struct Run;
} // namespace Anim

/// How one part moves during a state. All values are changes to the part's place at rest, so that one clip
/// fits bodies of different shape. Keys are [time, x, y, z].
struct AnimTrack {
	std::string part; // a child's name at any depth; "" is the object itself
	std::vector<Vec4> position; // m
	std::vector<Vec4> rotation; // degrees
	std::vector<Vec4> scale; // factors
	/// Any number, vector or colour among a component's fields: "CanvasGroup.alpha". Its keys are
	/// [time, value...], and they are the values themselves.
	std::string field;
	std::vector<std::vector<float>> keys;
	Ease ease = Ease::InOutSine; // between two keys
	FIELDS(part, position, rotation, scale, field, keys, ease)
};

/// Calls an operation of the object's components; when none has it, those of the nearest parent that do.
struct AnimEvent {
	float time = 0; // s; the state's length or more: at its end
	std::string call; // "FootStep", "Fire(2)"
	bool optional = false; // it is no fault when nobody answers: for clips that many share
	FIELDS(time, call, optional)
};

struct AnimState {
	float length = 0; // s; 0: up to the last key
	bool loop = false;
	float speed = 1;
	std::string speedBy; // a float parameter: with twice the value that it begins with, the state runs twice as fast
	std::string next; // where it goes at its end
	std::vector<AnimTrack> tracks;
	std::vector<AnimEvent> events;
	FIELDS(length, loop, speed, speedBy, next, tracks, events)
};

struct AnimTransition {
	std::string from; // "": from any state; into the running one only by a trigger
	std::string to;
	/// All have to hold: "Attack" (a trigger or a true bool), "!Moving", "Speed>0.1", "Mode==2". Taking the
	/// transition uses its triggers up.
	std::vector<std::string> when;
	bool atEnd = false; // not before the state is over
	float fade = 0.1f; // s
	FIELDS(from, to, when, atEnd, fade)
};

/// States that move the same body side by side with those of other layers.
struct AnimLayer {
	std::string name;
	float weight = 1; // 0 to 1: how much of it is seen
	std::string start; // the first state; needed where there are several
	std::map<std::string, AnimState> states;
	std::vector<AnimTransition> transitions; // the first that holds is taken
	FIELDS(name, weight, start, states, transitions)
};

/// What an Animator can play. Small, and shared by all that use it.
class AnimatorController : public DataAsset {
	DATA_ASSET(AnimatorController, DataAsset)

public:
	AnimatorController();
	~AnimatorController() override;
	std::string start;
	std::map<std::string, AnimState> states;
	std::vector<AnimTransition> transitions;
	std::vector<AnimLayer> layers; // on top of the states above
	std::map<std::string, float> parameters; // the values they begin with; all others begin with 0
	std::vector<std::string> optional; // parts that a figure may lack: for clips that many share
	FIELDS(start, states, transitions, layers, parameters, optional)

	void OnLoad() override;

private:
	friend class Animator;
	std::unique_ptr<const Anim::Program> program_;
};

/// Moves the parts of its object as a controller says. While the object is inactive, numbers that it is given
/// are kept, triggers and plays are forgotten. When it is switched off it goes back to its beginning.
class Animator : public Component {
	COMPONENT(Animator, Component)

public:
	Animator();
	~Animator() override;

	void SetTrigger(AnimId name);
	void ResetTrigger(AnimId name);
	void SetBool(AnimId name, bool value) { SetFloat(name, value); }
	void SetInt(AnimId name, int value) { SetFloat(name, float(value)); }
	void SetFloat(AnimId name, float value);
	bool GetBool(AnimId name) const { return GetFloat(name) != 0; }
	int GetInt(AnimId name) const { return int(GetFloat(name)); }
	float GetFloat(AnimId name) const;

	/// Plays a state from its start, at once.
	void Play(AnimId state, int layer = 0);
	bool IsIn(AnimId state, int layer = 0) const;
	/// -1 when there is none with that name; the main one is 0.
	int LayerIndex(std::string_view name) const;
	void SetLayerWeight(int layer, float weight);

	/// How fast all of it runs; 0 halts it.
	void SetSpeed(float factor) { speed = factor; }
	float Speed() const { return speed; }
	/// Real time: runs on in a pause.
	void SetUnscaled(bool real) { unscaled = real; }
	void SetController(const std::string& path);
	const std::string& ControllerPath() const { return controller.Path(); }
	/// What its clips move or call and its object lacks.
	struct Lack {
		std::string word; // as the clips have it
		std::string what; // "a part 'Hat' for its state 'Wave'"
		auto operator<=>(const Lack&) const = default;
	};
	std::vector<Lack> Lacks() const;
	/// What its clips give to an operation that they call.
	std::vector<std::string> ArgumentsOf(std::string_view operation) const;
	/// For the Flaw of those who pull triggers that data names: empty when its clips wait for that one.
	std::string FlawOf(const std::string& trigger) const;

	/// The state that begins or ends.
	Event<AnimId> onStateEnter, onStateExit;
	/// For whom a clip calls: how long ago it should have, s. Frames seldom end just then.
	float CallDelay() const { return callDelay_; }

private:
	friend class Animators;
	Asset<AnimatorController> controller;
	float speed = 1;
	bool unscaled = false;
	FIELDS(controller, speed, unscaled)
	// For data: buttons, trigger volumes and clips call them by name.
	void Trigger(std::string name) { SetTrigger(name); }
	void PlayState(std::string name) { Play(name); }
	void SwitchOn(std::string name) { SetBool(name, true); }
	void SwitchOff(std::string name) { SetBool(name, false); }
	OPERATIONS(Trigger, PlayState, SwitchOn, SwitchOff, SetSpeed)

	void OnEnable() override;
	void OnDisable() override;
	Anim::Run* Running();

	std::unique_ptr<Anim::Run> run_;
	int slot_ = -1; // in Animators
	float callDelay_ = 0;
};

/// Moves all animators, once a frame. Events and calls of their clips follow once all have moved.
class Animators : public WorldPart {
public:
	const char* Work() const override { return "clips"; }
	void Animate(float scaledDt, float realDt) override;

	/// What happened while they moved.
	struct Due {
		Ref<Animator> animator;
		const AnimEvent* event; // null: a state changed
		AnimId left, entered;
		float late = 0; // share of the frame that has passed since the event
	};

private:
	friend class Animator;
	void Raise(const Due& due, float dt);
	std::vector<Animator*> playing_;
	std::vector<Due> due_;
};
