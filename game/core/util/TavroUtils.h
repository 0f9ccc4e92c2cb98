#pragma once
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/World.h"

/// Small helpers that all parts of the game call. Those for the screen and for files are in TavroScreen.h and
/// TavroFiles.h.
namespace TavroUtils {

/// True when the action may run now: at most once in `t` real seconds. Whoever uses the same key shares its turn.
bool CanClick(std::string_view key, float t);
inline bool CanClick(float t) { return CanClick("_default_", t); }

// ---- Time

/// Runs the action after some game time, or real time, whatever ends meanwhile.
void DelayAction(std::function<void()> action, float delay);
void DelayActionNoScale(std::function<void()> action, float delay);
/// The same as a routine: a component that runs it drops it when it is switched off.
Task DelayActionCoroutine(std::function<void()> action, float delay);
Task DelayActionCoroutineNoScale(std::function<void()> action, float delay);
/// Ends once the answer is yes, at once if it is so now.
Task RunWaitUntilAsync(std::function<bool()> predicate);
/// How fast the game runs, and with it the physics step. A pause that is in force wins.
void TimeScale(float scale);
void TimePause();
void ResetTimeScale();
/// Slow for some real time. A pause that begins meanwhile holds.
void SlowMotion(float scale, float seconds);

// ---- Chance

int RandomInt(int min, int max); // both ends included
/// The same with a random sign.
int RandomIntOPP(int min, int max);
bool Hit(); // half of the time
bool RandomRoll(float ratio); // with this probability
Vec3 GetRandomOffset(float distance, bool isPlane); // within a ball; flattened onto the ground where asked
Vec3 RandomOnSphere(float distance, bool isPlane); // on a sphere, likewise
Vec3 RandomOnRectangle(float width, float height); // on the ground
/// Draws what `used` does not hold yet and enters it there; starts over once all were drawn.
int RandomIntNotRepeat(int min, int max, std::set<int>& used);
/// All of them, shuffled.
std::vector<int> RandomIntNotRepeat(int min, int max);
/// A number that nobody can foresee, to begin a row of chance with.
int GetRandomSeed();
/// `n` in at most `m` whole parts that differ by one at most, the larger ones first.
std::vector<int> EvenSplit(int n, int m);
/// `n` in at most `m` whole parts of at least 1, by chance.
std::vector<int> RandomSplit(int n, int m);

/// A default value for an empty list.
template <class T>
T RandomList(const std::vector<T>& list) {
	return list.empty() ? T{} : list[size_t(RandomInt(0, int(list.size()) - 1))];
}
template <class T>
T RandomListNotRepeat(const std::vector<T>& list, std::set<int>& used) {
	return list.empty() ? T{} : list[size_t(RandomIntNotRepeat(0, int(list.size()) - 1, used))];
}
/// One that is none of `others`, as long as there is such.
template <class T>
T RandomListNotRepeat(const std::vector<T>& list, const std::vector<T>& others) {
	std::set<int> used;
	for (const T& other : others)
		if (auto it = std::find(list.begin(), list.end(), other); it != list.end()) used.insert(int(it - list.begin()));
	return RandomListNotRepeat(list, used);
}

/// One that is not `other`, unless there is nothing else.
template <class T>
T RandomListNotRepeat(const std::vector<T>& list, const T& other) {
	return RandomListNotRepeat(list, std::vector<T>{other});
}
template <class T>
void Reshuffle(std::vector<T>& list) {
	World::Current()->random.Shuffle(list);
}

// ---- Objects

// A search or a switch takes "no object" without harm.

/// A child of that name.
SceneObject* FindGameObjectByName(const SceneObject* parent, std::string_view name);
/// At any depth: first among the children, then below each of them in turn.
SceneObject* FindGameObject(const SceneObject* parent, std::string_view name);
/// The same below the active object with that name.
SceneObject* FindGameObject(std::string_view parent, std::string_view name);
void SetActive(SceneObject* object, bool isActive);
/// Puts it where its parent is, unturned and at its own size.
void ResetTransform(SceneObject& object);
/// Makes it a child at the parent's own place.
SceneObject* AddChild(SceneObject& parent, SceneObject& child, bool layerFollowParent);
/// A new object from a template, at once; null, with a message, when there is no such template.
SceneObject* InstantiatePrefab(std::string_view path, SceneObject* parent = nullptr);
SceneObject* InstantiatePrefab(std::string_view path, const Pose& at, SceneObject* parent);
void DestoryAllChildren(SceneObject& parent);
void DisableAllChildren(SceneObject& parent);
/// Its T, added first when it has none.
template <class T>
T* AddMissingComponent(SceneObject& object) {
	T* there = object.GetComponent<T>();
	return there ? there : object.AddComponent<T>();
}
/// The T on the descendant with this name.
template <class T>
T* FindComponent(const SceneObject& above, std::string_view name) {
	SceneObject* found = above.FindDeep(name);
	return found ? found->GetComponent<T>() : nullptr;
}
inline bool IsInLayerMask(const SceneObject& object, uint32_t layerMask) { return layerMask >> object.Layer() & 1; }

// ---- Numbers and directions

/// The value at the same place between the output bounds as between the input bounds, and beyond.
float Remap(float value, float inputMin, float inputMax, float outputMin, float outputMax);
Vec2 AngleToVector2(float degrees);
/// From the direction to (1, 0), clockwise: (0, 1) is -90 degrees.
float Vector2ToAngle(Vec2 direction);
/// The same angle within -180 to 180.
float AngleTo180Angle(float degrees);
inline Vec2 AngleTo180Angle(Vec2 degrees) { return {AngleTo180Angle(degrees.x), AngleTo180Angle(degrees.y)}; }

// ---- Text

/// The text in the player's language, or the key itself when there is none.
std::string GetString(const std::string& key);
/// Writes the texts that belong to all labels on and below the object whose names begin with "@".
void AutoSetLabel(SceneObject& object);
/// 1234 with two decimals is "1.23K".
std::string GetNumberString(int number, int decimalLength);

// ---- The device

/// Three pulses that grow, or fade. Patterns that overlap share their pulses.
void SuccessTaptic();
void FailTaptic();
/// The makers' switch for test adverts; on until they say otherwise.
bool IsDebugAds();

} // namespace TavroUtils
