/*
 * Sounds are started through static players, and the tests check that stopping, timing and muting
 * reach only what they are meant to. Each test opens a World over a temporary saves folder, and
 * sound time advances only as the test calls Frame. The Sound part of that world holds the count,
 * volume and mute flags that the players and buttons act on.
 */
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Widgets.h"
#include "game/core/sound/SampleSound2D.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/sound/Sound3D.h"
#include "tests/TempFolder.h"

static World::Options Quietly(const TempFolder& saves) {
	return {.assets = {AssetsFolder()}, .dataDir = saves.path, .headless = true, .picture = false};
}

TEST(SoundPlayers, EachStopsOnlyItsOwn) {
	TempFolder saves;
	World w(Quietly(saves));
	Sound2D::PlayBackground("Audio/Music/Home", 1, 1);
	int flat = Sound2D::PlayEffect("Audio/body/engine", true, 0, 1),
	    placed = Sound3D::PlayEffect({1, 0, 0}, "Audio/body/engine", 5, true);
	for (int i = 0; i < 100; i++) { // many short ones come and go
		Sound2D::PlayEffect("Audio/Button2");
		w.Frame(0.1f);
	}
	// Both looping effects use the same clip, so only the player that started them can tell them
	// apart. The background isn't an effect and has to survive both calls.
	Sound2D::StopAllEffect();
	EXPECT_FALSE(Sound2D::IsEffectPlaying(flat));
	EXPECT_EQ(Sound2D::GetEffectTime(flat), 0);
	EXPECT_TRUE(Sound3D::IsEffectPlaying(placed));
	Sound3D::StopAllEffect();
	EXPECT_FALSE(Sound3D::IsEffectPlaying(placed));
	EXPECT_EQ(Sound2D::GetBackground(), "Audio/Music/Home");
	Sound2D::StopBackground();
	EXPECT_EQ(Sound2D::GetBackground(), "");
}

TEST(SoundPlayers, AKeyKnowsItsLastEffect) {
	TempFolder saves;
	World w(Quietly(saves));
	SampleSound2D::PlayEffect("");
	SampleSound2D::PlayEffect("NoSuchKey");
	EXPECT_EQ(w.Get<Sound>().Count(), 0);
	SampleSound2D::PlayEffect("Victory");
	w.Frame(0.1f);
	w.Frame(0.1f);
	EXPECT_NEAR(SampleSound2D::GetEffectTime("Victory"), 0.2f, 0.01f);
	SampleSound2D::PlayEffect("Victory");
	// The second play has taken over the key, so this ends only the newer sound.
	SampleSound2D::StopEffect("Victory");
	EXPECT_FALSE(SampleSound2D::IsEffectPlaying("Victory"));
	w.Frame(0.01f);
	EXPECT_EQ(w.Get<Sound>().Count(), 1) << "the first one plays on";
}

TEST(SoundPlayers, ButtonsFlipSwitchesThatAreKept) {
	TempFolder saves;
	{
		// The inner scope destroys this world before another opens on the same folder, so the mute
		// flags checked at the end must come from the saves.
		World w(Quietly(saves));
		SceneObject* object = w.Create("Button");
		auto* button = object->AddComponent<Button>();
		auto* music = object->AddComponent<BtnMusic>();
		auto* sound = object->AddComponent<BtnSound>();
		music->tx_Text = object->AddComponent<Text>();
		music->s_Open = "open", music->s_Close = "close";
		sound->go_Close = w.Create("Crossed");
		w.Frame(0.1f);
		EXPECT_EQ(music->tx_Text->text, "close");
		EXPECT_FALSE(sound->go_Close->IsActive());
		button->Click();
		EXPECT_EQ(music->tx_Text->text, "open");
		EXPECT_TRUE(sound->go_Close->IsActive());
		EXPECT_EQ(w.Get<Sound>().MasterVolume(), 0);
	}
	World w(Quietly(saves));
	Sound3D::PlayEffect({0, 0, 0}, "Audio/Button2");
	EXPECT_TRUE(w.Get<Sound>().EffectsMuted());
	EXPECT_TRUE(w.Get<Sound>().MusicMuted());
}
