/*
 * Plays sounds by their key in SoundTemplate, whose row gives clip, loop, delay and volume. For
 * flat effects the number that Sound2D returns is remembered under the key, and StopEffect,
 * IsEffectPlaying and GetEffectTime find the effect through it. 3D effects and background music
 * are not remembered. The two buttons flip a mute setting and then redraw themselves from what
 * Sound2D reports.
 */
#include "game/core/sound/SampleSound2D.h"

#include "engine/sound/Sound.h"
#include "engine/ui/Widgets.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/sound/Sound3D.h"
#include "game/core/util/VTUtils.h"
#include "game/data/tables/EconomyTables.h"
#include "game/data/tables/StringTemplate.h"

REGISTER_COMPONENT(BtnMusic)
REGISTER_COMPONENT(BtnSound)

namespace {
struct SoundKeys {
	std::map<std::string, int> last; // the effect's number
};
std::map<std::string, int>& LastOfKeys() { return World::Current()->Get<SoundKeys>().last; }
int LastOf(const std::string& key) {
	auto found = LastOfKeys().find(key);
	// 0 stands for a key under which nothing is remembered.
	return found == LastOfKeys().end() ? 0 : found->second;
}

SoundTemplate::Row SoundOf(const std::string& key) {
	// An empty key and an unknown one both give an empty row after a warning, so callers test the
	// row and play nothing.
	if (key.empty()) {
		LogWarning("音效Key为空。输入错误");
		return {};
	}
	auto row = SoundTemplate::Tem(key);
	if (!row) LogWarning("确认音效配置表！key不存在" + key);
	return row;
}
} // namespace

void SampleSound2D::PlayEffect(const std::string& key) {
	if (auto sound = SoundOf(key)) PlayEffect(key, sound->IsLoop, sound->Delay, sound->volume);
}
void SampleSound2D::PlayEffect(const std::string& key, bool isLoop, float delay, float volume) {
	// Playing a key again replaces its number: from then on StopEffect and the queries reach the
	// later effect, not the earlier one.
	if (auto sound = SoundOf(key)) LastOfKeys()[key] = Sound2D::PlayEffect(sound->ClipPath, isLoop, delay, volume);
}
void SampleSound2D::Play3DEffect(Vec3 pos, const std::string& key, float minDistance) {
	if (auto sound = SoundOf(key))
		Sound3D::PlayEffect(pos, sound->ClipPath, minDistance, sound->IsLoop, sound->Delay, sound->volume);
}
void SampleSound2D::PlayBackground(const std::string& key, float fadeIn) {
	if (auto sound = SoundOf(key)) Sound2D::PlayBackground(sound->ClipPath, sound->volume, fadeIn);
}
void SampleSound2D::StopEffect(const std::string& key) {
	Sound2D::StopEffect(LastOf(key));
	// Forgotten, so that later queries for the key pass 0 and not the number of a stopped effect.
	LastOfKeys().erase(key);
}
void SampleSound2D::StopAllEffect() {
	Sound2D::StopAllEffect();
	LastOfKeys().clear();
}
bool SampleSound2D::IsEffectPlaying(const std::string& key) { return Sound2D::IsEffectPlaying(LastOf(key)); }
float SampleSound2D::GetEffectTime(const std::string& key) { return Sound2D::GetEffectTime(LastOf(key)); }

void BtnMusic::OnStart() {
	if (auto* button = GetComponent<Button>()) button->onClick.Add(this, &BtnMusic::OnClickBtn);
	UpdateBtn();
}
void BtnMusic::OnClickBtn() {
	VTUtils::FlipMusicEffect();
	UpdateBtn();
}
void BtnMusic::UpdateBtn() {
	bool silent = Sound2D::IsBackgroundMute();
	if (tx_Text) tx_Text->SetText(StringTemplate::TextOf(silent ? s_Open : s_Close));
	if (img_Image) img_Image->SetPicture(silent ? sp_Open : sp_Close);
}

void BtnSound::OnStart() {
	if (auto* button = GetComponent<Button>()) button->onClick.Add(this, &BtnSound::OnClickBtn);
	UpdateBtn();
}
void BtnSound::OnClickBtn() {
	VTUtils::FlipSoundEffect();
	// Read after the flip, so the volume follows the new setting: 0 when effects have just been
	// muted, 1 when they are back.
	world->Get<Sound>().SetMasterVolume(Sound2D::IsSoundEffectMute() ? 0 : 1);
	UpdateBtn();
}
void BtnSound::UpdateBtn() {
	// go_Open shows while effects are heard. In BtnMusic it is the other way round: s_Open and
	// sp_Open show while the music is mute.
	bool silent = Sound2D::IsSoundEffectMute();
	if (go_Open) go_Open->SetActive(!silent);
	if (go_Close) go_Close->SetActive(silent);
}
