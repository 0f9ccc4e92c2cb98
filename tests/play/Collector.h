#pragma once
#include "tests/play/Villager.h"

/// Spends at home what runs have brought, with a player's input alone. Each errand ends with all panels closed, and returns
/// what kept it from that: nothing, when all went well.
class Collector {
public:
	Collector(World& world, Autopilot& pilot) : world_(world), pilot_(pilot) {}

	/// Draws once from the first machine, and puts the prize on.
	std::string DrawPrize();
	/// Trades tokens for an offer of the exchange, counted from 1.
	std::string Exchange(int offer);
	std::string LearnTalent();
	/// Buys a level of a gene, or with "Layer" or "Promote" what the end of the list offers.
	std::string BuyGene(const std::string& name);
	std::string BuyBody(GameConstant::RoleType body);

private:
	/// Goes to a place, and taps these widgets below MainBaseUI/CanvasUI in turn, each as soon as it can be.
	std::string Errand(const std::string& place, const std::vector<std::string>& widgets);

	World& world_;
	Autopilot& pilot_;
};
