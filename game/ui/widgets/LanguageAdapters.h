#pragma once
#include "engine/core/World.h"
#include "engine/render/Texture.h"

/// The key of a visible text, as data names it. One without a text is a fault of that file.
struct TextKey {
	std::string name;
	bool operator==(const TextKey&) const = default;
};
template <>
struct Value<TextKey> {
	static void Read(TextKey& key, const Json& from, Loading& in);
	static void Write(const TextKey& key, Json& to) { Value<std::string>::Write(key.name, to); }
};

/// Keeps the text beside it in the player's language. A key without a text leaves what the template says.
class TextLanguageAdapter : public Component {
	COMPONENT(TextLanguageAdapter, Component)

public:
	TextKey key; // the object's name when empty
	FIELDS(key)
	void SetText();
	void SetKey(std::string name) { key.name = std::move(name), SetText(); }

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
