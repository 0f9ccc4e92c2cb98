#include "engine/anim/FloatingText.h"

#include <algorithm>
#include <cfloat>
#include <cmath>

#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

REGISTER_COMPONENT(FloatingText)
REGISTER_DATA_ASSET(FloatingTextStyles)

void FloatingText::Show(int channel, Vec3 position, const std::string& text, SceneObject* owner, float weight) {
	struct Home {
		Ref<FloatingText> texts;
	};
	World& world = *World::Current();
	Ref<FloatingText>& texts = world.Get<Home>().texts;
	if (!texts) {
		SceneObject* canvas = world.Create("FloatingTexts");
		canvas->AddComponent<Rect>();
		auto* top = canvas->AddComponent<Canvas>();
		top->order = -10; // below all panels
		top->safeArea = false;
		texts = canvas->AddComponent<FloatingText>();
	}
	const auto& styles = OneAsset<FloatingTextStyles>("settings/FloatingTexts").channels;
	static const FloatingTextStyle Plain;
	auto style = styles.find(std::to_string(channel));
	if (style == styles.end()) style = styles.find("0");
	texts->Add({style == styles.end() ? &Plain : &style->second, owner, text, position, Clamp01(weight)});
}

static bool IsNumber(const std::string& words) {
	constexpr size_t Longest = 6;
	return !words.empty() && words.size() <= Longest && words.find_first_not_of("0123456789") == words.npos;
}

void FloatingText::Add(Label label) {
	static constexpr int MostHits = 9; // then a new one begins
	static constexpr float BurstTime = 0.12f; // s between hits whose numbers add up
	auto same = std::ranges::find_if(shown_, [&](const Label& l) {
		if (!l.owner || l.owner != label.owner || l.style != label.style || l.hits >= MostHits) return false;
		return l.words == label.words || (l.age < BurstTime && IsNumber(l.words) && IsNumber(label.words));
	});
	if (same != shown_.end()) {
		if (same->words == label.words)
			label.times += same->times;
		else
			label.words = std::to_string(std::stoi(label.words) + std::stoi(same->words) * same->times);
		label.hits += same->hits;
		label.weight = std::max(label.weight, same->weight);
		label.text = same->text;
		label.aside = same->aside + Risen(*same); // where it is read now
		shown_.erase(same);
	} else if (IsFull()) {
		return; // of this very frame: nobody could read more
	} else {
		label.text = SpareText();
		label.aside = {0, label.style->lift};
	}
	if (!label.text) return;
	Write(label);
	label.aside = label.seen = FindRoom(label);
	Place(label);
	shown_.push_back(label);
}

Text* FloatingText::SpareText() {
	if (shown_.size() >= MostTexts) {
		spare_.push_back(shown_.front().text);
		shown_.erase(shown_.begin());
	}
	if (spare_.empty()) {
		Text* fresh = world->Create("Text", object)->AddComponent<Text>();
		Rect::Of(*fresh->object);
		fresh->wrap = fresh->blocksRays = false;
		fresh->outline = 4;
		return fresh;
	}
	Text* text = spare_.back();
	spare_.pop_back();
	return text;
}

void FloatingText::Write(Label& label) const {
	const FloatingTextStyle& style = *label.style;
	std::string& text = label.text->text;
	text = style.icon.empty() ? label.words : "<sprite=" + style.icon + ">" + label.words;
	if (label.times > 1 && !label.words.empty()) text += "<size=75%>×" + std::to_string(label.times) + "</size>";
	label.text->size = style.size * label.Part();
	label.text->bold = style.bold;
	label.text->object->SetActive(true);
	label.half = label.text->Measure() / 2.f;
}

/// Where a place of the scene is on the screen: units from the middle.
Vec2 FloatingText::PointOf(Vec3 place) const {
	const View& view = world->Get<Cameras>().Now();
	Vec2 fromMiddle = Vec2(view.ToScreen(place)) - Vec2(view.screen) / 2.f;
	return fromMiddle / object->GetComponent<Canvas>()->Scale();
}

/// Units to the sides and upwards, the nearest first. Further away nobody would know whose number it is.
static const std::vector<Vec2>& StepsAside() {
	static const std::vector<Vec2> steps = [] {
		std::vector<Vec2> all;
		for (int x = -160; x <= 160; x += 32)
			for (int y = -75; y <= 150; y += 25) all.emplace_back(x, y);
		std::ranges::stable_sort(all, {}, [](Vec2 step) { return glm::length(step); });
		return all;
	}();
	return steps;
}

/// All rise at the same pace, so that those who have room keep it.
Vec2 FloatingText::Risen(const Label& label) { return {0, label.style->rise * label.age / label.style->seconds}; }

/// Room on the screen that a text should leave.
struct FloatingText::Taken {
	Vec2 middle; // units, from where the text would be if it stood on its place
	Vec2 apart; // how far away the text's own middle has to be
	float weight = 1;
	float Covered(Vec2 aside) const {
		Vec2 shared = glm::max(apart - glm::abs(aside - middle), Vec2(0));
		return shared.x * shared.y * weight;
	}
};

/// That of whom the player must always see.
std::optional<FloatingText::Taken> FloatingText::HeroRoom(const Label& label) const {
	static constexpr float Weight = 3; // times that of other texts
	Cameras& cameras = world->Get<Cameras>();
	auto hero = cameras.SubjectBox();
	if (!hero) return {};
	float scale = object->GetComponent<Canvas>()->Scale();
	Vec2 middle = (hero->Middle() - Vec2(cameras.Now().screen) / 2.f) / scale;
	return Taken{middle - PointOf(label.from) - Risen(label), hero->Half() / scale + label.half, Weight};
}

/// Where it is, if it covers nothing there; else the nearest place over its owner where that is so; else where it covers least.
Vec2 FloatingText::FindRoom(const Label& label) const {
	static constexpr float Gap = 1.08f; // they drift a little
	Vec2 point = PointOf(label.from) + Risen(label);
	std::vector<Taken> others;
	for (const Label& other : shown_)
		if (other.text != label.text)
			others.push_back({other.at + other.aside + Risen(other) - point, (other.half + label.half) * Gap});
	if (auto hero = HeroRoom(label)) others.push_back(*hero);
	auto covers = [&](Vec2 aside, float most) { // as soon as it is more, by how much doesn't matter
		float area = 0;
		for (size_t i = 0; i < others.size() && area < most; i++) area += others[i].Covered(aside);
		return area;
	};
	Vec2 home{0, label.style->lift}, best = label.aside;
	float least = glm::distance(best, home) < label.style->lift ? covers(best, FLT_MAX) : FLT_MAX;
	for (float reach : {label.Part(), 1.f, 1.3f}) // small ones stand closer together
		for (size_t i = 0; i < StepsAside().size() && least > 0; i++) {
			Vec2 aside = home + StepsAside()[i] * reach;
			float area = covers(aside, least);
			if (area < least) least = area, best = aside;
		}
	return best;
}

void FloatingText::Place(Label& label) const {
	const FloatingTextStyle& style = *label.style;
	static constexpr float PopTime = 0.12f; // s
	float part = std::min(label.age / label.Seconds(), 1.f);
	label.at = PointOf(label.from);
	label.text->GetRect()->SetPosition(label.at + label.seen + Risen(label));
	float size = Lerp(Lerp(1, style.pop, label.weight), 1, std::min(label.age / PopTime, 1.f));
	bool isInFront = world->Get<Cameras>().Now().ToScreen(label.from).z > 0;
	label.text->object->SetLocalScale(Vec3(isInFront ? size : 0));
	label.text->color = style.color;
	label.text->SetAlpha(style.color.a * std::min(1.f, (1 - part) * 3)); // fades in the last third
}

void FloatingText::OnLateUpdate(float dt) {
	static constexpr float GlideTime = 0.04f; // s
	size_t kept = 0;
	for (Label& label : shown_) {
		label.age += dt;
		if (!label.text) continue;
		if (label.age >= label.Seconds()) {
			label.text->object->SetActive(false);
			spare_.push_back(label.text);
			continue;
		}
		if (auto hero = HeroRoom(label); hero && hero->Covered(label.aside) > 0) label.aside = FindRoom(label); // he walked there
		label.seen += (label.aside - label.seen) * (1 - std::exp(-dt / GlideTime));
		Place(label);
		shown_[kept++] = label;
	}
	shown_.resize(kept);
}
