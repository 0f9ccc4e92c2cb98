#pragma once
#include <map>
#include <optional>

#include "engine/core/World.h"

class Text;

/// How the texts of one channel look and move.
struct FloatingTextStyle {
	Color color;
	float size = 40; // units of the screen
	float lift = 80; // units above its place, if there is room
	float rise = 50; // units upwards while it is shown
	float seconds = 0.7f;
	float pop = 1.4f; // how large it begins
	bool bold = true;
	std::string icon; // of UI/Icons, in front of it
	FIELDS(color, size, lift, rise, seconds, pop, bold, icon)
};

/// Styles by channel number: "settings/FloatingTexts". A channel without one looks like "0".
class FloatingTextStyles : public DataAsset {
	DATA_ASSET(FloatingTextStyles, DataAsset)

public:
	std::map<std::string, FloatingTextStyle> channels;
	FIELDS(channels)
};

/// Numbers and short words over a place in the scene: damage, gains, "Miss". They make room for one another, and the same number
/// once more on the same thing counts up in its place: "55×3". Others that follow at once add up. What matters little is smaller
/// and sooner gone.
class FloatingText : public Component {
	COMPONENT(FloatingText, Component)

public:
	/// `owner` is who was hit; without one nothing is counted up. `weight`, up to 1, is how much this matters.
	static void Show(int channel, Vec3 position, const std::string& text, SceneObject* owner = nullptr, float weight = 1);

private:
	static constexpr size_t MostTexts = 48; // the oldest give way
	struct Label {
		const FloatingTextStyle* style = nullptr;
		Ref<SceneObject> owner;
		std::string words;
		Vec3 from{0, 0, 0};
		float weight = 1; // 0 to 1
		int times = 1;
		int hits = 1; // in all
		float age = 0; // s
		Ref<Text> text = {};
		Vec2 at{0, 0}, aside{0, 0}, half{0, 0}; // units: its place on the screen, from there to its middle, and on to its corner
		Vec2 seen{0, 0}; // on its way to `aside`
		float Part() const { return Lerp(0.6f, 1, weight); } // of its style's size and seconds
		float Seconds() const { return style->seconds * Part(); }
	};
	void Add(Label label);
	void Write(Label& label) const;
	Text* SpareText();
	Vec2 PointOf(Vec3 place) const;
	static Vec2 Risen(const Label& label);
	struct Taken;
	std::optional<Taken> HeroRoom(const Label& label) const;
	Vec2 FindRoom(const Label& label) const;
	void Place(Label& label) const;
	bool IsFull() const { return shown_.size() >= MostTexts && shown_.front().age == 0; }
	void OnLateUpdate(float dt) override;

	std::vector<Label> shown_; // the oldest first
	std::vector<Ref<Text>> spare_;
};
