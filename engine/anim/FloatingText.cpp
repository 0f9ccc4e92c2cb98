#include "engine/anim/FloatingText.h"

#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

REGISTER_COMPONENT(FloatingText)
REGISTER_DATA_ASSET(FloatingTextStyles)

static std::string WithIcon(const FloatingTextStyle& style, const std::string& text) {
	return style.icon.empty() ? text : "<sprite=" + style.icon + ">" + text;
}

void FloatingText::Show(int channel, Vec3 position, const std::string& text) {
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
	texts->Add(channel, position, text);
}

void FloatingText::Add(int channel, Vec3 position, const std::string& text) {
	const auto& styles = OneAsset<FloatingTextStyles>("settings/FloatingTexts").channels;
	static const FloatingTextStyle Plain;
	auto style = styles.find(std::to_string(channel));
	if (style == styles.end()) style = styles.find("0");
	Label label{nullptr, position, 0, world->random.Range(-1, 1), style == styles.end() ? &Plain : &style->second};

	if (shown_.size() >= MostTexts) {
		spare_.push_back(shown_.front().text);
		shown_.erase(shown_.begin());
	}
	if (spare_.empty()) {
		SceneObject* made = world->Create("Text", object);
		made->AddComponent<Rect>();
		Text* fresh = made->AddComponent<Text>();
		fresh->wrap = fresh->blocksRays = false;
		fresh->outline = 4;
		spare_.push_back(fresh);
	}
	Text* shown = (label.text = spare_.back());
	spare_.pop_back();
	if (!shown) return;
	shown->text = WithIcon(*label.style, text);
	shown->size = label.style->size;
	shown->bold = label.style->bold;
	shown->object->SetActive(true);
	Place(label);
	shown_.push_back(label);
}

void FloatingText::Place(Label& label) const {
	const FloatingTextStyle& style = *label.style;
	const View& view = world->Get<Cameras>().Now();
	Vec3 point = view.ToScreen(label.from);
	float scale = object->GetComponent<Canvas>()->Scale(), part = std::min(label.age / style.seconds, 1.f);
	float risen = Eased(Ease::OutCubic, part);
	Vec2 fromMiddle = Vec2(point.x - float(view.screen.x) / 2, point.y - float(view.screen.y) / 2) / scale;
	label.text->GetRect()->SetPosition(fromMiddle + Vec2(label.side * style.spread * risen, style.rise * risen));
	float size = 1 + (style.pop - 1) * (1 - std::min(part * 4, 1.f)); // pops in the first quarter
	label.text->object->SetLocalScale(Vec3(point.z > 0 ? size : 0.f));
	label.text->color = style.color;
	label.text->SetAlpha(style.color.a * std::min(1.f, (1 - part) * 3)); // fades in the last third
}

void FloatingText::OnLateUpdate(float dt) {
	size_t kept = 0;
	for (Label& label : shown_) {
		label.age += dt;
		if (!label.text) continue;
		if (label.age >= label.style->seconds) {
			label.text->object->SetActive(false);
			spare_.push_back(label.text);
			continue;
		}
		Place(label);
		shown_[kept++] = label;
	}
	shown_.resize(kept);
}
