#pragma once
#include <memory>

namespace Gpu {

/// Something on the graphics card. A device may take the context away with all that is in it, and give a new one: then
/// each thing is lost, and its owner makes it anew when it is next drawn.
class InContext {
public:
	InContext();
	bool IsLost() const { return context_.expired(); }

private:
	std::weak_ptr<const void> context_; // the Screen's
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
