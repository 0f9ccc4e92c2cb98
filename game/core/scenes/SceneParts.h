#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

/// The music of a scene. It goes on undisturbed when the next scene has the same.
class SceneMusic : public Component {
	COMPONENT(SceneMusic, Component)

public:
	AssetPath clip;
	float volume = 0.9f;
	float fadeIn = 1; // s
	FIELDS(clip, volume, fadeIn)
	std::string Flaw() const override { return clip.empty() ? "it has no clip" : ""; }

private:
	void OnStart() override;
};

/// Loads with its scene, behind the loading screen, what would else be read or unpacked in the middle of play.
class ScenePreload : public Component {
	COMPONENT(ScenePreload, Component)

	std::vector<std::string> templates, models, data, pictures, sounds; // all whose paths begin so
	FIELDS(templates, models, data, pictures, sounds)
	void OnCreate() override;
};

/// Gives a scene that no door leads to the rules of a mode. It stands before everything that asks for them.
class SceneRules : public Component {
	COMPONENT(SceneRules, Component)

public:
	GameConstant::GameType gameType = GameConstant::GameType::None;
	FIELDS(gameType)

private:
	void OnCreate() override;
};

/// Ends the round and changes to a scene in which `gameType` is played. Nothing happens while another change is running.
void LeaveForScene(const std::string& scene, const std::string& loadingScene, GameConstant::GameType gameType);
/// Saves and ends the program. When the save can't be written, the player is asked first.
void LeaveGame();

/// A way into another scene: a button or a trigger volume calls Enter.
class SceneDoor : public Component {
	COMPONENT(SceneDoor, Component)

public:
	std::string scene, loadingScene = GameConstant::SCENE_LOADINGSCENE;
	GameConstant::GameType gameType = GameConstant::GameType::None; // that is played there
	FIELDS(scene, loadingScene, gameType)
	void Enter();
	OPERATIONS(Enter)
};
