#pragma once
#include <atomic>
#include <functional>

struct pa_context;
struct pa_stream;
struct pa_threaded_mainloop;

/// Plays by PulseAudio, or by PipeWire in its place, on whatever output the player has chosen there. SDL could do it, but its
/// part for that ends the program as soon as the server has no output at all.
class PulseOutput {
public:
	PulseOutput(int rate, int block);
	~PulseOutput();
	PulseOutput(const PulseOutput&) = delete;
	/// The server is there; it may have no output.
	bool HasServer() const { return hasServer_; }
	/// False without an output, and from the moment on in which that goes, or the server.
	bool IsOpen() const { return isOpen_; }
	/// Puts stereo frames into the place that it gets, called from a thread of its own.
	using Render = std::function<void(float* place, int frames)>;
	void Play(Render render);

private:
	bool Connect();
	bool Open(int rate, int block);
	void Write(size_t bytes);

	Render render_;
	pa_threaded_mainloop* loop_;
	pa_context* server_;
	pa_stream* stream_ = nullptr;
	bool hasServer_ = false;
	std::atomic<bool> isOpen_ = false;
	bool isUrgent_ = false; // its thread
};
