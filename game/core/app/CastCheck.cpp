// What --check asks of roles and rooms: a role has all its files, and a room can be entered, fought in and left.
#include <filesystem>
#include <map>
#include <set>

#include "engine/app/Check.h"
#include "engine/app/LooseEnds.h"
#include "engine/core/Faults.h"
#include "engine/core/Spelling.h"
#include "engine/nav/Navigation.h"
#include "game/actors/PropHolder.h"
#include "game/actors/modes/RacePlayer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/app/Findings.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/kinds/BombEnemies.h"
#include "game/enemies/kinds/Runners.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/ZoneKit.h"
#include "game/flow/rules/EndlessStageConfig.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/ui/panels/UIModelControl.h"
#include "game/weapons/Weapon.h"

using GameConstant::RoleType;

namespace {
// Asking the path functions for an empty name yields the folders themselves, so the checks follow
// when these move. It needs functions that put the name last, as CheckActor cuts it off by the
// length of the folder.
const std::string EnemyPlace = RoleTypeSO::EnemyPath(""), BodyPlace = PlayerBase::BodyPath("");
const std::string RoleList = "Config/RoleType/RoleTypeInfo";

// Null when the path names no asset or the load fails; the callers then leave out what they would
// have asked of it.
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
	// What follows the folder is the role that the file promises: the actor in a template called
	// Goobin must have the roleType Goobin.
	std::string name = path.substr(place.size());
	const Actor* actor = original->GetInChildren<Actor>(true);
	file.Expect(actor, place == BodyPlace ? "it holds no player's body" : "it holds no enemy");
	if (!actor) return nullptr;
	file.Expect(ToText(actor->roleType) == name, "its roleType is not " + name);
	// An entry with the role None stands for no entry. It is asked for only while the list itself
	// exists, or one missing file would be told again for each role.
	if (RoleTypeSO::Instance()->GetRoleInfo(actor->roleType).roleType == RoleType::None && CurrentAssets().Exists(RoleList))
		LogFault({.file = RoleList,
		    .text = name + " has no entry, and '" + path + "' needs one",
		    .follows = true,
		    .about = "entry of " + name});
	return actor;
}

/// Its table is there and gives it health, and the damage that it names has a weapon to deal it.
void CheckAttributes(const Findings& file, const ActorBase& actor, const std::string& path) {
	file.File("table of attributes", path);
	auto* table = CurrentAssets().Exists(path) ? CurrentAssets().Load<RoleProp>(path) : nullptr;
	// The table has been asked for above, so without it there is nothing more to tell here.
	if (!table) return;
	auto gives = [&](PropType type) {
		// A prop counts with a base value above 0, so an Hp of 0 is the same as no Hp.
		return std::ranges::any_of(table->Props, [type](auto& prop) { return prop.propType == type && prop.baseValue > 0; });
	};
	file.Expect(actor.IsPlayer() || gives(PropType::Hp), "'" + path + "' gives it no Hp"); // a body has the slime's
	file.Expect(!gives(PropType::AttackDamage) || actor.object->GetInChildren<Weapon>(true),
	    "it has an AttackDamage, but no weapon of Prefabs/Weapon below its actor");
}

void CheckEnemy(World&, const std::string& path) {
	const EnemyBase* enemy = CheckActor<EnemyBase>(path, EnemyPlace);
	if (!enemy) return;
	Findings file{path};
	std::string role = ToText(enemy->roleType);
	bool isBoss = enemy->IsBoss() || enemy->IsBossClass();
	// Either of the two tests for a boss selects the boss's table: RoleProp_X_Enemy_Boss instead
	// of RoleProp_X_Enemy.
	CheckAttributes(file, *enemy, "Config/RoleProp/RoleProp_" + role + (isBoss ? "_Enemy_Boss" : "_Enemy"));
	file.Texts({"RoleName:"}, role); // whom he defeats reads it
	// The two kinds that need no template of remains. dynamic_cast also matches classes derived
	// from them, so those are exempt too.
	bool leavesNothing = dynamic_cast<const GoldRunner*>(enemy) || dynamic_cast<const EnemyBombBarrel*>(enemy);
	if (!leavesNothing) file.File("template of remains", "Prefabs/AllItem/DeadEnemy/Dead_" + role);
}

/// Elites, captains and other forms of a role.
void CheckForm(World&, const std::string& path) {
	// Only the name text of the role is asked for. The file may be called otherwise than its role,
	// and a template without an enemy is passed over.
	const SceneObject* original = OriginalOf(path);
	auto* enemy = original ? original->GetInChildren<EnemyBase>(true) : nullptr;
	if (enemy) Findings{path}.Texts({"RoleName:"}, ToText(enemy->roleType));
}

void CheckBody(World&, const std::string& path) {
	const PlayerBase* body = CheckActor<PlayerBase>(path, BodyPlace);
	if (!body) return;
	Findings file{path};
	CheckAttributes(file, *body, "Config/RoleProp/RoleProp_" + ToText(body->roleType) + "_Player");
	// A race body needs neither a charged attack nor canPossess, so this must stay before both
	// checks.
	if (dynamic_cast<const RacePlayer*>(body)) return;
	file.File("charged attack", ReleaseSkillControl::PathOf(body->roleType));
	auto& info = RoleTypeSO::Instance()->GetRoleInfo(body->roleType);
	// Told of the role list and not of the template, since the entry is what has to change. A role
	// without an entry is left out because CheckActor tells of it.
	Findings{RoleList}.Expect(info.canPossess || info.roleType == RoleType::None || info.roleType == RoleType::Goobin,
	    ToText(body->roleType) + " has a body for the player, but lacks \"canPossess\": true");
}

std::string FreeRoles() {
	std::string names;
	// A role with an entry gets its own role back; a different answer means that there is no entry
	// and the role is free.
	for (RoleType role : AllOf<RoleType>())
		if (RoleTypeSO::Instance()->GetRoleInfo(role).roleType != role) names += " " + ToText(role);
	return names;
}

void CheckRoles(World&, const std::string& path) {
	Findings file{path};
	auto& roles = RoleTypeSO::Instance()->RoleInfos;
	for (auto& info : roles) {
		std::string role = ToText(info.roleType);
		// Compares addresses: find stops at the first entry with this role, so of the entries A,
		// B, A the last one is not the first of its kind.
		bool isFirst = &*std::ranges::find(roles, info.roleType, &RoleTypeSO::RoleInfo::roleType) == &info;
		file.Expect(info.roleType != RoleType::None,
		    "an entry names no member of RoleType (game/core/GameConstant.h). Still free are" + FreeRoles());
		file.Expect(isFirst || info.roleType == RoleType::None, role + " is there twice");
		// Repeated entries and those without a role end here, so no file is asked for twice or
		// under the name of None.
		if (!isFirst || info.roleType == RoleType::None) continue;
		file.Expect(info.icon.Named(), role + " names no icon");
		if (info.isShowInShop) {
			file.Texts({"RoleName:", "RoleDesc:"}, role);
			file.File("model for panels", UIModelControl::RolePath(info.roleType));
		}
		if (info.roleType == RoleType::Goobin) continue; // it comes with the party
		file.File("enemy", RoleTypeSO::EnemyPath(role));
		if (info.canPossess) file.File("body", PlayerBase::BodyPath(role));
	}
}

// The room's folder must equal the tower's StagePath plus a zone's partFolder exactly; a room in a
// folder below that does not count. Assets of other types among the configs fail the cast and are
// skipped.
bool IsInAZone(World& world, const std::string& path) {
	std::string folder = path.substr(0, path.rfind('/'));
	for (const std::string& config : world.assets.List("Config/EndlessStage/"))
		if (auto* tower = dynamic_cast<EndlessStageConfig*>(world.assets.Load<DataAsset>(config)))
			for (auto& zone : tower->Parts)
				if (folder == tower->StagePath + "/" + zone.partFolder) return true;
	return false;
}

/// A room asks for a piece that the zone around it lacks. One that other zones have was forgotten there.
void TellMissingPiece(const std::string& room, const std::string& piece, const ZoneKit& kit) {
	const Assets& assets = CurrentAssets();
	std::string zone;
	bool isUsual = false;
	// One pass gathers two things: the zone that this room uses, the last one if several fit, and
	// whether the kit of any zone has the piece. If one has it, the fault goes to the zone's file;
	// if none has, to the room's.
	for (const std::string& path : assets.List("Prefabs/Zones/")) {
		auto* other = OriginalOf(path) ? OriginalOf(path)->GetComponent<ZoneKit>() : nullptr;
		if (other && assets.UsersOf(assets.PathOf(path)).contains(assets.PathOf(room))) zone = path;
		isUsual = isUsual || (other && !other->PiecesNamed(piece).empty());
	}
	std::vector<std::string> pieces = kit.PieceNames();
	// When the kit has a piece with a similar name, the fault is filed under that piece instead of
	// under the zone.
	auto meant = std::ranges::find_if(pieces, [&](auto& other) { return IsMisspelt(piece, other); });
	std::string text = "'" + zone + "' has no piece '" + piece + "'" + MeantInstead(piece, pieces);
	LogFault({.file = isUsual ? zone : room,
	    .text = text,
	    .follows = true,
	    .about = piece + " " + (meant == pieces.end() ? zone : *meant)}); // as for whoever changes that piece
}

/// Each place has its piece in the zone's kit.
void CheckDressing(const Findings& file, const SceneObject& room) {
	auto* kit = room.GetInChildren<ZoneKit>(true);
	std::set<std::string> pieces;
	// A set, so a piece that ten places share is asked for once.
	for (auto* place : room.GetAllInChildren<ZonePlace>(true)) pieces.insert(place->piece);
	// A room without a kit passes as long as none of its places asks for a piece.
	if (!kit) return file.Expect(pieces.empty(), "it needs a zone of Prefabs/Zones to be seen");
	for (const std::string& piece : pieces)
		if (kit->PiecesNamed(piece).empty()) TellMissingPiece(file.path, piece, *kit);
}

/// A spawner of the room brings an enemy of that type.
bool Brings(const SceneObject& room, EnemyBase::EnemyType type) {
	// Looks only at what spawners bring, and reads the type from the enemy inside the spawned
	// template. A boss or elite that already stands in the room does not count here.
	for (auto* spawner : room.GetAllInChildren<EnemyNewSpawner>(true))
		for (const EnemyData& data : spawner->enemyData) {
			const SceneObject* figure = CurrentAssets().Exists(data.enemyGo) ? OriginalOf(data.enemyGo) : nullptr;
			if (auto* enemy = figure ? figure->GetInChildren<EnemyBase>(true) : nullptr; enemy && enemy->enemyType == type)
				return true;
		}
	return false;
}

/// Whom a room can bring; props and support don't count for its lock.
struct Cast {
	int crowd = 0, champions = 0; // the fall of a champion wins the room, whatever the lock says
	explicit Cast(const SceneObject& room) {
		// Whoever stands in the room counts as one, and a spawner adds its finishSpawnCount: three
		// enemies and a wave of 8 give a crowd of 11. The conditional picks the counter itself, so
		// the increment changes the member.
		for (auto* enemy : room.GetAllInChildren<EnemyBase>(true))
			if (enemy->CanBeTarget() && !enemy->IsStaticProp()) (enemy->IsBoss() ? champions : crowd)++;
		// Pressure spawners are left out, and so are waves of nothing but support. all_of is true
		// for an empty list, so a spawner without enemies adds nothing either. A single ordinary
		// enemy among support makes the whole finishSpawnCount count.
		for (auto* wave : room.GetAllInChildren<EnemyNewSpawner>(true))
			if (!dynamic_cast<EnemyPressureSpawner*>(wave) && !std::ranges::all_of(wave->enemyData, &EnemyData::isSupport))
				(wave->IsBossSpawner ? champions : crowd) += wave->finishSpawnCount;
	}
};

/// It is what its name makes it.
void CheckRoomKind(const Findings& file, const SceneObject& room, LevelPart::PartType type) {
	auto isNamed = [&](const char* kind) { return room.Name().find(kind) != std::string::npos; };
	// The first word that fits decides, wherever it stands in the name, so a name with both "Boss"
	// and "Elite" is judged as a boss room. A name with none of the three words belongs to an
	// ordinary room, which needs its pressure spawner.
	if (isNamed("Boss"))
		file.Expect(type == LevelPart::PartType::BossPart && Brings(room, EnemyBase::EnemyType::Boss),
		    "it must be a BossPart, and bring a boss");
	else if (isNamed("Elite"))
		file.Expect(Brings(room, EnemyBase::EnemyType::Elite), "it brings no elite");
	else if (isNamed("Rest"))
		file.Expect(type == LevelPart::PartType::RestPart, "it must be a RestPart");
	else
		file.Expect(room.GetInChildren<EnemyPressureSpawner>(true), "it has no EnemyPressureSpawner");
}

/// The file that puts an object into its place: the room's own, or the plan on which it builds.
std::string FileThatPlaces(const SceneObject& object, const std::string& path, const std::string& room) {
	// Follows the chain of plans for as long as the plan has the object at the very same position.
	// An enemy that the room took over unchanged leads to the plan; one that the room moved or
	// added leads to the room itself.
	std::string base = object.world->Get<LooseEnds>().BaseOf(room);
	const SceneObject* original = base.empty() ? nullptr : OriginalOf(CurrentAssets().PathOf(base));
	const SceneObject* there = original ? original->Find(path) : nullptr;
	return there && there->Position() == object.Position() ? FileThatPlaces(object, path, CurrentAssets().PathOf(base)) : room;
}

/// Whoever stands or appears in a room stands on its floor, and the player gets there from where he arrives.
void CheckFloor(const Findings& file, const SceneObject& room) {
	constexpr float MostAside = 0.8f, MostAbove = 0.5f; // m; the mesh keeps away from the walls
	auto* walls = room.GetInChildren<LogicWallControl>(true);
	auto* floor = room.GetInChildren<NavFloor>(true);
	// Without a floor or a stand point there is no way to look for. CheckRoom tells of these
	// itself.
	if (!floor || floor->object->Children().empty() || !walls || !walls->standPointTrans) return;
	World& world = *floor->world;
	// Navigation answers for what is in the world, so a copy of the floor is put there, at the
	// place that it has in the room. It has to stay until the last question is asked.
	SceneObject* ground = world.Instantiate(*floor->object, {.pose = Pose{floor->object->Position()}});
	auto expectReached = [&](const SceneObject& who) {
		Vec3 place = who.Position(), nearest;
		std::vector<Vec3> way;
		// Height is compared apart from the search: 0.3 m above the nearest point of the floor
		// passes, 0.6 m above or below it does not.
		bool stands =
		    world.Get<Navigation>().NearestPoint(place, MostAside, &nearest) && std::abs(nearest.y - place.y) < MostAbove;
		if (stands && world.Get<Navigation>().FindPath(walls->standPointTrans->Position(), nearest, way)) return;
		// Cuts off the room's own path and the slash after it, so "Room/Enemies/A" becomes
		// "Enemies/A", which can be looked up in a plan as well.
		std::string path = who.Path().substr(room.Path().size() + 1);
		Findings{FileThatPlaces(who, path, file.path)}.Expect(
		    false, path + (stands ? ": the player can't get there" : ": there is no floor at this place"));
	};
	for (auto* enemy : room.GetAllInChildren<EnemyBase>(true)) expectReached(*enemy->object);
	for (auto* spawner : room.GetAllInChildren<EnemyNewSpawner>(true))
		if (SceneObject* points = spawner->object->Find("SpawnPoints"))
			for (const SceneObject* point : points->Children()) expectReached(*point);
	// The copy must not stay, or its floor could answer for the next room that is checked.
	ground->SetActive(false);
	world.Destroy(ground);
}

void CheckSpawners(const Findings& file, const SceneObject& room) {
	for (auto* spawner : room.GetAllInChildren<EnemyNewSpawner>(true)) {
		std::string name = spawner->object->Path();
		SceneObject* points = spawner->object->Find("SpawnPoints");
		file.Expect(points && !points->Children().empty(), name + " has nothing below SpawnPoints");
		file.Expect(!spawner->enemyData.empty(), name + " brings nobody");
		for (const EnemyData& enemy : spawner->enemyData) {
			file.Expect(!enemy.enemyGo.empty(), name + " brings an enemy without a template");
			// Cast leaves pressure spawners out of its count, so an enemy from one that isn't
			// support would not be in the number that the room's lock is compared with.
			file.Expect(enemy.isSupport || !dynamic_cast<EnemyPressureSpawner*>(spawner),
			    name + " only comes for those who chose more enemies: whom it brings must have isSupport");
		}
	}
}

/// The name begins with the zone, and no room of another number has the same plan: each step of a run looks different.
void CheckPlan(World& world, const std::string& path) {
	// Kept in the World and filled from room to room: each room is compared with those of its
	// folder and plan that were checked before it, the third with the first two.
	struct Plans {
		std::map<std::pair<std::string, std::string>, std::vector<std::string>> rooms; // by folder and plan
	};
	Findings file{path};
	size_t slash = path.rfind('/');
	// "x/Z1/Z1_P3_a" gives the folder "x/Z1", the name "Z1_P3_a" and the zone "Z1". For a folder
	// without a slash, npos + 1 is 0 and the whole folder is the zone.
	std::string folder = path.substr(0, slash), name = path.substr(slash + 1), zone = folder.substr(folder.rfind('/') + 1);
	file.Expect(name.starts_with(zone + "_"), "its name must begin with its zone's: " + zone + "_");
	int number = EndlessStageConfig::RoomNumber(name);
	std::string plan = world.Get<LooseEnds>().BaseOf(path);
	// A room without a number or a plan is neither compared nor recorded, so later rooms don't
	// meet it.
	if (!number || plan.empty()) return;
	auto age = [&](const std::string& room) {
		return std::filesystem::last_write_time(world.assets.FileOf(folder + "/" + room));
	};
	for (const std::string& other : world.Get<Plans>().rooms[{folder, plan}]) {
		// Rooms that share a number may share a plan.
		if (EndlessStageConfig::RoomNumber(other) == number) continue;
		// The younger file is taken for the copy, so the blame doesn't hang on the order in which
		// rooms are checked. With equal times the room in hand is blamed.
		bool isCopy = age(name) >= age(other); // else the other one came later
		std::string copy = folder + "/" + (isCopy ? name : other);
		std::string text = "it has the plan of " + (isCopy ? other : name) + ": rooms of different numbers need different plans";
		LogFault({.file = copy, .text = text, .follows = true, .about = "number of " + copy});
	}
	// Added after the loop because that runs over this same vector, whose iterators push_back can
	// invalidate.
	world.Get<Plans>().rooms[{folder, plan}].push_back(name);
}

void CheckRoom(World& world, const std::string& path) {
	const SceneObject* room = OriginalOf(path);
	if (!room || path.find("/EndlessLevelLogic/") != path.npos) return; // what stands in rooms
	Findings file{path};
	file.Expect(EndlessStageConfig::IsRoomName(path.substr(path.rfind('/') + 1)),
	    "no run will load it: its name needs a number as in \"_P3_\", or \"Elite\", \"Rest\" or \"Boss\"");
	file.Expect(IsInAZone(world, path), "no tower has its folder among its zones");
	CheckPlan(world, path);
	auto* walls = room->GetInChildren<LogicWallControl>(true);
	// What follows builds on these parts. A room that lacks one gets this single fault instead of
	// a string of consequences.
	bool isRoom = room->GetComponent<LevelPart>() && room->GetInChildren<EnemyContainer>(true) && walls && walls->StartWall;
	file.Need(isRoom, "it needs a LevelPart, an EnemyContainer and a start wall: build it \"from\" a plan of Prefabs/Room/Plans");
	if (!isRoom) return;
	file.Expect(walls && walls->standPointTrans, "it has no stand point");
	auto* floor = room->GetInChildren<NavFloor>(true);
	file.Expect(floor && !floor->object->Children().empty(), "it has no floor below its NavFloor");
	CheckDressing(file, *room);
	if (auto* part = room->GetComponent<LevelPart>()) CheckRoomKind(file, *room, part->partType);
	CheckSpawners(file, *room);
	CheckFloor(file, *room);
	if (auto* registry = room->GetInChildren<EnemyContainer>(true)) {
		// The lock must equal the count exactly: a crowd of 6 and one champion ask for a
		// needKillEnemyCount of 7.
		Cast cast(*room);
		int kills = cast.crowd + cast.champions;
		file.Expect(registry->needKillEnemyCount == kills,
		    "its needKillEnemyCount is " + std::to_string(registry->needKillEnemyCount) + ", but " + std::to_string(kills) +
		        " come who count");
	}
}

/// A room of a main stage, which its captain's fall wins.
void CheckStageRoom(World&, const std::string& path) {
	const SceneObject* room = OriginalOf(path);
	auto* part = room ? room->GetComponent<LevelPart>() : nullptr;
	if (!part) return;
	Findings file{path};
	CheckSpawners(file, *room);
	CheckFloor(file, *room);
	auto* registry = room->GetInChildren<EnemyContainer>(true);
	// Spawners and floor are checked for every kind of part, but just battle and boss parts are
	// won by a captain.
	if (!registry || (part->partType != LevelPart::PartType::BattlePart && part->partType != LevelPart::PartType::BossPart))
		return;
	Cast cast(*room);
	file.Expect(cast.champions == 1, "it needs one Prefabs/Room/Captain, whose fall wins it");
	// With a crowd of 12 the count must be 13 or more; at 12 it could be reached without the
	// captain.
	file.Expect(registry->needKillEnemyCount > cast.crowd,
	    "its needKillEnemyCount must lie above the " + std::to_string(cast.crowd) + " who come before the captain");
}

// The array is there for its initialisers, which register the checks while this file's statics are
// set up; a new check takes effect with a line here. EnemyPlace, BodyPlace and RoleList must stay
// defined above it, because statics of one file are initialised in the order of their definitions.
const bool checksCast[] = {
    AddContentCheck(EnemyPlace, CheckEnemy),
    AddContentCheck("Prefabs/AllItem/Enemy/", CheckForm),
    AddContentCheck(BodyPlace, CheckBody),
    AddContentCheck(RoleList, CheckRoles),
    AddContentCheck("Entities/Prefabs/EndlessLevel/", CheckRoom),
    AddContentCheck("Entities/Prefabs/MainStage/", CheckStageRoom),
};
} // namespace
