#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

/// A panel that follows the state of the round, also while it is switched off. A PanelManager above it tells it.
class PanelBase : public Component {
	COMPONENT(PanelBase, Component)

public:
	void InitPanel();
	void DestoryPanel();
	/// The round is won or lost, and booked, though its end may still be played out: nobody can give it up any more.
	static bool IsDecided();

protected:
	/// This panel has booked the round.
	virtual bool HasBooked() const { return false; }
	virtual void OnGameStateChange(GameState) {}
	/// Switches it on. What opens by itself in a round or at its end takes no press at first: the player may be steering.
	void Appear();
};

/// Lets all panels below it follow the state of the round, in the order in which they stand.
class PanelManager : public Component {
	COMPONENT(PanelManager, Component)
	void OnCreate() override;
	void OnDestroy() override;
};

/// Hidden until the scene shows it, and again once the play begins.
class HomePanel : public PanelBase {
	COMPONENT(HomePanel, PanelBase)
	void OnCreate() override { object->SetActive(false); }
	void OnGameStateChange(GameState state) override;
};

/// A panel that has the player to itself: base of dialogs, shops and results. It waits switched off in its scene, where
/// `SceneInstance<ShopPanel>()` finds it; "UI/Widgets/Modal" is the template to build it on.
class ModalPanel : public PanelBase {
	COMPONENT(ModalPanel, PanelBase)

public:
	bool pauseGame = true; // the game stands still while it is open
	FIELDS(pauseGame)

	/// Shows it. Opening an open one changes nothing but adds the action.
	void Open(std::function<void()> closeAction);
	void Show() { Open({}); }
	/// Hides it, lets the game go on, then runs the close action: once, however often it is closed.
	void Close();
	/// Closes it for nothing: what the close action would have led to is over.
	void Drop();
	bool IsOpen() const { return isOpen_; }
	/// Opens something now, or in the same pause once the panel before it is closed: whatever was earned at once is chosen in
	/// turn.
	static void InTurn(std::function<void()> open);
	OPERATIONS(Show, Close)

protected:
	/// Fills it; it is switched on by then.
	virtual void OnOpen() {}
	virtual void OnClose() {}
	/// Until it closes, whatever its template says.
	void HoldPause();
	/// A panel that ends with its scene takes its pause along; its action is dropped.
	void OnDestroy() override { ReleasePause(); }

private:
	void ReleasePause();

	std::vector<std::function<void()>> closeActions_;
	bool isOpen_ = false, holdsPause_ = false;
};

/// Tells how a run ended, over the place where it did.
class ResultPanel : public ModalPanel {
	COMPONENT(ResultPanel, ModalPanel)

protected:
	bool HasBooked() const override { return IsOpen(); }
	/// Neither won nor lost. Waves can't be won: who leaves them ends in success.
	static bool IsLeft();
	/// Once the run is booked: no mode goes on, choices that nobody has made are gone, and who left a fight isn't struck behind
	/// his result.
	void EndRun();
};
