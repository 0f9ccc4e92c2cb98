#include "engine/render/Gpu.h"

#include "engine/render/Screen.h"

namespace Gpu {

bool IsUp() {
	World* w = World::Current();
	return w && w->Has<Screen>() && w->Get<Screen>().IsOpen();
}

// ---- Shaders

static constexpr std::string_view Head = "#version 300 es\nprecision highp float;\nprecision highp int;\n"
                                         "precision mediump sampler2DShadow;\n";
static constexpr std::string_view LoudPink = "out vec4 pixel;\nvoid main() { pixel = vec4(1.0, 0.0, 0.8, 1.0); }\n";

static unsigned Compile(unsigned kind, std::string_view source, std::string& fault) {
	unsigned shader = glCreateShader(kind);
	const char* texts[] = {Head.data(), source.data()};
	int lengths[] = {int(Head.size()), int(source.size())}, fine = 0;
	glShaderSource(shader, 2, texts, lengths);
	glCompileShader(shader);
	glGetShaderiv(shader, GL_COMPILE_STATUS, &fine);
	if (fine) return shader;
	char log[1000];
	glGetShaderInfoLog(shader, sizeof log, nullptr, log);
	fault += log;
	glDeleteShader(shader);
	return 0;
}
static unsigned Link(std::string_view vertex, std::string_view fragment, std::string& fault) {
	unsigned a = Compile(GL_VERTEX_SHADER, vertex, fault), b = Compile(GL_FRAGMENT_SHADER, fragment, fault);
	unsigned program = 0;
	int fine = 0;
	if (a && b) {
		program = glCreateProgram();
		glAttachShader(program, a);
		glAttachShader(program, b);
		glLinkProgram(program);
		glGetProgramiv(program, GL_LINK_STATUS, &fine);
		if (!fine) {
			char log[1000];
			glGetProgramInfoLog(program, sizeof log, nullptr, log);
			fault += log;
			glDeleteProgram(program);
			program = 0;
		}
	}
	glDeleteShader(a);
	glDeleteShader(b);
	return program;
}

Shader::Shader(const char* name, std::string_view vertex, std::string_view fragment) {
	std::string fault, ignored;
	program_ = Link(vertex, fragment, fault);
	if (program_) return;
	LogError(std::string("shader ") + name + ": " + fault);
	program_ = Link(vertex, LoudPink, ignored);
	if (!program_) program_ = Link("void main() { gl_Position = vec4(0.0); }\n", LoudPink, ignored);
}
Shader::~Shader() {
	if (IsUp()) glDeleteProgram(program_);
}
int Shader::At(const char* name) const {
	auto [it, isNew] = places_.try_emplace(name, 0);
	if (isNew) it->second = glGetUniformLocation(program_, name);
	return it->second;
}

// ---- Buffers

Buffer::Buffer() { glGenBuffers(1, &name_); }
Buffer::~Buffer() {
	if (IsUp()) glDeleteBuffers(1, &name_);
}
void Buffer::Fill(const void* data, size_t bytes, unsigned target, unsigned use) {
	glBindBuffer(target, name_);
	if (bytes > room_ || use != GL_STREAM_DRAW) {
		glBufferData(target, GLsizeiptr(bytes), data, use);
		room_ = bytes;
	} else {
		glBufferData(target, GLsizeiptr(room_), nullptr, use); // fresh memory, so that nobody waits for the last frame
		glBufferSubData(target, 0, GLsizeiptr(bytes), data);
	}
}

Layout::Layout() { glGenVertexArrays(1, &name_); }
Layout::~Layout() {
	if (IsUp()) glDeleteVertexArrays(1, &name_);
}
void Layout::Feed(int input, const Buffer& from, int count, size_t stride, size_t offset, bool perInstance, bool bytes) {
	Use();
	glBindBuffer(GL_ARRAY_BUFFER, from.Name());
	glEnableVertexAttribArray(unsigned(input));
	glVertexAttribPointer(
	    unsigned(input), count, bytes ? GL_UNSIGNED_BYTE : GL_FLOAT, bytes, int(stride), reinterpret_cast<const void*>(offset));
	glVertexAttribDivisor(unsigned(input), perInstance);
}

// ---- Targets

static unsigned AttachTexture(unsigned as, unsigned format, Int2 size, int filter) {
	unsigned texture;
	glGenTextures(1, &texture);
	glBindTexture(GL_TEXTURE_2D, texture);
	glTexStorage2D(GL_TEXTURE_2D, 1, format, size.x, size.y);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
	glFramebufferTexture2D(GL_FRAMEBUFFER, as, GL_TEXTURE_2D, texture, 0);
	return texture;
}

/// As many as the driver offers, at most: asked for more, it makes a target that stays black.
static int SamplesFor(int wanted) {
	int most = 0;
	if (wanted > 0) glGetIntegerv(GL_MAX_SAMPLES, &most);
	return std::min(wanted, most);
}

Target::Target(Int2 size, bool depth, int samples, unsigned format)
    : size_(size), wanted_(samples), samples_(SamplesFor(samples)) {
	glGenFramebuffers(1, &framebuffer_);
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
	if (samples_ > 0) {
		glGenRenderbuffers(1, &colour_);
		glBindRenderbuffer(GL_RENDERBUFFER, colour_);
		glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples_, format, size.x, size.y);
		glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, colour_);
	} else {
		texture_ = AttachTexture(GL_COLOR_ATTACHMENT0, format, size, GL_LINEAR);
	}
	if (!depth) return;
	if (samples_ == 0) {
		depth_ = AttachTexture(GL_DEPTH_ATTACHMENT, GL_DEPTH_COMPONENT24, size, GL_NEAREST);
		return;
	}
	glGenRenderbuffers(1, &depth_);
	glBindRenderbuffer(GL_RENDERBUFFER, depth_);
	glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples_, GL_DEPTH_COMPONENT24, size.x, size.y);
	glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth_);
}
Target::~Target() {
	if (!IsUp()) return;
	glDeleteFramebuffers(1, &framebuffer_);
	glDeleteTextures(1, &texture_);
	glDeleteRenderbuffers(1, &colour_);
	samples_ ? glDeleteRenderbuffers(1, &depth_) : glDeleteTextures(1, &depth_);
}
void Target::Fit(std::unique_ptr<Target>& target, Int2 size, bool depth, int samples, unsigned format) {
	if (!target || target->size_ != size || target->wanted_ != samples)
		target = std::make_unique<Target>(size, depth, samples, format);
}
void Target::CopyTo(unsigned framebuffer, unsigned what) const {
	glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
	glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
	glBlitFramebuffer(0, 0, size_.x, size_.y, 0, 0, size_.x, size_.y, what, GL_NEAREST);
}
void Target::Use() const {
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
	glViewport(0, 0, size_.x, size_.y);
}

} // namespace Gpu
