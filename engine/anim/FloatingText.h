#pragma once
#include <map>

#include "engine/core/World.h"

class Text;

/// How the texts of one channel look and move.
struct FloatingTextStyle {
	Color color;
	float size = 40; // units of the screen
	float rise = 90; // units upwards
	float spread = 30; // units to either side, by chance
	float seconds = 0.7f;
	float pop = 1.4f; // how large it begins
	bool bold = true;
	std::string icon; // of UI/Icons, in front of it
	FIELDS(color, size, rise, spread, seconds, pop, bold, icon)
};

/// Styles by channel number: "settings/FloatingTexts". A channel without one looks like "0".
class FloatingTextStyles : public DataAsset {
	DATA_ASSET(FloatingTextStyles, DataAsset)

public:
	std::map<std::string, FloatingTextStyle> channels;
	FIELDS(channels)
};

/// Numbers and short words that rise from a place in the scene: damage, gains, "Miss".
class FloatingText : public Component {
	COMPONENT(FloatingText, Component)

public:
	static void Show(int channel, Vec3 position, const std::string& text);

private:
	static constexpr size_t MostTexts = 60; // the oldest give way
	struct Label {
		Ref<Text> text;
		Vec3 from{0, 0, 0};
		float age = 0, side = 0;
		const FloatingTextStyle* style = nullptr;
	};
	void Add(int channel, Vec3 position, const std::string& text);
	void Place(Label& label) const;
	void OnLateUpdate(float dt) override;

	std::vector<Label> shown_; // the oldest first
	std::vector<Ref<Text>> spare_;
};
