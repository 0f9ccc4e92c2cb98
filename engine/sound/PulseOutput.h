#pragma once
#include <atomic>
#include <functional>
#include <string>

struct pa_context;
struct pa_stream;
struct pa_threaded_mainloop;

/// Plays by PulseAudio, or by PipeWire in its place, on whatever output the player has chosen there. SDL could do it, but its
/// part for that ends the program as soon as the server has no output at all. Nobody waits for the server: all that is said to
/// it and heard from it happens on a thread of its own.
class PulseOutput {
public:
	/// Puts stereo frames into the place that it gets, on that thread.
	using Render = std::function<void(float* place, int frames)>;
	PulseOutput(std::string name, int rate, int block, Render render); // as the desktop's mixer lists it
	~PulseOutput();
	PulseOutput(const PulseOutput&) = delete;

	enum class State {
		Asked, // the server hasn't answered yet
		Open,
		Lost, // the server has no output, or it has ended
		NoServer,
	};
	State Now() const { return state_; }

private:
	void Connect();
	void OnServer();
	void OnStream();
	bool Open();
	void Write(size_t bytes);

	const std::string name_;
	const int rate_, block_;
	const Render render_;
	pa_threaded_mainloop* loop_;
	pa_context* server_ = nullptr;
	pa_stream* stream_ = nullptr;
	std::atomic<State> state_ = State::Asked;
	bool hasServer_ = false, isUrgent_ = false; // its thread is
};
