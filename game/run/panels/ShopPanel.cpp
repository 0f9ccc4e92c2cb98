#include "game/run/panels/ShopPanel.h"

#include "engine/ui/Widgets.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/input/UIManager.h"
#include "game/store/rules/AdManager.h"

REGISTER_COMPONENT(ShopPanel)

static constexpr float DealGap = 0.05f; // real s between two cards

size_t ShopPanel::Reduction() { return size_t(DifficultDataControl::GetDifficultValue(DifficultType::ChooseReduce)); }

bool ShopPanel::Lay(const std::vector<Offer>& offers) {
	table_++;
	if (offers.empty()) return Close(), false;
	auto rows = Ui::ShowRows(*cardList.Get(), offers.size());
	for (size_t i = 0; i < rows.size(); i++) {
		OfferCard& card = *rows[i]->GetComponent<OfferCard>();
		card.Show(offers[i]);
		card.Deal(DealGap * float(i));
		auto pick = [this, i] {
			if (IsOpen()) Pick(i);
		};
		Ui::OnClick(card.button, this, pick, 0.1f);
	}
	if (rows.empty()) return true;
	if (auto* focus = GetComponent<UINavBind>()) focus->firstSelectUIGo = rows.front();
	auto& ui = world->Get<UiSystem>();
	if (ui.Selected() && ui.Selected()->IsChildOf(object)) ui.Select(rows.front()); // from the button that rolled anew
	return true;
}

void ShopPanel::WatchAdvert(const char* place, std::function<void()> reward) {
	AdManager::Instance()->ShowIncentivizedAd(place, [self = Ref(this), table = table_, reward = std::move(reward)](bool) {
		if (self && self->IsOpen() && self->table_ == table) reward();
	});
}
