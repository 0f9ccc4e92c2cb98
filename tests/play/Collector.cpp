/*
 * Turns each purchase at home into a walk to a place and a chain of taps on fixed widget paths,
 * the last of which closes the panel. The first fault ends the chain, and the taps after it are
 * skipped.
 */
#include "tests/play/Collector.h"

#include "engine/ui/UiSystem.h"

std::string Collector::DrawPrize() {
	return Errand("Gotcha", {"GotchaPanel/Window/Draw", "GotchaGetPanel/Window/Use", "GotchaPanel/Window/Close"});
}

std::string Collector::Exchange(int offer) {
	std::string buy = "GotchaRewardsPanel/Window/Offers/Offer" + std::to_string(offer) + "/Buy";
	return Errand("Gotcha", {"GotchaPanel/Window/Switches/Exchange", buy, "GotchaRewardsPanel/Window/Close"});
}

std::string Collector::LearnTalent() {
	return Errand("Talent", {"TalentPanel/Window/LevelUp", "TalentPanel/Choose/Window/Good", "TalentPanel/Window/Close"});
}

std::string Collector::BuyGene(const std::string& name) {
	// The two special lines lie directly in the list's content, a gene's button deeper: "Speed"
	// would become Genes/Speed/Add/Buy.
	std::string line = name == "Layer" || name == "Promote" ? name : "Genes/" + name + "/Add/Buy";
	return Errand("Gene", {"GenePanel/Window/List/View/Content/" + line, "GenePanel/Window/Close"});
}

std::string Collector::BuyBody(GameConstant::RoleType body) {
	Villager villager(world_, pilot_);
	std::string fault = villager.Enter("Shop");
	// After a fault the loop runs on but presses nothing more.
	for (std::string widget : {ToText(body), ToText(body) + "/Buy", std::string("RoleShop/Window/Close")})
		if (fault.empty()) fault = villager.Press(world_.Get<UiSystem>().FindWidget(widget));
	return fault;
}

std::string Collector::Errand(const std::string& place, const std::vector<std::string>& widgets) {
	Villager villager(world_, pilot_);
	std::string fault = villager.Enter(place);
	for (size_t i = 0; i < widgets.size() && fault.empty(); i++) {
		// Looked up only when its turn comes, after the earlier taps have been made.
		SceneObject* widget = world_.FindObject("MainBase/MainBaseUI/CanvasUI/" + widgets[i]);
		fault = widget ? villager.Press(widget) : "there is no " + widgets[i];
	}
	return fault;
}
