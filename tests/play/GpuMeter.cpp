/*
 * Replaces function pointers of libepoxy with hooks that keep accounts and pass the calls on.
 * Storage calls note how many bytes each object takes. Draws and clears then charge the pictures
 * attached to the current framebuffer: once for loading, unless their content is replaced, and
 * once for storing when the pass ends. A pass ends when another framebuffer is bound, at a blit,
 * or when the figures are taken. Shader sources travel from shader to program, so that pixels can
 * be booked under the text of the fragment shader that made them.
 */
#include "tests/play/GpuMeter.h"

#include <epoxy/gl.h>

#include <cassert>
#include <numeric>
#include <utility>

// The hooks are plain functions without captures, so this is how they find their meter. It is set
// before they are installed and cleared after they are removed.
static GpuMeter* meter = nullptr;

namespace {
/// Puts itself in the place of one of OpenGL's functions. At its first use the real one is looked up and takes that place, so
/// it must have it meanwhile.
template <auto& function, class F = std::remove_reference_t<decltype(function)>>
struct Interposer;
// The function is a template parameter by reference, so each hooked function has a `real` and an
// `own` to itself.
template <auto& function, class Result, class... Arguments>
struct Interposer<function, Result (*)(Arguments...)> {
	using Function = Result (*)(Arguments...);
	static inline Function real = nullptr, own = nullptr;
	// What stands there now may still be epoxy's stub, which looks the driver's function up when
	// it is first called.
	static void Install(Function f) { real = function, own = function = f; }
	static void Remove() { function = real; }
	static Result Real(Arguments... arguments) {
		// The stub writes the address it found into `function`. So the hook steps aside for the
		// call, and Again then keeps whatever stands there as the real one and puts the hook back.
		// A destructor does this after the result is worked out, and works for functions that
		// return nothing too.
		function = real;
		struct Again {
			~Again() { real = function, function = own; }
		} again;
		return real(arguments...);
	}
};
// The ## keeps the argument from being expanded first; epoxy defines the plain names as macros
// themselves.
#define REAL(name) Interposer<epoxy_##name>::Real

int Get(GLenum what) {
	int value = 0;
	glGetIntegerv(what, &value);
	return value;
}
// Bytes for one pixel. Formats that aren't listed count as four, so 1000 by 500 pixels of GL_RGBA8
// come to 2,000,000 bytes.
size_t BytesOf(GLenum format) {
	switch (format) {
		case GL_R8:
		case GL_RED: return 1;
		case GL_RG8:
		case GL_DEPTH_COMPONENT16: return 2;
		case GL_RGBA16F: return 8;
		default: return 4;
	}
}
} // namespace

// Hands each hook with its replacement to `act`. Constructor and destructor go through this same
// list, so a hook added here is both installed and removed.
struct GpuCalls {
	template <class Do>
	static void ForAll(Do&& act) {
		act(Interposer<epoxy_glGetString>(), [](GLenum what) -> const GLubyte* {
			return what == GL_RENDERER ? reinterpret_cast<const GLubyte*>("a phone's card") : REAL(glGetString)(what);
		});

		act(Interposer<epoxy_glGetIntegerv>(), [](GLenum what, GLint* value) {
			REAL(glGetIntegerv)(what, value);
			// With 200 real extensions the program is told 201, and asks glGetStringi for numbers
			// 0 to 200. The hook below answers number 200 itself, which is why it needs the real
			// count.
			if (what == GL_NUM_EXTENSIONS && meter->keepsSamples) *value += 1;
		});
		act(Interposer<epoxy_glGetStringi>(), [](GLenum what, GLuint number) -> const GLubyte* {
			int count = 0;
			REAL(glGetIntegerv)(GL_NUM_EXTENSIONS, &count);
			static const char Own[] = "GL_EXT_multisampled_render_to_texture";
			return what == GL_EXTENSIONS && number == GLuint(count) ? reinterpret_cast<const GLubyte*>(Own)
			                                                        : REAL(glGetStringi)(what, number);
		});

		// --- Programs
		act(Interposer<epoxy_glShaderSource>(),
		    [](GLuint shader, GLsizei count, const GLchar* const* texts, const GLint* lengths) {
			    // Kept under the shader until it is attached. A source that is given only after
			    // glAttachShader doesn't reach the program's entry.
			    std::string& source = meter->sources_[shader];
			    source.clear();
			    for (int i = 0; i < count; i++)
				    source += lengths ? std::string(texts[i], size_t(lengths[i])) : std::string(texts[i]);
			    REAL(glShaderSource)(shader, count, texts, lengths);
		    });
		act(Interposer<epoxy_glAttachShader>(), [](GLuint program, GLuint shader) {
			int kind = 0;
			glGetShaderiv(shader, GL_SHADER_TYPE, &kind);
			if (kind == GL_FRAGMENT_SHADER) meter->fragments_[program] = meter->sources_[shader];
			REAL(glAttachShader)(program, shader);
		});
		act(Interposer<epoxy_glLinkProgram>(), [](GLuint program) {
			meter->figures_.linked.push_back(meter->fragments_[program]);
			REAL(glLinkProgram)(program);
		});
		act(Interposer<epoxy_glUseProgram>(), [](GLuint program) {
			meter->program_ = program;
			REAL(glUseProgram)(program);
		});

		// --- Draws
		act(Interposer<epoxy_glDrawArrays>(), [](GLenum mode, GLint first, GLsizei count) {
			// Counted as a list of triangles: 36 vertices make 12. Draws may open a pixel query
			// that HasDrawn closes, so just the real call belongs between the two.
			meter->Draws(count / 3);
			REAL(glDrawArrays)(mode, first, count);
			meter->HasDrawn();
		});
		act(Interposer<epoxy_glDrawElements>(), [](GLenum mode, GLsizei count, GLenum type, const void* indices) {
			meter->Draws(count / 3);
			REAL(glDrawElements)(mode, count, type, indices);
			meter->HasDrawn();
		});
		act(Interposer<epoxy_glDrawElementsInstanced>(),
		    [](GLenum mode, GLsizei count, GLenum type, const void* indices, GLsizei instances) {
			    // 36 indices in 50 instances make 600 triangles, but one call.
			    meter->Draws(double(count) / 3 * instances);
			    REAL(glDrawElementsInstanced)(mode, count, type, indices, instances);
			    meter->HasDrawn();
		    });

		// --- Tiles
		act(Interposer<epoxy_glBindFramebuffer>(), [](GLenum target, GLuint framebuffer) {
			REAL(glBindFramebuffer)(target, framebuffer);
			// Binding for reading alone doesn't end the pass, as nothing is drawn there.
			if (target != GL_READ_FRAMEBUFFER) meter->Begin(framebuffer);
		});
		act(Interposer<epoxy_glClear>(), [](GLbitfield what) {
			// A clear of the whole picture replaces what was in it, so nothing has to be loaded.
			// The scissor test may limit it to a part, and the rest must then come from memory.
			// The marks have to be set before Touch, which charges for whatever isn't loaded.
			if (!glIsEnabled(GL_SCISSOR_TEST)) {
				if (what & GL_COLOR_BUFFER_BIT) meter->pass_.parts[GL_COLOR_ATTACHMENT0].isLoaded = true;
				if (what & GL_DEPTH_BUFFER_BIT) meter->pass_.parts[GL_DEPTH_ATTACHMENT].isLoaded = true;
			}
			meter->Touch();
			REAL(glClear)(what);
		});
		act(Interposer<epoxy_glInvalidateFramebuffer>(), [](GLenum target, GLsizei count, const GLenum* parts) {
			for (int i = 0; i < count && target != GL_READ_FRAMEBUFFER; i++) {
				// What is thrown away needs neither loading nor storing. If something is drawn
				// into it later in the pass, Touch wants it again.
				meter->pass_.parts[parts[i]].isLoaded = true;
				meter->pass_.parts[parts[i]].isWanted = false;
			}
			REAL(glInvalidateFramebuffer)(target, count, parts);
		});
		act(Interposer<epoxy_glBlitFramebuffer>(),
		    [](GLint x0, GLint y0, GLint x1, GLint y1, GLint toX0, GLint toY0, GLint toX1, GLint toY1, GLbitfield what,
		        GLenum filter) {
			    // What was drawn so far must be stored before it can be copied. The copy itself
			    // then reads one picture and writes another: two of 2 MB make 4 MB.
			    meter->End();
			    unsigned part = what & GL_DEPTH_BUFFER_BIT ? GL_DEPTH_ATTACHMENT : GL_COLOR_ATTACHMENT0;
			    for (GLenum end : {GL_READ_FRAMEBUFFER, GL_DRAW_FRAMEBUFFER})
				    meter->figures_.traffic += double(meter->BytesAt(end, part));
			    REAL(glBlitFramebuffer)(x0, y0, x1, y1, toX0, toY0, toX1, toY1, what, filter);
		    });

		// --- Memory
		act(Interposer<epoxy_glTexStorage2D>(), [](GLenum target, GLsizei levels, GLenum format, GLsizei width, GLsizei height) {
			meter->Store('t', GL_TEXTURE_BINDING_2D, BytesOf(format) * size_t(width * height));
			REAL(glTexStorage2D)(target, levels, format, width, height);
		});
		act(Interposer<epoxy_glTexImage2D>(),
		    [](GLenum target, GLint level, GLint format, GLsizei width, GLsizei height, GLint border, GLenum from, GLenum type,
		        const void* pixels) {
			    meter->Store('t', GL_TEXTURE_BINDING_2D, BytesOf(GLenum(format)) * size_t(width * height));
			    REAL(glTexImage2D)(target, level, format, width, height, border, from, type, pixels);
		    });
		act(Interposer<epoxy_glRenderbufferStorage>(), [](GLenum target, GLenum format, GLsizei width, GLsizei height) {
			meter->Store('r', GL_RENDERBUFFER_BINDING, BytesOf(format) * size_t(width * height));
			REAL(glRenderbufferStorage)(target, format, width, height);
		});
		act(Interposer<epoxy_glRenderbufferStorageMultisample>(),
		    [](GLenum target, GLsizei samples, GLenum format, GLsizei width, GLsizei height) {
			    // Each sample takes memory of its own: four samples at 1000 by 500 pixels of four
			    // bytes are 8,000,000 bytes.
			    meter->Store('r', GL_RENDERBUFFER_BINDING, BytesOf(format) * size_t(width * height * samples));
			    REAL(glRenderbufferStorageMultisample)(target, samples, format, width, height);
		    });
		act(Interposer<epoxy_glRenderbufferStorageMultisampleEXT>(),
		    [](GLenum target, GLsizei, GLenum format, GLsizei width, GLsizei height) {
			    // Called without REAL, so it passes through the hook above, which notes the size
			    // for one sample.
			    glRenderbufferStorage(target, format, width, height); // its samples never need memory
		    });
		act(Interposer<epoxy_glFramebufferTexture2DMultisampleEXT>(),
		    [](GLenum target, GLenum as, GLenum kind, GLuint texture, GLint level, GLsizei) {
			    // The extension is only pretended, so the texture is attached in the ordinary way.
			    glFramebufferTexture2D(target, as, kind, texture, level);
		    });
		act(Interposer<epoxy_glBufferData>(), [](GLenum target, GLsizeiptr size, const void* data, GLenum use) {
			meter->Store(
			    'b', target == GL_ARRAY_BUFFER ? GL_ARRAY_BUFFER_BINDING : GL_ELEMENT_ARRAY_BUFFER_BINDING, size_t(size));
			REAL(glBufferData)(target, size, data, use);
		});
		act(Interposer<epoxy_glDeleteTextures>(), [](GLsizei count, const GLuint* names) {
			// OpenGL may give a deleted name out again. If it stayed in `drawn_`, reading the new
			// texture would be charged as if it had been drawn into.
			for (int i = 0; i < count; i++) meter->stored_.erase({'t', names[i]}), meter->drawn_.erase(names[i]);
			REAL(glDeleteTextures)(count, names);
		});
		act(Interposer<epoxy_glDeleteRenderbuffers>(), [](GLsizei count, const GLuint* names) {
			for (int i = 0; i < count; i++) meter->stored_.erase({'r', names[i]});
			REAL(glDeleteRenderbuffers)(count, names);
		});
		act(Interposer<epoxy_glDeleteBuffers>(), [](GLsizei count, const GLuint* names) {
			for (int i = 0; i < count; i++) meter->stored_.erase({'b', names[i]});
			REAL(glDeleteBuffers)(count, names);
		});
	}
};

GpuMeter::GpuMeter() {
	assert(!meter && "one at a time");
	meter = this;
	GpuCalls::ForAll([](auto hook, auto own) { hook.Install(own); });
}
GpuMeter::~GpuMeter() {
	GpuCalls::ForAll([](auto hook, auto) { hook.Remove(); });
	meter = nullptr;
}

GpuMeter::Figures GpuMeter::Take() {
	// Ends the pass so that its stores belong to these figures. Drawing on in the same framebuffer
	// starts afresh and has to load again. Sizes and shader texts are kept.
	End();
	return std::exchange(figures_, {});
}

size_t GpuMeter::Bytes() const {
	return std::accumulate(stored_.begin(), stored_.end(), size_t(0), [](size_t sum, auto& one) { return sum + one.second; });
}
void GpuMeter::Store(char kind, unsigned binding, size_t bytes) {
	// The object is found by what is bound at this moment. New storage for it replaces the old
	// entry instead of adding to it.
	if (bytes) stored_[{kind, unsigned(Get(binding))}] = bytes; // the smaller forms of a texture don't count
}
size_t GpuMeter::BytesAt(unsigned target, unsigned part) {
	int kind = GL_NONE, name = 0;
	glGetFramebufferAttachmentParameteriv(target, part, GL_FRAMEBUFFER_ATTACHMENT_OBJECT_TYPE, &kind);
	if (kind != GL_TEXTURE && kind != GL_RENDERBUFFER) return 0;
	glGetFramebufferAttachmentParameteriv(target, part, GL_FRAMEBUFFER_ATTACHMENT_OBJECT_NAME, &name);
	// Whatever was found attached as a texture is remembered, so that Draws can charge for reading
	// it.
	if (kind == GL_TEXTURE) drawn_.insert(unsigned(name));
	auto found = stored_.find({kind == GL_TEXTURE ? 't' : 'r', unsigned(name)});
	return found == stored_.end() ? 0 : found->second;
}

void GpuMeter::Begin(unsigned framebuffer) {
	// Binding the same framebuffer again goes on with the same pass, and costs nothing.
	if (framebuffer == pass_.framebuffer) return;
	End();
	pass_.framebuffer = framebuffer;
}
void GpuMeter::End() {
	// Only parts that were touched have bytes, and those invalidated since then aren't wanted.
	for (auto& [at, part] : pass_.parts)
		if (part.bytes && part.isWanted) figures_.traffic += double(part.bytes);
	pass_ = {.framebuffer = pass_.framebuffer};
}

/// What isn't new or cleared comes from memory first.
void GpuMeter::Touch() {
	for (unsigned at : {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT}) {
		Part& part = pass_.parts[at];
		if (!part.bytes) part.bytes = BytesAt(GL_DRAW_FRAMEBUFFER, at);
		// Charged once in a pass. A picture of 2,000,000 bytes that wasn't cleared costs that much
		// here and as much again in End; after a full clear only End charges.
		if (!std::exchange(part.isLoaded, true)) figures_.traffic += double(part.bytes);
		part.isWanted = true;
	}
}

void GpuMeter::Draws(double triangles) {
	Touch();
	unsigned read = unsigned(Get(GL_TEXTURE_BINDING_2D));
	// Looks at the texture bound to the active unit, and charges all of it for each draw that
	// finds it there.
	if (drawn_.contains(read)) figures_.traffic += double(stored_[{'t', read}]);
	figures_.calls++;
	figures_.triangles += triangles;
	if (countsPixels) {
		if (!query_) glGenQueries(1, &query_);
		glBeginQuery(GL_SAMPLES_PASSED, query_);
	}
}
void GpuMeter::HasDrawn() {
	if (!countsPixels) return;
	unsigned samples = 0;
	glEndQuery(GL_SAMPLES_PASSED);
	// Asking for the result waits until the card is done, so times taken while pixels are counted
	// say little.
	glGetQueryObjectuiv(query_, GL_QUERY_RESULT, &samples);
	bool hasColors = pass_.parts[GL_COLOR_ATTACHMENT0].bytes;
	// Samples become pixels: 4000 at four per pixel are 1000. Without multisampling GL_SAMPLES is
	// 0, and max keeps the division sound. Passes that have only depths add nothing.
	if (hasColors) figures_.pixels[fragments_[program_]] += double(samples) / std::max(1, Get(GL_SAMPLES));
}
