#pragma once
#include <functional>

#include "engine/core/World.h"
#include "game/run/rules/ItemTag.h"
#include "game/run/rules/ItemTypes.h"

class Button;
class Image;
class ItemDataSO;
class Text;
class WeaponDataSO;

/// Something that the player can have, as a card tells of it.
struct Offer {
	std::string icon, name, desc;
	Tier tier = Tier::Common;
	std::vector<ItemTag> tags = {};
	int stars = 0; // of five; 0: it has no levels
	std::string badge = {}; // a word at its corner

	static Offer Of(const ItemDataSO& item);
	static Offer Of(const WeaponDataSO& weapon, int level);
};

/// Tells of an offer in the language that is chosen by then.
using OfferTeller = std::function<Offer()>;

/// Of a row of stars so many shine; without any the row is hidden.
void ShowStars(SceneObject* row, int stars);
/// Gives a chip the tag's name and colours; either of its parts may be missing.
void ShowTagChip(Image* plate, Text* label, ItemTag tag);
/// The signs before the rows of a weapon's levels as pictures: a star for each "*", a plus for the "+" of the next level.
std::string WithPictures(const std::string& levelDesc);
/// Fills a list of chips, each a plate with a text, with the tags' names and colours.
void ShowTagChips(SceneObject& list, const std::vector<ItemTag>& tags);

/// The one card of all shops and lists: "UI/Prefabs/Shop/OfferCard".
class OfferCard : public Component {
	COMPONENT(OfferCard, Component)

public:
	Needed<Button> button;

	/// Face up, unsold and without a price. It asks again after a change of language.
	void Show(OfferTeller offer);
	/// Red when the player can't pay it.
	void SetPrice(const std::string& text, bool affordable);
	void SetSold();
	/// A word at its corner, or none.
	void SetBadge(const std::string& text);
	/// Face down; through a `clear` back it can still be read.
	void Cover(bool clear);
	void Flip();
	/// It drops in, after so many real seconds.
	void Deal(float delay);
	/// The star that this card would add pops out; they count from 1.
	void PlayStarAni(int star);

private:
	void Write(const Offer& offer);

	Needed<Image> frame, iconFrame, icon, back;
	Needed<Text> nameText, descText, priceText, badgeText;
	Needed<SceneObject> tagList, starList, priceGo, soldGo, pattern, clearPattern;
	FIELDS(button, frame, iconFrame, icon, back, nameText, descText, priceText, badgeText, tagList, starList, priceGo, soldGo,
	    pattern, clearPattern)
	Color paper_; // of the frame, once it lies open
};

/// A picture with a level or a count, in the colour of its tier: an item that is held, a buff, a partner and its weapon.
class LevelSlot : public Component {
	COMPONENT(LevelSlot, Component)

public:
	/// Empty without a picture.
	void Show(const std::string& picture, int stars, Tier tier = Tier::Common);
	void InitByItem(const ItemDataSO& item, int count);
	/// One of the run's partners, by its place in the party.
	void InitByWeapon(size_t index);
	void SetChosen(bool chosen);
	/// A press, or the focus coming to it.
	void OnChoose(Object* owner, const std::function<void()>& action);

private:
	Needed<Image> frame, icon;
	Ref<Image> slimeImage;
	Ref<Text> countText;
	Ref<SceneObject> starList, chooseGo;
	FIELDS(frame, icon, slimeImage, countText, starList, chooseGo)
};

/// Shows itself while the run holds a free ticket.
class FreeTicketCheck : public Component {
	COMPONENT(FreeTicketCheck, Component)

	Needed<SceneObject> discountGo;
	FIELDS(discountGo)
	void OnCreate() override;
	void OnEnable() override;
};
