#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

class SceneObject;

ENUM(Ease, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InExpo, OutExpo, InCirc,
    OutCirc, InOutCirc, InBack, OutBack, InOutBack, InElastic, OutElastic, InBounce, OutBounce)
/// The eased value of t, both 0 to 1 (some eases swing over).
float Eased(Ease ease, float t);

ENUM(LoopKind, Restart, Yoyo)

/// A change over time, or a sequence of such. It has an owner, runs on while that is switched off, and
/// ends with it. The calls chain: `Tweens().Move(door, up, 0.3f).Ease(Ease::OutBack).Real();`
class Tween : public std::enable_shared_from_this<Tween> {
public:
	Tween& Ease(::Ease ease);
	Tween& Delay(float seconds);
	/// Real time: runs on in a pause.
	Tween& Real(bool real = true);
	/// `times` below 0: for ever.
	Tween& Loops(int times, LoopKind kind = LoopKind::Restart);
	/// A name by which to kill or complete it.
	Tween& Id(std::string id);
	Tween& OnComplete(std::function<void()> done);
	Tween& OnUpdate(std::function<void()> step);

	// Sequences (made by Tweens::Sequence):
	/// Adds a tween after all that were added so far. It leaves the running list and belongs to the sequence.
	Tween& Append(Tween& next);
	/// Beside the one that was added last.
	Tween& Join(Tween& beside);
	Tween& Insert(float at, Tween& tween);
	Tween& AppendInterval(float seconds);
	Tween& AppendCall(std::function<void()> call);

	void Pause();
	void Play();
	/// From the start again.
	void Restart();
	/// Ends where it is; with `complete` at its end value, and its OnComplete is called.
	void Kill(bool complete = false);
	/// Keeps a finished tween for Restart.
	Tween& Keep();
	bool IsRunning() const;
	/// One pass, without the delay.
	float Duration() const { return OnePass(); }

private:
	friend class Tweens;
	friend class TweenRef;
	struct Part {
		float at;
		std::shared_ptr<Tween> tween;
	};
	bool IsOver() const { return loops_ >= 0 && time_ - delay_ >= OnePass() * float(loops_); }
	float OnePass() const;
	void RunTo(float time);
	void Show(float within);
	void Rewind();
	void Complete();
	Tween& Insert(float at, std::shared_ptr<Tween> tween);

	class Tweens* home_ = nullptr;
	Ref<Object> owner_, target_;
	std::string id_;
	::Ease ease_ = ::Ease::OutQuad;
	float duration_ = 0, delay_ = 0, time_ = 0, lastAt_ = 0, end_ = 0;
	int loops_ = 1, passesDone_ = 0;
	LoopKind loopKind_ = LoopKind::Restart;
	bool real_ = false, paused_ = false, dead_ = false, begun_ = false, keep_ = false, fresh_ = true;
	std::function<void()> begin_;
	std::function<void(float)> set_; // eased 0 to 1
	std::function<void()> done_, step_, pass_; // at the end, after each step, after each pass
	std::vector<Part> parts_;
};

/// Keeps hold of a tween that may have ended meanwhile.
class TweenRef {
public:
	TweenRef() = default;
	TweenRef(Tween& tween);
	Tween* operator->() const { return Get(); }
	explicit operator bool() const { return Get() != nullptr; }
	/// Kills it if it still runs.
	void Kill(bool complete = false) const;
	bool IsRunning() const;

private:
	Tween* Get() const;
	std::weak_ptr<Tween> tween_;
};

/// All tweens and delayed calls of a world. Every one has an owner, and a target by which it can be killed
/// (for the movements below the moved object is both).
class Tweens {
public:
	// Any value through a setter:
	Tween& To(Object* owner, float from, float to, float seconds, std::function<void(float)> set);
	Tween& To(Object* owner, Vec3 from, Vec3 to, float seconds, std::function<void(Vec3)> set);
	Tween& To(Object* owner, Color from, Color to, float seconds, std::function<void(Color)> set);
	/// Like To, but asks for the start value when the tween begins.
	Tween& From(Object* owner, std::function<float()> get, float to, float seconds, std::function<void(float)> set);

	// Objects, from where they are when the tween begins:
	Tween& Move(SceneObject* object, Vec3 to, float seconds);
	Tween& LocalMove(SceneObject* object, Vec3 to, float seconds);
	Tween& Scale(SceneObject* object, Vec3 to, float seconds);
	Tween& Scale(SceneObject* object, float to, float seconds) { return Scale(object, Vec3(to), seconds); }
	/// Euler degrees; goes past 360 where asked to.
	Tween& LocalRotate(SceneObject* object, Vec3 to, float seconds);
	Tween& Rotate(SceneObject* object, Quat to, float seconds);
	/// Swings out and back to where it was.
	Tween& PunchScale(SceneObject* object, Vec3 by, float seconds, int swings = 10, float elasticity = 1);
	Tween& PunchRotation(SceneObject* object, Vec3 by, float seconds, int swings = 10, float elasticity = 1);
	Tween& ShakePosition(SceneObject* object, float seconds, Vec3 strength, int swings = 10);
	Tween& ShakeScale(SceneObject* object, float seconds, Vec3 strength, int swings = 10);
	/// In `jumps` arcs of the given height.
	Tween& Jump(SceneObject* object, Vec3 to, float height, int jumps, float seconds);
	/// A smooth curve through the points, from where the object is.
	Tween& Path(SceneObject* object, std::vector<Vec3> points, float seconds, bool local = false);

	/// Calls once after a time.
	Tween& After(Object* owner, float seconds, std::function<void()> call);
	/// Calls every `seconds`, `times` times (below 0: for ever), first after one interval.
	Tween& Every(Object* owner, float seconds, std::function<void()> call, int times = -1);
	Tween& Sequence(Object* owner);

	/// Ends all tweens that have this owner or target, or this id.
	void Kill(const Object* ownerOrTarget, bool complete = false);
	void Kill(const std::string& id, bool complete = false);
	/// Ends all tweens whose owner or target is this object, lies below it, or belongs to one of them.
	void KillWithin(const SceneObject& top);
	bool IsRunning(const Object* ownerOrTarget) const;
	bool IsRunning(const std::string& id) const;
	size_t Count() const { return running_.size(); }

	/// Called by the world once a frame.
	void Step(float scaledDt, float realDt);

private:
	friend class Tween;
	Tween& Add(Object* owner, float seconds);
	Tween& Place(SceneObject* object, float seconds, std::function<Vec3(SceneObject*)> get,
	    std::function<void(SceneObject*, Vec3)> set, Vec3 to);
	Tween& Swing(SceneObject* object, float seconds, std::function<Vec3(SceneObject*)> get,
	    std::function<void(SceneObject*, Vec3)> set, std::function<Vec3(float)> offset);
	std::shared_ptr<Tween> Take(Tween& tween);
	std::vector<std::shared_ptr<Tween>> running_;
};
