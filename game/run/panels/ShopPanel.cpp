/*
 * Lays offers out as a row of cards and hands a click on to the derived shop's Pick. Each call of
 * Lay starts a new table, and an advert's reward counts only for the table it was asked on.
 * GiveGiftOf stands apart and pays out for buildings at home.
 */
#include "game/run/panels/ShopPanel.h"

#include "engine/ui/Widgets.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/flow/stage/MainStageData.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/input/UIManager.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/GainPopups.h"

REGISTER_COMPONENT(ShopPanel)

static constexpr float DealGap = 0.05f; // real s between two cards

void GiveGiftOf(BuilderItemType building, EndlessPartType room) {
	float share = BuilderDataControl::GetValue(building);
	// Comes before TakeGift, so that TakeGift is not called for a building that gives nothing.
	if (share <= 0) return;
	if (GameData::CurrentGameType() == GameConstant::GameType::MainStageNew && !MainStageProgressData::TakeGift()) return;
	auto [type, amount] = EndlessStageControl::Instance()->CalculateRes(room);
	int gift = CeilMul(share, amount);
	GainRes(type, gift);
	GiftResTipPanel::ShowGift(building, std::to_string(gift));
}

size_t ShopPanel::Reduction() { return size_t(DifficultDataControl::GetDifficultValue(DifficultType::ChooseReduce)); }

bool ShopPanel::Lay(std::vector<OfferTeller> offers) {
	// Counted up even without offers, so an advert still running for the old ones pays nothing.
	table_++;
	if (offers.empty()) return Close(), false;
	auto rows = Ui::ShowRows(*cardList.Get(), offers.size());
	for (size_t i = 0; i < rows.size(); i++) {
		OfferCard& card = *rows[i]->GetComponent<OfferCard>();
		card.Show(std::move(offers[i]));
		card.Deal(DealGap * float(i));
		auto pick = [this, i] {
			if (IsOpen()) Pick(i);
		};
		Ui::OnClick(card.button, this, pick, 0.1f);
	}
	if (rows.empty()) return true;
	if (auto* focus = GetComponent<UINavBind>()) focus->firstSelectUIGo = rows.front();
	return true;
}

void ShopPanel::WatchAdvert(const char* place, std::function<void()> reward) {
	// The advert can outlast the panel, hence the Ref and the table number as it is now.
	AdManager::Instance()->ShowIncentivizedAd(place, [self = Ref(this), table = table_, reward = std::move(reward)](bool) {
		if (self && self->IsOpen() && self->table_ == table) reward();
	});
}
