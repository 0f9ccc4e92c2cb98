/*
 * Sets texts and pictures to the player's language, at first and again on the language event. Text
 * keys are checked as data is loaded, so a misspelt one is reported there.
 */
#include "game/ui/widgets/LanguageAdapters.h"

#include "engine/ui/Graphic.h"
#include "game/core/EventManager.h"
#include "game/core/util/VTUtils.h"
#include "game/data/tables/StringTemplate.h"

using GameConstant::EVENT_SYSTEM_LANGUAGECHANGE;

REGISTER_COMPONENT(TextLanguageAdapter)
REGISTER_COMPONENT(ImageLanguageAdapter)

void Value<TextKey>::Read(TextKey& key, const Json& from, Loading& in) {
	Value<std::string>::Read(key.name, from, in);
	// An empty name is allowed, because the adapter then takes its object's name as the key.
	if (!key.name.empty() && !StringTemplate::Tem(key.name)) in.Fault("there is no text '" + key.name + "'");
}

// Listening begins at creation and not on enabling, so a text that is hidden during a change is
// still updated.
void TextLanguageAdapter::OnCreate() {
	EventManager::StartListening(EVENT_SYSTEM_LANGUAGECHANGE, this, &TextLanguageAdapter::SetText);
	SetText();
}
void TextLanguageAdapter::SetText() {
	auto row = StringTemplate::Tem(key.name.empty() ? object->Name() : key.name);
	if (!row) return;
	if (auto* text = GetComponent<Text>())
		text->SetText(row->text);
	else
		LogWarning(object->Name() + "没有文本控件.请检查");
}

// The template's picture must be noted before the first SetImage replaces it, as nothing else
// remembers it.
void ImageLanguageAdapter::OnCreate() {
	if (auto* image = GetComponent<Image>()) englishSprite_ = image->picture.Path();
}
// Listens just while enabled; the SetImage that follows catches up on a change missed meanwhile.
void ImageLanguageAdapter::OnEnable() {
	EventManager::StartListening(EVENT_SYSTEM_LANGUAGECHANGE, this, &ImageLanguageAdapter::SetImage);
	SetImage();
}
void ImageLanguageAdapter::OnDisable() { EventManager::StopListening(EVENT_SYSTEM_LANGUAGECHANGE, this); }
// Languages other than "chinese" get the template's picture.
void ImageLanguageAdapter::SetImage() {
	if (auto* image = GetComponent<Image>())
		image->SetPicture(VTUtils::GetLanguage() == "chinese" ? chineseSprite.Path() : englishSprite_);
}
