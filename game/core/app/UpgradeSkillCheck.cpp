// What --check asks of upgrade skills: each card has its record, each record its card, and no interval runs out.
#include "engine/app/Check.h"
#include "game/skills/upgrades/UpgradeSkillBase.h"

static void CheckUpgradeSkill(World& world, const std::string& path) {
	auto* loaded = world.assets.Load<Template>(path);
	if (auto* skill = loaded ? loaded->Original()->GetComponent<UpgradeSkill>() : nullptr)
		for (const std::string& fault : skill->CheckConfig()) LogError(path + ": " + fault);
}

static const bool checksUpgradeSkills = AddContentCheck("Prefabs/Weapon/Bullet/skill_bullet/item_skill/", CheckUpgradeSkill);
