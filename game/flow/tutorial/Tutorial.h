#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/ui/widgets/LanguageAdapters.h"

class Animator;
class EnemyContainer;
class Image;
class LevelPart;
class PlayerBase;
class QuibPlayer;
class Text;

/// The tutorial's steps, in their order.
ENUM(LearningType, None, Move, StartAttach, Attaching, Attack, Leave, Attaching2, Attack2, Leave2, Finish)

/// Leads through the tutorial: announces each step, and the next one when that is done.
class LearningControl : public Component {
	COMPONENT(LearningControl, Component)

public:
	/// The scene's controller, or null.
	static LearningControl* Instance();

	LearningType CurrentLearningType = LearningType::None;
	FIELDS(CurrentLearningType)

	void StartLearning(LearningType type);
	/// The next step follows after a moment; after the last one the tutorial counts as done.
	void FinishLearning(LearningType type);
	OPERATIONS(FinishLearning)

private:
	void OnCreate() override;
	void OnStart() override;
};

/// One step of the tutorial. It shows its hint, watches the player, and opens the way on when he has done what it asks.
class LearningBase : public Component {
	COMPONENT(LearningBase, Component)

protected:
	LearningType learningType = LearningType::None;
	Ref<SceneObject> mTipGo;
	float showTipDelay = 0.5f; // real s
	Ref<SceneObject> mNextPartGo; // its child "rotate" turns open at the end
	Ref<LevelPart> levelPart; // cleared at the end
	Ref<Image> mFillProgress;
	Calls onStart; // brings the step's enemies
	FIELDS(learningType, mTipGo, showTipDelay, mNextPartGo, levelPart, mFillProgress, onStart)

	void OnCreate() override;
	virtual void StartLearning() {}
	virtual void EndLearning() {}
	bool IsLearning() const { return isLearning_; }
	void ShowProgress(float share);
	void Finish();

private:
	void OnStepStart(LearningType type);
	void OnStepFinish(LearningType type);

	bool isLearning_ = false;
	TweenRef tipDelay_;
};

/// Done when the slime has hopped about for a while.
class MoveLearning : public LearningBase {
	COMPONENT(MoveLearning, LearningBase)

	Needed<PlayerBase> playerBase;
	float needMoveTime = 3; // s
	FIELDS(playerBase, needMoveTime)

	void OnUpdate(float dt) override;
	void EndLearning() override;

	float moveTime_ = 0;
};

/// Done when the slime leaps at somebody.
class StartAttachingLearning : public LearningBase {
	COMPONENT(StartAttachingLearning, LearningBase)

	Needed<QuibPlayer> quibPlayer;
	std::vector<Ref<SceneObject>> mTargetTips;
	FIELDS(quibPlayer, mTargetTips)

	void OnUpdate(float dt) override;
	void StartLearning() override;
};

/// Done when the slime is in a body, which then can't be left until a LeaveLearning says so.
class AttachingLearning : public LearningBase {
	COMPONENT(AttachingLearning, LearningBase)

	Needed<QuibPlayer> quibPlayer;
	std::vector<Ref<SceneObject>> mTargetTips; // hidden at the end
	FIELDS(quibPlayer, mTargetTips)

	void OnCreate() override;
	void OnUpdate(float dt) override;
	void EndLearning() override;
};

/// Counts a room's kills on the screen, and says when they are enough.
class KillPanel : public Component {
	COMPONENT(KillPanel, Component)

public:
	/// Counts the room that is being played.
	void Show();
	void LearningShow(EnemyContainer& room);
	void Hide();

private:
	Needed<Animator> animator;
	Needed<Text> mEnemyNumberText;
	Needed<SceneObject> mClearTextGo, mFightGo;
	FIELDS(animator, mEnemyNumberText, mClearTextGo, mFightGo)
	OPERATIONS(Show, Hide, OnHideEnd)

	void OnCreate() override { object->SetActive(false); }
	void OnHideEnd() { object->SetActive(false); }
	void OnKill();
	void Write(bool isClear);

	Ref<EnemyContainer> enemyContainer_;
	int totalEnemy_ = 0, killEnemy_ = 0;
	bool isShow_ = false;
};

/// Done when the room has seen the kills that it asks for.
class AttackLearning : public LearningBase {
	COMPONENT(AttackLearning, LearningBase)

	Needed<EnemyContainer> enemyContainer;
	Needed<KillPanel> killPanel;
	std::vector<Optional<SceneObject>> mTargetTips;
	Optional<SceneObject> mLeavePanel; // shown at the end
	FIELDS(enemyContainer, killPanel, mTargetTips, mLeavePanel)

	void OnUpdate(float dt) override;
	void StartLearning() override;
	void EndLearning() override;
};

/// Lets the body's time run, and is done when the slime is out. The second time it may leap out by itself.
class LeaveLearning : public LearningBase {
	COMPONENT(LeaveLearning, LearningBase)

	Needed<SceneObject> wallGo; // holds the player in the room until then
	Needed<KillPanel> killPanel;
	Optional<SceneObject> nextHint; // shown at the end
	FIELDS(wallGo, killPanel, nextHint)

	void OnUpdate(float dt) override;
	void StartLearning() override;
	void EndLearning() override;
};

/// A step's hint, in the words that fit the device in the player's hands.
class LearningHint : public Component {
	COMPONENT(LearningHint, Component)

	Needed<Text> label;
	TextKey touch, mouse, keys, pad;
	FIELDS(label, touch, mouse, keys, pad)
	OPERATIONS(OnHideEnd)

	void OnCreate() override;
	void OnHideEnd() { object->SetActive(false); }
	void Write();
};

/// The exit of a rest area. It leads home, but from the tutorial into the first run.
class RestHomeTip : public Component {
	COMPONENT(RestHomeTip, Component)

public:
	void GoToMainBase();
	OPERATIONS(GoToMainBase)
};
