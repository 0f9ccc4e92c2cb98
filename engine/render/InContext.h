#pragma once

namespace Gpu {

/// Something on the graphics card. A device may take the context away with all that is in it, and give a new one: then
/// each thing is lost, and its owner makes it anew when it is next drawn.
class InContext {
public:
	bool IsLost() const { return context_ != now_; }
	/// There is a new context, and nothing in it.
	static void Begin() { now_++; }

protected:
	/// Whether there is something to delete.
	bool IsThere() const;

private:
	static inline int now_ = 0; // counts them
	int context_ = now_;
};

/// The name of a texture, which is bound when it is made.
class TextureName : public InContext {
public:
	TextureName();
	~TextureName();
	TextureName(const TextureName&) = delete;
	operator unsigned() const { return name_; }

private:
	unsigned name_ = 0;
};

} // namespace Gpu
