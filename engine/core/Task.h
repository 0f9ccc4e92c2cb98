#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/core/Ref.h"

class Component;

/// What a suspended task waits for.
struct Wait {
	enum Kind : char { Frame, FrameEnd, Physics, Scaled, Real, Until } kind = Frame;
	double time = 0; // s
	std::function<bool()> test;
	int64_t since = 0; // frame
};
// Waits are asked once a frame, after the updates, first in the frame after the one in which they began.
inline Wait NextFrame() { return {Wait::Frame, 0, {}}; }
/// After the late updates of the current frame (of the next one, when called later than that).
inline Wait EndOfFrame() { return {Wait::FrameEnd, 0, {}}; }
inline Wait NextPhysicsStep() { return {Wait::Physics, 0, {}}; }
/// Game time: stands still in a pause.
inline Wait Seconds(double s) { return {Wait::Scaled, s, {}}; }
inline Wait RealSeconds(double s) { return {Wait::Real, s, {}}; }
inline Wait Until(std::function<bool()> test) { return {Wait::Until, 0, std::move(test)}; }

struct TaskRun;

/// A routine that can wait in the middle: `co_await Seconds(2);`. It awaits other tasks likewise. It does
/// nothing until `Run` of a component or of the world starts it.
class [[nodiscard]] Task {
public:
	struct promise_type;
	using Handle = std::coroutine_handle<promise_type>;
	Task() = default;
	explicit Task(Handle h) : handle_(h) {}
	Task(Task&& o) noexcept : handle_(std::exchange(o.handle_, {})) {}
	Task& operator=(Task&& o) noexcept {
		std::swap(handle_, o.handle_);
		return *this;
	}
	~Task() {
		if (handle_) handle_.destroy();
	}
	Handle Get() const { return handle_; }

private:
	Handle handle_;
};

/// Names a started task; stays harmless after its end.
struct TaskHandle {
	uint64_t id = 0;
};

/// All started tasks of a world.
class Tasks {
public:
	Tasks();
	~Tasks();
	/// Runs at once up to the first wait. With an owner the task ends when that is disabled or destroyed.
	TaskHandle Start(Component* owner, Task task);
	void Stop(TaskHandle task);
	void StopAllOf(const Component* owner);
	bool IsRunning(TaskHandle task) const;
	size_t Count() const;
	/// Ends all of them.
	void Clear();

	/// Resumes what is due: called by the world at the fitting moments of a frame.
	void Pump(Wait::Kind moment);
	// Set by the world as a frame begins:
	double scaledNow = 0, realNow = 0;
	int64_t frame = 0;

private:
	void Resume(TaskRun& run);
	bool IsDue(const TaskRun& run) const;
	std::vector<std::unique_ptr<TaskRun>> runs_;
	uint64_t lastId_ = 0;
	int depth_ = 0;
};

/// One started task and its innermost frame.
struct TaskRun {
	uint64_t id = 0;
	Task root;
	Task::Handle top;
	Wait wait;
	bool owned = false, stopped = false;
	Ref<Component> owner;
	Tasks* tasks = nullptr;
};

struct Task::promise_type {
	TaskRun* run = nullptr;
	Handle parent;
	std::exception_ptr error;

	Task get_return_object() { return Task(Handle::from_promise(*this)); }
	std::suspend_always initial_suspend() noexcept { return {}; }
	struct Final {
		bool await_ready() noexcept { return false; }
		std::coroutine_handle<> await_suspend(Handle h) noexcept {
			auto& p = h.promise();
			p.run->top = p.parent;
			if (p.parent) return p.parent;
			return std::noop_coroutine();
		}
		void await_resume() noexcept {}
	};
	Final final_suspend() noexcept { return {}; }
	void return_void() {}
	void unhandled_exception() { error = std::current_exception(); }

	std::suspend_always await_transform(Wait w) {
		if (w.kind == Wait::Scaled) w.time += run->tasks->scaledNow;
		if (w.kind == Wait::Real) w.time += run->tasks->realNow;
		w.since = run->tasks->frame;
		run->wait = std::move(w);
		return {};
	}
	struct Child {
		Handle h;
		bool await_ready() { return false; }
		std::coroutine_handle<> await_suspend(Handle p) {
			h.promise().run = p.promise().run;
			h.promise().parent = p;
			p.promise().run->top = h;
			return h;
		}
		void await_resume() {
			if (auto e = h.promise().error) std::rethrow_exception(e);
		}
	};
	Child await_transform(const Task& t) { return {t.Get()}; }
};
