#pragma once
#include "game/run/widgets/OfferCard.h"
#include "game/ui/widgets/PanelBase.h"
#include "game/ui/widgets/UiHelpers.h"

enum class BuilderItemType : int;
enum class EndlessPartType : int;

/// What is built at home pays as a shop closes: its share of what a room of that kind would. Not before, for only then an
/// endless run is saved: who quits in the shop finds it unvisited.
void GiveGiftOf(BuilderItemType building, EndlessPartType room);

/// A panel that lays out offers as cards, of which the player picks.
class ShopPanel : public ModalPanel {
	COMPONENT(ShopPanel, ModalPanel)

public:
	/// The cards that lie on the table, from the left.
	std::vector<OfferCard*> Cards() const { return cardList->GetAllInChildren<OfferCard>(); }

protected:
	Needed<SceneObject> cardList;
	FIELDS(cardList)

	template <class Shop>
	static Shop* Get() {
		return Ui::Panel<Shop>(std::string("UI/Prefabs/Shop/") + Shop::StaticType().name);
	}
	/// Drops the offers that the run's difficulty takes away: `each` for every step of it.
	template <class T>
	static std::vector<T> Reduced(std::vector<T> offers, size_t each = 1) {
		offers.resize(offers.size() - std::min(offers.size(), each * Reduction()));
		return offers;
	}
	/// Puts them on the table in place of the last. With none it closes, and answers false.
	bool Lay(std::vector<OfferTeller> offers);
	virtual void Pick(size_t index) = 0;
	/// `reward` runs when the advert was watched to its end and the same offers still lie here.
	void WatchAdvert(const char* place, std::function<void()> reward);

private:
	static size_t Reduction();
	int table_ = 0; // counts what was laid
};
