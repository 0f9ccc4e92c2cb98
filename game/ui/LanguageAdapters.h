#pragma once
#include "engine/core/World.h"
#include "engine/render/Texture.h"

/// Keeps the text beside it in the player's language. A key without a text leaves what the template says.
class TextLanguageAdapter : public Component {
	COMPONENT(TextLanguageAdapter, Component)

public:
	std::string key; // in the texts; the object's name when empty
	FIELDS(key)
	void SetText();

private:
	void OnCreate() override;
};

/// Has another picture for players who read Chinese.
class ImageLanguageAdapter : public Component {
	COMPONENT(ImageLanguageAdapter, Component)

public:
	Asset<Texture> chineseSprite;
	FIELDS(chineseSprite)
	void SetImage();

private:
	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	std::string englishSprite_;
};
