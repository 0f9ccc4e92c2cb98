/*
 * Compiles animation controllers into compact programs and plays them on scene objects. When a
 * controller loads, its named parts, fields, parameters and states become indices and sampled
 * motions in a Program, which its animators share. An Animator makes its own Run when first
 * needed, with parameters, layer times and the place of its parts at rest. Once a frame each run
 * advances its time, picks transitions, mixes its layers into one list of channel values and
 * writes them to the object. Events and state changes are queued meanwhile and raised afterwards,
 * so a handler that switches animators on or off can't disturb the loop.
 */
#include "engine/anim/Animator.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Faults.h"
#include "engine/core/Prefetch.h"
#include "engine/core/Spelling.h"

// What can move is a list of channels: position, rotation and scale of each part, then fields. Clips are
// sampled once when they load, so that a frame costs one step between two samples for each channel.

static constexpr float SamplesPerSecond = 60;
// Enough for about 10 s at full rate. Longer clips are sampled more coarsely: one of 20 s gets 599
// / 20, about 30 samples a second.
static constexpr int MostSamples = 600;
// A change of weight from 0 to 1 takes 0.1 s.
static constexpr float WeightSpeed = 10; // of layers, a second

namespace Anim {
enum Place { Position, Rotation, Scale, PlaceCount };
// What a channel holds when nothing moves it: no shift, no turn, a factor of 1. Rotations are kept
// as x, y, z, w, so the 1 stands last.
const Vec4 Still[PlaceCount] = {Vec4(0), Vec4(0, 0, 0, 1), Vec4(1)};

struct Motion {
	int channel;
	bool turns;
	float perSecond;
	std::vector<Vec4> samples;

	// With 61 samples for 1 s, time 0.51 gives 30.6: samples 30 and 31 are mixed at 0.6. From the
	// last sample on the value stays, which also covers motions with a single sample. Time must
	// not be negative. A mixed rotation is no longer of unit length; Show normalizes it.
	Vec4 At(float time) const {
		float at = time * perSecond;
		size_t i = size_t(at);
		if (i + 1 >= samples.size()) return samples.back();
		return glm::mix(samples[i], samples[i + 1], at - float(i));
	}
};

// Parameters are all floats: a bool or a trigger holds when it isn't 0, and `value` counts only
// for the four comparisons.
struct Condition {
	enum Kind { True, False, Greater, Less, Equal, Unequal } kind;
	int parameter;
	float value;
	bool Holds(float v) const {
		switch (kind) {
			case True: return v != 0;
			case False: return v == 0;
			case Greater: return v > value;
			case Less: return v < value;
			case Equal: return v == value;
			default: return v != value;
		}
	}
};
// Kept in the list of the state that it leaves. A way from any state is copied into each state of
// its layer, so that FindWay has just one list to read.
struct Way {
	int to;
	bool fromAny, atEnd;
	float fade;
	std::vector<Condition> when;
};
// `events` points into the controller's own states instead of copying them, so these must live as
// long as the program. `speedBy` is a parameter's index, or -1 for none.
struct State {
	AnimId id;
	float length, speed;
	bool loop;
	int speedBy;
	std::vector<Motion> motions;
	const std::vector<AnimEvent>* events;
	std::vector<Way> ways;
};
// `channels` is needed while fading: the state that is left may have moved channels which the new
// one doesn't touch, and these have to find their way back too.
struct Layer {
	std::string name;
	float weight;
	int start;
	std::vector<State> states;
	std::vector<int> channels; // that any of them moves
	int IndexOf(AnimId id) const {
		for (size_t i = 0; i < states.size(); i++)
			if (states[i].id == id) return int(i);
		return -1;
	}
};
struct FieldChannel {
	std::string part, component, field;
};

// Channels are numbered part by part, three for each, then one for each field: the rotation of
// part 2 is 2 * 3 + 1 = 7. The lists of parts and fields must therefore keep their order once a
// motion refers to them.
struct Program {
	std::vector<std::string> parts;
	std::vector<FieldChannel> fields;
	std::vector<bool> moved; // by channel
	std::vector<AnimId> parameters;
	std::vector<std::string> parameterNames;
	std::vector<float> defaults;
	std::vector<Layer> layers;

	int Parameter(AnimId id) const {
		for (size_t i = 0; i < parameters.size(); i++)
			if (parameters[i] == id) return int(i);
		return -1;
	}
	size_t Channels() const { return parts.size() * PlaceCount + fields.size(); }
};

// ---- From data to program

class Compiler {
public:
	Compiler(const AnimatorController& from, Program& to) : from_(from), to_(to) {}

	void Compile() {
		// Given values go in first. Parameter keeps the entry that it finds, so a condition that
		// names the same one later can't set its start back to 0.
		for (auto& [name, value] : from_.parameters) Parameter(name, value);
		// Parts first: the fields' channels follow them.
		EachTrack([this](const AnimTrack& t) {
			if (t.field.empty()) IndexOf(to_.parts, t.part);
		});
		// The controller's own states become layer 0, the default of Play and IsIn. Later layers
		// are mixed over it in the order of the list.
		AddLayer("", 1, from_.start, from_.states, from_.transitions);
		for (const AnimLayer& l : from_.layers) AddLayer(l.name, l.weight, l.start, l.states, l.transitions);
		// Only now is the number of channels known, as each layer may have added fields.
		to_.moved.resize(to_.Channels());
		for (Layer& l : to_.layers)
			for (int c : l.channels) to_.moved[size_t(c)] = true;
	}

private:
	void Fault(const std::string& text) { LogFault({.file = from_.Path(), .text = text, .breaks = true, .follows = true}); }
	template <class Visit>
	void EachTrack(Visit visit) {
		auto all = [&](auto& states) {
			for (auto& [name, state] : states)
				for (const AnimTrack& t : state.tracks) visit(t);
		};
		all(from_.states);
		for (const AnimLayer& l : from_.layers) all(l.states);
	}
	static int IndexOf(std::vector<std::string>& list, const std::string& name) {
		auto it = std::find(list.begin(), list.end(), name);
		if (it != list.end()) return int(it - list.begin());
		list.push_back(name);
		return int(list.size()) - 1;
	}
	int Parameter(const std::string& name, float value = 0) {
		if (int i = to_.Parameter(name); i >= 0) return i;
		to_.parameters.push_back(name);
		to_.parameterNames.push_back(name);
		to_.defaults.push_back(value);
		return int(to_.parameters.size()) - 1;
	}

	void AddLayer(const std::string& name, float weight, const std::string& start, const std::map<std::string, AnimState>& states,
	    const std::vector<AnimTransition>& transitions) {
		Layer& layer = to_.layers.emplace_back(Layer{name, weight, 0, {}, {}});
		// All states are made before any way is read, as ways refer to their goal by index. The
		// indices follow the order of the map, so by name.
		for (auto& [stateName, s] : states) layer.states.push_back(MakeState(stateName, s));
		if (start.empty() && states.size() > 1) Fault((name.empty() ? "" : name + ": ") + "several states need a \"start\"");
		layer.start = start.empty() ? 0 : Find(layer, start);
		// `next` is a way without conditions, open once the state is over. It enters the list
		// before the written transitions, so at the end of the state it wins over any of them that
		// hold as well.
		for (auto& [stateName, s] : states)
			if (!s.next.empty())
				layer.states[size_t(Find(layer, stateName))].ways.push_back({Find(layer, s.next), false, true, 0.1f, {}});
		for (const AnimTransition& t : transitions) AddWay(layer, t);
		for (const State& s : layer.states)
			for (const Motion& m : s.motions)
				if (std::find(layer.channels.begin(), layer.channels.end(), m.channel) == layer.channels.end())
					layer.channels.push_back(m.channel);
	}
	int Find(Layer& layer, const std::string& state) {
		int i = layer.IndexOf(state);
		if (i < 0) Fault("there is no state '" + state + "'");
		// Never -1: after the fault an unknown name counts as the first state.
		return std::max(i, 0);
	}

	void AddWay(Layer& layer, const AnimTransition& t) {
		Way way{Find(layer, t.to), t.from.empty(), t.atEnd, t.fade, {}};
		for (const std::string& text : t.when) way.when.push_back(Read(text));
		// Without this, such a way would be open in each step and leave its state at once.
		if (way.when.empty() && !t.atEnd) return Fault("the way to '" + t.to + "' has no condition");
		for (State& s : layer.states)
			if (t.from.empty() || s.id == AnimId(t.from)) s.ways.push_back(way);
		// Called only for its fault: a misspelled `from` matches no state above and would
		// otherwise be dropped in silence.
		if (!t.from.empty()) Find(layer, t.from);
	}
	Condition Read(const std::string& text) {
		static constexpr std::pair<std::string_view, Condition::Kind> Signs[] = {
		    {"==", Condition::Equal}, {"!=", Condition::Unequal}, {">", Condition::Greater}, {"<", Condition::Less}};
		// "Speed>0.1" is cut at the sign into the parameter "Speed" and the value 0.1. Text
		// without a sign is a plain name, or a negated one if it starts with '!'. Parameters that
		// are not known yet are added with 0.
		for (auto& [sign, kind] : Signs)
			if (size_t at = text.find(sign); at != text.npos)
				return {kind, Parameter(text.substr(0, at)), std::strtof(text.c_str() + at + sign.size(), nullptr)};
		if (text.starts_with('!')) return {Condition::False, Parameter(text.substr(1)), 0};
		return {Condition::True, Parameter(text), 0};
	}

	State MakeState(const std::string& name, const AnimState& s) {
		int speedBy = s.speedBy.empty() ? -1 : Parameter(s.speedBy, 1);
		// The speed is divided by the parameter's start value, since Advance multiplies by the
		// current one. With speed 1 and a start of 4, 0.25 is stored: 4 then plays at 1 and 8 at
		// 2. A start of 0 or less is not divided by.
		float usual = speedBy < 0 ? 1 : to_.defaults[size_t(speedBy)];
		State state{name, s.length, usual > 0 ? s.speed / usual : s.speed, s.loop, speedBy, {}, &s.events, {}};
		// Without a length of its own the state lasts up to its latest key: tracks that end at 0.4
		// and 0.9 s give 0.9. Only the last key of each list is looked at, which relies on rising
		// times.
		if (state.length <= 0) {
			auto last = [&](auto& keys, auto time) {
				if (!keys.empty()) state.length = std::max(state.length, time(keys.back()));
			};
			for (const AnimTrack& t : s.tracks) {
				for (auto* keys : {&t.position, &t.rotation, &t.scale}) last(*keys, [](auto& k) { return k.x; });
				last(t.keys, [](auto& k) { return k.empty() ? 0 : k[0]; });
			}
			// A loop without keys gets 1 s, so that it has a pass to repeat. Any other state
			// without keys is over in its first step.
			if (state.length <= 0) state.length = s.loop ? 1 : 0;
		}
		for (const AnimTrack& t : s.tracks) {
			if (!HasRisingTimes(t)) Fault("state '" + name + "': '" + t.part + "': the times of its keys must rise");
			AddTrack(state, t);
		}
		return state;
	}
	// Equal times pass: two keys at the same time make a jump from one value to the other.
	static bool HasRisingTimes(const AnimTrack& t) {
		auto rise = [](auto& keys, auto time) { return std::ranges::is_sorted(keys, {}, time); };
		return std::ranges::all_of(std::array{&t.position, &t.rotation, &t.scale},
		           [&](auto* keys) { return rise(*keys, [](const Vec4& k) { return k.x; }); }) &&
		    rise(t.keys, [](auto& k) { return k.empty() ? 0 : k[0]; });
	}
	void AddTrack(State& state, const AnimTrack& t) {
		if (!t.field.empty()) return AddField(state, t);
		// This only finds the part, as Compile has entered them all before. Adding one here would
		// shift the channels of fields that were numbered already.
		int first = IndexOf(to_.parts, t.part) * PlaceCount;
		auto add = [&](const std::vector<Vec4>& keys, Place place) {
			if (keys.empty()) return;
			std::vector<std::pair<float, Vec4>> points;
			for (Vec4 k : keys) points.emplace_back(k.x, Vec4(k.y, k.z, k.w, 0));
			state.motions.push_back(Sampled(state, points, t.ease, first + place, place == Rotation));
		};
		add(t.position, Position);
		add(t.rotation, Rotation);
		add(t.scale, Scale);
	}
	void AddField(State& state, const AnimTrack& t) {
		size_t dot = t.field.find('.');
		if (dot == t.field.npos || t.keys.empty()) return Fault("a field's track needs \"Component.field\" and keys");
		FieldChannel f{t.part, t.field.substr(0, dot), t.field.substr(dot + 1)};
		// Tracks of different states that move the same field share one channel, so that one state
		// can fade into the other.
		auto same = [&](auto& o) { return o.part == f.part && o.component == f.component && o.field == f.field; };
		size_t i = size_t(std::find_if(to_.fields.begin(), to_.fields.end(), same) - to_.fields.begin());
		if (i == to_.fields.size()) to_.fields.push_back(f);
		std::vector<std::pair<float, Vec4>> points;
		for (auto& k : t.keys) {
			Vec4 v(0);
			// The first number is the time, and up to four values follow: [0.5, 1, 0] becomes (1,
			// 0, 0, 0) at 0.5 s.
			for (size_t n = 1; n < std::min<size_t>(k.size(), 5); n++) v[int(n) - 1] = k[n];
			points.emplace_back(k.empty() ? 0 : k[0], v);
		}
		state.motions.push_back(Sampled(state, points, t.ease, int(to_.parts.size() * PlaceCount + i), false));
	}

	static Motion Sampled(
	    const State& state, const std::vector<std::pair<float, Vec4>>& points, Ease ease, int channel, bool turns) {
		// A single key needs one sample. Otherwise 0.5 s gives 31 samples, 60 a second, with the
		// first at the start and the last exactly at the end. The lower bound on the length keeps
		// the division finite for states of length 0.
		int count = points.size() < 2 ? 1 : std::clamp(int(std::ceil(state.length * SamplesPerSecond)) + 1, 2, MostSamples);
		Motion m{channel, turns, float(count - 1) / std::max(state.length, 1e-3f), {}};
		size_t at = 0;
		for (int i = 0; i < count; i++) {
			float time = count > 1 ? state.length * float(i) / float(count - 1) : 0;
			while (at + 2 < points.size() && time >= points[at + 1].first) at++;
			auto& [t0, from] = points[at];
			auto& [t1, to] = points[std::min(at + 1, points.size() - 1)];
			Vec4 v = glm::mix(from, to, t1 > t0 ? Eased(ease, InverseLerp(t0, t1, time)) : 0.0f);
			if (turns) {
				// The angles are mixed in degrees first and turned into a quaternion for each
				// sample. Keys at 0 and 360 degrees thus make a full turn, which a mix of the two
				// quaternions would lose.
				Quat q = Euler(Vec3(v));
				v = {q.x, q.y, q.z, q.w};
				if (i && glm::dot(v, m.samples.back()) < 0) v = -v; // the short way from sample to sample
			}
			m.samples.push_back(v);
		}
		return m;
	}

	const AnimatorController& from_;
	Program& to_;
};
} // namespace Anim

AnimatorController::AnimatorController() = default;
// Defined here because the unique_ptr can delete a Program only where its type is complete.
AnimatorController::~AnimatorController() = default;
void AnimatorController::OnLoad() {
	auto program = std::make_unique<Anim::Program>();
	Anim::Compiler(*this, *program).Compile();
	program_ = std::move(program);
}
REGISTER_DATA_ASSET(AnimatorController)

// ---- Playing

namespace Anim {
struct LayerRun {
	int state = 0;
	float time = 0, fade = 1, fadeTime = 0; // 0 to 1, s
	float weight = 1, wanted = 1;
	bool entered = false, resting = false; // nothing will move any more
	std::vector<Vec4> from; // what is faded out
};
// The place is the one that the object had when the Run was made. Show lays the changes over it
// anew each time, never over its own last result, so they don't add up.
struct Part {
	Ref<SceneObject> object;
	Vec3 position, scale;
	Quat rotation;
	bool moves[PlaceCount];
};
// `value` points into the component and may be used only after `component` has been tested.
struct Field {
	Ref<Component> component;
	void* value;
	const ValueType* type;
	Vec4 rest;
};

/// One animator's own state.
struct Run {
	const Program& program;
	std::vector<float> parameters;
	std::vector<bool> triggered; // by SetTrigger: a transition uses it up,
	std::vector<int> spent; // once all layers have seen it
	std::vector<LayerRun> layers;
	std::vector<Part> parts;
	std::vector<Field> fields;
	std::vector<Vec4> now; // by channel

	Run(const Program& p, SceneObject& object);
	void Reset();
	/// Everything as it was before, once Show brings it to the parts.
	void Rest();
	void Show();
	void FetchLists() const;
	void Step(float dt, Animator& self, std::vector<Animators::Due>& due);
	void Go(LayerRun& layer, int state, float fade);

private:
	void ReachEvents(
	    const State& s, float from, float to, float step, bool withFirst, Animator& self, std::vector<Animators::Due>& due);
	bool Advance(LayerRun& l, const Layer& layer, float dt, Animator& self, std::vector<Animators::Due>& due);
	const Way* FindWay(const LayerRun& l, const State& s, bool over) const;
	void Mix(LayerRun& l, const Layer& layer);
};

// Whatever is none of the first four types is taken for a Color, so CanMove must let nothing else
// through. A new type has to be added to reading, writing and CanMove alike.
static Vec4 ReadField(const void* value, const ValueType* type) {
	if (type == &ValueTypeOf<float>()) return Vec4(*static_cast<const float*>(value), 0, 0, 0);
	if (type == &ValueTypeOf<Vec2>()) return Vec4(*static_cast<const Vec2*>(value), 0, 0);
	if (type == &ValueTypeOf<Vec3>()) return Vec4(*static_cast<const Vec3*>(value), 0);
	if (type == &ValueTypeOf<bool>()) return Vec4(*static_cast<const bool*>(value), 0, 0, 0);
	auto& c = *static_cast<const Color*>(value);
	return {c.r, c.g, c.b, c.a};
}
// A bool is true from 0.5 on, so it flips halfway through a mix of false and true.
static void WriteField(void* value, const ValueType* type, Vec4 v) {
	if (type == &ValueTypeOf<float>())
		*static_cast<float*>(value) = v.x;
	else if (type == &ValueTypeOf<Vec2>())
		*static_cast<Vec2*>(value) = Vec2(v);
	else if (type == &ValueTypeOf<Vec3>())
		*static_cast<Vec3*>(value) = Vec3(v);
	else if (type == &ValueTypeOf<bool>())
		*static_cast<bool*>(value) = v.x >= 0.5f;
	else
		*static_cast<Color*>(value) = {v.x, v.y, v.z, v.w};
}
static bool CanMove(const ValueType* type) {
	return type == &ValueTypeOf<float>() || type == &ValueTypeOf<Vec2>() || type == &ValueTypeOf<Vec3>() ||
	    type == &ValueTypeOf<bool>() || type == &ValueTypeOf<Color>();
}
static SceneObject* PartOf(SceneObject& object, const std::string& name) {
	return name.empty() ? &object : object.FindDeep(name);
}

/// Without a component when the part has no such field.
static Field FindMoved(SceneObject* part, const FieldChannel& f) {
	// A component of a derived type fits too. When several on the part have the field, the last
	// one is moved.
	Field field{};
	const TypeInfo* type = FindType(f.component);
	if (part && type)
		for (Component* c : part->Components())
			if (const FieldInfo* info = c->Type().Is(*type) ? FindField(c->Type().fields(), f.field) : nullptr)
				if (CanMove(info->type)) field = {c, info->In(static_cast<void*>(c)), info->type, {}};
	if (field.component) field.rest = ReadField(field.value, field.type);
	return field;
}

Run::Run(const Program& p, SceneObject& object) : program(p) {
	// A part that the object lacks still takes its slot, with a null object, as channels are found
	// by position in this list.
	for (size_t i = 0; i < p.parts.size(); i++) {
		Part part{PartOf(object, p.parts[i]), {}, {}, {}, {}};
		if (SceneObject* o = part.object)
			part.position = o->LocalPosition(), part.rotation = o->LocalRotation(), part.scale = o->LocalScale();
		for (size_t c = 0; c < PlaceCount; c++) part.moves[c] = p.moved[i * PlaceCount + c];
		parts.push_back(part);
	}
	for (const FieldChannel& f : p.fields) fields.push_back(FindMoved(PartOf(object, f.part), f));
	Reset();
}

// Changes only the numbers, not the object. `entered` is false again, so the first step raises
// events at time 0 once more and shows the beginning.
void Run::Reset() {
	parameters = program.defaults;
	triggered.assign(parameters.size(), false);
	layers.clear();
	for (const Layer& l : program.layers) {
		LayerRun& run = layers.emplace_back();
		run.state = l.start;
		run.weight = run.wanted = l.weight;
	}
	Rest();
}
void Run::Rest() {
	now.resize(program.Channels());
	size_t places = parts.size() * PlaceCount;
	for (size_t i = 0; i < places; i++) now[i] = Still[i % PlaceCount];
	// Parts hold changes, so their rest is no change; fields hold the values themselves, so theirs
	// is what was read when the Run was made.
	for (size_t i = 0; i < fields.size(); i++) now[places + i] = fields[i].rest;
}

void Run::Go(LayerRun& layer, int state, float fade) {
	layer.state = state;
	layer.time = 0;
	layer.entered = layer.resting = false;
	layer.fade = 0;
	layer.fadeTime = fade;
	// The fade starts from the whole mixed pose as last computed, not from the state that is left.
	// A change in the middle of another fade therefore makes no jump.
	layer.from = now;
}

/// From one time of the state to another, which may lie beyond its end; `step` is what the frame has moved it on.
void Run::ReachEvents(
    const State& s, float from, float to, float step, bool withFirst, Animator& self, std::vector<Animators::Due>& due) {
	for (const AnimEvent& e : *s.events) {
		// Events beyond the end are pulled back to it, as no pass would reach them otherwise.
		float at = std::min(e.time, s.length);
		// The start is left out and the end included, so an event on the border of two frames is
		// raised once. `withFirst` adds the start when a state or a pass begins. Going from 0.9 to
		// 1.1 in one step, an event at 1.0 is late by 0.1 / 0.2, half a frame.
		if ((at > from || (withFirst && at == from)) && at <= to)
			due.push_back({&self, &e, {}, {}, step > 0 ? (to - at) / step : 0});
	}
}

/// True when the state is over, or a pass of it.
bool Run::Advance(LayerRun& l, const Layer& layer, float dt, Animator& self, std::vector<Animators::Due>& due) {
	const State& s = layer.states[size_t(l.state)];
	float step = dt * s.speed * (s.speedBy < 0 ? 1 : parameters[size_t(s.speedBy)]);
	if (l.fade < 1) l.fade = l.fadeTime > 0 ? std::min(1.0f, l.fade + dt / l.fadeTime) : 1;
	bool first = !std::exchange(l.entered, true);
	// A negative step counts as 0: time may stand still but never runs backwards.
	float before = l.time, after = before + std::max(step, 0.0f);
	// A state just entered raises its events at time 0 even when the step is 0.
	if (!s.events->empty() && (step > 0 || first)) ReachEvents(s, before, after, step, first, self, due);
	l.time = after;
	if (after < s.length) return false;
	if (!s.loop) {
		// Time is held at the end. The next step begins there, past all events, so one at the end
		// is raised once while the state goes on reporting that it is over.
		l.time = s.length;
		return true;
	}
	// With length 1, a step from 0.95 to 1.05 has raised the events up to the end above; the time
	// becomes 0.05, and those from 0 to 0.05 follow, the start included.
	l.time = s.length > 0 ? std::fmod(after, s.length) : 0;
	if (!s.events->empty()) ReachEvents(s, 0, l.time, step, true, self, due);
	return true;
}

const Way* Run::FindWay(const LayerRun& l, const State& s, bool over) const {
	for (const Way& way : s.ways) {
		if (way.atEnd && !over) continue;
		bool holds = true, byTrigger = false;
		for (const Condition& c : way.when) {
			holds = holds && c.Holds(parameters[size_t(c.parameter)]);
			byTrigger |= triggered[size_t(c.parameter)];
		}
		// A way from any state into the running one needs a trigger. With a bool that stays true
		// the state would start over in each step. Of several open ways the first in the list is
		// taken.
		if (holds && (!way.fromAny || way.to != l.state || byTrigger)) return &way;
	}
	return nullptr;
}

/// Lays what the layer's state says over what the layers below it said.
void Run::Mix(LayerRun& l, const Layer& layer) {
	const State& s = layer.states[size_t(l.state)];
	// Outside a fade only the channels of this state are touched, and the others keep what the
	// lower layers said. Weight 1 replaces the value below; less mixes the two.
	if (l.fade >= 1) {
		for (const Motion& m : s.motions) {
			Vec4& v = now[size_t(m.channel)];
			v = l.weight >= 1 ? m.At(l.time) : glm::mix(v, m.At(l.time), l.weight);
		}
		return;
	}
	float t = Eased(Ease::InOutSine, l.fade);
	for (int c : layer.channels) {
		auto m = std::find_if(s.motions.begin(), s.motions.end(), [c](auto& o) { return o.channel == c; });
		Vec4 &v = now[size_t(c)], from = l.from[size_t(c)];
		// A channel that this state doesn't move fades to what lies below, the lower layers or the
		// rest, instead of staying where the last state left it.
		Vec4 to = m == s.motions.end() ? v : m->At(l.time);
		// The remainder tells a rotation only among the parts' channels; those of the fields come
		// after them and hold plain values.
		bool turns = size_t(c) < parts.size() * PlaceCount && c % PlaceCount == Rotation;
		// A quaternion and its negative are the same turn, and the sign nearer to the goal takes
		// the short way round.
		if (turns && glm::dot(from, to) < 0) from = -from;
		v = glm::mix(v, glm::mix(from, to, t), l.weight);
	}
}

void Run::FetchLists() const {
	auto fetch = [](auto& list) { Prefetch(list.data(), list.size() * sizeof(list[0])); };
	fetch(parameters), fetch(layers), fetch(parts), fetch(now);
}

void Run::Show() {
	for (size_t i = 0; i < parts.size(); i++) {
		const Part& p = parts[i];
		SceneObject* o = p.object;
		if (!o) continue;
		const Vec4* v = &now[i * PlaceCount];
		Quat turn(v[Rotation].w, v[Rotation].x, v[Rotation].y, v[Rotation].z);
		// Places that no clip of the controller moves are read back from the object, so other code
		// is free to set them. A position is added to the one at rest, a turn is applied after
		// that at rest, and a scale multiplies it.
		o->SetLocalPlace(p.moves[Position] ? p.position + Vec3(v[Position]) : o->LocalPosition(),
		    p.moves[Rotation] ? p.rotation * glm::normalize(turn) : o->LocalRotation(),
		    p.moves[Scale] ? p.scale * Vec3(v[Scale]) : o->LocalScale());
	}
	for (size_t i = 0; i < fields.size(); i++)
		if (fields[i].component) WriteField(fields[i].value, fields[i].type, now[parts.size() * PlaceCount + i]);
}

void Run::Step(float dt, Animator& self, std::vector<Animators::Due>& due) {
	bool moving = false;
	for (size_t i = 0; i < layers.size(); i++) {
		LayerRun& l = layers[i];
		const Layer& layer = program.layers[i];
		if (layer.states.empty()) continue;
		bool over = Advance(l, layer, dt, self, due);
		const State& s = layer.states[size_t(l.state)];
		if (const Way* way = FindWay(l, s, over)) {
			// Only what SetTrigger marked is used up; a bool in the same condition keeps its
			// value. Clearing waits until after the loop, as a later layer may wait for the same
			// trigger.
			for (const Condition& c : way->when)
				if (triggered[size_t(c.parameter)]) spent.push_back(c.parameter);
			Go(l, way->to, way->fade);
			due.push_back({&self, nullptr, s.id, layer.states[size_t(way->to)].id});
		}
		if (l.weight != l.wanted) {
			l.weight = MoveTowards(l.weight, l.wanted, dt * WeightSpeed);
			l.resting = false;
		}
		moving |= !l.resting;
		const State& running = layer.states[size_t(l.state)];
		// Set after `moving` has read the old value, so the step that reaches the end is still
		// shown and only those after it are skipped. A change of state or weight wakes the layer
		// again.
		l.resting = l.fade >= 1 && (running.motions.empty() || (!running.loop && l.time >= running.length));
	}
	for (int i : spent) triggered[size_t(i)] = false, parameters[size_t(i)] = 0;
	spent.clear();
	if (!moving) return;
	// If a single layer moves, all are laid anew from rest: each one mixes with what `now` holds,
	// and last frame's result must not be mixed in twice.
	Rest();
	for (size_t i = 0; i < layers.size(); i++)
		if (!program.layers[i].states.empty()) Mix(layers[i], program.layers[i]);
	Show();
}

} // namespace Anim

// ---- The component

Animator::Animator() = default;
Animator::~Animator() = default;

/// Its parts are looked up when it is first needed: a controller may come late.
Anim::Run* Animator::Running() {
	if (!run_ && controller.Named() && object)
		if (AnimatorController* c = controller.Get()) run_ = std::make_unique<Anim::Run>(*c->program_, *object);
	return run_.get();
}

void Animator::OnEnable() {
	auto& all = world->Get<Animators>().playing_;
	slot_ = int(all.size());
	all.push_back(this);
}
void Animator::OnDisable() {
	auto& all = world->Get<Animators>().playing_;
	// The last animator takes the free place, so leaving costs the same however many there are.
	// Its slot must follow, or its own OnDisable would remove another one.
	all[size_t(slot_)] = all.back();
	all[size_t(slot_)]->slot_ = slot_;
	all.pop_back();
	if (run_) run_->Reset();
}

void Animator::SetFloat(AnimId name, float value) {
	Anim::Run* run = Running();
	int i = run ? run->program.Parameter(name) : -1;
	if (i >= 0) run->parameters[size_t(i)] = value;
}
// Doesn't make a Run: until there is one the answer is 0, whatever start value the controller
// gives.
float Animator::GetFloat(AnimId name) const {
	int i = run_ ? run_->program.Parameter(name) : -1;
	return i < 0 ? 0 : run_->parameters[size_t(i)];
}
void Animator::SetTrigger(AnimId name) {
	if (!object || !object->IsActive()) return;
	Anim::Run* run = Running();
	int i = run ? run->program.Parameter(name) : -1;
	if (i < 0) return;
	// A trigger is a parameter at 1 with a mark beside it. It stays until a transition uses it,
	// ResetTrigger clears it or the animator is switched off, so it may be pulled before any way
	// waits for it.
	run->parameters[size_t(i)] = 1;
	run->triggered[size_t(i)] = true;
}
void Animator::ResetTrigger(AnimId name) {
	int i = run_ ? run_->program.Parameter(name) : -1;
	if (i < 0) return;
	run_->parameters[size_t(i)] = 0;
	run_->triggered[size_t(i)] = false;
}

void Animator::Play(AnimId state, int layer) {
	Anim::Run* run = object && object->IsActive() ? Running() : nullptr;
	if (!run || layer < 0 || layer >= int(run->layers.size())) return;
	const Anim::Layer& l = run->program.layers[size_t(layer)];
	int to = l.IndexOf(state);
	if (to < 0) return;
	// Read before Go overwrites the layer's state. Unlike those of transitions, the two events
	// below are raised at once, before Play returns.
	AnimId left = l.states[size_t(run->layers[size_t(layer)].state)].id;
	run->Go(run->layers[size_t(layer)], to, 0);
	onStateExit(left);
	onStateEnter(state);
}
bool Animator::IsIn(AnimId state, int layer) const {
	if (!run_ || layer < 0 || layer >= int(run_->layers.size())) return false;
	const Anim::Layer& l = run_->program.layers[size_t(layer)];
	return !l.states.empty() && l.states[size_t(run_->layers[size_t(layer)].state)].id == state;
}
int Animator::LayerIndex(std::string_view name) const {
	auto* c = controller.Named() ? controller.Get() : nullptr;
	for (size_t i = 0; c && i < c->program_->layers.size(); i++)
		if (c->program_->layers[i].name == name) return int(i);
	return -1;
}
void Animator::SetLayerWeight(int layer, float weight) {
	Anim::Run* run = Running();
	// Only the goal is set; Step moves the weight there by 10 a second.
	if (run && layer >= 0 && layer < int(run->layers.size())) run->layers[size_t(layer)].wanted = weight;
}
void Animator::SetController(const std::string& path) {
	if (path == controller.Path()) return;
	if (run_) { // the next one measures the parts at rest
		for (auto& l : run_->layers) l.state = 0;
		run_->Rest();
		run_->Show();
	}
	run_.reset();
	controller = Asset<AnimatorController>(path);
}

/// The object, or the nearest above it, that has such an operation.
static SceneObject* WhoAnswers(SceneObject* from, const std::string& name) {
	// The search stops at the first object that has the operation, so a child's hides one of the
	// same name further up. Null when none has it.
	auto has = [&](Component* c) { return c->Type().FindOperation(name) != nullptr; };
	while (from && std::ranges::none_of(from->Components(), has)) from = from->Parent();
	return from;
}
/// How the call of a clip's event can't be made; empty when it can.
static std::string LackOf(SceneObject* object, std::string call) {
	Argument argument;
	bool isGiven = SplitCall(call, argument);
	SceneObject* answering = WhoAnswers(object, call);
	if (!answering) return "an operation " + call;
	// Each component that has the operation must accept the argument, since Raise calls them all.
	for (Component* c : answering->Components())
		if (auto* operation = isGiven ? c->Type().FindOperation(call) : nullptr)
			if (!operation->wants(argument).empty()) return "an operation " + call + " that takes '" + TextOf(argument) + "'";
	return "";
}
/// The first of them.
static std::string StateThatMoves(const AnimatorController& controller, const std::string& part) {
	auto find = [&](auto& states) {
		auto moves = [&](auto& state) { return std::ranges::count(state.second.tracks, part, &AnimTrack::part) > 0; };
		auto found = std::ranges::find_if(states, moves);
		return found == states.end() ? "" : found->first;
	};
	std::string state = find(controller.states);
	for (size_t i = 0; state.empty() && i < controller.layers.size(); i++) state = find(controller.layers[i].states);
	return state;
}
std::vector<Animator::Lack> Animator::Lacks() const {
	std::vector<Lack> lacks;
	auto* c = controller.Named() ? controller.Get() : nullptr;
	if (!c) return lacks;
	auto isOptional = [c](const std::string& part) { return std::ranges::count(c->optional, part) > 0; };
	for (const std::string& part : c->program_->parts)
		if (!isOptional(part) && !Anim::PartOf(*object, part))
			lacks.push_back({part, "a part '" + part + "' for its state '" + StateThatMoves(*c, part) + "'"});
	// `optional` excuses only a missing part. One that is there but lacks the field is reported in
	// any case.
	for (const Anim::FieldChannel& f : c->program_->fields)
		if (SceneObject* part = Anim::PartOf(*object, f.part); part ? !Anim::FindMoved(part, f).component : !isOptional(f.part))
			lacks.push_back({f.component + "." + f.field, "a " + f.component + "." + f.field + " on '" + f.part + "'"});
	for (const Anim::Layer& layer : c->program_->layers)
		for (const Anim::State& state : layer.states)
			for (const AnimEvent& event : *state.events)
				if (std::string lack = event.optional ? "" : LackOf(object, event.call); !lack.empty())
					lacks.push_back({event.call, lack});
	return lacks;
}
std::vector<std::string> Animator::ArgumentsOf(std::string_view operation) const {
	std::vector<std::string> given;
	auto* c = controller.Named() ? controller.Get() : nullptr;
	if (!c) return given;
	for (const Anim::Layer& layer : c->program_->layers)
		for (const Anim::State& state : layer.states)
			for (const AnimEvent& event : *state.events) {
				Argument argument;
				std::string call = event.call;
				// Calls without an argument add nothing, and a value that is given twice is listed
				// twice.
				if (SplitCall(call, argument) && call == operation) given.push_back(TextOf(argument));
			}
	return given;
}
std::string Animator::FlawOf(const std::string& trigger) const {
	auto* c = controller.Named() ? controller.Get() : nullptr;
	// Known are the listed parameters and all that a condition or a `speedBy` names, as the
	// compiler enters each of them.
	if (!c || trigger.empty() || c->program_->Parameter(trigger) >= 0) return "";
	return "no clip of '" + controller.Path() + "' waits for '" + trigger + "'" +
	    ChoicesFor(trigger, c->program_->parameterNames);
}
REGISTER_COMPONENT(Animator)

// ---- All of them

void Animators::Animate(float scaledDt, float realDt) {
	auto runAt = [this](size_t i) { return i < playing_.size() ? playing_[i]->run_.get() : nullptr; };
	for (size_t i = 0; i < playing_.size(); i++) {
		// What the next ones need is fetched step by step, as each step tells where the following one lies.
		if (i + 4 < playing_.size()) Prefetch(playing_[i + 4], sizeof(Animator));
		Prefetch(runAt(i + 3), sizeof(Anim::Run));
		if (Anim::Run* soon = runAt(i + 2)) soon->FetchLists();
		Animator* a = playing_[i];
		Anim::Run* run = a->Running();
		if (run) run->Step((a->unscaled ? realDt : scaledDt) * a->speed, *a, due_);
	}
	// The queue is taken out before any handler runs, and clear() makes sure that the next frame
	// starts with an empty one.
	auto now = std::move(due_);
	due_.clear();
	for (const Due& d : now) Raise(d, d.animator && d.animator->unscaled ? realDt : scaledDt);
}

void Animators::Raise(const Due& due, float dt) {
	Animator* a = due.animator;
	// An earlier handler of this frame may have removed the animator or switched it off, and what
	// it still had due is then dropped.
	if (!a || !a->IsActive()) return;
	if (!due.event) {
		a->onStateExit(due.left);
		// Tested again, as the handler of the exit may have removed the animator.
		if (due.animator) a->onStateEnter(due.entered);
		return;
	}
	Argument argument;
	std::string name = due.event->call;
	SplitCall(name, argument);
	SceneObject* answering = WhoAnswers(a->object, name);
	// The share becomes seconds here: half a frame of 0.02 s is a delay of 0.01 s. It holds only
	// during the calls and is then set back to 0, if the animator is still there.
	a->callDelay_ = due.late * dt;
	if (answering)
		for (Component* c : std::vector(answering->Components())) // a call may change the list
			if (auto* op = c->Type().FindOperation(name)) op->call(*c, argument);
	if (due.animator) a->callDelay_ = 0;
	if (!answering && !due.event->optional)
		LogError(a->controller.Path() + ": nothing on '" + a->object->Path() + "' answers '" + name + "'");
}
