/*
 * Lets the player step modifiers and insurances up and down and shows what the chosen difficulty
 * earns. The levels and points live in DifficultDataControl and DifficultGameData, not in the
 * panels, so summary and editor show the same choice. An arrow click sets the level there and then
 * has the editor refresh its totals, its description and its lines. An overview can also hold an
 * action that its Play button starts.
 */
#include "game/flow/panels/PressurePanels.h"

#include "game/core/SceneInstance.h"
#include "game/core/util/Numbers.h"
#include "game/data/tables/StageTables.h"
#include "game/input/FocusWidgets.h"
#include "game/input/UIManager.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(PressureBossRewardItem)
REGISTER_COMPONENT(ChoiceItem)
REGISTER_COMPONENT(PressureItem)
REGISTER_COMPONENT(InsuranceItem)
REGISTER_COMPONENT(PressureItemDesc)
REGISTER_COMPONENT(PressureOverview)
REGISTER_COMPONENT(PressurePanelSimple)
REGISTER_COMPONENT(PressureEditor)
REGISTER_COMPONENT(PressurePanel)
REGISTER_COMPONENT(PressurePanelDetail)
REGISTER_COMPONENT(DifficultPanel)

void PressureBossRewardItem::SetData(GameConstant::ResType type, int count, bool isGot) {
	resIcon->SetPicture(ResLook::Of(type).Icon());
	resCount->SetText(std::to_string(count));
	gotGo->SetActive(isGot);
	noPressureGo->SetActive(false);
}

void PressureBossRewardItem::SetNoPressure(GameConstant::ResType type, int count) {
	// SetData hides noPressureGo, so it must run first.
	SetData(type, count, false);
	noPressureGo->SetActive(true);
}

// ---- Lines

void ChoiceItem::Init() {
	editor_ = object->GetInParents<PressureEditor>();
	Ui::SetText(nameText, [this] { return Name(); });
	selectBtn->onClick.Add(this, &ChoiceItem::ShowTipDesc);
	selectBtn->OnSelectEvent.Add(this, &ChoiceItem::ShowTipDesc);
	selectBtn->OnDeSelectEvent.Add(this, &ChoiceItem::HideTipDesc);
}

void ChoiceItem::RefreshState() {
	valueText->SetText(Entry().GetDescValue(Level()));
	valueText->color = Level() > 0 ? chooseColor : normalColor;
	pointText->SetText(std::to_string(Points()));
	minusDisableGo->SetActive(Level() == 0 || !MayLower());
	addDisableGo->SetActive(!CanAdd());
}

void ChoiceItem::OnLeftClick() {
	if (Level() == 0) return;
	// The arrow looks disabled here too, but unlike at level 0 a click tells why.
	if (!MayLower()) return FlyTipPanel::ShowFlyTipSmall(StringTemplate::TextOf("PressurePanel:text_tips04"));
	Step(-1);
}

void ChoiceItem::OnRightClick() {
	if (CanAdd()) Step(1);
}

void ChoiceItem::Step(int by) {
	SetLevel(Level() + by);
	// The whole editor is refreshed, not just this line, because one line's points decide whether
	// others may be raised or lowered.
	if (editor_) editor_->RefreshState();
}

void ChoiceItem::ShowTipDesc() {
	selectBtn->HandleScrollView();
	if (editor_) editor_->pressureItemDesc->ShowDesc(*this);
}

void ChoiceItem::HideTipDesc() {
	if (editor_ && editor_->pressureItemDesc) editor_->pressureItemDesc->HideDesc();
}

void PressureItem::InitByDifficultType(DifficultType type) {
	if (auto* entry = DifficultDataControl::GetDifficultData(type)) entry_ = *entry;
	Init();
}

/// Without all of this modifier's points, the rest still pays for the insurances.
bool PressureItem::MayLower() const {
	const DifficultGameData& chosen = DifficultGameData::Instance();
	return chosen.CalculateInsurePoint(chosen.totalDifficultPoint - Points()) >= chosen.totalChooseInsurePoint;
}

void InsuranceItem::InitByInsuranceType(InsuranceType type) {
	if (auto* entry = DifficultDataControl::GetInsureData(type)) entry_ = *entry;
	Init();
}

void PressureItemDesc::ShowDesc(ChoiceItem& item) {
	item_ = &item;
	object->SetActive(true);
	difficultName->SetText(item.Name());
	RefreshDesc();
}

void PressureItemDesc::RefreshDesc() {
	if (item_) difficultDesc->SetText(item_->Desc());
}

void PressureItemDesc::UpdatePos() {
	Rect& rect = Rect::Of(*object);
	Rect* field = rect.ParentRect();
	if (!item_ || !field) return;
	Vec2 place = Vec2(field->object->ToLocal(item_->object->Position())) + offset;
	// Half the slack on each axis: a box 200 high in a field 600 high may lie from -200 to 200.
	// The floor of 0 keeps the clamp's bounds in order when the box is larger than its field,
	// which then pins it to 0.
	Vec2 room = glm::max((field->Size() - rect.Size()) / 2.f, Vec2(0));
	rect.SetPosition(glm::clamp(place, -room, room));
}

// ---- Panels

void PressureOverview::ShowWithPlay(std::function<void()> playAction) {
	playAction_ = std::move(playAction);
	Show();
}

void PressureOverview::OnPlayClick() {
	// The action is taken out before Close, since OnClose empties playAction_ and nothing would be
	// left to start.
	auto play = std::exchange(playAction_, {});
	Close();
	if (play) play();
}

static std::string SayWith(const char* key, TextValue value) { return FillText(StringTemplate::TextOf(key), {value}); }

void PressureOverview::RefreshStatus() {
	DifficultGameData& chosen = DifficultGameData::Instance();
	// The totals below are read only after this, so that levels it drops no longer count in them.
	chosen.DropIdleLevels();
	effectivePointText->SetText(std::to_string(chosen.totalDifficultPoint));
	resMultiplierText->SetText("+" + DifficultDataControl::GetResAddDesc());
	// With 6 points of 8 the bar stands at 0.75; above the maximum it stays full, and a maximum of
	// 0 divides by 1.
	pressureFillBar->SetFill(Clamp01(float(chosen.totalDifficultPoint) / float(std::max(1, chosen.maxDifficultPoint))));
	resTipText->SetText(SayWith("@PressurePanel:title02_tips", PercentText(DifficultDataControl::Instance()->resAddPoint)));
	int point = chosen.GetEffectiveQuestPoint();
	bool isTop = chosen.maxDifficultPoint >= DifficultDataControl::Instance()->MaxDifficultPoint;
	resTipBossText->SetText(point == 0 ? StringTemplate::TextOf("PressurePanel:FirstPoint")
	        : isTop                    ? ""
	                                   : SayWith("PressurePanel:text_tips03", chosen.maxDifficultPoint));
	std::vector<int> kills = chosen.GetBossKillData(point);
	for (size_t zone = 0; zone < std::min(rewardItems.size(), kills.size()); zone++) {
		// Without points the rewards of point 1 are looked up and shown as not yet in reach. The
		// table counts zones from 1, so index 0 asks for zone 1.
		auto row = PressureRewardsTemplate::Tem(std::max(1, point), int(zone) + 1);
		if (!rewardItems[zone] || !row) continue;
		if (point == 0)
			rewardItems[zone]->SetNoPressure(row->resType, row->ResNumber);
		else
			rewardItems[zone]->SetData(row->resType, row->ResNumber, kills[zone] > 0);
	}
}

void PressurePanelSimple::OnOpen() { DifficultDataControl::IsEnable() ? RefreshStatus() : Close(); }

void PressurePanelSimple::OpenDetailClick() {
	auto* editor = SceneInstance<PressurePanelDetail>();
	if (!editor) return;
	// The editor works on the same shared choice, so the summary is renewed; the Ref is tested
	// because this panel may be gone by the time the callback runs.
	editor->Open([self = Ref(this)] {
		if (self) self->RefreshStatus();
	});
}

void PressureEditor::OnCreate() {
	const DifficultDataControl& all = *DifficultDataControl::Instance();
	Ui::FillList(*pressureItemRootGo, all.difficultDataList, [](SceneObject& line, const DifficultDataBaseSO& entry) {
		line.SetName(ToText(entry.difficultType));
		line.GetComponent<PressureItem>()->InitByDifficultType(entry.difficultType);
	});
	Ui::FillList(*insuranceItemRootGo, all.insuranceDataList, [](SceneObject& line, const InsuranceDataBaseSO& entry) {
		line.SetName(ToText(entry.insuranceType));
		line.GetComponent<InsuranceItem>()->InitByInsuranceType(entry.insuranceType);
	});
}

void PressureEditor::OnOpen() {
	for (ChoiceItem* line : object->GetAllInChildren<ChoiceItem>(true)) line->ShowIfItActs();
	// Hidden before ChooseList, as selecting the first line can bring the description up again
	// through OnSelectEvent.
	pressureItemDesc->HideDesc();
	ChooseList(true);
	RefreshState();
}

void PressureEditor::ChooseList(bool isDifficult) {
	isDifficultChoose_ = isDifficult;
	// Left and right step a line; they mustn't lead over to a list that stands beside it.
	for (SelectBtn* line : object->GetAllInChildren<SelectBtn>(true))
		line->focusable = line->object->IsChildOf(isDifficult ? pressureItemRootGo : insuranceItemRootGo);
	// The first line of the chosen list takes the selection and becomes the navigation's starting
	// point, so that focus doesn't stay behind on a line just made unfocusable.
	auto* first = (isDifficult ? pressureItemRootGo : insuranceItemRootGo)->GetInChildren<SelectBtn>();
	if (!first) return;
	if (auto* navigation = GetComponent<UINavBind>()) navigation->firstSelectUIGo = first->object;
	first->Select();
}

void PressureEditor::RefreshState() {
	const DifficultGameData& chosen = DifficultGameData::Instance();
	// Comes first because it drops idle levels, which can change the points the rest is worked out
	// from.
	RefreshStatus();
	pressureItemDesc->RefreshDesc();
	// With 5 points chosen and 5 effective all count; with 3 effective the other tip is shown.
	bool allCount = chosen.GetEffectiveQuestPoint() >= chosen.totalDifficultPoint;
	effectiveTipText->SetText(chosen.totalDifficultPoint == 0
	        ? StringTemplate::TextOf("PressurePanel:Begin")
	        : SayWith(allCount ? "PressurePanel:text_tips01" : "PressurePanel:text_tips02", chosen.maxDifficultPoint));
	insuranceLeftPointText->SetText(std::to_string(chosen.GetLeftInsurePoint()));
	for (ChoiceItem* line : object->GetAllInChildren<ChoiceItem>(true)) line->RefreshState();
}

void PressureEditor::OnResetClick() {
	DifficultGameData::Instance().ResetDifficultAndInsurance();
	RefreshState();
}

void PressurePanelDetail::RefreshState() {
	PressureEditor::RefreshState();
	effectivePointText2->SetText(std::to_string(DifficultDataControl::GetDifficultTotalPoint()));
	insuranceTotalPointText->SetText(std::to_string(DifficultGameData::Instance().GetTotalInsurePoint()));
	insuranceTipText->SetText(SayWith("PressurePanel:InsuranceTip", DifficultDataControl::Instance()->exchangeRate));
}

void PressurePanelDetail::OnPressureTabClick(bool on) {
	// A toggle going off is ignored, and so is one for the page already open, which would only
	// select its first line anew.
	if (on && !isDifficultChoose_) ChooseList(true);
}

void PressurePanelDetail::OnInsuranceTabClick(bool on) {
	if (on && isDifficultChoose_) ChooseList(false);
}

void PressurePanelDetail::ChooseList(bool isDifficult) {
	pressureToggle->ShowOn(isDifficult);
	insuranceToggle->ShowOn(!isDifficult);
	pressureLayerGo->SetActive(isDifficult);
	insureLayerGo->SetActive(!isDifficult);
	// The base comes last, so that the list's layer is already active when a line in it is
	// selected.
	PressureEditor::ChooseList(isDifficult);
}

void DifficultPanel::OnStart() {
	int points = DifficultDataControl::GetDifficultTotalPoint();
	difficultPointText->SetText(std::to_string(points));
	// The points are read only here, so the badge doesn't follow later changes.
	object->SetActive(points > 0);
}
