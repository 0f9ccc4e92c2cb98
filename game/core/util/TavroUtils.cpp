/*
 * Offers the game's shared helpers for click limits, delays, time scale, chance, objects, angles,
 * texts and vibration. Most of them work on the current World, which holds the clock, the random
 * source and the running routines, so they need one to exist. Several build on each other: time
 * changes go through TimeScale, so that a pause is respected, random picks draw on the World's one
 * source, and the vibration patterns use CanClick to keep their pulses apart. Delayed actions are
 * coroutines that the World runs.
 */
#include "game/core/util/TavroUtils.h"

#include <cmath>
#include <random>

#include "engine/ui/Graphic.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/util/Numbers.h"
#include "game/data/tables/StringTemplate.h"

namespace TavroUtils {

// Kept in the World, so that the times belong to the same clock they are compared with. The
// transparent std::less<> lets a string_view be looked up without building a string.
struct ClickTimes {
	std::map<std::string, double, std::less<>> last;
};

// A key's first use is granted. A refused call leaves the stored time alone, so impatient tapping
// does not prolong the wait: with t = 0.5, calls at 0, 0.3 and 0.6 s give yes, no, yes.
bool CanClick(std::string_view key, float t) {
	World& world = *World::Current();
	auto& last = world.Get<ClickTimes>().last;
	double now = world.time.realNow;
	auto it = last.find(key);
	if (it == last.end())
		last.emplace(key, now);
	else if (now - it->second > double(t))
		it->second = now;
	else
		return false;
	return true;
}

// The parameters are taken by value because the coroutine outlives its caller; references could
// dangle by the time the wait is over.
static Task WaitAndRun(std::function<void()> action, Wait wait) {
	co_await std::move(wait);
	if (action) action();
}
Task DelayActionCoroutine(std::function<void()> action, float delay) {
	return WaitAndRun(std::move(action), Seconds(double(delay)));
}
Task DelayActionCoroutineNoScale(std::function<void()> action, float delay) {
	return WaitAndRun(std::move(action), RealSeconds(double(delay)));
}
void DelayAction(std::function<void()> action, float delay) {
	World::Current()->Run(DelayActionCoroutine(std::move(action), delay));
}
void DelayActionNoScale(std::function<void()> action, float delay) {
	World::Current()->Run(DelayActionCoroutineNoScale(std::move(action), delay));
}

Task RunWaitUntilAsync(std::function<bool()> predicate) {
	while (!predicate()) co_await NextFrame();
}

// During a pause whatever is asked for becomes 0, which is why ResetTimeScale cannot end a pause
// either.
void TimeScale(float scale) { World::Current()->time.scale = GameManager::IsGamePause() ? 0 : scale; }
void TimePause() { TimeScale(0); }
void ResetTimeScale() { TimeScale(1); }
void SlowMotion(float scale, float seconds) {
	TimeScale(scale);
	// Must count real time: game time would stretch the delay by the very slowness set here, and
	// at scale 0 it would not pass at all.
	DelayActionNoScale(ResetTimeScale, seconds);
}

static Random& Chance() { return World::Current()->random; }

int RandomInt(int min, int max) { return Chance().Inclusive(min, max); }
int RandomIntOPP(int min, int max) {
	bool positive = Hit();
	int value = RandomInt(min, max);
	return positive ? value : -value;
}
bool Hit() { return RandomInt(0, 1) == 1; }
bool RandomRoll(float ratio) { return Chance().Chance(ratio); }

// Flattening drops the height alone, so points from a sphere's surface land anywhere within the
// circle, not just on its rim.
static Vec3 OnGround(Vec3 p, bool isPlane) { return isPlane ? Vec3(p.x, 0, p.z) : p; }
Vec3 GetRandomOffset(float distance, bool isPlane) { return OnGround(Chance().InSphere() * distance, isPlane); }
Vec3 RandomOnSphere(float distance, bool isPlane) { return OnGround(Chance().OnSphere() * distance, isPlane); }
Vec3 RandomOnRectangle(float width, float height) {
	float x = Chance().Range(-width / 2, width / 2);
	return {x, 0, Chance().Range(-height / 2, height / 2)};
}

// With 1 to 3 and 1 and 3 used, 2 is certain. The call after that finds nothing left, empties the
// whole set, including entries outside the range, and may draw the same number again at once.
int RandomIntNotRepeat(int min, int max, std::set<int>& used) {
	std::vector<int> left;
	for (int i = min; i <= max; i++)
		if (!used.count(i)) left.push_back(i);
	if (left.empty()) {
		used.clear();
		for (int i = min; i <= max; i++) left.push_back(i);
	}
	return *used.insert(RandomList(left)).first;
}

std::vector<int> RandomIntNotRepeat(int min, int max) {
	std::vector<int> all;
	for (int i = min; i <= max; i++) all.push_back(i);
	Reshuffle(all);
	return all;
}
int GetRandomSeed() { return int(std::random_device()()); }

// 10 in 4 gives 10 / 4 = 2 each, and the remainder of 2 raises the first two: 3, 3, 2, 2. When n
// is below m there are n parts of 1; when either is below 1 the list is empty.
std::vector<int> EvenSplit(int n, int m) {
	int count = std::min(n, m);
	if (count < 1) return {};
	std::vector<int> parts(size_t(count), n / count);
	for (int i = 0; i < n % count; i++) parts[size_t(i)]++;
	return parts;
}

std::vector<int> RandomSplit(int n, int m) {
	std::vector<int> parts;
	for (int left = std::min(n, m); left > 0; left--) {
		// For 10 in 3 the first part is at most 10 - 3 + 1 = 8. If it is 5, the second lies in 1
		// to 4, and the last takes whatever remains, so the sum is exact.
		parts.push_back(left == 1 ? n : RandomInt(1, n - left + 1)); // the others need 1 each
		n -= parts.back();
	}
	return parts;
}

SceneObject* FindGameObjectByName(const SceneObject* parent, std::string_view name) {
	if (!parent) return nullptr;
	for (SceneObject* child : parent->Children())
		if (child->Name() == name) return child;
	return nullptr;
}
SceneObject* FindGameObject(const SceneObject* parent, std::string_view name) {
	return parent ? parent->FindDeep(name) : nullptr;
}
static SceneObject* FindActive(const std::vector<SceneObject*>& among, std::string_view name) {
	for (SceneObject* object : among) {
		// An inactive object is skipped together with everything below it. Otherwise each branch
		// is searched to its end before the next one.
		if (!object->IsActive()) continue;
		if (SceneObject* found = object->Name() == name ? object : FindActive(object->Children(), name)) return found;
	}
	return nullptr;
}
SceneObject* FindGameObject(std::string_view parent, std::string_view name) {
	return FindGameObject(FindActive(World::Current()->Roots(), parent), name);
}

void SetActive(SceneObject* object, bool isActive) {
	if (object) object->SetActive(isActive);
}
void ResetTransform(SceneObject& object) { object.SetLocalPlace(Vec3(0), NoRotation, Vec3(1)); }
SceneObject* AddChild(SceneObject& parent, SceneObject& child, bool layerFollowParent) {
	if (layerFollowParent) child.SetLayer(parent.Layer());
	child.SetParent(&parent);
	// Only after SetParent, since the local place counts from the new parent.
	ResetTransform(child);
	return &child;
}

static SceneObject* InstantiateOrSay(std::string_view path, const Placement& where, const char* missing) {
	if (auto* from = ResMgr::Load<Template>(path)) return World::Current()->Instantiate(*from, where);
	LogError(missing + std::string(path));
	return nullptr;
}
SceneObject* InstantiatePrefab(std::string_view path, SceneObject* parent) {
	return InstantiateOrSay(path, {parent}, "预制件不存在.请检查:");
}
SceneObject* InstantiatePrefab(std::string_view path, const Pose& at, SceneObject* parent) {
	return InstantiateOrSay(path, {parent, at}, "prefab is missing:");
}

void DestoryAllChildren(SceneObject& parent) {
	for (SceneObject* child : parent.Children()) parent.world->Destroy(child);
}
void DisableAllChildren(SceneObject& parent) {
	auto children = parent.Children(); // whoever is switched off may change them
	for (SceneObject* child : children) child->SetActive(false);
}

// The input bounds must differ, or this divides by zero. Results are not clamped: 15 from 0..10 to
// 0..100 is 150.
float Remap(float value, float inputMin, float inputMax, float outputMin, float outputMax) {
	return (value - inputMin) / (inputMax - inputMin) * (outputMax - outputMin) + outputMin;
}
Vec2 AngleToVector2(float degrees) { return {std::cos(degrees * DegToRad), std::sin(degrees * DegToRad)}; }
float Vector2ToAngle(Vec2 direction) {
	// Handled apart so that straight left is 180 and not the -180 the negated arctangent would
	// give. A zero direction gives 0.
	if (direction.y == 0) return direction.x < 0 ? 180 : 0;
	return -std::atan2(direction.y, direction.x) / DegToRad;
}
float AngleTo180Angle(float degrees) {
	// The remainder goes to the nearest multiple of 360: 270 becomes -90. At exactly half a turn
	// its sign depends on which multiple is even, so 540 would give -180; the next line restores
	// the sign of the input.
	float angle = std::remainder(degrees, 360.0f);
	return std::abs(angle) == 180 ? std::copysign(angle, degrees) : angle;
}

std::string GetString(const std::string& key) { return StringTemplate::TextOf(key); }

void AutoSetLabel(SceneObject& object) {
	for (Text* label : object.GetAllInChildren<Text>(true)) {
		const std::string& key = label->object->Name();
		if (!key.starts_with('@')) continue;
		auto row = StringTemplate::Tem(key);
		if (!row) {
			LogWarning("The String Key " + key + " is missing");
			continue;
		}
		// The table writes a line break as a slash and an n, which the label would otherwise show
		// as they are.
		label->SetText(Replaced(row->text, "/n", "\n"));
	}
}

// Numbers below 1000, negative ones included, are written whole. Any decimalLength other than 0 or
// 1 counts as 2: 1500 is "1.5K" with 1 and "1.50K" with 5.
std::string GetNumberString(int number, int decimalLength) {
	if (number < 1000) return std::to_string(number);
	int decimals = decimalLength == 0 || decimalLength == 1 ? decimalLength : 2;
	if (number < 1'000'000) return NumberText(double(float(number) / 1000), decimals) + "K";
	return NumberText(double(float(number) / 1'000'000), decimals) + "M";
}

using Impact = GameApplication::TapticImpactType;
struct Pulse {
	Impact strength;
	float rest; // s that must have passed since the last pulse of any pattern
};
static Task Vibrate(std::array<Pulse, 3> pattern) {
	for (const Pulse& pulse : pattern) {
		// All patterns share one key, so a pulse too soon after another pattern's is left out. The
		// wait still follows, which keeps the rhythm for the rest.
		if (CanClick("Taptic", pulse.rest)) GameApplication::Instance()->TapticImpact(pulse.strength);
		co_await Seconds(0.21); // a little longer than the rest, which must be over
	}
}
void SuccessTaptic() {
	World::Current()->Run(Vibrate({{{Impact::Medium, 0.2f}, {Impact::Medium, 0.2f}, {Impact::Heavy, 0.2f}}}));
}
void FailTaptic() { World::Current()->Run(Vibrate({{{Impact::Heavy, 0.2f}, {Impact::Light, 0.1f}, {Impact::Light, 0.1f}}})); }

// Compared as text: only exactly "true" counts as on.
bool IsDebugAds() { return GameApplication::Instance()->GetRemoteValueString("isDebugAds", "true") == "true"; }

} // namespace TavroUtils
