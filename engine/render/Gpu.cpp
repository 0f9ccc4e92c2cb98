/*
 * Ties OpenGL objects to the life of C++ ones: constructors make the names, and destructors delete
 * them unless IsLost says that their context is gone. Much of it works on what is bound at the
 * moment, so order counts: Feed describes inputs for the layout in use, and AttachTexture attaches
 * to the framebuffer that its caller has bound. Making a target changes the framebuffer and
 * texture bindings.
 */
#include "engine/render/Gpu.h"

#include "engine/render/Screen.h"

namespace Gpu {

// Takes the life of the current world's Screen, so there must be a current world when the object
// is made.
InContext::InContext() : context_(World::Current()->Get<Screen>().Life()) {}

TextureName::TextureName() {
	glGenTextures(1, &name_);
	// Stays bound to the active unit, so that the maker can set the texture up at once.
	glBindTexture(GL_TEXTURE_2D, name_);
}
TextureName::~TextureName() {
	if (!IsLost()) glDeleteTextures(1, &name_);
}

bool KeepsSamples() {
	int count = 0;
	glGetIntegerv(GL_NUM_EXTENSIONS, &count);
	// Whole names are compared, so a longer name that merely contains this one doesn't count.
	constexpr std::string_view Wanted = "GL_EXT_multisampled_render_to_texture";
	for (int i = 0; i < count; i++)
		if (Wanted == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, unsigned(i)))) return true;
	return false;
}

// ---- Shaders

static constexpr std::string_view Head = "#version 300 es\nprecision highp float;\nprecision highp int;\n"
                                         "precision mediump sampler2DShadow;\n";
static constexpr std::string_view LoudPink = "out vec4 pixel;\nvoid main() { pixel = vec4(1.0, 0.0, 0.8, 1.0); }\n";

static unsigned Compile(unsigned kind, std::string_view source, std::string& fault) {
	unsigned shader = glCreateShader(kind);
	// The head goes first because #version must precede all other code. Lengths are passed along,
	// since a string_view need not end in a zero.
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
	// Both are compiled even if the first fails, so that `fault` gathers the messages of both.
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
	// A 0 is ignored here, and an attached shader lives on until its program is deleted.
	glDeleteShader(a);
	glDeleteShader(b);
	return program;
}

Shader::Shader(const char* name, std::string_view vertex, std::string_view fragment) {
	std::string fault, ignored;
	program_ = Link(vertex, fragment, fault);
	if (program_) return;
	LogError(std::string("shader ") + name + ": " + fault);
	// With its own vertex shader, a program whose fragment shader is broken still shows its shapes
	// in the right place. If that fails too, the last try puts all corners at one point: nothing
	// is seen, but there is a program to use.
	program_ = Link(vertex, LoudPink, ignored);
	if (!program_) program_ = Link("void main() { gl_Position = vec4(0.0); }\n", LoudPink, ignored);
}
Shader::~Shader() {
	if (!IsLost()) glDeleteProgram(program_);
}
int Shader::At(const char* name) const {
	// The driver is asked once per name. A name that the program lacks gives -1, which is kept as
	// well and which glUniform calls ignore. The key points at the caller's characters, so they
	// must outlive the shader.
	auto [it, isNew] = places_.try_emplace(name, 0);
	if (isNew) it->second = glGetUniformLocation(program_, name);
	return it->second;
}

// ---- Buffers

Buffer::Buffer() { glGenBuffers(1, &name_); }
Buffer::~Buffer() {
	if (!IsLost()) glDeleteBuffers(1, &name_);
}
void Buffer::Fill(const void* data, size_t bytes, unsigned target, unsigned use) {
	// For GL_ELEMENT_ARRAY_BUFFER this also records the buffer in the layout in use, so the right
	// layout has to be in use before.
	glBindBuffer(target, name_);
	// A streamed buffer keeps its room: after 1000 bytes, a fill with 600 stays at 1000 and writes
	// the first 600. Other uses get storage of the exact size each time.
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
	if (!IsLost()) glDeleteVertexArrays(1, &name_);
}
void Layout::Feed(const Buffer& from, size_t stride, std::initializer_list<Part> parts, bool perInstance) {
	// glVertexAttribPointer takes its buffer from this binding.
	glBindBuffer(GL_ARRAY_BUFFER, from.Name());
	for (const Part& p : parts) {
		unsigned input = unsigned(p.input), bit = 1u << input;
		// Input 2 has the bit 4. Switching it on and setting its divisor happen once per input,
		// while the pointer below is set each time, as buffer and offset may change.
		if (!(fed_ & bit)) {
			glEnableVertexAttribArray(input);
			glVertexAttribDivisor(input, perInstance);
			fed_ |= bit;
		}
		glVertexAttribPointer(
		    input, p.count, p.bytes ? GL_UNSIGNED_BYTE : GL_FLOAT, p.bytes, int(stride), reinterpret_cast<const void*>(p.offset));
	}
}

// ---- Targets

static unsigned AttachTexture(unsigned as, unsigned format, Int2 size, int filter) {
	unsigned texture;
	glGenTextures(1, &texture);
	glBindTexture(GL_TEXTURE_2D, texture);
	// Storage made this way can't change its size, which is why Fit makes a new target. It has a
	// single level, so the filter must not ask for smaller ones.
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

Target::Target(Int2 size, Kind kind) : size_(size), kind_(kind) {
	glGenFramebuffers(1, &framebuffer_);
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
	// Where the driver offers no samples this is 0, and the target gets plain textures even though
	// samples were asked for.
	if (SamplesFor(kind.samples) > 0) {
		MakeSampled();
		return;
	}
	texture_ = AttachTexture(GL_COLOR_ATTACHMENT0, kind.format, size, GL_LINEAR);
	// OpenGL ES 3.0 can't filter depths linearly unless it compares them, so they need GL_NEAREST
	// to be readable.
	if (kind.depth) depthTexture_ = AttachTexture(GL_DEPTH_ATTACHMENT, GL_DEPTH_COMPONENT24, size, GL_NEAREST);
}
void Target::MakeSampled() {
	int samples = SamplesFor(kind_.samples);
	bool inTile = kind_.samplesInTile && KeepsSamples();
	// Depths must be stored through the same extension as the colours, or their samples wouldn't
	// go together.
	auto store = inTile ? glRenderbufferStorageMultisampleEXT : glRenderbufferStorageMultisample;
	auto attach = [&](unsigned& buffer, unsigned as, unsigned format) {
		glGenRenderbuffers(1, &buffer);
		glBindRenderbuffer(GL_RENDERBUFFER, buffer);
		store(GL_RENDERBUFFER, samples, format, size_.x, size_.y);
		glFramebufferRenderbuffer(GL_FRAMEBUFFER, as, GL_RENDERBUFFER, buffer);
	};
	if (inTile) {
		texture_ = AttachTexture(GL_COLOR_ATTACHMENT0, kind_.format, size_, GL_LINEAR);
		// Attaches the same texture again, now with samples: the driver draws with several and
		// resolves them into it.
		glFramebufferTexture2DMultisampleEXT(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture_, 0, samples);
	} else {
		attach(colour_, GL_COLOR_ATTACHMENT0, kind_.format);
	}
	if (kind_.depth) attach(depth_, GL_DEPTH_ATTACHMENT, GL_DEPTH_COMPONENT24);
}
Target::Target(Int2 size, unsigned texture) : size_(size), kind_({.depth = false}), ownsTexture_(false), texture_(texture) {
	glGenFramebuffers(1, &framebuffer_);
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
	glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
}
Target::~Target() {
	if (IsLost()) return;
	glDeleteFramebuffers(1, &framebuffer_);
	if (ownsTexture_) glDeleteTextures(1, &texture_);
	// Names that were never made are 0, which these calls ignore, so all kinds of target can be
	// dropped the same way.
	glDeleteTextures(1, &depthTexture_);
	glDeleteRenderbuffers(1, &colour_);
	glDeleteRenderbuffers(1, &depth_);
}
void Target::Fit(std::unique_ptr<Target>& target, Int2 size, Kind kind) {
	// Compares the kind as it was asked for; otherwise a driver with fewer samples would cause a
	// new target at each call.
	if (!target || target->size_ != size || target->kind_ != kind) target = std::make_unique<Target>(size, kind);
}
void Target::CopyTo(unsigned framebuffer, unsigned what) const {
	glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
	glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
	// Samples can't be resolved into another size, and depths can be copied with GL_NEAREST only.
	glBlitFramebuffer(0, 0, size_.x, size_.y, 0, 0, size_.x, size_.y, what, GL_NEAREST);
}
void Target::Use() const {
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
	// The viewport belongs to the context and not to the framebuffer, so it has to be set along
	// with it.
	glViewport(0, 0, size_.x, size_.y);
}

// Works on what is bound to `of`, so call it before binding another one; the content is undefined
// from then on.
void Forget(unsigned part, unsigned of) { glInvalidateFramebuffer(of, 1, &part); }

} // namespace Gpu
