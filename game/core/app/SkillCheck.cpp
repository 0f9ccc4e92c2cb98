// What --check asks of the items' skills. Each has an effect that brings it; an upgrade skill has a record for each card, a card
// for each record, and no interval that runs out; a song has its texts and its music.
#include "engine/app/Check.h"
#include "game/core/app/Findings.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/skills/items/ItemSkills.h"
#include "game/skills/upgrades/UpgradeSkillBase.h"

static void CheckSkill(World& world, const std::string& path) {
	auto* loaded = world.assets.Load<Template>(path);
	if (!loaded) return;
	Findings file{path};
	auto effect = FromText<ItemEffectType>(path.substr(path.rfind('/') + 1));
	file.Expect(effect && !ItemSkillControl::SkillPath(*effect).empty(),
	    "nothing brings it: its name must stand in Managed (game/skills/items/ItemSkillControl.cpp)");
	file.Expect(loaded->Original()->GetComponent<ItemSkillBase>(), "it holds no skill");
	if (auto* skill = loaded->Original()->GetComponent<UpgradeSkill>())
		for (const std::string& fault : skill->CheckConfig()) file.Expect(false, fault);
	if (auto* singer = loaded->Original()->GetComponent<ItemSkillSoulSinger>())
		for (auto& song : singer->buffEffectData) {
			file.Texts({"SoulSingerName:", "SoulSinger:"}, song.buffKey);
			file.Expect(!song.buffMusic.empty(), song.buffKey + " has no music");
		}
}

static const bool checksSkills = AddContentCheck("Prefabs/Weapon/Bullet/skill_bullet/item_skill/", CheckSkill);
