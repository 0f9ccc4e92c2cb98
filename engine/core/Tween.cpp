/*
 * Runs timed changes for a world. Step adds the frame's time to each living, unpaused tween in
 * running_ and hands the sum to RunTo, which completes due passes and lets Show feed eased
 * progress to the setter. A sequence is itself a tween: Show also runs its parts, giving them
 * their time relative to the sequence. Kill merely marks a tween dead and Take empties its slot;
 * entries are erased at the end of Step, so callbacks may add or end tweens while the list is
 * walked.
 */
#include "engine/core/Tween.h"

#include <cmath>

#include "engine/core/World.h"

// Four parabolas that meet at 1: the first gets there at t = 1/2.75, the second dips to 0.75 at
// 1.5/2.75 and is back at 1 at 2/2.75.
static float BounceOut(float t) {
	constexpr float n = 7.5625f, d = 2.75f;
	if (t < 1 / d) return n * t * t;
	if (t < 2 / d) return t -= 1.5f / d, n * t * t + 0.75f;
	if (t < 2.5f / d) return t -= 2.25f / d, n * t * t + 0.9375f;
	return t -= 2.625f / d, n * t * t + 0.984375f;
}

/// The first half of a symmetric ease.
static float EaseIn(Ease ease, float t) {
	switch (ease) {
		case Ease::InSine: return 1 - std::cos(t * Pi / 2);
		case Ease::InQuad: return t * t;
		case Ease::InCubic: return t * t * t;
		// The power alone would give about 0.001 at t = 0, so the start is set to exactly 0.
		case Ease::InExpo: return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1));
		case Ease::InCirc: return 1 - std::sqrt(std::max(0.0f, 1 - t * t));
		// Negative until t is about 0.63, which is the pull back: t = 0.5 gives about -0.088.
		case Ease::InBack: return t * t * (2.70158f * t - 1.70158f);
		case Ease::InElastic:
			return t <= 0 || t >= 1 ? t : -std::pow(2.0f, 10 * (t - 1)) * std::sin((t - 1.075f) * 2 * Pi / 0.3f);
		case Ease::InBounce: return 1 - BounceOut(1 - t);
		default: return t;
	}
}

float Eased(Ease ease, float t) {
	// Turns the In curve around: OutQuad at 0.25 is 1 - 0.75 * 0.75 = 0.4375.
	auto out = [t](Ease in) { return 1 - EaseIn(in, 1 - t); };
	// The In curve at half size, then the same turned around: InOutQuad gives 0.125 at 0.25 and
	// 0.875 at 0.75.
	auto both = [t](Ease in) { return t < 0.5f ? EaseIn(in, 2 * t) / 2 : 1 - EaseIn(in, 2 - 2 * t) / 2; };
	switch (ease) {
		case Ease::OutSine: return out(Ease::InSine);
		case Ease::OutQuad: return out(Ease::InQuad);
		case Ease::OutCubic: return out(Ease::InCubic);
		case Ease::OutExpo: return out(Ease::InExpo);
		case Ease::OutCirc: return out(Ease::InCirc);
		case Ease::OutBack: return out(Ease::InBack);
		case Ease::OutElastic: return out(Ease::InElastic);
		case Ease::OutBounce: return out(Ease::InBounce);
		case Ease::InOutSine: return both(Ease::InSine);
		case Ease::InOutQuad: return both(Ease::InQuad);
		case Ease::InOutCubic: return both(Ease::InCubic);
		case Ease::InOutCirc: return both(Ease::InCirc);
		case Ease::InOutBack: return both(Ease::InBack);
		default: return EaseIn(ease, t);
	}
}

// ---- One tween

Tween& Tween::Ease(::Ease ease) {
	ease_ = ease;
	return *this;
}
Tween& Tween::Delay(float seconds) {
	delay_ = seconds;
	return *this;
}
Tween& Tween::Real(bool real) {
	real_ = real;
	return *this;
}
Tween& Tween::Loops(int times, LoopKind kind) {
	loops_ = times;
	loopKind_ = kind;
	return *this;
}
Tween& Tween::Id(std::string id) {
	id_ = std::move(id);
	return *this;
}
Tween& Tween::OnComplete(std::function<void()> done) {
	done_ = std::move(done);
	return *this;
}
Tween& Tween::OnUpdate(std::function<void()> step) {
	step_ = std::move(step);
	return *this;
}
Tween& Tween::Keep() {
	keep_ = true;
	return *this;
}

// The part's length is measured here, so its delay and loops must be set before it is added. At 1,
// with a delay of 0.5 and two passes of 1 second, it moves end_ to at least 3.5. An endless part
// counts as one pass.
Tween& Tween::Insert(float at, std::shared_ptr<Tween> tween) {
	lastAt_ = at;
	end_ = std::max(end_, at + tween->delay_ + tween->OnePass() * float(std::max(tween->loops_, 1)));
	parts_.push_back({at, std::move(tween)});
	return *this;
}
Tween& Tween::Insert(float at, Tween& tween) { return Insert(at, home_->Take(tween)); }
Tween& Tween::Append(Tween& next) { return Insert(end_, next); }
// An interval does not move lastAt_, so Join after AppendInterval still starts beside the last
// tween; a call from AppendCall does move it.
Tween& Tween::Join(Tween& beside) { return Insert(lastAt_, beside); }
Tween& Tween::AppendInterval(float seconds) {
	end_ += seconds;
	return *this;
}
Tween& Tween::AppendCall(std::function<void()> call) {
	// A part without length or setter: Show finds it over as soon as its time comes and calls
	// done_. It needs the owner, as Show skips parts that have none.
	auto point = std::make_shared<Tween>();
	point->owner_ = owner_;
	point->done_ = std::move(call);
	return Insert(end_, std::move(point));
}

void Tween::Pause() { paused_ = true; }
void Tween::Play() { paused_ = false; }
// Leaves begun_ set, so begin_ does not run again and the start value read the first time is used
// once more. Does not revive a dead tween; a finished one must have been marked with Keep.
void Tween::Restart() {
	Rewind();
	time_ = 0;
	paused_ = false;
}
void Tween::Kill(bool complete) {
	if (dead_) return;
	// Set before Complete, so that a Kill from one of the callbacks returns at once instead of
	// completing again.
	dead_ = true;
	if (complete && owner_) Complete();
}
bool Tween::IsRunning() const { return !dead_ && !paused_ && owner_; }

// The second case of the maximum is a sequence made of nothing but intervals: it has no parts, yet
// end_ has grown.
float Tween::OnePass() const { return parts_.empty() ? std::max(duration_, end_) : end_; }

// Leaves time_ alone: Restart resets that itself, and parts get their time from Show.
void Tween::Rewind() {
	passesDone_ = 0;
	for (Part& p : parts_) {
		p.tween->dead_ = false;
		p.tween->Rewind();
	}
}

void Tween::Complete() {
	// An endless tween has no last pass, so its time is taken to the end of the one under way.
	RunTo(delay_ + OnePass() * float(loops_ < 0 ? passesDone_ + 1 : loops_));
	// Calls a copy, so the function stays alive even if it sets another OnComplete on this tween.
	if (auto done = done_) done();
}

/// Plays on up to a time since the start, delay included.
void Tween::RunTo(float time) {
	float t = time - delay_, length = OnePass();
	if (t < 0) return;
	// Start values are read here, once the delay is over, and not when the tween is made. This
	// must happen once: Path, for one, inserts its start point in begin_.
	if (!begun_) {
		begun_ = true;
		if (begin_) begin_();
	}
	// How many passes should be complete by now: with a length of 2, t = 5 gives 2, and the third
	// stands at 1. Without a length each call completes one pass.
	int pass = length > 0 ? int(t / length) : passesDone_ + 1;
	if (loops_ >= 0) pass = std::min(pass, loops_);
	bool wasDead = dead_; // it is while it is completed; a change means that one of its own calls killed it
	while (passesDone_ < pass) {
		// Passes that a long frame jumped over are still shown at their end one by one, so their
		// setters and calls are not left out.
		Show(length);
		if (dead_ != wasDead) return;
		passesDone_++;
		if (auto call = pass_) call();
		if (dead_ != wasDead) return;
		// Another pass follows, so the parts must live and count from zero again. After the last
		// one they stay as they ended.
		if (passesDone_ < loops_ || loops_ < 0)
			for (Part& p : parts_) {
				p.tween->dead_ = false;
				p.tween->Rewind();
			}
	}
	if (loops_ < 0 || passesDone_ < loops_) Show(length > 0 ? t - float(passesDone_) * length : 0);
	if (auto step = step_) step();
}

/// Puts everything to where it is at a time within one pass.
void Tween::Show(float within) {
	float length = OnePass();
	// Odd passes of a Yoyo go back. RunTo counts a pass after showing its end, so the direction
	// here is still that of the pass being finished.
	bool back = loopKind_ == LoopKind::Yoyo && passesDone_ % 2;
	if (set_) {
		// Without a length there is nothing to divide by, and the tween stands at its end at once.
		float t = length > 0 ? Clamp01(within / length) : 1;
		set_(Eased(ease_, back ? 1 - t : t));
	}
	bool wasDead = dead_;
	// By index and with a held pointer, since a call made by a part may add further parts and move
	// the vector. Ends early when such a call kills the sequence.
	for (size_t i = 0; i < parts_.size() && dead_ == wasDead; i++) {
		std::shared_ptr<Tween> part = parts_[i].tween;
		// With a part at 1, a sequence time of 1.5 is 0.5 for the part. On the way back through a
		// length of 3, 0.5 becomes 2.5 and so 1.5 for the part.
		float t = (back ? length - within : within) - parts_[i].at;
		if (t < 0 || part->dead_ || !part->owner_) continue;
		bool over = part->loops_ >= 0 && t >= part->delay_ + part->OnePass() * float(part->loops_);
		part->RunTo(t);
		// On the way back parts are neither marked as finished nor is their done_ called here, so
		// AppendCall fires on forward passes.
		if (!over || back) continue;
		// Keeps the part from running again, and done_ from a second call, until the next pass
		// revives it.
		part->dead_ = true;
		if (part->done_) part->done_();
	}
}

TweenRef::TweenRef(Tween& tween) : tween_(tween.weak_from_this()) {}
// A killed tween gives null at once, even while it still waits in running_ to be erased. The bare
// pointer lasts as long as the list or a sequence holds the tween, so don't store it.
Tween* TweenRef::Get() const {
	auto t = tween_.lock();
	return t && !t->dead_ ? t.get() : nullptr;
}
void TweenRef::Kill(bool complete) const {
	if (Tween* t = Get()) t->Kill(complete);
}
bool TweenRef::IsRunning() const {
	Tween* t = Get();
	return t && t->IsRunning();
}

// ---- All of them

Tween& Tweens::Add(Object* owner, float seconds) {
	// The list holds pointers, so the returned reference stays good when the vector grows.
	auto& t = *running_.emplace_back(std::make_shared<Tween>());
	t.home_ = this;
	t.owner_ = t.target_ = owner;
	t.duration_ = std::max(seconds, 0.0f);
	return t;
}
// Empties the slot instead of erasing it, because Step may be walking the list just now; Step
// drops empty slots later.
std::shared_ptr<Tween> Tweens::Take(Tween& tween) {
	auto found = tween.shared_from_this();
	for (auto& t : running_)
		if (t == found) t.reset();
	return found;
}

Tween& Tweens::To(Object* owner, float from, float to, float seconds, std::function<void(float)> set) {
	Tween& t = Add(owner, seconds);
	t.set_ = [=, set = std::move(set)](float k) { set(Lerp(from, to, k)); };
	return t;
}
Tween& Tweens::To(Object* owner, Vec3 from, Vec3 to, float seconds, std::function<void(Vec3)> set) {
	Tween& t = Add(owner, seconds);
	t.set_ = [=, set = std::move(set)](float k) { set(Lerp(from, to, k)); };
	return t;
}
Tween& Tweens::To(Object* owner, Color from, Color to, float seconds, std::function<void(Color)> set) {
	Tween& t = Add(owner, seconds);
	t.set_ = [=, set = std::move(set)](float k) { set(Lerp(from, to, k)); };
	return t;
}
Tween& Tweens::From(Object* owner, std::function<float()> get, float to, float seconds, std::function<void(float)> set) {
	Tween& t = Add(owner, seconds);
	// Shared by both functions: begin_ writes the start value that set_ reads.
	auto from = std::make_shared<float>();
	t.begin_ = [from, get = std::move(get)] { *from = get(); };
	t.set_ = [from, to, set = std::move(set)](float k) { set(Lerp(*from, to, k)); };
	return t;
}

using GetPlace = std::function<Vec3(SceneObject*)>;
using SetPlace = std::function<void(SceneObject*, Vec3)>;

Tween& Tweens::Place(SceneObject* o, float seconds, GetPlace get, SetPlace set, Vec3 to) {
	Tween& t = Add(o, seconds);
	auto from = std::make_shared<Vec3>();
	// Holds the bare pointer o. As o is also the owner, Step, Kill and Show check that it still
	// exists before they run the tween.
	t.begin_ = [=] { *from = get(o); };
	t.set_ = [=](float k) { set(o, Lerp(*from, to, k)); };
	return t;
}
Tween& Tweens::Swing(SceneObject* o, float seconds, GetPlace get, SetPlace set, std::function<Vec3(float)> offset) {
	Tween& t = Add(o, seconds);
	auto from = std::make_shared<Vec3>();
	t.begin_ = [=] { *from = get(o); };
	t.set_ = [=](float k) { set(o, *from + offset(k)); };
	// The offset curve has its own rise and fall, which the default OutQuad would distort. As the
	// curves end at zero, the object comes back to its start.
	return t.Ease(Ease::Linear);
}

static Vec3 GetPosition(SceneObject* o) { return o->Position(); }
static void SetPosition(SceneObject* o, Vec3 v) { o->SetPosition(v); }
static Vec3 GetLocal(SceneObject* o) { return o->LocalPosition(); }
static void SetLocal(SceneObject* o, Vec3 v) { o->SetLocalPosition(v); }
static Vec3 GetScale(SceneObject* o) { return o->LocalScale(); }
static void SetScale(SceneObject* o, Vec3 v) { o->SetLocalScale(v); }
// Angles are blended one by one, so a turn to 720 really goes round twice, unlike the slerp in
// Rotate, which takes the short way.
static Vec3 GetTurn(SceneObject* o) { return EulerOf(o->LocalRotation()); }
static void SetTurn(SceneObject* o, Vec3 v) { o->SetLocalRotation(Euler(v)); }

Tween& Tweens::Move(SceneObject* o, Vec3 to, float seconds) { return Place(o, seconds, GetPosition, ::SetPosition, to); }
Tween& Tweens::LocalMove(SceneObject* o, Vec3 to, float seconds) { return Place(o, seconds, GetLocal, SetLocal, to); }
Tween& Tweens::Scale(SceneObject* o, Vec3 to, float seconds) { return Place(o, seconds, GetScale, SetScale, to); }
Tween& Tweens::LocalRotate(SceneObject* o, Vec3 to, float seconds) { return Place(o, seconds, GetTurn, SetTurn, to); }
Tween& Tweens::Rotate(SceneObject* o, Quat to, float seconds) {
	Tween& t = Add(o, seconds);
	auto from = std::make_shared<Quat>();
	t.begin_ = [=] { *from = o->Rotation(); };
	t.set_ = [=](float k) { o->SetRotation(glm::slerp(*from, to, k)); };
	return t;
}

static std::function<Vec3(float)> PunchCurve(Vec3 by, int swings, float elasticity) {
	return [=](float k) {
		float s = std::sin(k * Pi * float(std::max(swings, 1))) * (1 - k) * (1 - k);
		return by * (s < 0 ? s * elasticity : s);
	};
}
Tween& Tweens::PunchScale(SceneObject* o, Vec3 by, float seconds, int swings, float elasticity) {
	return Swing(o, seconds, GetScale, SetScale, PunchCurve(by, swings, elasticity));
}
Tween& Tweens::PunchRotation(SceneObject* o, Vec3 by, float seconds, int swings, float elasticity) {
	return Swing(o, seconds, GetTurn, SetTurn, PunchCurve(by, swings, elasticity));
}
/// From nothing to nothing by way of random stops that come ever nearer.
static std::function<Vec3(float)> ShakeCurve(Random& random, Vec3 strength, int swings) {
	// Four swings give stops at zero, then at 0.75, 0.5 and 0.25 of the strength, then zero. One
	// or fewer gives no movement. The stops are drawn when the tween is made, so each loop shakes
	// alike.
	std::vector<Vec3> stops{Vec3(0)};
	for (int i = 1; i < swings; i++) stops.push_back(random.OnSphere() * strength * (1 - float(i) / float(swings)));
	stops.push_back(Vec3(0));
	return [stops](float k) {
		float at = k * float(stops.size() - 1);
		// At k = 1 the index would be that of the last stop, which has no next one; the limit
		// keeps it in the last stretch.
		size_t i = std::min(size_t(at), stops.size() - 2);
		return Lerp(stops[i], stops[i + 1], at - float(i));
	};
}
Tween& Tweens::ShakePosition(SceneObject* o, float seconds, Vec3 strength, int swings) {
	return Swing(o, seconds, GetLocal, SetLocal, ShakeCurve(o->world->random, strength, swings));
}
Tween& Tweens::ShakeScale(SceneObject* o, float seconds, Vec3 strength, int swings) {
	return Swing(o, seconds, GetScale, SetScale, ShakeCurve(o->world->random, strength, swings));
}
Tween& Tweens::Jump(SceneObject* o, Vec3 to, float height, int jumps, float seconds) {
	Tween& t = Add(o, seconds);
	auto from = std::make_shared<Vec3>();
	t.begin_ = [=] { *from = o->Position(); };
	t.set_ = [=](float k) {
		// How far the current jump is, 0 to 1; 4 * arc * (1 - arc) then peaks at 1 in its middle.
		// With two jumps, k = 0.25 is the top of the first and k = 0.5 the landing.
		float arc = std::fmod(k * float(std::max(jumps, 1)), 1.0f);
		// An ease that swings past the end would otherwise start another jump.
		if (k >= 1) arc = 0;
		o->SetPosition(Lerp(*from, to, k) + Up * (4 * height * arc * (1 - arc)));
	};
	return t.Ease(Ease::Linear);
}

/// A smooth curve through all points, walked at an even speed from point to point.
static Vec3 AlongPath(const std::vector<Vec3>& p, const std::vector<float>& way, float k) {
	// All points lie in one place, so there is no way to measure along.
	if (way.back() <= 0) return p.back();
	// `way` holds the distance from the start to each point. With 0, 1, 4 and k = 0.5, at is 2,
	// which lies a third into the second stretch.
	float at = k * way.back();
	size_t i = 1;
	while (i + 1 < p.size() && way[i] < at) i++;
	// Two equal neighbours make a stretch of no length; 1 avoids the division by zero.
	float t = way[i] > way[i - 1] ? (at - way[i - 1]) / (way[i] - way[i - 1]) : 1;
	// The curve goes from b to c, and a and d bend it. Where the path has no point before or
	// after, one is mirrored: a = 2b - c.
	Vec3 b = p[i - 1], c = p[i], a = i > 1 ? p[i - 2] : b * 2.0f - c, d = i + 1 < p.size() ? p[i + 1] : c * 2.0f - b;
	return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t + (3.0f * (b - c) + d - a) * t * t * t);
}
Tween& Tweens::Path(SceneObject* o, std::vector<Vec3> points, float seconds, bool local) {
	struct Way {
		std::vector<Vec3> points;
		// One entry per point; the 0 belongs to the start point that begin_ puts in front.
		std::vector<float> lengths{0};
	};
	auto way = std::make_shared<Way>();
	way->points = std::move(points);
	Tween& t = Add(o, seconds);
	t.begin_ = [=] {
		way->points.insert(way->points.begin(), local ? o->LocalPosition() : o->Position());
		for (size_t i = 1; i < way->points.size(); i++)
			way->lengths.push_back(way->lengths.back() + Distance(way->points[i - 1], way->points[i]));
	};
	t.set_ = [=](float k) {
		// No points were given, just the start, so the object stays where it is.
		if (way->points.size() < 2) return;
		Vec3 at = AlongPath(way->points, way->lengths, k);
		local ? o->SetLocalPosition(at) : o->SetPosition(at);
	};
	return t;
}

Tween& Tweens::After(Object* owner, float seconds, std::function<void()> call) {
	return Add(owner, seconds).OnComplete(std::move(call));
}
Tween& Tweens::Every(Object* owner, float seconds, std::function<void()> call, int times) {
	// The lower limit bounds how many calls one frame can bring. Missed calls are made up: at 0.1
	// seconds, a first 0.25 brings two, and 0.05 counts towards the third.
	Tween& t = Add(owner, std::max(seconds, 0.001f)).Loops(times);
	t.pass_ = std::move(call);
	return t;
}
Tween& Tweens::Sequence(Object* owner) { return Add(owner, 0); }

void Tweens::Kill(const Object* who, bool complete) {
	// Null would match tweens whose owner or target reference yields null.
	if (!who) return;
	// Completing runs callbacks that may add tweens: these lie beyond n and are left alone, and
	// the copied pointer keeps the current one alive. Parts of a sequence are not in the list, so
	// they are not found here.
	for (size_t i = 0, n = running_.size(); i < n; i++)
		if (auto t = running_[i]; t && (t->owner_.Get() == who || t->target_.Get() == who)) t->Kill(complete);
}
void Tweens::Kill(const std::string& id, bool complete) {
	for (size_t i = 0, n = running_.size(); i < n; i++)
		if (auto t = running_[i]; t && t->id_ == id) t->Kill(complete);
}
/// Looks down from the top: mostly that is a shot or a spark, with next to nothing below it.
static bool IsWithin(const Object* who, const SceneObject& top) {
	if (who == &top) return true;
	for (const Component* component : top.Components())
		if (who == component) return true;
	return std::ranges::any_of(top.Children(), [who](const SceneObject* child) { return IsWithin(who, *child); });
}
// Finds the lowest and highest id in the whole tree, components included, for the quick test in
// KillWithin.
static void WidenToIds(const SceneObject& top, uint64_t& first, uint64_t& last) {
	auto widen = [&](const Object& o) { first = std::min(first, o.Id()), last = std::max(last, o.Id()); };
	widen(top);
	for (const Component* component : top.Components()) widen(*component);
	for (const SceneObject* child : top.Children()) WidenToIds(*child, first, last);
}
void Tweens::KillWithin(const SceneObject& top) {
	// What was made together has numbers close together, so nearly every other tween is told apart by its numbers alone.
	uint64_t first = top.Id(), last = first;
	WidenToIds(top, first, last);
	// One unsigned comparison tests both ends: with ids 40 to 45, 42 gives 2 <= 5, while 39 wraps
	// to a huge number. An id in the range may still be a stranger's, so IsWithin decides.
	auto within = [&](const Ref<Object>& who) { return who.Id() - first <= last - first && IsWithin(who, top); };
	// Kill(false) sets a flag and calls nothing, so a bare pointer will do here.
	for (size_t i = 0, n = running_.size(); i < n; i++)
		if (Tween* t = running_[i].get(); t && (within(t->owner_) || within(t->target_))) t->Kill(false);
}
// Paused tweens do not count as running, and parts of a sequence are not seen.
bool Tweens::IsRunning(const Object* who) const {
	for (auto& t : running_)
		if (t && t->IsRunning() && (t->owner_.Get() == who || t->target_.Get() == who)) return true;
	return false;
}
bool Tweens::IsRunning(const std::string& id) const {
	for (auto& t : running_)
		if (t && t->IsRunning() && t->id_ == id) return true;
	return false;
}

void Tweens::Step(float scaledDt, float realDt) {
	bool ended = false;
	// The count is taken first, so tweens added by callbacks start with the next step.
	for (size_t i = 0, n = running_.size(); i < n; i++) {
		Tween* t = running_[i].get();
		if (!t || t->dead_ || !t->owner_) {
			ended = true;
			continue;
		}
		if (t->paused_) continue;
		// The first step adds no time, so a tween starts at 0 and not already one frame in.
		if (!t->fresh_) t->time_ += t->real_ ? realDt : scaledDt;
		t->fresh_ = false;
		t->RunTo(t->time_);
		if (t->loops_ < 0) { // after days a frame would no longer add to its time
			// An even number of passes is taken off, so a Yoyo keeps its direction: of 5 passes
			// done, 4 go and 1 stays.
			int past = t->passesDone_ / 2 * 2; // there and back
			t->time_ -= float(past) * t->OnePass();
			t->passesDone_ -= past;
		}
		// A tween killed by its own calls during RunTo does not report completion.
		if (!t->IsOver() || t->dead_) continue;
		if (t->keep_)
			t->paused_ = true;
		else
			t->dead_ = ended = true;
		// Comes after the flags, so that a Restart from within the call can unpause a kept tween
		// without being undone.
		if (auto done = t->done_) done();
	}
	// Erasing waits until the loop is through, as it shifts the indices. A tween killed behind the
	// loop's position may stay until the next step.
	if (ended) std::erase_if(running_, [](auto& t) { return !t || t->dead_ || !t->owner_; });
}
