/*
 * Gives developers shortcuts, a status console and a battery readout. DebugBtn reacts to input
 * actions and to series of quick taps, both only where the world's developer option is on, and
 * changes progress or toggles the console. The console counts frames and rewrites its text after
 * each interval of real time. VolteShow samples the current now and then and combines it with the
 * capacity and voltage that Power worked out from the device's readings.
 */
#include "game/ui/developer/DeveloperTools.h"

#include "engine/ui/Graphic.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/input/GamePlayerInput.h"
#include "game/ui/widgets/PanelBase.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(DebugBtn)
REGISTER_COMPONENT(DeveloperConsole)
REGISTER_COMPONENT(VolteShow)

namespace {
constexpr const char* StageLevelKey = "StageLevel";
constexpr double ConsoleInterval = 0.5; // real s
constexpr size_t ConsoleMessages = 3;
constexpr double BatteryInterval = 2; // s
constexpr int BatteryCharge = 1, BatteryCurrent = 2, BatteryPercent = 4; // as the device numbers its readings
} // namespace

// ---- Shortcuts

DebugBtn::DebugBtn() = default;
DebugBtn::~DebugBtn() = default;

void DebugBtn::OnCreate() {
	// Without the option the input is never created, so none of its actions can fire.
	if (!world->options.developer) return object->SetActive(false);
	input_ = std::make_unique<GamePlayerInput>();
	input_->Debug.AddRes.performed.Add(this, [](const InputContext&) { GameManager::Instance()->AddTestRes(); });
	input_->Debug.UnlockAll.performed.Add(this, [](const InputContext&) { UnlockAll(); });
	input_->Debug.DebugShow.performed.Add(this, [this](const InputContext&) { ShowDebug(); });
	input_->Debug.Enable();
}

// Returns true on the last tap of a series in which no pause exceeds the gap. With a gap of 0.5,
// taps at 0, 0.4 and 1.0 s count 1, 2 and 1 again. The shortcuts of one DebugBtn share this count,
// so taps on different ones add up.
bool DebugBtn::EndsSeries(int taps, float gap) {
	if (!world->options.developer) return false;
	double now = world->time.realNow;
	clickTime_ = lastClickTime_ && now - *lastClickTime_ <= gap ? clickTime_ + 1 : 1;
	lastClickTime_ = now;
	if (clickTime_ < taps) return false;
	// Forgetting the time makes the next tap start at 1; otherwise every further quick tap would
	// fire again.
	lastClickTime_.reset();
	return true;
}

void DebugBtn::OnDebugButtonClick() {
	if (EndsSeries(12, 0.5f)) UnlockAll();
}
void DebugBtn::ShowDebugConsole() {
	if (EndsSeries(6, 1)) ShowDebug();
}
void DebugBtn::AddDebugRes() {
	if (EndsSeries(6, 1)) GameManager::Instance()->AddTestRes();
}
void DebugBtn::AddMainStageLevel() {
	// A save without a level counts as level 1, so the first series leads to 11.
	if (EndsSeries(6, 1)) GamePlayerPrefs::SetInt(StageLevelKey, SaturatedSum(GamePlayerPrefs::GetInt(StageLevelKey, 1), 10));
}

void DebugBtn::UnlockAll() {
	for (auto& item : BuilderDataControl::Instance()->builderList) BuilderGameData::Instance().Unlock(item.builderItemType);
	GameManager::Instance()->AddTestRes();
	GameData::Instance()->SetMergeTopLevel(SkinDataConfigSO::LastBredSkin);
	EndlessStageControl::Instance()->TotalShowPartCountNoSpecial = 50;
	EndlessGameData& lifetime = EndlessGameData::Instance();
	// Only the furthest zone keeps a higher value that was already reached; the counts below are
	// overwritten.
	lifetime._finishMaxZone = std::max(lifetime._finishMaxZone, EndlessGameData::Zones);
	lifetime._finishAllCount = lifetime._finishPartCount = 50;
	lifetime._finishZoneCount = lifetime._finishStageNo = EndlessGameData::Zones;
	for (int zone = 1; zone <= EndlessGameData::Zones; zone++) DifficultGameData::Instance().BossKill(zone);
	// Comes last, so that all the values set above are in what is saved.
	lifetime.SaveData();
}

void DebugBtn::ShowDebug() {
	// Searches the whole world, not a field of this button, so a console opened in an earlier
	// scene is found and closed as well.
	if (auto* shown = world->Find<DeveloperConsole>()) return world->Destroy(shown->object);
	if (SceneObject* console = world->Instantiate(debugConsole)) world->KeepAcrossScenes(console);
}

// ---- The console

void DeveloperConsole::OnUpdate(float) {
	frames_++;
	// Real time keeps the console going while the game's own time stands still.
	double passed = world->time.realNow - since_;
	if (passed < ConsoleInterval) return;
	// The rate is frames over the time really passed: 30 frames in 0.5 s show as 60.
	std::string status = FillText(StringTemplate::TextOf("Developer:Status"),
	    {world->ActiveScene(), NumberText(frames_ / passed), world->ObjectCount(), world->errorCount});
	auto& messages = world->errors;
	// Starts at the last three messages: of 5 it begins at index 2. With only 2, min makes the
	// start 0, where subtracting 3 would wrap the unsigned index around.
	for (size_t i = messages.size() - std::min(messages.size(), ConsoleMessages); i < messages.size(); i++)
		status += "\n" + messages[i];
	statusText->SetText(status);
	since_ = world->time.realNow;
	frames_ = 0;
}

void DeveloperConsole::OpenPanel(std::string path) {
	Ui::Spawn<ModalPanel>(path, Ui::CanvasTop(), [](ModalPanel& panel) { panel.Show(); });
}

// ---- The battery

Power::Power() {
	VTApplication& device = *GameApplication::Instance();
	int percent = device.GetBatteryProperty(BatteryPercent);
	// Estimates the full capacity from the present charge: a reading of 2000000 becomes 2000 mAh,
	// and at 50 percent that makes 4000. Without a percentage above 0 the division is left out.
	if (percent > 0) capacity = int(ToMA(float(device.GetBatteryProperty(BatteryCharge))) * 100 / float(percent));
	voltage = float(device.GetBatteryVoltage()) / 1000;
}

// The size of a reading decides its unit: from 10000 up, in either direction, it is taken as micro
// and divided. So -350000 becomes -350, while 900 stays. The sign is kept.
float Power::ToMA(float maOrUa) { return std::abs(maOrUa) < 10000 ? maOrUa : maOrUa / 1000; }

float Power::Electricity() { return ToMA(float(GameApplication::Instance()->GetBatteryProperty(BatteryCurrent))); }

void VolteShow::OnUpdate(float) {
	if (world->time.now - sampledAt_ <= BatteryInterval) return;
	sampledAt_ = world->time.now;
	Write(Power::Electricity());
}

void VolteShow::Write(float current) {
	const Power& battery = Power::Instance();
	// A capacity of 4000 at a current of -500 gives 8 hours; the sign is dropped for this alone. A
	// current of 0 has no answer and shows a dash.
	std::string hours = current != 0 ? NumberText(float(battery.capacity) / std::abs(current), 2) : "-";
	label->SetText(FillText(StringTemplate::TextOf("Developer:Battery"), {battery.capacity, battery.voltage}) + "\n" +
	    FillText(StringTemplate::TextOf("Developer:Current"), {current, int(current * battery.voltage), hours}));
}
