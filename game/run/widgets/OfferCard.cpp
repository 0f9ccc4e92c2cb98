/*
 * Fills the cards and slots that show items and weapons, and moves the cards when they are dealt,
 * covered and flipped. Items and weapons are first turned into an Offer, so the card needs to know
 * just one form. Show comes first: it writes the offer, clears the marks of the last one and keeps
 * the teller for a change of language. Cover then stores the paper's colour, and Flip gives it
 * back.
 */
#include "game/run/widgets/OfferCard.h"

#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Rect.h"
#include "game/core/EventManager.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/input/FocusWidgets.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(OfferCard)
REGISTER_COMPONENT(LevelSlot)
REGISTER_COMPONENT(FreeTicketCheck)

namespace {
struct TierLook {
	Color paper, frame;
	float gleamEvery; // s
};
const TierLook& LookOf(Tier tier) {
	static const TierLook looks[] = {{{1, 0.98f, 0.94f, 1}, {0.84f, 0.8f, 0.74f, 1}, 0},
	    {{0.91f, 0.98f, 0.85f, 1}, {0.56f, 0.84f, 0.42f, 1}, 0}, {{0.98f, 0.89f, 1, 1}, {0.85f, 0.55f, 0.95f, 1}, 3},
	    {{1, 0.94f, 0.7f, 1}, {1, 0.74f, 0.18f, 1}, 1.4f}};
	// The tier is the index into the table, so the looks must stay in the order of Tier. A tier
	// beyond the table gets the last look.
	return looks[std::min(size_t(tier), std::size(looks) - 1)];
}
} // namespace

void ShowStars(SceneObject* row, int stars) {
	if (!row) return;
	row->SetActive(stars > 0);
	// `stars` counts down along the row: with 2 stars and three pictures the tests see 2, 1 and 0,
	// so two are lit and the third is dim.
	for (auto* star : row->GetAllInChildren<Image>(true)) star->color = stars-- > 0 ? Color() : Color{0.25f, 0.2f, 0.25f, 0.25f};
}

Offer Offer::Of(const ItemDataSO& item) {
	return {item.GetIconPath(), item.GetItemName(), item.GetCardText(), item.tier, item.tags};
}

Offer Offer::Of(const WeaponDataSO& weapon, int level) {
	// A partner without a weapon still needs something to show: a lock and a line of text, without
	// stars.
	if (weapon.weaponType == LootObject::None) return {"UI/Icons/Lock", TavroUtils::GetString("Shop:NoWeapon"), ""};
	return {weapon.GetIconPath(), weapon.GetItemName(), WithPictures(weapon.GetCurrentLevelDesc(level)), weapon.tier, {}, level};
}

void ShowTagChip(Image* plate, Text* label, ItemTag tag) {
	ItemTagSO::ItemTagData look = ItemTagSO::Instance()->GetItemTagData(tag);
	if (plate) plate->color = look.itemTagColor;
	if (!label) return;
	label->SetText(look.GetTagName());
	label->color = look.textColor;
	label->outlineColor = look.outlineColor;
}

void ShowTagChips(SceneObject& list, const std::vector<ItemTag>& tags) {
	constexpr float LetterSize = 24; // units
	const float margins = tags.size() > 3 ? 14 : 26;
	auto chips = Ui::ShowRows(list, tags.size());
	float letters = 0;
	for (size_t i = 0; i < chips.size(); i++) {
		Text* label = chips[i]->GetInChildren<Text>(true);
		ShowTagChip(chips[i]->GetComponent<Image>(), label, tags[i]);
		// Measured at full size first, since a chip may still carry the reduced size of an earlier
		// offer. Otherwise the letters would shrink from one offer to the next.
		label->size = LetterSize;
		letters += label->Measure().x;
	}
	float rest = float(chips.size()) * (margins + list.GetComponent<Row>()->spacing.x); // all write as large as there is room for
	// With a list 300 wide, 80 taken by margins and gaps and letters of 275, the scale is 220 /
	// 275 = 0.8 and the letters get size 19.2. They never grow beyond full size, and the max
	// avoids a division by zero when there are no tags.
	float scale = std::min(1.0f, (list.GetComponent<Rect>()->Size().x - rest) / std::max(1.0f, letters));
	for (SceneObject* chip : chips) {
		Text* label = chip->GetInChildren<Text>(true);
		label->size = LetterSize * scale;
		chip->GetComponent<Rect>()->SetWidth(label->Measure().x + margins);
	}
}

std::string WithPictures(const std::string& levelDesc) {
	// The line break put in front lets a star in the first row match like those in later rows;
	// substr takes it off again. So "*a" becomes "<sprite=Star> a".
	std::string rows = Replaced("\n" + levelDesc, "\n*", "\n<sprite=Star> ");
	return Replaced(rows, ">+", "><sprite=Plus> ").substr(1);
}

// ---- The card

void OfferCard::Show(OfferTeller offer) {
	Write(offer());
	for (SceneObject* part : {priceGo.Get(), soldGo.Get(), back->object}) part->SetActive(false);
	button->SetInteractable(true);
	// The listener of the offer shown before has to go first, or a change of language would write
	// that old offer too. The new one calls the teller again for fresh texts and leaves price and
	// sold mark as they are.
	EventManager::StopListening(EVENT_SYSTEM_LANGUAGECHANGE, this);
	EventManager::StartListening(EVENT_SYSTEM_LANGUAGECHANGE, this, [this, offer = std::move(offer)] { Write(offer()); });
}

void OfferCard::Write(const Offer& offer) {
	const TierLook& look = LookOf(offer.tier);
	frame->color = look.paper;
	frame->gleamEvery = look.gleamEvery;
	iconFrame->color = look.frame;
	icon->SetPicture(offer.icon);
	nameText->SetText(offer.name);
	descText->SetText(offer.desc);
	SetBadge(offer.badge);
	ShowStars(starList, offer.stars);
	ShowTagChips(*tagList, offer.tags);
}

void OfferCard::SetBadge(const std::string& text) {
	constexpr float NarrowestBadge = 150, BadgeMargins = 40;
	badgeText->SetText(text);
	SceneObject& plate = *badgeText->object->Parent();
	plate.SetActive(!text.empty());
	// A text 90 wide would need 130 and gets the minimum of 150; one 200 wide gets 240.
	Rect::Of(plate).SetWidth(std::max(NarrowestBadge, badgeText->Measure().x + BadgeMargins));
}

void OfferCard::SetPrice(const std::string& text, bool affordable) {
	priceGo->SetActive(true);
	priceText->SetText(text);
	TintPrice(*priceText, affordable);
}

void OfferCard::SetSold() {
	priceGo->SetActive(false);
	soldGo->SetActive(true);
	Deal(0);
}

void OfferCard::Cover(bool clear) {
	constexpr float Tint = 0.45f; // of a clear back
	// Flip restores this colour, so it must be read before the tint. Covering a card twice in a
	// row with a clear back would store the tinted colour as the paper's.
	paper_ = frame->color;
	if (clear) frame->color = Lerp(paper_, back->color.WithAlpha(1), Tint);
	back->object->SetActive(true);
	// A clear back stays active but invisible, so the offer can be read through it; the tinted
	// frame and clearPattern show that the card is still covered.
	back->SetAlpha(clear ? 0 : 1);
	pattern->SetActive(!clear);
	clearPattern->SetActive(clear);
}

void OfferCard::Flip() {
	Tweens& tweens = world->tweens;
	// Ends a running Deal, which would pull at the same scale.
	tweens.Kill(object);
	tweens.Sequence(object)
	    .Append(tweens.Scale(object, {0.02f, 1.08f, 1}, 0.12f).Ease(Ease::InQuad))
	    .AppendCall([this] { back->object->SetActive(false), frame->color = paper_; })
	    .Append(tweens.Scale(object, 1.0f, 0.25f).Ease(Ease::OutBack))
	    .Real();
}

void OfferCard::Deal(float delay) {
	world->tweens.Kill(object);
	// Set at once and not after the delay, so a waiting card already stands at 0.85 and doesn't
	// jump when its turn comes.
	object->SetLocalScale(Vec3(0.85f));
	world->tweens.Scale(object, 1.0f, 0.22f).Delay(delay).Ease(Ease::OutBack).Real();
}

void OfferCard::PlayStarAni(int star) {
	auto& stars = starList->Children();
	// Stars count from 1, so star 3 is the child at index 2. Numbers outside the row are ignored.
	if (star < 1 || size_t(star) > stars.size()) return;
	SceneObject* earned = stars[size_t(star - 1)];
	world->tweens.Kill(earned);
	earned->SetLocalScale(Vec3(0.01f));
	world->tweens.Scale(earned, 1.0f, 0.4f).Delay(0.3f).Ease(Ease::OutBack).Real();
}

// ---- The slot

void LevelSlot::Show(const std::string& picture, int stars, Tier tier) {
	frame->color = LookOf(tier).frame;
	icon->object->SetActive(!picture.empty());
	icon->SetPicture(picture);
	ShowStars(starList, stars);
}

void LevelSlot::InitByItem(const ItemDataSO& item, int count) {
	Show(item.GetIconPath(), 0, item.tier);
	frame->radius = item.isRelic ? 60 : 22;
	// A single copy gets an empty text; numbers start at 2.
	Ui::SetText(countText, count > 1 ? std::to_string(count) : "");
}

void LevelSlot::InitByWeapon(size_t index) {
	// The index isn't checked, so it must be below the current number of partners. Slots have to
	// be filled anew once a partner leaves, as those behind it move up.
	const PlayerGameState::SlimeWeaponData& partner = TheRun().SlimeWeaponDataList[index];
	Offer weapon = Offer::Of(*partner.weapon, TheRun().GetShownLevel(partner.weaponLevel));
	Show(weapon.icon, weapon.stars, weapon.tier);
	Ui::SetIcon(slimeImage, GameData::PartnerIconPath(partner.slimeLevel));
}

void LevelSlot::SetChosen(bool chosen) { Ui::Show(chooseGo, chosen); }

void LevelSlot::OnChoose(Object* owner, const std::function<void()>& action) {
	auto* button = GetComponent<SelectBtn>();
	if (!button) return;
	Ui::OnClick(button, owner, action, 0);
	// Removed before it is added, so that filling the same slot again doesn't run the action twice
	// for one selection. The action runs on selecting as well as on clicking, so it must bear
	// being called twice.
	button->OnSelectEvent.Remove(owner);
	button->OnSelectEvent.Add(owner, action);
}

// OnEnable doubles as the listener, so the mark also follows tickets that are gained or spent
// while it is on screen.
void FreeTicketCheck::OnCreate() { EventManager::StartListening(EVENT_TEMP_RESOURCE_UPDATE, this, &FreeTicketCheck::OnEnable); }
void FreeTicketCheck::OnEnable() { discountGo->SetActive(GameData::Instance()->GetTempResByType(ResType::FreeTicket) > 0); }
