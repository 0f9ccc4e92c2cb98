#pragma once
#include <cstddef>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

/// Counts what the program asks of its graphics card, as a phone would have to do it: one that works in tiles, and therefore
/// loads and stores whole pictures where nobody has told it that their content is of no use. One at a time; make it before the
/// screen opens. The program takes whatever draws for a real card meanwhile, and leaves no way out for slow ones.
class GpuMeter {
public:
	/// What was asked for since the last Take.
	struct Figures {
		int calls = 0; // that draw
		double triangles = 0;
		double traffic = 0; // bytes between tiles and memory, copies included
		std::vector<std::string> linked; // fragment shaders of new programs
		std::map<std::string, double> pixels; // that each fragment shader has worked out
	};

	GpuMeter();
	~GpuMeter();
	GpuMeter(const GpuMeter&) = delete;

	Figures Take();
	/// In pictures and buffers, now.
	size_t Bytes() const;

	/// The driver offers to keep the samples of a picture to itself. (It has none then, in truth.)
	bool keepsSamples = true;
	/// Where the screen is opened with OpenGL for desktops: only that tells how many pixels pass.
	bool countsPixels = false;

private:
	friend struct GpuCalls;
	/// A picture that is drawn into: colours or depths.
	struct Part {
		size_t bytes = 0;
		bool isLoaded = false, isWanted = false; // what is in it
	};
	/// All that is drawn into one framebuffer at a stretch.
	struct Pass {
		unsigned framebuffer = 0;
		std::map<unsigned, Part> parts = {}; // by where they are attached
	};
	void Begin(unsigned framebuffer);
	void End();
	void Touch();
	void Draws(double triangles);
	void HasDrawn();
	void Store(char kind, unsigned binding, size_t bytes);
	size_t BytesAt(unsigned target, unsigned part);

	Figures figures_;
	Pass pass_;
	unsigned program_ = 0, query_ = 0;
	std::map<unsigned, std::string> sources_, fragments_; // of shaders, of programs
	std::set<unsigned> drawn_; // textures that were drawn into: who reads one fetches it from memory
	std::map<std::pair<char, unsigned>, size_t> stored_; // bytes of textures, renderbuffers and buffers
};
