// What --check asks of roles and rooms: a role has all its files, and a room can be entered, fought in and left.
#include "engine/app/Check.h"
#include "engine/nav/Navigation.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/app/Findings.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/kinds/BombEnemies.h"
#include "game/enemies/kinds/Runners.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/EndlessStageConfig.h"
#include "game/ui/panels/UIModelControl.h"

using GameConstant::RoleType;

namespace {
constexpr std::string_view EnemyPlace = "Prefabs/AllItem/Enemy/Enemy_", BodyPlace = "Prefabs/AllItem/Player/Player_";

const SceneObject* OriginalOf(const std::string& path) {
	auto* loaded = CurrentAssets().Exists(path) ? CurrentAssets().Load<Template>(path) : nullptr;
	return loaded ? loaded->Original() : nullptr;
}

/// The actor in a template that is named after its role, when it is the right one and the catalogue knows it.
template <class Actor>
const Actor* CheckActor(const std::string& path, std::string_view place) {
	Findings file{path};
	const SceneObject* original = OriginalOf(path);
	if (!original) return nullptr;
	std::string name = path.substr(place.size());
	const Actor* actor = original->GetInChildren<Actor>(true);
	file.Expect(actor, place == BodyPlace ? "it holds no player's body" : "it holds no enemy");
	if (!actor) return nullptr;
	file.Expect(ToText(actor->roleType) == name, "its roleType is not " + name);
	file.Expect(RoleTypeSO::Instance()->GetRoleInfo(actor->roleType).roleType != RoleType::None,
	    name + " has no entry in Config/RoleType/RoleTypeInfo");
	return actor;
}

void CheckEnemy(World&, const std::string& path) {
	const EnemyBase* enemy = CheckActor<EnemyBase>(path, EnemyPlace);
	if (!enemy) return;
	Findings file{path};
	std::string role = ToText(enemy->roleType);
	bool isBoss = enemy->IsBoss() || enemy->IsBossClass();
	file.File("table of attributes", "Config/RoleProp/RoleProp_" + role + (isBoss ? "_Enemy_Boss" : "_Enemy"));
	bool leavesNothing = dynamic_cast<const GoldRunner*>(enemy) || dynamic_cast<const EnemyBombBarrel*>(enemy);
	if (!leavesNothing) file.File("template of remains", "Prefabs/AllItem/DeadEnemy/Dead_" + role);
}

void CheckBody(World&, const std::string& path) {
	if (const PlayerBase* body = CheckActor<PlayerBase>(path, BodyPlace))
		Findings{path}.File("table of attributes", "Config/RoleProp/RoleProp_" + ToText(body->roleType) + "_Player");
}

void CheckRoles(World&, const std::string& path) {
	Findings file{path};
	auto& roles = RoleTypeSO::Instance()->RoleInfos;
	for (auto& info : roles) {
		std::string role = ToText(info.roleType);
		file.Expect(std::ranges::count(roles, info.roleType, &RoleTypeSO::RoleInfo::roleType) == 1, role + " is there twice");
		file.Expect(info.icon.Named(), role + " names no icon");
		file.Texts({"RoleName:", "RoleDesc:"}, role);
		if (info.isShowInShop) file.File("model for panels", UIModelControl::RolePath(info.roleType));
		if (info.roleType == RoleType::Goobin) continue; // it comes with the party
		file.File("enemy", std::string(EnemyPlace) + role);
		if (info.canPossess) file.File("body", PlayerBase::BodyPath(role));
	}
}

void CheckRoom(World&, const std::string& path) {
	const SceneObject* room = OriginalOf(path);
	if (!room) return;
	Findings file{path};
	file.Expect(EndlessStageConfig::IsRoomName(path.substr(path.rfind('/') + 1)),
	    "no run will load it: its name needs a number as in \"_P3_\", or \"Elite\", \"Rest\" or \"Boss\"");
	auto* walls = room->GetInChildren<LogicWallControl>(true);
	file.Expect(room->GetComponent<LevelPart>() && room->GetInChildren<EnemyContainer>(true) && walls && walls->StartWall,
	    "it needs a LevelPart, an EnemyContainer and a start wall, as Prefabs/Room/Room has them");
	auto* floor = room->GetInChildren<NavFloor>(true);
	file.Expect(floor && !floor->object->Children().empty(), "it has no floor below its NavFloor");
	for (auto* spawner : room->GetAllInChildren<EnemyNewSpawner>(true)) {
		std::string name = spawner->object->Path();
		SceneObject* points = spawner->object->Find("SpawnPoints");
		file.Expect(points && !points->Children().empty(), name + " has nothing below SpawnPoints");
		file.Expect(!spawner->enemyData.empty(), name + " brings nobody");
		for (const EnemyData& enemy : spawner->enemyData) file.File("enemy", enemy.enemyGo);
	}
}

const bool checksCast[] = {
    AddContentCheck(std::string(EnemyPlace), CheckEnemy),
    AddContentCheck(std::string(BodyPlace), CheckBody),
    AddContentCheck("Config/RoleType/RoleTypeInfo", CheckRoles),
    AddContentCheck("Entities/Prefabs/EndlessLevel/", CheckRoom),
};
} // namespace
