#pragma once
#include <epoxy/gl.h>

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/core/Math.h"
#include "engine/render/InContext.h"

// Small helpers around OpenGL ES 3.0, for the .cpp files of the engine only. All of it may be made only
// while the Screen is open, and dropped at any time.
namespace Gpu {

/// Whether pictures with several samples a pixel can leave the graphics card with only one, and never need room for all.
bool KeepsSamples();

/// A program of two shaders. The sources leave out the #version and precision lines. A broken one gives one
/// message, and what is drawn with it is loud pink.
class Shader : public InContext {
public:
	Shader(const char* name, std::string_view vertex, std::string_view fragment);
	~Shader();
	Shader(const Shader&) = delete;
	/// Makes it the current one; the setters below go for the current one.
	void Use() const { glUseProgram(program_); }
	void Set(const char* name, int v) const { glUniform1i(At(name), v); }
	void Set(const char* name, float v) const { glUniform1f(At(name), v); }
	void Set(const char* name, Vec2 v) const { glUniform2f(At(name), v.x, v.y); }
	void Set(const char* name, Vec3 v) const { glUniform3f(At(name), v.x, v.y, v.z); }
	void Set(const char* name, Vec4 v) const { glUniform4f(At(name), v.x, v.y, v.z, v.w); }
	void Set(const char* name, Color v) const { glUniform4f(At(name), v.r, v.g, v.b, v.a); }
	void Set(const char* name, const Mat4& v) const { glUniformMatrix4fv(At(name), 1, GL_FALSE, &v[0][0]); }

private:
	int At(const char* name) const;
	unsigned program_;
	mutable std::unordered_map<std::string_view, int> places_; // by literal
};

/// Vertices, indices or instances.
class Buffer : public InContext {
public:
	Buffer();
	~Buffer();
	Buffer(const Buffer&) = delete;
	/// Replaces the content; fit for once a frame.
	void Fill(const void* data, size_t bytes, unsigned target = GL_ARRAY_BUFFER, unsigned use = GL_STREAM_DRAW);
	unsigned Name() const { return name_; }

private:
	unsigned name_ = 0;
	size_t room_ = 0;
};

/// Which buffer parts feed which shader inputs.
class Layout : public InContext {
public:
	Layout();
	~Layout();
	Layout(const Layout&) = delete;
	void Use() const { glBindVertexArray(name_); }
	/// `count` floats at `offset` in items of some bytes. With `bytes` they are bytes that the shader sees as 0 to 1.
	struct Part {
		int input, count;
		size_t offset;
		bool bytes = false;
	};
	/// For the layout in use. `perInstance` steps once an instance, and never changes for an input.
	void Feed(const Buffer& from, size_t stride, std::initializer_list<Part> parts, bool perInstance = false);
	/// The same for one input, from the start on.
	void Feed(
	    int input, const Buffer& from, int count, size_t stride, size_t offset, bool perInstance = false, bool bytes = false) {
		Use();
		Feed(from, stride, {{input, count, offset, bytes}}, perInstance);
	}

private:
	unsigned name_ = 0;
	unsigned fed_ = 0; // a bit for each input that has been
};

/// Something to draw into: a texture, with depth when wanted.
class Target : public InContext {
public:
	struct Kind {
		bool depth = true;
		int samples = 0; // fewer where the driver has no more
		unsigned format = GL_RGBA8;
		bool samplesInTile = false; // where the driver KeepsSamples: then there is a texture, but depths can't be read
		bool operator==(const Kind&) const = default;
	};
	Target(Int2 size, Kind kind);
	/// Colours only, into somebody else's texture.
	Target(Int2 size, unsigned texture);
	~Target();
	Target(const Target&) = delete;
	/// Makes a new one unless the one that is there fits.
	static void Fit(std::unique_ptr<Target>& target, Int2 size, Kind kind);
	/// Colours or depths, into a framebuffer of the same size.
	void CopyTo(unsigned framebuffer, unsigned what) const;
	void Use() const; // with the viewport set to it
	Int2 Size() const { return size_; }
	unsigned Framebuffer() const { return framebuffer_; }
	unsigned Texture() const { return texture_; } // 0 when multisampled
	unsigned DepthTexture() const { return depthTexture_; } // likewise, and without depth

private:
	void MakeSampled();

	Int2 size_;
	Kind kind_; // as it was asked for
	bool ownsTexture_ = true;
	unsigned framebuffer_ = 0, texture_ = 0, depthTexture_ = 0, colour_ = 0, depth_ = 0;
};

/// Tells the driver that nobody will read what the framebuffer in use holds there: GL_DEPTH_ATTACHMENT, GL_COLOR_ATTACHMENT0.
void Forget(unsigned part, unsigned of = GL_FRAMEBUFFER);

} // namespace Gpu
