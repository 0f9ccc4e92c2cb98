#pragma once
#include "engine/anim/Animator.h"

/// For the Flaw of those whose attacks are data: the steps of their chains pull triggers for which some clip has to wait.
template <class Chain>
std::string FlawOfChains(const Animator* animator, const std::vector<Chain>& chains) {
	for (const Chain& chain : chains)
		for (auto& step : chain.attackData)
			for (const std::string& trigger : {step.prepareAniName, step.attackAniName})
				if (std::string flaw = animator ? animator->FlawOf(trigger) : ""; !flaw.empty()) return flaw;
	return {};
}
