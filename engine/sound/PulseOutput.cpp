/*
 * Plays sound through a chain of callbacks on PulseAudio's own thread. Connect calls the server,
 * OnServer hears the answer and has Open make a stream, OnStream hears whether that is ready, and
 * Write fills it from render_ whenever the server wants more. Other threads learn of this through
 * the atomic state_; the context and stream belong to the loop's thread until the destructor has
 * stopped it.
 */
#include "engine/sound/PulseOutput.h"

#include <SDL_thread.h>
#include <pulse/pulseaudio.h>

#include <utility>

static constexpr int FrameSize = 2 * sizeof(float);

PulseOutput::PulseOutput(std::string name, int rate, int block, Render render)
    : name_(std::move(name)), rate_(rate), block_(block), render_(std::move(render)), loop_(pa_threaded_mainloop_new()) {
	// Connect is queued before the thread starts, so it runs there and the constructor doesn't
	// wait for a server.
	auto connect = [](pa_mainloop_api*, void* self) { static_cast<PulseOutput*>(self)->Connect(); };
	pa_mainloop_api_once(pa_threaded_mainloop_get_api(loop_), connect, this);
	pa_threaded_mainloop_start(loop_);
}
PulseOutput::~PulseOutput() {
	// Waits for the thread to end, so that no callback can use the stream or context while they
	// are released. It must therefore not be called from that thread.
	pa_threaded_mainloop_stop(loop_);
	if (stream_) pa_stream_unref(stream_);
	if (server_) pa_context_disconnect(server_), pa_context_unref(server_);
	pa_threaded_mainloop_free(loop_);
}

void PulseOutput::Connect() {
	server_ = pa_context_new(pa_threaded_mainloop_get_api(loop_), name_.c_str());
	auto follow = [](pa_context*, void* self) { static_cast<PulseOutput*>(self)->OnServer(); };
	pa_context_set_state_callback(server_, follow, this);
	if (pa_context_connect(server_, nullptr, PA_CONTEXT_NOFLAGS, nullptr) < 0) state_ = State::NoServer;
}
void PulseOutput::OnServer() {
	pa_context_state state = pa_context_get_state(server_);
	// Getting this far means that a server answered, so a later failure counts as Lost and not as
	// NoServer, unless it refuses access.
	if (state == PA_CONTEXT_AUTHORIZING) hasServer_ = true;
	int why = pa_context_errno(server_);
	if (why == PA_ERR_ACCESS || why == PA_ERR_AUTHKEY) hasServer_ = false; // another user's
	if (!PA_CONTEXT_IS_GOOD(state)) state_ = hasServer_ ? State::Lost : State::NoServer;
	if (state == PA_CONTEXT_READY && !Open()) state_ = State::Lost;
}

bool PulseOutput::Open() {
	pa_sample_spec format{PA_SAMPLE_FLOAT32NE, uint32_t(rate_), 2};
	stream_ = pa_stream_new(server_, "Game", &format, nullptr);
	if (!stream_) return false;
	auto follow = [](pa_stream*, void* self) { static_cast<PulseOutput*>(self)->OnStream(); };
	auto write = [](pa_stream*, size_t bytes, void* self) { static_cast<PulseOutput*>(self)->Write(bytes); };
	pa_stream_set_state_callback(stream_, follow, this);
	pa_stream_set_write_callback(stream_, write, this);
	// ~0u leaves a value to the server. Only the length to keep buffered is set, to one block: 512
	// frames of 8 bytes make 4096.
	const uint32_t usual = ~0u, ahead = uint32_t(block_ * FrameSize);
	pa_buffer_attr buffer{usual, ahead, usual, usual, usual};
	return pa_stream_connect_playback(stream_, nullptr, &buffer, PA_STREAM_ADJUST_LATENCY, nullptr, nullptr) >= 0;
}
void PulseOutput::OnStream() {
	pa_stream_state state = pa_stream_get_state(stream_);
	if (state == PA_STREAM_READY) state_ = State::Open;
	if (!PA_STREAM_IS_GOOD(state)) state_ = State::Lost;
}

void PulseOutput::Write(size_t bytes) {
	// The priority applies to the calling thread, so it is raised here, at the first request, and
	// not in the constructor.
	if (!std::exchange(isUrgent_, true)) SDL_SetThreadPriority(SDL_THREAD_PRIORITY_TIME_CRITICAL); // late, it would crackle
	void* place = nullptr;
	if (pa_stream_begin_write(stream_, &place, &bytes) < 0 || !place) return;
	// Counted only now, as pa_stream_begin_write may change bytes. A remainder below a whole frame
	// is left out: 4100 bytes give 512 frames, and 4096 are written.
	int frames = int(bytes) / FrameSize;
	render_(static_cast<float*>(place), frames);
	pa_stream_write(stream_, place, size_t(frames * FrameSize), nullptr, 0, PA_SEEK_RELATIVE);
}
