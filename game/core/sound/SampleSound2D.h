#pragma once
#include <string>

#include "engine/core/World.h"

class Image;
class Text;

/// Sounds by their key in the sound table, which says where the clip is and how it is played. Each key remembers the
/// last effect that it started.
class SampleSound2D {
public:
	static void PlayEffect(const std::string& key);
	/// The table's clip, played as the caller wants it.
	static void PlayEffect(const std::string& key, bool isLoop, float delay, float volume);
	static void Play3DEffect(Vec3 pos, const std::string& key, float minDistance);
	static void PlayBackground(const std::string& key, float fadeInDuration);
	static void StopEffect(const std::string& key);
	static void StopAllEffect();
	static bool IsEffectPlaying(const std::string& key);
	static float GetEffectTime(const std::string& key); // s
};

/// A button that switches the music off and on. While it is off, the button offers to open it.
class BtnMusic : public Component {
	COMPONENT(BtnMusic, Component)

public:
	Ref<Image> img_Image;
	Ref<Text> tx_Text;
	std::string s_Open, s_Close; // texts
	AssetPath sp_Open, sp_Close; // pictures
	FIELDS(img_Image, tx_Text, s_Open, s_Close, sp_Open, sp_Close)
	void UpdateBtn();
	void OnClickBtn();

private:
	void OnStart() override;
};

/// A button that silences everything and lets it sound again.
class BtnSound : public Component {
	COMPONENT(BtnSound, Component)

public:
	Ref<SceneObject> go_Open, go_Close; // shown while effects are heard, and while they aren't
	FIELDS(go_Open, go_Close)
	void UpdateBtn();
	void OnClickBtn();

private:
	void OnStart() override;
};
