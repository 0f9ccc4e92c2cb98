#pragma once
#include "engine/ui/Rect.h"
#include "game/skills/rules/GeneType.h"
#include "game/ui/widgets/PanelBase.h"

class Button;
class GenePanel;
class Group;
class Image;
class SelectBtn;
class Text;
struct GeneDataBaseSO;

/// A box beside the list, which keeps level with the line that it explains as far as its parent has room, and is not seen while
/// that is scrolled away.
class GeneLayerDesc : public Component {
	COMPONENT(GeneLayerDesc, Component)

public:
	void ShowBeside(SceneObject* line);
	void HideDesc() { object->SetActive(false); }

protected:
	void OnLateUpdate(float) override { UpdatePos(); }

private:
	Needed<Group> look;
	Needed<Rect> tail; // points at the line
	FIELDS(look, tail)
	void UpdatePos();

	Ref<SceneObject> followTrans_;
};

/// Such a box that says what a gene does.
class GeneItemDesc : public GeneLayerDesc {
	COMPONENT(GeneItemDesc, GeneLayerDesc)

public:
	void ShowGeneDesc(SceneObject* line, const GeneDataBaseSO& gene);
	void RefreshDesc();

private:
	Needed<Text> geneName, geneDesc;
	FIELDS(geneName, geneDesc)

	const GeneDataBaseSO* gene_ = nullptr;
};

/// A line of the gene panel: something that is for sale.
class GeneOffer : public Component {
	COMPONENT(GeneOffer, Component)

public:
	/// Shows or hides it, with the price that it has now.
	virtual void Refresh() = 0;

protected:
	void OnCreate() override;
	virtual void RefreshPriceColor() = 0;
	GenePanel& Panel() const;
};

/// One gene; its next level costs sugar.
class GeneItem : public GeneOffer {
	COMPONENT(GeneItem, GeneOffer)

public:
	void SetGeneData(GeneType type);
	void Refresh() override;

private:
	Needed<Image> geneIcon;
	Needed<Text> geneName, geneValue, genePrice;
	Needed<SceneObject> addGo, maxGo, genePromoteGo;
	Needed<SceneObject> maxTextGo, realMaxTextGo; // at its end until the next promotion; at its end for good
	Needed<SelectBtn> selectBtn;
	Needed<Button> addBtn;
	Color promoteColor, normalColor; // of its name
	FIELDS(geneIcon, geneName, geneValue, genePrice, addGo, maxGo, genePromoteGo, maxTextGo, realMaxTextGo, selectBtn, addBtn,
	    promoteColor, normalColor)

	void OnCreate() override;
	void OnEnable() override { showFrame_ = world->time.frame; }
	void RefreshPriceColor() override;
	void OnBuyClick();
	void ShowTipDesc();
	int Level() const;

	const GeneDataBaseSO* gene_ = nullptr;
	int64_t showFrame_ = 0;
};

/// Opens the next layer of genes for keys.
class GeneLayerLock : public GeneOffer {
	COMPONENT(GeneLayerLock, GeneOffer)

public:
	void Refresh() override;

private:
	Needed<Text> unlockPriceText;
	Needed<SelectBtn> buyBtn;
	FIELDS(unlockPriceText, buyBtn)

	void OnCreate() override;
	void RefreshPriceColor() override;
	void OnBuyLayerClick();

	int keyPrice_ = 0;
};

/// Lets genes grow further, for keys and serum.
class GeneLayerPromote : public GeneOffer {
	COMPONENT(GeneLayerPromote, GeneOffer)

public:
	void Refresh() override;

private:
	Needed<Text> genesText, keyPriceText, drugPriceText;
	Needed<SelectBtn> buyBtn;
	FIELDS(genesText, keyPriceText, drugPriceText, buyBtn)

	void OnCreate() override;
	void RefreshPriceColor() override;
	void OnBuyLayerClick();

	int keyPrice_ = 0, drugPrice_ = 0;
};

/// The gene tree as a list, with the next layer and the next promotion at its end.
class GenePanel : public ModalPanel {
	COMPONENT(GenePanel, ModalPanel)

public:
	Needed<GeneItemDesc> geneItemDesc;
	Needed<GeneLayerDesc> geneLayerDesc;

	void RefreshState();
	void SelectFirst();
	void SelectLast();

private:
	Asset<Template> geneItemGo; // a line
	Needed<SceneObject> geneContentTrans;
	Needed<GeneLayerLock> geneLayerLock;
	Needed<GeneLayerPromote> geneLayerPromote;
	FIELDS(geneItemGo, geneItemDesc, geneLayerDesc, geneContentTrans, geneLayerLock, geneLayerPromote)

	void OnCreate() override;
	void OnOpen() override;

	std::vector<Ref<GeneItem>> geneItems_;
};

/// The dot that says a gene's next level can be paid for.
class GeneTip : public Component {
	COMPONENT(GeneTip, Component)

	Needed<SceneObject> geneTipGo;
	FIELDS(geneTipGo)

	void OnCreate() override;
	void OnEnable() override { CheckGeneTip(); }
	void CheckGeneTip();
};
