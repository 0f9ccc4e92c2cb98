#pragma once
#include "engine/core/World.h"

/// A panel's question to an online service. Only an answer that is awaited counts, and none is awaited for ever.
class AwaitedAnswer {
public:
	static constexpr float FairTime = 15; // real s

	/// `coversScreen`: the waiting overlay shows meanwhile.
	explicit AwaitedAnswer(bool coversScreen = true) : coversScreen_(coversScreen) {}
	/// `giveUp` runs when the fair time is over, unless `owner` is gone by then.
	void Begin(Component* owner, std::function<void()> giveUp);
	/// Ends the waiting; false when there was none.
	bool End();
	bool IsAwaited() const { return isAwaited_; }

private:
	bool coversScreen_, isAwaited_ = false;
	TweenRef patience_;
};
