#pragma once
#include "engine/core/World.h"

class Button;
class Rect;
class Text;

/// A tooltip above what was tapped. The next press of anything takes it away.
class PropertyTipDialog : public Component {
	COMPONENT(PropertyTipDialog, Component)

public:
	/// `position` is the world position of the widget that it explains.
	static void ShowTip(const std::string& text, const std::string& name, Vec3 position);
	/// The same on the canvas of the talent tree.
	static void ShowTipForTalent(const std::string& text, const std::string& name, Vec3 position);

	void Show(const std::string& text, const std::string& name);
	void Show(const std::string& text);
	void OnCloseClick();

private:
	Optional<Button> maskBtn, closeBtn;
	Ref<Text> tipText, nameText;
	Ref<Rect> rect_bg, rect_data; // the background, and the text that gives it its height
	FIELDS(maskBtn, closeBtn, tipText, nameText, rect_bg, rect_data)

	void OnCreate() override;
	void OnUpdate(float dt) override;
	void KeepOnCanvas();

	int64_t showFrame_ = 0;
};
