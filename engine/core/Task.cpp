/*
 * Runs coroutines piecewise over the frames. Start takes one to its first wait, and Pump resumes
 * those whose wait is over. Stopping or finishing only marks a run; the outermost Pump erases the
 * marked ones after its loop, so a task may stop itself or others while it runs.
 */
#include "engine/core/Task.h"

#include "engine/core/Component.h"

Tasks::Tasks() = default;
Tasks::~Tasks() = default;
void Tasks::Clear() { runs_.clear(); }

TaskHandle Tasks::Start(Component* owner, Task task) {
	if (!task.Get()) return {};
	auto made = std::make_unique<TaskRun>();
	TaskRun& run = *made;
	run.id = ++lastId_;
	run.top = task.Get();
	run.top.promise().run = &run;
	run.root = std::move(task);
	// The reference turns null when the owner is destroyed; this flag tells such a task from one
	// that never had an owner.
	run.owned = owner != nullptr;
	run.owner = owner;
	run.tasks = this;
	runs_.push_back(std::move(made));
	depth_++; // it may start and stop others before its first wait
	Resume(run);
	depth_--;
	return {run.id};
}

void Tasks::Resume(TaskRun& run) {
	run.top.resume();
	// The end of a coroutine sets top to the one awaiting it, so null means that the root itself
	// has finished.
	if (run.top) return;
	run.stopped = true;
	if (auto error = run.root.Get().promise().error) std::rethrow_exception(error);
}

void Tasks::Stop(TaskHandle task) {
	for (auto& r : runs_)
		if (r->id == task.id) r->stopped = true;
}
void Tasks::StopAllOf(const Component* owner) {
	for (auto& r : runs_)
		if (r->owned && r->owner.Get() == owner) r->stopped = true;
}
bool Tasks::IsRunning(TaskHandle task) const {
	for (auto& r : runs_)
		if (r->id == task.id) return !r->stopped && (!r->owned || r->owner);
	return false;
}
size_t Tasks::Count() const {
	size_t n = 0;
	for (auto& r : runs_) n += !r->stopped;
	return n;
}

bool Tasks::IsDue(const TaskRun& run) const {
	switch (run.wait.kind) {
		case Wait::Scaled: return scaledNow >= run.wait.time;
		case Wait::Real: return realNow >= run.wait.time;
		case Wait::Until: return run.wait.test();
		default: return true;
	}
}

void Tasks::Pump(Wait::Kind moment) {
	bool ended = false;
	depth_++;
	for (size_t i = 0, n = runs_.size(); i < n; i++) { // tasks that start meanwhile wait for the next time
		TaskRun& run = *runs_[i];
		if (run.owned && !(run.owner && run.owner->IsActive())) run.stopped = true; // also one begun while it was off
		if (run.stopped) {
			ended = true;
			continue;
		}
		bool special = run.wait.kind == Wait::Physics || run.wait.kind == Wait::FrameEnd;
		// Physics and frame-end waits answer only to their own moment. The others answer to Frame,
		// but not in the frame in which they began.
		if (special ? run.wait.kind != moment : moment != Wait::Frame || run.wait.since == frame) continue;
		if (!IsDue(run)) continue;
		Resume(run);
		ended |= run.stopped;
	}
	if (--depth_ == 0 && ended) std::erase_if(runs_, [](auto& r) { return r->stopped; });
}
