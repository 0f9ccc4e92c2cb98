/*
 * Fills the gene list, sells gene levels, layers and promotions, and moves the explaining boxes
 * beside their lines. Each offer works out its own look in Refresh. A purchase checks its terms
 * again, takes the resources, changes GeneDataControl and then calls GenePanel::RefreshState,
 * which brings lines, description and offers up to date together. Resource events only recolour
 * the prices. GeneTip stands apart from the panel and asks the same data whether its dot should
 * show.
 */
#include "game/skills/panels/GenePanel.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/UiSystem.h"
#include "game/core/EventManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/input/FocusWidgets.h"
#include "game/input/UIManager.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(GeneLayerDesc)
REGISTER_COMPONENT(GeneItemDesc)
REGISTER_COMPONENT(GeneOffer)
REGISTER_COMPONENT(GeneItem)
REGISTER_COMPONENT(GeneLayerLock)
REGISTER_COMPONENT(GeneLayerPromote)
REGISTER_COMPONENT(GenePanel)
REGISTER_COMPONENT(GeneTip)

namespace {

constexpr Color ShortageRed{0.8784314f, 0.21176471f, 0.21176471f, 1}, OwnedGreen{0.1254902f, 0.6784314f, 0.043137256f, 1};
constexpr Color PlainGrey{0.5f, 0.5f, 0.5f, 1};
constexpr int DeafFrames = 4; // so that the press which shows a gene doesn't buy it

void SayShortage(ResType type, const char* textKey) { FlyTipPanel::ShowFlyTip(ShortageOf(type, textKey)); }

} // namespace

// ---- The boxes

void GeneLayerDesc::ShowBeside(SceneObject* line) {
	followTrans_ = line;
	object->SetActive(true);
	UpdatePos();
}

void GeneLayerDesc::UpdatePos() {
	Rect& box = Rect::Of(*object);
	if (!followTrans_ || !box.ParentRect()) return;
	// Taking over the line's height first lets the next step read that height in the parent's own
	// measure, counted from its middle.
	object->SetPosition({object->Position().x, followTrans_->Position().y, object->Position().z});
	// In a parent 600 high, a box 200 high has room for 200 up or down. A line at 250 leaves the
	// box at 200 with its tail 50 higher, and a line at 310 hides it. The lower limit of 0 keeps
	// the bounds of the clamp in order when the box is taller than its parent.
	float line = box.Position().y, half = box.ParentRect()->Size().y / 2, room = std::max(0.0f, half - box.Size().y / 2);
	look->alpha = std::abs(line) < half ? 1 : 0;
	box.SetPosition({box.Position().x, std::clamp(line, -room, room)});
	// The tail stays within the box: with a box 200 high and a tail of 20 it moves at most 90 from
	// the middle. It must not be taller than the box, or the bounds would change places.
	float reach = (box.Size().y - tail->Size().y) / 2;
	tail->SetPosition({tail->Position().x, std::clamp(line - box.Position().y, -reach, reach)});
}

void GeneItemDesc::ShowGeneDesc(SceneObject* line, const GeneDataBaseSO& gene) {
	// Only the address is kept, so that RefreshDesc can tell the new level after a purchase. The
	// gene data must stay where it is for as long.
	gene_ = &gene;
	ShowBeside(line);
	RefreshDesc();
}

void GeneItemDesc::RefreshDesc() {
	// RefreshState calls this also before any line has been explained.
	if (!gene_) return;
	geneName->SetText(gene_->GetGeneName());
	geneDesc->SetText(gene_->GetGeneDesc(GeneDataControl::GetGeneLevel(gene_->effectType)));
}

// ---- Genes

void GeneOffer::OnCreate() { EventManager::StartListening(EVENT_RESOURCE_UPDATE, this, &GeneOffer::RefreshPriceColor); }
// The result isn't checked, so an offer has to lie somewhere below a GenePanel.
GenePanel& GeneOffer::Panel() const { return *object->GetInParents<GenePanel>(); }

void GeneItem::OnCreate() {
	// This sets up the listener for resource events; without the call the price would keep its old
	// colour when sugar comes or goes.
	GeneOffer::OnCreate();
	selectBtn->onClick.Add(this, &GeneItem::ShowTipDesc);
	selectBtn->OnSelectEvent.Add(this, &GeneItem::ShowTipDesc);
	selectBtn->OnDeSelectEvent.Add(this, [this] { Panel().geneItemDesc->HideDesc(); });
	addBtn->onClick.Add(this, &GeneItem::OnBuyClick);
}

void GeneItem::SetGeneData(GeneType type) {
	gene_ = GeneDataControl::GetGeneData(type);
	object->SetName(ToText(type));
	geneIcon->SetPicture(gene_->GetIconPath());
	Refresh();
}

int GeneItem::Level() const { return GeneDataControl::GetGeneLevel(gene_->effectType); }

void GeneItem::Refresh() {
	int level = Level();
	bool isPromoted = gene_->GetCurrentPromote() > 0, isAtEnd = gene_->IsMaxLevel(level);
	// This only chooses between the two end texts. A gene without a current promotion, or with its
	// last one reached, counts as final; one that can still be promoted gets maxTextGo.
	bool isFinal = !isPromoted || gene_->IsPromoteMaxLevel();
	object->SetActive(gene_->IsOffered());
	geneName->SetText(gene_->GetGeneName());
	geneName->color = isPromoted ? promoteColor : normalColor;
	genePromoteGo->SetActive(isPromoted);
	geneValue->SetText(gene_->GetDescValue(level, false));
	geneValue->color = level > 0 ? OwnedGreen : PlainGrey;
	addGo->SetActive(!isAtEnd);
	maxGo->SetActive(isAtEnd);
	realMaxTextGo->SetActive(isFinal);
	maxTextGo->SetActive(!isFinal);
	genePrice->SetText(std::to_string(gene_->GetUnlockNextLevelPrice(level)));
	// Levels past maxLevel belong to a promotion. With a maxLevel of 5, a promoted gene gets the
	// other picture from level 5 on, but not yet at level 4.
	if (auto* plus = addBtn->GetComponent<Image>(); plus && isPromoted && level >= gene_->maxLevel)
		plus->SetPicture("UI/Texture/UITexture/genepanel/icon_enable_Promote");
	RefreshPriceColor();
}

void GeneItem::RefreshPriceColor() {
	// The listener is there from OnCreate on, before SetGeneData has supplied a gene, so an event
	// can find none.
	if (gene_) genePrice->color = CanPay(ResType::Sugar, gene_->GetUnlockNextLevelPrice(Level())) ? PlainGrey : ShortageRed;
}

void GeneItem::ShowTipDesc() { Panel().geneItemDesc->ShowGeneDesc(object, *gene_); }

void GeneItem::OnBuyClick() {
	// Selecting the line brings up its description, even when the purchase is then refused.
	if (!selectBtn->IsSelected()) selectBtn->Select();
	// For a line enabled in frame 100, presses up to frame 104 are ignored and frame 105 is the
	// first that counts.
	if (world->time.frame - showFrame_ <= DeafFrames || gene_->IsMaxLevel(Level())) return;
	// The price has to be read before UpgradeGene, since it depends on the level.
	int price = gene_->GetUnlockNextLevelPrice(Level());
	if (!CanPay(ResType::Sugar, price)) return SayShortage(ResType::Sugar, "GenePanel:tips1");
	GameData::Instance()->UseResourceByType(ResType::Sugar, price);
	GeneDataControl::UpgradeGene(gene_->effectType);
	Sound2D::PlayEffect("Audio/getprop");
	// The whole panel is refreshed, not just this line, so the layer and promotion offers also ask
	// anew whether they are for sale.
	Panel().RefreshState();
	GameData::Instance()->CheckAllGeneUnlock();
}

// ---- Layers and promotions

void GeneLayerLock::OnCreate() {
	GeneOffer::OnCreate();
	buyBtn->onClick.Add(this, &GeneLayerLock::OnBuyLayerClick);
	buyBtn->OnSelectEvent.Add(this, [this] { Panel().geneLayerDesc->ShowBeside(object); });
	buyBtn->OnDeSelectEvent.Add(this, [this] { Panel().geneLayerDesc->HideDesc(); });
}

void GeneLayerLock::Refresh() {
	int next = GeneDataControl::GetCurrentLayer() + 1;
	bool isForSale = GeneDataControl::CheckCanUnlockLayer(next);
	object->SetActive(isForSale);
	// While nothing is for sale keyPrice_ keeps its last value. The purchase checks for a sale
	// again before it uses that price.
	if (!isForSale) return;
	keyPrice_ = GeneDataControl::GetNextUnlockLayerPrice(next);
	unlockPriceText->SetText(std::to_string(keyPrice_));
	RefreshPriceColor();
}

void GeneLayerLock::RefreshPriceColor() { TintPrice(*unlockPriceText.Get(), CanPay(ResType::Key, keyPrice_), ShortageRed); }

void GeneLayerLock::OnBuyLayerClick() {
	int next = GeneDataControl::GetCurrentLayer() + 1;
	if (!GeneDataControl::CheckCanUnlockLayer(next)) return;
	if (!CanPay(ResType::Key, keyPrice_)) return SayShortage(ResType::Key, "GenePanel:tips2");
	GameData::Instance()->UseResourceByType(ResType::Key, keyPrice_);
	GeneDataControl::UnlockLayer(next);
	Sound2D::PlayEffect("Audio/UI/powerup");
	// This has to come before SelectLast: it switches on the lines of the genes now on offer, and
	// SelectLast passes over lines that are off.
	Panel().RefreshState();
	Panel().SelectLast();
	world->Get<UiSystem>().Rest(); // the next press shall not buy it
	Panel().geneLayerDesc->HideDesc();
}

/// The genes that the next promotion lets grow further.
static std::string PromotedGenes() {
	// At promotion layer 1 this names the offered genes that have a promotion for layer 2; one
	// with a promotion for layer 3 alone is left out. The names stand in the order of the data
	// list.
	std::string names;
	for (const GeneDataBaseSO& gene : GeneDataControl::Instance()->geneDataList)
		if (gene.IsOffered() &&
		    std::ranges::count(
		        gene.promotes, GeneDataControl::GetCurrentPromoteLayer() + 1, &GeneDataBaseSO::Promote::promoteLayer))
			names += (names.empty() ? "" : " · ") + gene.GetGeneName();
	return names;
}

void GeneLayerPromote::OnCreate() {
	GeneOffer::OnCreate();
	buyBtn->onClick.Add(this, &GeneLayerPromote::OnBuyLayerClick);
}

void GeneLayerPromote::Refresh() {
	bool isForSale = GeneDataControl::CheckCanPromote();
	object->SetActive(isForSale);
	if (!isForSale) return;
	// Both prices are kept, for recolouring at resource events and for the purchase itself.
	std::tie(keyPrice_, drugPrice_) = GeneDataControl::GetNextPromotePrice();
	Ui::SetText(genesText, PromotedGenes);
	keyPriceText->SetText(std::to_string(keyPrice_));
	drugPriceText->SetText(std::to_string(drugPrice_));
	RefreshPriceColor();
}

void GeneLayerPromote::RefreshPriceColor() {
	TintPrice(*keyPriceText.Get(), CanPay(ResType::Key, keyPrice_), ShortageRed);
	TintPrice(*drugPriceText.Get(), CanPay(ResType::Drug, drugPrice_), ShortageRed);
}

void GeneLayerPromote::OnBuyLayerClick() {
	if (!GeneDataControl::CheckCanPromote()) return;
	// Both stocks are checked before either is touched, so a lack of serum can't cost the player
	// keys. When both fall short, the message is about keys.
	for (auto [type, price] : {std::pair(ResType::Key, keyPrice_), {ResType::Drug, drugPrice_}})
		if (!CanPay(type, price)) return SayShortage(type, "GenePanel:tips2");
	GameData::Instance()->UseResourceByType(ResType::Key, keyPrice_);
	GameData::Instance()->UseResourceByType(ResType::Drug, drugPrice_);
	GeneDataControl::PromoteLayer(GeneDataControl::GetCurrentPromoteLayer() + 1);
	Sound2D::PlayEffect("Audio/UI/powerup");
	Panel().RefreshState();
	world->Get<UiSystem>().Rest(); // the next promotion lies under the finger now
}

// ---- GenePanel

void GenePanel::OnCreate() {
	// Without a template the list stays empty, which SelectFirst and SelectLast allow for.
	if (!geneItemGo) return;
	for (const GeneDataBaseSO& gene : GeneDataControl::Instance()->geneDataList) {
		// Each gene gets a line, offered or not, and Refresh hides those that aren't. Later layers
		// thus need no new lines, and the order stays that of the data list.
		geneItems_.push_back(world->Instantiate(*geneItemGo, {.parent = geneContentTrans})->GetComponent<GeneItem>());
		geneItems_.back()->SetGeneData(gene.effectType);
	}
}

void GenePanel::OnOpen() {
	geneItemDesc->HideDesc();
	geneLayerDesc->HideDesc();
	RefreshState();
	SelectFirst();
}

void GenePanel::RefreshState() {
	for (auto& item : geneItems_) item->Refresh();
	geneItemDesc->RefreshDesc();
	geneLayerLock->Refresh();
	geneLayerPromote->Refresh();
}

void GenePanel::SelectFirst() {
	auto* focus = GetComponent<UINavBind>();
	if (!focus || geneItems_.empty()) return;
	focus->firstSelectUIGo = geneItems_.front()->object; // which selects it once the press that opened the panel is over
	focus->firstSelectUIGo->GetComponent<Selectable>()->HandleScrollView();
}

void GenePanel::SelectLast() {
	// Searches from the end, past the hidden lines: of ten lines with the last four off, it takes
	// the sixth.
	auto last = std::find_if(geneItems_.rbegin(), geneItems_.rend(), [](auto& item) { return item->object->IsActive(); });
	if (last == geneItems_.rend()) return;
	auto* line = (*last)->GetComponent<Selectable>();
	line->Select();
	line->HandleScrollView();
}

// ---- GeneTip

void GeneTip::OnCreate() {
	for (auto& change : {EVENT_GENE_UNLOCK, EVENT_RESOURCE_UPDATE})
		EventManager::StartListening(change, this, &GeneTip::CheckGeneTip);
}

void GeneTip::CheckGeneTip() {
	auto canGrow = [](const GeneDataBaseSO& gene) {
		int price = gene.GetUnlockNextLevelPrice(GeneDataControl::GetGeneLevel(gene.effectType));
		// A price below 0 is no offer, so such a gene is ruled out before CanPay is asked.
		return gene.IsOffered() && price >= 0 && CanPay(ResType::Sugar, price);
	};
	geneTipGo->SetActive(BuilderDataControl::IsUnlock(BuilderItemType::BuildingGene) &&
	    std::ranges::any_of(GeneDataControl::Instance()->geneDataList, canGrow));
}
