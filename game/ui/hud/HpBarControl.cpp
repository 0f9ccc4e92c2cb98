/*
 * Keeps the bar of one elite or boss at a time. The first UpdateBossHealth takes its enemy as
 * boss_ and opens the bar, and BossDisable, which OnUpdate also calls once that enemy is gone,
 * frees it for the next. Apart from that, a blow to the player makes the screen's edge flash on
 * the striker's side.
 */
#include "game/ui/hud/HpBarControl.h"

#include "engine/anim/Animator.h"
#include "engine/render/Camera.h"
#include "engine/ui/Graphic.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/sound/Sound2D.h"
#include "game/enemies/EnemyBase.h"
#include "game/ui/hud/HudUI.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(HpBarControl)

HpBarControl* HpBarControl::Instance() { return SceneInstance<HpBarControl>(); }

void HpBarControl::OnCreate() {
	Ui::Show(bossRootGo, false);
	EventManager::StartListening(GameConstant::EVENT_BOSS_ACTIVE, this, &HpBarControl::BossActive);
}

void HpBarControl::OnUpdate(float) {
	// A Ref reads as null both before any boss came and after he is destroyed; hasBoss_ tells the
	// two apart.
	if (hasBoss_ && !boss_) BossDisable(); // he went with his room
}

void HpBarControl::BossActive() {
	BossWarningHide(); // also when another one's bar is shown
	if (isBossActive_) return;
	isBossActive_ = true;
	Ui::Show(bossRootGo, true);
}
void HpBarControl::BossWarningShow() {
	if (isWarningShow_) return;
	isWarningShow_ = true;
	Ui::Show(bossWarningTipGo, true);
	Sound2D::PlayEffect("Audio/world/alarm");
}
void HpBarControl::BossWarningHide() {
	if (!isWarningShow_) return;
	isWarningShow_ = false;
	auto* animator = bossWarningTipGo ? bossWarningTipGo->GetComponent<Animator>() : nullptr;
	if (animator)
		animator->SetTrigger("Hide");
	else
		Ui::Show(bossWarningTipGo, false);
}
void HpBarControl::BossDisable() {
	isBossActive_ = hasBoss_ = false;
	boss_ = nullptr;
	BossWarningHide();
	if (debuffUIPanel) debuffUIPanel->RefreshDebuff({}); // the next one has his own
	Ui::Show(bossRootGo, false);
}

void HpBarControl::UpdateBossHealth(EnemyBase* enemy, bool withAni) {
	if (!boss_) {
		boss_ = enemy;
		hasBoss_ = true;
		bool isBoss = enemy->enemyType == EnemyBase::EnemyType::Boss;
		Ui::Show(bossGo, isBoss);
		Ui::Show(eliteGo, !isBoss);
		Ui::SetText(bossNameText, [role = enemy->roleType] { return RoleTypeSO::Instance()->GetRoleName(role); });
		BossActive();
	}
	// Read from boss_ and not from the argument: the bar stays with the enemy that took it until
	// BossDisable.
	float value = boss_->MaxHp > 0 ? float(boss_->CurrentHp) / float(boss_->MaxHp) : 0;
	if (bossHpFillImage) bossHpFillImage->SetFill(value);
	if (!bossHpSubFillImage) return;
	world->tweens.Kill(bossHpSubFillImage);
	if (withAni)
		bossHpSubFillImage->FillTo(value, 2).Real(false);
	else
		bossHpSubFillImage->SetFill(value);
}
void HpBarControl::UpdateBossDebuff(const std::vector<Debuff*>& debuffs) {
	if (boss_ && debuffUIPanel) debuffUIPanel->RefreshDebuff(debuffs);
}

/// The sides that don't face the striker slide out of the picture.
void HpBarControl::TurnHurtEdge(Vec3 towardsStriker) {
	constexpr float Corner = 1.6f; // from there two sides glow, nearly in full
	constexpr float Inside = 0.3f; // m: nearer than that he has no side
	constexpr float AllAround = 0.75f; // of the edge's width shows when each side glows
	if (!hurtEdge) return;
	Quat camera = world->Get<Cameras>().Now().pose.rotation;
	Vec3 way = Flat(towardsStriker);
	way = glm::length(way) < Inside ? Vec3(0) : Normalized(way);
	Vec2 side{glm::dot(way, camera * Right), glm::dot(way, Normalized(Flat(camera * Forward)))};
	// Squares each part but keeps its sign. A blow straight from the right gives 1.6, later
	// clamped to 1; one from 45 degrees gives 0.707 * 0.707 * 1.6, about 0.8, on both sides.
	side *= glm::abs(side) * Corner;
	auto outside = [&](Vec2 shown) {
		shown = way == Vec3(0) ? Vec2(AllAround) : glm::clamp(shown, 0.0f, 1.0f);
		return Vec2(hurtEdge->slice) * hurtEdge->sliceScale * (1.0f - shown);
	};
	// What each side has to slide out, left and bottom in low, right and top in high. For a blow
	// from the right low.x is the full edge width W and high.x is 0: the picture grows by W and
	// moves W / 2 to the left, so the right edge stays in view and the left one leaves it.
	Vec2 low = outside(-side), high = outside(side);
	Rect* rect = hurtEdge->GetRect();
	rect->SetSize(rect->ParentRect()->Size() + low + high);
	rect->SetPosition((high - low) * 0.5f);
}
void HpBarControl::PlayerHurtAni(Vec3 towardsStriker) {
	TurnHurtEdge(towardsStriker);
	if (!playerHurtAni) return;
	playerHurtAni->ResetTrigger("t_tips");
	playerHurtAni->SetTrigger("t_tips");
}
