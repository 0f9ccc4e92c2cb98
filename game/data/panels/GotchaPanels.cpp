/*
 * Runs the screens of the prize machine: drawing from a pool, presenting the prize, trading
 * resources in the exchange, and the buttons that lead from one to another. Each opening rebuilds
 * a machine's cells from the saved prizes and notes which are still locked. A click on the draw
 * button pays, wins and saves first; then the roulette plays and Reveal updates the cell, the list
 * of locked cells and the button. The cells, the prizes of the pool and the locked indexes share
 * one numbering, which must stay in step.
 */
#include "game/data/panels/GotchaPanels.h"

#include "engine/anim/Animator.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/run/widgets/OfferCard.h"
#include "game/skills/WingControl.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/ResCounters.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;
using TavroUtils::GetString;

REGISTER_COMPONENT(GotchaItem)
REGISTER_COMPONENT(GotchaPanel)
REGISTER_COMPONENT(GotchaGetPanel)
REGISTER_COMPONENT(GotchaRewardItem)
REGISTER_COMPONENT(GotchaRewardPanel)
REGISTER_COMPONENT(GotchaTrigger)
REGISTER_COMPONENT(GotchaBtn)
REGISTER_COMPONENT(GotchaSwitch)
REGISTER_COMPONENT(ExchangeSwitchBtn)
REGISTER_COMPONENT(GotchaPanelSwitchBtn)
REGISTER_COMPONENT(GotchaPoolChangeBtn)

namespace {

using Pool = GotchaDataSo::GotchaPoolType;

constexpr int RouletteSteps = 20;
// The first step has 0.03 + 0.01 * 10 = 0.13 s, step 10 has 0.03 s and the last 0.12 s. Each step
// is lit and then dark for that long, so 20 steps take about 3.2 s.
constexpr float FastestStep = 0.03f, SlowerByStep = 0.01f; // s; it is fastest in its middle
constexpr float ClickGap = 0.5f; // s between two switches, or two exchanges

template <class Panel>
Panel* MachinePanel(const char* name) {
	// Null when the object or its component isn't there; callers must check, and then open
	// nothing.
	SceneObject* found = TavroUtils::FindGameObject(World::Current()->FindObject("MainBase/MainBaseUI/CanvasUI"), name);
	return found ? found->GetComponent<Panel>() : nullptr;
}

void SayTooDear(ResType type) { FlyTipPanel::ShowFlyTipSmall(ShortageOf(type)); }

bool HasPrizeLeft(Pool pool) {
	return std::ranges::any_of(GotchaGameData::Instance().GetGotchaList(pool), [](auto& prize) { return !prize.isGet; });
}
SkinType KindOf(GotchaPrize prize) { return prize.isWing ? SkinType::Wing : SkinType::Slime; }
std::string PrizeName(GotchaPrize prize) { return SkinDataConfigSO::NameOf(KindOf(prize), prize.number); }
std::string PrizeIcon(GotchaPrize prize) { return SkinDataConfigSO::IconOf(KindOf(prize), prize.number); }
std::string PrizeDesc(GotchaPrize prize, int level) {
	std::string desc = SkinDataConfigSO::Instance()->DescriptionOf(KindOf(prize), prize.number, level);
	// Until the loft is there, a wing's description gets an extra line that says it is needed.
	return !prize.isWing || WingControl::HasLoft() ? desc : desc + "\n" + GetString("Gotcha:NeedsLoft");
}

} // namespace

// ---- GotchaItem

void GotchaItem::InitByGotchaData(const GotchaGameData::GotchaStatusData& status) {
	itemKey_ = status.itemKey;
	// Starts hidden even for a prize won earlier: only Unlock turns it on, so it marks what was
	// won since this opening. For older prizes the missing lock is the sign.
	gotGo->SetActive(false);
	lockGo->SetActive(!status.isGet);
	UnHighlight();
	auto prize = GotchaPrize::Of(itemKey_);
	// A key that names no prize leaves the cell's former name and pictures.
	if (!prize) return;
	itemName->SetText(PrizeName(*prize));
	for (Image* icon : {itemIcon.Get(), gotItemIcon.Get()}) icon->SetPicture(PrizeIcon(*prize));
}

void GotchaItem::Highlight() {
	highlightGo->SetActive(true);
	animator->Play("Hightlight");
	Sound2D::PlayEffect("Audio/UI/count");
}

void GotchaItem::Unlock() {
	gotGo->SetActive(true);
	lockGo->SetActive(false);
	GotchaGetPanel::ShowGotchaGetPanel(itemKey_);
}

void GotchaItem::LockFlash1() {
	// Both flashes move the same lock, so one that still runs is ended first; otherwise two
	// punches would overlap on it.
	world->tweens.Kill(lockGo.Get(), true);
	world->tweens.PunchScale(lockGo, Vec3(0.3f), 0.4f, 2);
}
void GotchaItem::LockFlash2() {
	world->tweens.Kill(lockGo.Get(), true);
	world->tweens.PunchRotation(lockGo, {0, 0, 25}, 0.5f, 8);
}

// ---- GotchaPanel

void GotchaPanel::ShowGotcha(Pool pool) {
	// Indexed by the pool's enum value, so the names must follow the enum's order.
	static constexpr const char* Names[] = {"GotchaPanel", "GotchaPanel2", "GotchaExtraPanel"};
	auto* panel = MachinePanel<GotchaPanel>(Names[int(pool)]);
	if (!panel) return;
	// OnOpen takes a cell for each prize without checking the range, so a pool that is too large
	// must be turned away before the panel opens.
	if (GotchaDataSo::Instance()->PoolOf(pool).size() > panel->GotchaItems.size())
		return LogError(panel->object->Path() + ": there are more prizes than cells");
	// Set before Show, because opening fills the cells and the price from this pool.
	panel->pool_ = pool;
	panel->Show();
}

void GotchaPanel::OnCreate() { gotchaButton->onClick.Add(this, &GotchaPanel::OnGotchaClick); }

void GotchaPanel::OnOpen() {
	loftNoteGo->SetActive(!WingControl::HasLoft());
	lockedIndexList_.clear();
	auto prizes = GotchaGameData::Instance().GetGotchaList(pool_);
	for (size_t i = 0; i < prizes.size(); i++) {
		GotchaItems[i]->InitByGotchaData(prizes[i]);
		if (!prizes[i].isGet) lockedIndexList_.push_back(int(i));
	}
	ShowPrice(*gotchaPriceText.Get(), ResType::Token, GotchaDataSo::Instance()->PriceOf(pool_));
	SetRolling(false);
	ShowDrawButton();
	// The two endless tasks pick a random cell, which needs at least one.
	if (GotchaItems.empty()) return;
	Run(PulseLocks());
	Run(RattleLocks());
}

void GotchaPanel::ShowDrawButton() {
	// The extra pool stays shut while the first still has a prize. An empty pool goes before
	// waiting, so its note wins when both hold.
	bool isEmpty = lockedIndexList_.empty(), mustWait = pool_ == Pool::GotchaPoolExtra && HasPrizeLeft(Pool::GotchaPool1);
	gotchaButton->object->SetActive(!isEmpty && !mustWait);
	noteText->SetText(isEmpty ? GetString("Gotcha:Empty") : mustWait ? GetString("Gotcha:FirstPoolFirst") : "");
}

void GotchaPanel::SetRolling(bool rolling) {
	// With all three ways out blocked, no second draw can start and the panel can't be left by its
	// buttons while the won cell still counts as locked.
	gotchaButton->SetInteractable(!rolling);
	switchBtnGo->SetActive(!rolling);
	closeBtnGo->SetActive(!rolling);
}

void GotchaPanel::OnGotchaClick() {
	int price = GotchaDataSo::Instance()->PriceOf(pool_);
	if (!CanPay(ResType::Token, price)) return SayTooDear(ResType::Token);
	GotchaGameData& won = GotchaGameData::Instance();
	// Chosen before paying: an empty key, when nothing can be won, ends the click without taking
	// tokens.
	std::string itemKey = won.ChooseGotcha(pool_);
	if (itemKey.empty()) return;
	GameData::Instance()->UseResourceByType(ResType::Token, price);
	won.UnlockGotcha(itemKey);
	// Payment and prize are saved together before the roulette, so quitting while it runs loses
	// neither.
	GamePlayerPrefs::SaveImmediate();

	auto& prizes = GotchaDataSo::Instance()->PoolOf(pool_);
	// The position in the pool's list is also the number of the cell.
	int index = int(std::ranges::find(prizes, itemKey, &GotchaDataSo::GotchaItemData::itemKey) - prizes.begin());
	// The last locked cell leaves the roulette nothing to jump between, so it is revealed at once.
	if (lockedIndexList_.size() == 1) return Reveal(index);
	Run(AniUnlock(index));
}

Task GotchaPanel::AniUnlock(int unlockIndex) {
	SetRolling(true);
	// No cell has been lit yet; later the last one is passed along so that the light moves on with
	// each step.
	int lit = -1;
	double stepEnds = world->time.now; // by the clock: waits of a few frames each would add up to far more
	auto stepOver = [&] { return world->time.now >= stepEnds; };
	for (int step = 0; step < RouletteSteps; step++) {
		float seconds = FastestStep + SlowerByStep * float(std::abs(step - RouletteSteps / 2));
		lit = TavroUtils::RandomListNotRepeat(lockedIndexList_, lit);
		Cell(lit).Highlight();
		// Added to the planned end, not to the present time: a frame that comes 0.02 s late
		// shortens the next wait by as much.
		stepEnds += seconds;
		co_await Until(stepOver);
		Cell(lit).UnHighlight();
		stepEnds += seconds;
		co_await Until(stepOver);
	}
	SetRolling(false);
	// The light stops at a random locked cell; the prize is the one fixed at the click, wherever
	// the light ended.
	Reveal(unlockIndex);
}

void GotchaPanel::Reveal(int unlockIndex) {
	Cell(unlockIndex).Unlock();
	// Taken out only now, so the won cell could still light up during the roulette. The button
	// must be updated afterwards, as it depends on this list.
	std::erase(lockedIndexList_, unlockIndex);
	ShowDrawButton();
}

Task GotchaPanel::PulseLocks() {
	for (;;) {
		co_await Seconds(0.5f);
		// The pick covers won cells too; their lock is hidden, so that flash goes unseen.
		world->random.Pick(GotchaItems)->LockFlash1();
		co_await Seconds(0.5f);
	}
}
Task GotchaPanel::RattleLocks() {
	for (;;) {
		world->random.Pick(GotchaItems)->LockFlash2();
		co_await Seconds(3);
	}
}

// ---- GotchaGetPanel

void GotchaGetPanel::ShowGotchaGetPanel(const std::string& itemKey) {
	auto* panel = SceneInstance<GotchaGetPanel>();
	auto prize = GotchaPrize::Of(itemKey);
	// Without the panel or a known prize nothing is shown; the prize itself has already been
	// booked by the draw.
	if (!panel || !prize) return;
	panel->prize_ = *prize;
	panel->Show();
}

void GotchaGetPanel::OnCreate() { useBtn->onClick.Add(this, &GotchaGetPanel::OnUseClick); }

void GotchaGetPanel::OnOpen() {
	SkinType type = prize_.isWing ? SkinType::Wing : SkinType::Slime;
	wingGo->SetActive(prize_.isWing);
	skinGo->SetActive(!prize_.isWing);
	itemName->SetText(PrizeName(prize_));
	itemIcon->SetPicture(PrizeIcon(prize_));
	itemDesc->SetText(PrizeDesc(prize_, SkinGameData::Instance().GetSkinLevel(type, prize_.number)));
	// Without a loft the button reads as a plain confirmation, yet its click still stores the wing
	// as the chosen one.
	useText->SetText(GetString(prize_.isWing && !WingControl::HasLoft() ? "Dialog:OK" : "Gotcha:Wear"));
	Sound2D::PlayEffect("Audio/victory_pop");

	ItemTag tag = SkinDataConfigSO::Instance()->GetSkinData(type, prize_.number).damageTag;
	ItemTagGo->SetActive(tag != ItemTag::None);
	if (tag == ItemTag::None) return;
	ShowTagChip(TavroUtils::FindComponent<Image>(*ItemTagGo.Get(), "bg"),
	    TavroUtils::FindComponent<Text>(*ItemTagGo.Get(), "tagName"), tag);
}

void GotchaGetPanel::OnClose() { world->Get<UiSystem>().RestAfterKey(); } // the next draw has the focus now

void GotchaGetPanel::OnUseClick() {
	if (prize_.isWing)
		GameData::Instance()->SetWingSkinNo(prize_.number);
	else
		GameData::Instance()->SetSlimeSkinNo(prize_.number);
	Close();
}

// ---- The exchange

void GotchaRewardItem::OnCreate() {
	exchangeBtn->onClick.Add(this, &GotchaRewardItem::OnExchangeClick);
	EventManager::StartListening(EVENT_RESOURCE_UPDATE_BYTYPE, this, &GotchaRewardItem::RefreshState);
}

void GotchaRewardItem::InitByData(const GotchaDataSo::ExchangeData& exchangeData, ResPanel* resPanel) {
	// Keeps its own copy, so a click trades exactly the terms shown here.
	offer_ = exchangeData;
	resPanel_ = resPanel;
	resName->SetText(GetString("ResName:" + ToText(offer_.toResType)));
	resNumber->SetText(std::to_string(offer_.toResNum));
	fromResImg->SetPicture(ResLook::Of(offer_.fromResType).Icon());
	toResImg->SetPicture(ResLook::Of(offer_.toResType).Icon());
	// Passes its own currency to get through the filter in RefreshState and show the first price.
	RefreshState(offer_.fromResType);
}

void GotchaRewardItem::RefreshState(ResType changed) {
	if (changed == offer_.fromResType) ShowPrice(*exchangePriceText.Get(), offer_.fromResType, offer_.fromResNum);
}

void GotchaRewardItem::OnExchangeClick() {
	// All offers share this key, so the gap also holds between clicks on two different ones.
	if (!TavroUtils::CanClick("Exchange", ClickGap)) return;
	if (!CanPay(offer_.fromResType, offer_.fromResNum)) return SayTooDear(offer_.fromResType);
	GameData::Instance()->UseResourceByType(offer_.fromResType, offer_.fromResNum);
	GameData::Instance()->AddResourceByType(offer_.toResType, offer_.toResNum);
	// Both sides of the trade are booked before saving, and the effects follow only then.
	GamePlayerPrefs::SaveImmediate();
	FlyTipPanel::ShowFlyTipSmall(GetString("Tip:RewardsGot"));
	if (resPanel_) resPanel_->ResFly(offer_.toResType, object->Position(), offer_.toResNum);
}

void GotchaRewardPanel::ShowExchangePanel() {
	if (auto* panel = MachinePanel<GotchaRewardPanel>("GotchaRewardsPanel")) panel->Show();
}

void GotchaRewardPanel::OnOpen() {
	auto& offers = GotchaDataSo::Instance()->exchangeDataList;
	for (size_t i = 0; i < GotchaRewardItems.size(); i++) {
		// Cells beyond the offers are hidden; offers beyond the cells don't appear.
		GotchaRewardItems[i]->object->SetActive(i < offers.size());
		if (i < offers.size()) GotchaRewardItems[i]->InitByData(offers[i], resPanel);
	}
}

// ---- The dot and the buttons

void GotchaTrigger::OnCreate() {
	// Only marks the change, and later events of other resources can't clear the mark. However
	// many arrive in a frame, prices and prizes are looked through once, in OnLateUpdate.
	EventManager::StartListening(
	    EVENT_RESOURCE_UPDATE_BYTYPE, this, [this](ResType changed) { isDirty_ |= changed == ResType::Token; });
}
void GotchaTrigger::OnLateUpdate(float) {
	if (std::exchange(isDirty_, false)) CheckTipShow();
}
void GotchaTrigger::CheckTipShow() {
	tipGo->SetActive(CanPay(ResType::Token, GotchaDataSo::Instance()->gotchaPrice) && HasPrizeLeft(Pool::GotchaPool1));
}

void GotchaBtn::OnCreate() {
	Ui::OnClick(GetComponent<Button>(), this, [] { GotchaPanel::ShowGotcha(Pool::GotchaPool1); }, 0);
}

void GotchaSwitch::OnCreate() {
	auto onClick = [this] {
		auto* panel = object->GetInParents<ModalPanel>();
		if (!panel || !TavroUtils::CanClick("switch", ClickGap)) return;
		// Null in the exchange, which has no machine component; that is how OpenNext learns where
		// the click came from.
		auto* machine = panel->GetComponent<GotchaPanel>();
		panel->Close();
		OpenNext(machine ? std::optional(machine->GotchaPoolType()) : std::nullopt);
	};
	Ui::OnClick(GetComponent<Button>(), this, onClick, 0);
}

void ExchangeSwitchBtn::OpenNext(std::optional<Pool> from) {
	// A pool means that the click came from a machine, so the exchange opens; from the exchange it
	// goes back to the first pool, whichever was open before.
	from ? GotchaRewardPanel::ShowExchangePanel() : GotchaPanel::ShowGotcha(Pool::GotchaPool1);
}

void GotchaPanelSwitchBtn::OnEnable() {
	if (GotchaDataSo::Instance()->vipItemDataList.empty()) object->SetActive(false);
}
void GotchaPanelSwitchBtn::OpenNext(std::optional<Pool> from) {
	// The first and second pool both lead to the extra one; the way back ends at the first.
	GotchaPanel::ShowGotcha(from == Pool::GotchaPoolExtra ? Pool::GotchaPool1 : Pool::GotchaPoolExtra);
}

void GotchaPoolChangeBtn::OpenNext(std::optional<Pool> from) {
	GotchaPanel::ShowGotcha(from == Pool::GotchaPool1 ? Pool::GotchaPool2 : Pool::GotchaPool1);
}
