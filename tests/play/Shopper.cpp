/*
 * Runs errands in the store, the daily gift and the missions by pressing widgets through a
 * Villager. Faults travel as strings, and an empty one means success, so they can be joined or
 * tested to stop early. The errands start from the home screen's buttons and close their window at
 * the end, so that another one can follow.
 */
#include "tests/play/Shopper.h"

#include "engine/ui/UiSystem.h"
#include "game/core/SceneInstance.h"
#include "game/missions/panels/MissionPanel.h"
#include "game/store/panels/PackageShops.h"

static constexpr float ShopperWatches = 7; // s, an advert and a little more

static std::string Capitalized(std::string name) {
	name[0] = char(std::toupper(name[0]));
	return name;
}

SceneObject* Shopper::Shown(const std::string& widget) const { return world_.Get<UiSystem>().FindWidget(widget); }

// Each widget is looked up just before its press, so a path may name something that an earlier
// press opens. The first fault ends the row and is returned with the widget's name in front.
std::string Shopper::Press(const std::vector<std::string>& widgets) {
	for (const std::string& widget : widgets)
		if (std::string fault = villager_.Press(Shown(widget)); !fault.empty()) return widget + ": " + fault;
	return "";
}

std::string Shopper::Buy(VipMasterType package) {
	if (std::string fault = Press({"ShopBtn", "PackagesTab"}); !fault.empty()) return fault;
	// Only after the presses above, since the shop's instance is used without a check.
	SceneObject* block = SceneInstance<IapFullShop>()->object->FindDeep(Capitalized(IapManager::NameOf(package)));
	auto* details = block ? block->GetInChildren<IapPackageBtn>() : nullptr;
	// The shop is closed before the fault is returned; a fault in closing it would stand in front
	// of the message.
	if (!details) return Press({"FullShop/Window/Close"}) + IapManager::NameOf(package) + " is not on offer";
	if (std::string fault = villager_.Press(details->object); !fault.empty()) return fault;
	return Press({"Offer/Buy", "Purchase/Window/Buy", "Content/OK", "FullShop/Window/Close"});
}

std::string Shopper::Take(ResIapType pack) {
	std::string name = Capitalized(ToText(pack));
	if (std::string fault = Press({"ShopBtn", "ResourcesTab"}); !fault.empty()) return fault;
	// This stands only if the pack shows its Wait mark; each other branch overwrites it.
	std::string fault = name + NotNow;
	if (Shown(name + "/Buy")) {
		fault = Press({name + "/Buy", "Purchase/Window/Buy"});
	} else if (Shown(name + "/Advert")) {
		fault = Press({name + "/Advert"});
		villager_.Wait(ShopperWatches);
	} else if (!Shown(name + "/Wait")) {
		fault = Press({name + (Shown(name + "/Free") ? "/Free" : "/Exchange")});
	}
	// Closes the shop whatever came before. The fault of the pack stays in front, and if closing
	// goes well nothing follows it.
	return fault + Press({"FullShop/Window/Close"});
}

std::string Shopper::TakeDailyGift() {
	// No dot means nothing to fetch, which counts as success.
	return Shown("DailyBtn/Dot") ? Press({"DailyBtn", "CanGet", "DailyPanel/Window/Close"}) : "";
}

std::string Shopper::CollectAchievements() {
	if (!Shown("MissionBtn/Dot")) return "";
	std::string fault = Press({"MissionBtn", "AchievementsTab"});
	if (!fault.empty()) return fault;
	SceneObject* page = SceneInstance<MissionPanel>()->object->FindDeep("Achievements");
	// The same button of the first item is pressed until it is inactive or a press fails.
	SceneObject* get = page->GetInChildren<MissionItem>()->object->Find("Get"); // finished ones come first
	while (fault.empty() && get->IsActive()) fault = villager_.Press(get);
	// Done after the items, which can open chests. A fault at one chest doesn't keep the others
	// from being tried.
	for (TaskChest* chest : page->GetAllInChildren<TaskChest>())
		if (SceneObject* ready = chest->object->Find("Ready"); ready->IsActive()) fault += villager_.Press(ready);
	return fault + Press({"MissionPanel/Window/Close"});
}
