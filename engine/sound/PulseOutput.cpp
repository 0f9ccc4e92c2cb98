#include "engine/sound/PulseOutput.h"

#include <SDL_thread.h>
#include <pulse/pulseaudio.h>

#include <utility>

static constexpr int FrameSize = 2 * sizeof(float);

PulseOutput::PulseOutput(int rate, int block)
    : loop_(pa_threaded_mainloop_new()),
      server_(pa_context_new(pa_threaded_mainloop_get_api(loop_), "Slime")) { // as the desktop's mixer lists it
	pa_threaded_mainloop_start(loop_);
	pa_threaded_mainloop_lock(loop_);
	hasServer_ = Connect();
	isOpen_ = hasServer_ && Open(rate, block);
	pa_threaded_mainloop_unlock(loop_);
}
PulseOutput::~PulseOutput() {
	pa_threaded_mainloop_stop(loop_);
	if (stream_) pa_stream_unref(stream_);
	pa_context_disconnect(server_);
	pa_context_unref(server_);
	pa_threaded_mainloop_free(loop_);
}

bool PulseOutput::Connect() {
	auto wake = [](pa_context*, void* self) { pa_threaded_mainloop_signal(static_cast<PulseOutput*>(self)->loop_, 0); };
	pa_context_set_state_callback(server_, wake, this);
	if (pa_context_connect(server_, nullptr, PA_CONTEXT_NOFLAGS, nullptr) < 0) return false;
	for (;; pa_threaded_mainloop_wait(loop_)) {
		pa_context_state state = pa_context_get_state(server_);
		if (state == PA_CONTEXT_READY || !PA_CONTEXT_IS_GOOD(state)) return state == PA_CONTEXT_READY;
	}
}

bool PulseOutput::Open(int rate, int block) {
	pa_sample_spec format{PA_SAMPLE_FLOAT32NE, uint32_t(rate), 2};
	stream_ = pa_stream_new(server_, "Game", &format, nullptr);
	if (!stream_) return false;
	auto follow = [](pa_stream* stream, void* data) {
		auto* self = static_cast<PulseOutput*>(data);
		if (!PA_STREAM_IS_GOOD(pa_stream_get_state(stream))) self->isOpen_ = false;
		pa_threaded_mainloop_signal(self->loop_, 0);
	};
	pa_stream_set_state_callback(stream_, follow, this);
	const uint32_t usual = ~0u, ahead = uint32_t(block * FrameSize);
	pa_buffer_attr buffer{usual, ahead, usual, usual, usual};
	if (pa_stream_connect_playback(stream_, nullptr, &buffer, PA_STREAM_ADJUST_LATENCY, nullptr, nullptr) < 0) return false;
	for (;; pa_threaded_mainloop_wait(loop_)) {
		pa_stream_state state = pa_stream_get_state(stream_);
		if (state == PA_STREAM_READY || !PA_STREAM_IS_GOOD(state)) return state == PA_STREAM_READY;
	}
}

void PulseOutput::Play(Render render) {
	pa_threaded_mainloop_lock(loop_);
	render_ = std::move(render);
	auto write = [](pa_stream*, size_t bytes, void* data) {
		auto* self = static_cast<PulseOutput*>(data);
		if (!std::exchange(self->isUrgent_, true))
			SDL_SetThreadPriority(SDL_THREAD_PRIORITY_TIME_CRITICAL); // late, it would crackle
		self->Write(bytes);
	};
	pa_stream_set_write_callback(stream_, write, this);
	Write(pa_stream_writable_size(stream_)); // it has asked for this already
	pa_threaded_mainloop_unlock(loop_);
}
void PulseOutput::Write(size_t bytes) {
	void* place = nullptr;
	if (pa_stream_begin_write(stream_, &place, &bytes) < 0 || !place) return;
	int frames = int(bytes) / FrameSize;
	render_(static_cast<float*>(place), frames);
	pa_stream_write(stream_, place, size_t(frames * FrameSize), nullptr, 0, PA_SEEK_RELATIVE);
}
