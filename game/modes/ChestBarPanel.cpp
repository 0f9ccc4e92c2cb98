/*
 * Carries a small game from its result to the way home. When the round is won or lost, Decide asks
 * the derived class for the result, lets it book and pays the prize; Show then fills the bar, and
 * FillTo opens the chests it passes. The amounts paid come from Prize, while reward_ serves the
 * display, so breaking off an animation costs the player nothing. The four flags at the end of the
 * class keep steps from running twice or too early.
 */
#include "game/modes/ChestBarPanel.h"

#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/actors/LastMoment.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/TextTable.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/LanguageAdapters.h"
#include "game/ui/widgets/ResLook.h"

REGISTER_COMPONENT(ChestBar)
REGISTER_COMPONENT(ChestBarPanel)

namespace {
constexpr float AmountRise = 120, AmountRiseTime = 0.5f; // units, real s
constexpr float FillDelay = 2, FillRest = 0.1f; // real s before the bar fills, and after
constexpr float ChestCountTime = 0.3f, DoubleCountTime = 1, DrainTime = 1, OwnedCountTime = 0.5f, FlightTime = 2.5f; // real s
constexpr float IconBow = 400; // pixels
constexpr float WaitingAlpha = 0.45f;
} // namespace

// ---- The bar

void ChestBar::Place(const std::vector<float>& ratios) {
	for (size_t i = 0; i < chests.size(); i++) {
		if (!chests[i].icon) continue;
		chests[i].icon->object->SetActive(i < ratios.size());
		Rect* place = chests[i].icon->GetRect();
		// Both x anchors get the same share, so a ratio of 0.25 puts the chest a quarter of the
		// way along its parent; its height stays.
		if (i < ratios.size()) place->SetAnchors({ratios[i], place->AnchorMin().y}, {ratios[i], place->AnchorMax().y});
	}
}

void ChestBar::ChestOpen(size_t chest) {
	if (chest >= chests.size() || !chests[chest].icon) return;
	chests[chest].icon->picture = chests[chest].icon_Open;
}

void ChestBar::ShowAmount(size_t chest, int amount) {
	Text* label = chest < chests.size() ? chests[chest].amount.Get() : nullptr;
	if (!label) return;
	label->SetText(FillText("+{0}", {amount}));
	label->GetRect()->MoveTo({0, AmountRise}, AmountRiseTime).Ease(Ease::OutBack);
	world->tweens.PunchScale(chests[chest].icon->object, Vec3(0.3f), AmountRiseTime, 4).Real();
}

// ---- The result

float ChestBarPanel::Result::Share() const { return maxScore > 0 ? Clamp01(float(score) / float(maxScore)) : 0; }

std::string ChestBarPanel::ScoreText(const Result& result) const { return FillText("{0}/{1}", {result.score, result.maxScore}); }

void ChestBarPanel::OnCreate() {
	rewardBtnGo->onClick.Add(this, &ChestBarPanel::OnRewardClick);
	vipRewardBtnGo->onClick.Add(this, &ChestBarPanel::Double);
	homeBtnGo->onClick.Add(this, &ChestBarPanel::OnHomeClick);
}

void ChestBarPanel::Decide() {
	// The flag is set before anything is paid, so a second call, direct or by the state change,
	// does nothing.
	if (std::exchange(isDecided_, true)) return;
	result_ = EndRound();
	// A part that is no number counts as 0 and keeps its place, so the amounts behind it still
	// belong to their own chests.
	for (std::string_view amount : TableField::Cut(result_.amounts, ","))
		amounts_.push_back(TableField::WholeNumberOf(amount).value_or(0));
	owned_ = GameData::Instance()->GetResourceByType(resType);
	Book();
	Pay();
}

void ChestBarPanel::OnGameStateChange(GameState state) {
	if ((state != GameState::Success && state != GameState::Fail) || object->IsActiveSelf()) return;
	GameManager::Instance()->EndRecord();
	// The payment doesn't wait for the panel, which LastMoment may open later.
	Decide();
	LastMoment::Then(this, [this] { Show(); });
}

int ChestBarPanel::Prize() const {
	int prize = 0;
	// A score of 60 out of 100 has a share of 0.6 and earns the chests at 0.25 and 0.5. The
	// shorter list ends the loop, so a chest without an amount adds nothing.
	for (size_t i = 0; i < std::min(amounts_.size(), result_.chestRatios.size()); i++)
		if (result_.chestRatios[i] <= result_.Share()) prize += amounts_[i];
	return prize;
}

void ChestBarPanel::Pay() {
	GameData::Instance()->AddResourceByType(resType, Prize());
	GamePlayerPrefs::SaveImmediate();
}

void ChestBarPanel::Show() {
	Appear();
	mTimeText->SetText(ScoreText(result_));
	mDiamondText->SetText("+0");
	ResDiamondText->SetText(std::to_string(owned_));
	for (Image* icon : {diamondIconTrans.Get(), resDiamondTrans.Get()}) icon->SetPicture(ResLook::Of(resType).Icon());
	vipRewardBtnGo->object->SetActive(false);
	// The ratios have to rise: the first counts as the lowest here, and FillTo stops at the first
	// one not reached.
	if (result_.chestRatios.empty() || result_.Share() < result_.chestRatios.front()) OfferOnlyHome();
	bar->Place(result_.chestRatios);
	PlayTimeBarAni();
	Sound2D::PlayEffect("Audio/victory_pop");
}

void ChestBarPanel::PlayTimeBarAni() {
	// The time grows with the share, so the bar moves at one speed: with fillTime 4, half a bar
	// takes 2 s.
	float share = result_.Share(), seconds = share * fillTime;
	bar->fillImage->SetFill(0);
	buttons->alpha = WaitingAlpha;
	world->tweens.To(this, 0, share, seconds, [this](float fill) { FillTo(fill); }).Delay(FillDelay).Real();
	auto rest = [this, share] {
		// Sets the exact end once more, so a chest right on the share opens even if the tween
		// stopped just short. opened_ keeps it from opening twice.
		FillTo(share);
		isAniEnd_ = true;
		buttons->alpha = 1;
	};
	world->After(this, FillDelay + seconds + FillRest, rest).Real();
}

void ChestBarPanel::FillTo(float fill) {
	bar->fillImage->SetFill(fill);
	while (opened_ < result_.chestRatios.size() && result_.chestRatios[opened_] <= fill) OpenChest(opened_++);
}

void ChestBarPanel::OpenChest(size_t chest) {
	bar->ChestOpen(chest);
	int amount = chest < amounts_.size() ? amounts_[chest] : 0;
	if (amount == 0) return;
	bar->ShowAmount(chest, amount);
	CountReward(reward_ + amount, ChestCountTime);
	Sound2D::PlayEffect("Audio/barget");
}

void ChestBarPanel::CountReward(int to, float seconds) {
	Text* line = mDiamondText.Get();
	auto write = [line](float shown) { line->SetText(FillText("+{0}", {int(shown)})); };
	// Two counts on one line would overwrite each other. reward_ takes its target at once, so a
	// chest that opens during a count still adds to the full sum.
	world->tweens.Kill(line);
	world->tweens.To(line, float(std::exchange(reward_, to)), float(to), seconds, write).Real();
}

void ChestBarPanel::OnRewardClick() {
	if (!CheckCanClose() || !TavroUtils::CanClick("Reward", 2)) return;
	AdManager::Instance()->ShowIncentivizedAd(result_.adPlacement, [self = Ref(this)](bool) {
		if (self) self->Double();
	});
}

void ChestBarPanel::Double() {
	// CheckCanClose comes first, so a refused call doesn't use up the one doubling.
	if (!CheckCanClose() || std::exchange(isDouble_, true)) return;
	// Pays the same prize a second time; the next line changes only the display.
	Pay();
	CountReward(reward_ * 2, DoubleCountTime);
	HideDoubling();
}

void ChestBarPanel::HideDoubling() {
	rewardBtnGo->object->SetActive(false);
	vipRewardBtnGo->object->SetActive(false);
}

/// Without a chest there is nothing that an advert could double.
void ChestBarPanel::OfferOnlyHome() {
	HideDoubling();
	homeBtnGo->object->GetInChildren<TextLanguageAdapter>()->SetKey("Chapter:Home");
}

void ChestBarPanel::OnHomeClick() {
	if (!CheckCanClose()) return;
	// CheckCanClose fails from here on, so an advert that ends late can't double any more.
	isLeaving_ = true;
	HideDoubling();
	homeBtnGo->object->SetActive(false);
	Report(isDouble_);
	if (reward_ == 0 && skipsEmptyPayout) return GoToMainBase();
	ResFly(reward_);
	// The 2.5 s outlast the drain and the count after it, 1 + 0.5 s, so the final sum is seen.
	world->After(this, FlightTime, GoToMainBase).Real();
}

/// Only for the eye.
void ChestBarPanel::ResFly(int reward) {
	if (!payoutSound.empty()) Sound2D::PlayEffect(payoutSound);
	IconFlight{diamondIconTrans->object->Position(), resDiamondTrans->object->Position(), IconBow, 1, 2}.Start(
	    ResLook::Of(resType).FlyingIcon(), object, TavroUtils::RandomInt(2, 9));
	CountReward(0, DrainTime);
	// owned_ dates from before the payment: with 100 owned and 60 paid, the text runs from 100 to
	// 160.
	auto rise = [this](float gained) { ResDiamondText->SetText(std::to_string(SaturatedSum(owned_, int(gained)))); };
	world->tweens.To(this, 0, float(reward), OwnedCountTime, rise).Delay(DrainTime).Real();
}
