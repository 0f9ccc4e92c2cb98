/*
 * Lets either an answer or a timeout settle a question, whichever comes first. Both go through
 * End, which clears the flag, so the later one gets false and does nothing.
 */
#include "game/store/panels/AwaitedAnswer.h"

#include "game/core/bridge/WaittingDialog.h"

void AwaitedAnswer::Begin(Component* owner, std::function<void()> giveUp) {
	// A repeated Begin starts the time afresh; the earlier timer must not cut the new wait short.
	patience_.Kill();
	isAwaited_ = true;
	if (coversScreen_) WaittingDialog::Show();
	auto runOut = [this, giveUp = std::move(giveUp)] {
		if (End()) giveUp();
	};
	patience_ = owner->world->After(owner, FairTime, runOut).Real();
}

bool AwaitedAnswer::End() {
	if (!std::exchange(isAwaited_, false)) return false;
	patience_.Kill();
	if (coversScreen_) WaittingDialog::Hide();
	return true;
}
