#pragma once
#include "engine/core/World.h"

class Animator;
class Debuff;
class DebuffUIPanel;
class EnemyBase;
class Image;
class Text;

/// The bar of the elite or boss that is being fought, the warning before it comes, and the flash when the player is hurt.
class HpBarControl : public Component {
	COMPONENT(HpBarControl, Component)

public:
	/// The scene's bar, or null.
	static HpBarControl* Instance();

	Ref<SceneObject> bossRootGo, bossGo, eliteGo, bossWarningTipGo;
	Ref<Text> bossNameText;
	Ref<Image> bossHpFillImage, bossHpSubFillImage;
	Ref<DebuffUIPanel> debuffUIPanel;
	Ref<Animator> playerHurtAni;
	Ref<Image> hurtEdge; // of the whole screen
	FIELDS(bossRootGo, bossGo, eliteGo, bossWarningTipGo, bossNameText, bossHpFillImage, bossHpSubFillImage, debuffUIPanel,
	    playerHurtAni, hurtEdge)

	void UpdateBossHealth(EnemyBase* enemy, bool withAni);
	void UpdateBossDebuff(const std::vector<Debuff*>& debuffs);
	void BossActive();
	void BossWarningShow();
	void BossWarningHide();
	void BossDisable();
	/// The edge of the screen flashes on the side from which the blow came; with no direction on all sides.
	void PlayerHurtAni(Vec3 towardsStriker);

private:
	void TurnHurtEdge(Vec3 towardsStriker);
	void OnCreate() override;
	void OnUpdate(float dt) override;
	Ref<EnemyBase> boss_;
	bool isBossActive_ = false, isWarningShow_ = false, hasBoss_ = false;
};
