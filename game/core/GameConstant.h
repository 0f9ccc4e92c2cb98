#pragma once
#include <array>
#include <string>

#include "engine/core/Enum.h"

class EnemyBase;
class PropHolder;
struct OneWaveEnemy;
enum class LearningType : int; // tutorial steps
enum class BuilderItemType : int; // construction items

/// How the round that is being played stands.
ENUM(GameState, Prepare, Playing, Success, Fail)

/// Attributes of an actor. The names are keys of text tables, of the save store and of the string table.
ENUM(PropType, None, Hp, MoveSpeed, SearchRange, ChaseSpeed, CollectRange, AttackDamage = 10, AttackCooldown, AttackRange,
    RammingDamage, KnockBack, ExplosionDamage, ExplosionRadius, ShotNumber, SpreadAngle, AttackMinRange, DurationTime,
    GroundEffectRange, AttackSpeed, ScreenShake, SuperKnockBack, SuperScreenShake, CriticalRate, CriticalDamage, Defense, Dodge,
    GoldRate, FuelCapacity = 100, AttachDuration, AimTime, AttachTime = 200, AttachRange, DamageBonus, ResistantThunder,
    ResistantFire, ResistantIce, ResistantWater, ResistantToxin, ResistantHypnotized)

/// The name of an event on the bus with the type of what it carries: a wrong payload does not compile.
template <class... Payload>
struct BusEvent {
	static_assert(sizeof...(Payload) <= 1, "an event carries one value at most");
	const char* name;
};

/// The words that all parts of the game share.
namespace GameConstant {

ENUM(GameType, None, Learning, MainStage, SurviveStage, TimeRush, Sweeping, Clean, Merge, Shop, Race, CrazyStage, MainStageNew,
    EndlessStage, Potato, Showcase = 100, Gene, Builder)

/// What the player owns. Gold, Hammer and Key last for one run; Reward counts the ads watched in advance.
ENUM(ResType, Coin, Diamond, Map, Card, Reward, Gold, Hammer, Screw, FreeTicket, Skin, Sugar, Key, Drug, Token, Wing, None)

ENUM(RoleClass, None = -1, Master, Melee, Range, Spout, Tools, Vehicle, Machine, Cannon)

/// Whose side an actor is on.
ENUM(UserType, Player, Enemy)

/// Who an actor or a body is. The names are parts of asset paths and keys of the save store.
ENUM(RoleType, None = -1, Goobin, VendMachine, Tank, Car, Soldier, Hydrant, Truck, MeleeSoldier, Chomper, SweepingRobot,
    GarbageCan, IceCar, MeleeVertical, MeleeClown, FlamethrowerTrooper, MolotovTrooper, RapperOld, JumpingClown, Scientist,
    SoldierGun, SuitGun, SuitMelee, JumpingWorker, Zombie, Robber, Rapper, Rascal, Experimenter, ChainsawRobot, Cabinet, GasRobot,
    ShotgunMan, DoubleGunMan, SwordMan, BoxerMan, Sneak, Eggplant, Woman, Mummy, Coffin, BunnyGirl, RaceTaxi, ArmoredCar,
    RaceArmoredCar, RaceCoffin, BombRobot, Zombie_Range, CrazyRobot, BombBarrel, RPGMan, SmallSnowman, LampMan, SmallPumpkin,
    TowerGatling, Piggy, Sniper, Zombie_New, Zombie_Bomb, Zombie_Swing, Zombie_Rider, Zombie_Axe, Zombie_Crawl, Zombie_Summoner,
    Zombie_Shield, Zombie_Chest, Zombie_Wheel, Zombie_Scientist, Zombie_Tank, Zombie_Cooper, Zombie_Hammer, Zombie_Doublegun,
    Lightning_Ball, SmallLightning_Ball, Orc, BlackSlime, BlackChomper, Skeleton, ThornSlime, Gorvash = 101, Frankenstein,
    ScareHouse, Pumpkin, Snowman, UFO, Virus, Magician)

/// What can be thrown and collected: resources, helpers, weapons from 100 on, buffs from 200 on.
ENUM(LootObject, None, Coin, Diamond, Card, Gold, Hammer, Screw, Sugar, ResKey, Drug, Heart, Key, Magnet, Clock, HeartBox,
    ShopBox, WeaponBox = 90, Skin, Assault = 100, BaseBall, Claw, Doublegun, Keyboard, Pistol, Poison, Shotgun, SMG, Gatling,
    Dilei, Dianju, Daodan, Laser, Motor, Motorsmall, Tank, Staff, Torch, Leaf, Darts, BuffDamageUp = 200, BuffSpeedUp, BuffResUp,
    BuffShootRange, BuffMaxHp)

inline constexpr auto WeaponObject = RowFrom<LootObject::Assault>;
inline constexpr auto BuffObject = RowFrom<LootObject::BuffDamageUp>;
inline constexpr std::array ResObject = {LootObject::Coin, LootObject::Diamond, LootObject::Card};

// ---- Events of the bus, each with the moment at which it is raised

inline constexpr BusEvent<> EVENT_SYSTEM_LANGUAGECHANGE{"EVENT_SYSTEM_LANGUAGECHANGE"}; // another language was chosen
inline constexpr BusEvent<LearningType> EVENT_START_LEARNING{"Event_Start_learning"}; // a tutorial step begins
inline constexpr BusEvent<LearningType> EVENT_FINISH_LEARNING{"Event_Finish_learning"}; // a tutorial step ends

inline constexpr BusEvent<> EVENT_LEVELPART_ACTIVE{"EVENT_LEVELPART_ACTIVE"}; // a room comes to life
inline constexpr BusEvent<> EVENT_LEVELPART_CLEAR{"EVENT_LEVELPART_CLEAR"}; // a room is cleared, also when a save says so
inline constexpr BusEvent<> EVENT_DOOR_OPEN{"EVENT_DOOR_OPEN"};
inline constexpr BusEvent<> EVENT_DOOR_PASS{"EVENT_DOOR_PASS"}; // the wall behind the player closes
inline constexpr BusEvent<const OneWaveEnemy&> EVENT_SPAWN_NEW_WAVE{"Event_SpawnNewWave"};
inline constexpr BusEvent<EnemyBase*> EVENT_ENEMY_CHANGE_FRIEND{"EVENT_ENEMY_CHANGE_FRIEND"}; // it fights for the player now
inline constexpr BusEvent<EnemyBase*> EVENT_KILL_ENEMY{"EVENT_KILL_ENEMY"}; // it died and left the room's list
inline constexpr BusEvent<> EVENT_BOSS_ACTIVE{"EVENT_BOSS_ACTIVE"};

inline constexpr BusEvent<> EVENT_PROP_LEVEL_UP{"EVENT_PROP_LEVEL_UP"}; // the player bought an attribute level
inline constexpr BusEvent<PropHolder*> EVENT_LEVELUP_CHECK{"EVENT_LEVELUP_CHECK"}; // an actor's attributes changed
inline constexpr BusEvent<> EVENT_RESTORE_HP_FULL{"EVENT_RESTORE_HP_FULL"};
inline constexpr BusEvent<float> EVENT_RESTORE_HP{"EVENT_RESTORE_HP"}; // share of the maximum, 0 to 1
inline constexpr BusEvent<int> EVENT_RESTORE_HP_VALUE{"EVENT_RESTORE_HP_VALUE"}; // hit points
inline constexpr BusEvent<float> EVENT_RELEASE_FAST_CHARGE{"EVENT_RELEASE_FAST_CHARGE"}; // charge to add, at most 0.95
inline constexpr BusEvent<LootObject> EVENT_BUFF_UPDATE{"EVENT_BUFF_UPDATE"}; // a buff was added
inline constexpr BusEvent<> EVENT_PLAYER_STAT_UPDATE{"EVENT_PLAYER_STAT_UPDATE"}; // effect values changed, once a frame
inline constexpr BusEvent<> EVENT_PLAYER_ITEM_CHANGE{"EVENT_PLAYER_ITEM_CHANGE"}; // run items changed, once a frame
inline constexpr BusEvent<> EVENT_ENEMY_STAT_UPDATE{"EVENT_ENEMY_STAT_UPDATE"}; // the enemies' effect values changed
inline constexpr BusEvent<> EVENT_PLAYER_REBORN{"EVENT_PLAYER_REBORN"}; // the player revives or gains a revive
inline constexpr BusEvent<> EVENT_PLAYER_DIE{"EVENT_PLAYER_DIE"};
inline constexpr BusEvent<> EVENT_GET_EXP{"EVENT_GET_EXP"};

inline constexpr BusEvent<> EVENT_RESOURCE_UPDATE{"EVENT_RESOURCE_UPDATE"}; // a lasting resource changed
inline constexpr BusEvent<ResType> EVENT_RESOURCE_UPDATE_BYTYPE{"EVENT_RESOURCE_UPDATE_BYTYPE"}; // the same, which one
inline constexpr BusEvent<> EVENT_TEMP_RESOURCE_UPDATE{"EVENT_TEMP_RESOURCE_UPDATE"}; // a resource of the run, or a shop offer
inline constexpr BusEvent<const std::string&> EVENT_FINISH_GAMEPROCESS{"EVENT_FINISH_GAMEPROCESS"}; // a Process_ key is set
inline constexpr BusEvent<GameType> EVENT_UNLOCK_GAMETYPE{"EVENT_UNLOCK_GAMETYPE"};
inline constexpr BusEvent<> EVENT_GAMESTATUS_CHANGE{"EVENT_GAMESTATUS_CHANGE"};
inline constexpr BusEvent<BuilderItemType> EVENT_BUILDING_UNLOCK{"EVENT_BUILDING_UNLOCK"};
inline constexpr BusEvent<> EVENT_BUILDING_LEVELUP{"EVENT_BUILDING_LEVELUP"};
inline constexpr BusEvent<> EVENT_GENE_UNLOCK{"EVENT_GENE_UNLOCK"}; // a gene gained a level
inline constexpr BusEvent<> EVENT_MERGE_TOPLEVEL_CHANGE{"EVENT_MERGE_TOPLEVEL_CHANGE"}; // the farm bred a new best slime
inline constexpr BusEvent<> EVENT_SLIME_NEST_UNLOCK{"EVENT_SLIME_NEST_UNLOCK"}; // the farm's number of nests changed
inline constexpr BusEvent<> EVENT_SLIME_SKIN_CHANGE{"EVENT_SLIME_SKIN_CHANGE"};
inline constexpr BusEvent<> EVENT_WING_SKIN_CHANGE{"EVENT_WING_SKIN_CHANGE"};
inline constexpr BusEvent<> EVENT_CITYSTATUS_CHANGE{"EVENT_CITYSTATUS_CHANGE"}; // the city is repaired

inline constexpr BusEvent<> EVENT_SURVIVE_SCORE_UPDATE{"EVENT_SURVIVE_SCORE_UPDATE"};
inline constexpr BusEvent<int> EVENT_POTATO_WAVE_TIME_UPDATE{"EVENT_POTATO_WAVE_TIME_UPDATE"}; // s left, begun ones count
inline constexpr BusEvent<> EVENT_POTATO_WAVE_START{"EVENT_POTATO_WAVE_START"};
inline constexpr BusEvent<> EVENT_POTATO_WAVE_END{"EVENT_POTATO_WAVE_END"};

// ---- Scenes

/// Given by its path, so that --check sees whether it is there.
constexpr const char* NameOfScene(const char* path) { return path + std::string_view("scenes/").size(); }
inline constexpr const char* SCENE_MAINBASE = NameOfScene("scenes/Mainbase");
inline constexpr const char* SCENE_GAMESCENE = "GameSceneReal";
inline constexpr const char* SCENE_LEARNING = NameOfScene("scenes/LearningScene");
inline constexpr const char* SCENE_MAINSTAGE = NameOfScene("scenes/MainStage");
inline constexpr const char* SCENE_MAINSTAGE_NEWSCENE = NameOfScene("scenes/MainStageNewScene");
inline constexpr const char* SCENE_SURVIVESTAGE = NameOfScene("scenes/SurviveStage");
inline constexpr const char* SCENE_MERGESCENE = NameOfScene("scenes/MergeScene");
inline constexpr const char* SCENE_RACE = NameOfScene("scenes/Race");
inline constexpr const char* SCENE_PUSHRUBBISH = NameOfScene("scenes/PushRubbish");
inline constexpr const char* SCENE_CLEARRUBBISH = NameOfScene("scenes/ClearRubbish");
inline constexpr const char* SCENE_CRAZY_STAGE = NameOfScene("scenes/CrazyStage");
inline constexpr const char* SCENE_CRAZY_STAGE_OUT = NameOfScene("scenes/CrazyStageOut");
inline constexpr const char* SCENE_CRAZY_STAGE_SIMULATE = NameOfScene("scenes/CrazyStageSimulate");
inline constexpr const char* SCENE_LOADINGROCKET = NameOfScene("scenes/LoadingSceneRocket");
inline constexpr const char* SCENE_LOADINGSCENE = NameOfScene("scenes/LoadingScene");
inline constexpr const char* SCENE_LOADINGCRAZY = NameOfScene("scenes/LoadingCrazyScene");
inline constexpr const char* SCENE_ENDLESS = NameOfScene("scenes/Endless");
inline constexpr const char* SCENE_Title = NameOfScene("scenes/Title");
inline constexpr const char* SCENE_POTATO = NameOfScene("scenes/Potato");

// ---- Keys of the save store: what happens once in a player's life, then the home base and the main stage

inline constexpr const char* Process_FinishLearning = "Process_FinishLearning"; // the tutorial is done
inline constexpr const char* Process_FinishFirstLevelPart = "Process_FinishFirstLevelPart";
inline constexpr const char* Process_FinishFirstStage = "Process_FinishFirstStage";
inline constexpr const char* Process_FinishSecondStage = "Process_FinishSecondStage";
inline constexpr const char* Process_FinishMainBase = "Process_FinishMainBase";
inline constexpr const char* Process_FinishLearnMerge = "Process_FinishLearnMerge";
inline constexpr const char* Process_FinishCollectPoop = "Process_FinishCollectPoop";
inline constexpr const char* Process_FinishGetEgg = "Process_FinishGetEgg";
inline constexpr const char* Process_FinishFastHatch = "Process_FinishFastHatch";
inline constexpr const char* Process_FinishCollectEgg = "Process_FinishCollectEgg";
inline constexpr const char* Process_FinishBuySlime = "Process_FinishBuySlime";

inline constexpr const char* MainScene_AmmoUpGrade = "AmmoUpGrade";
inline constexpr const char* MainScene_AmmoGradeStar = "AmmoGradeStar";
inline constexpr const char* MainScene_ReloadTime = "MainSceneReloadTime";
inline constexpr const char* MainScene_MainEnemyOutLine = "MainEnemyOutLine";
inline constexpr const char* MainStageProgressDataKey = "MainStageProgressData";

// ---- Layer numbers (no masks), as in settings/Layers

inline constexpr int LayerMask_Default = 0;
inline constexpr int LayerMask_Ground = 6;
inline constexpr int LayerMask_Player = 7;
inline constexpr int LayerMask_Rubbish = 8; // what the clean-up games push and score
inline constexpr int LayerMask_Wall = 9;
inline constexpr int LayerMask_Enemy = 10;
inline constexpr int LayerMask_Weapon = 11;
inline constexpr int LayerMask_Obstacle = 12;
inline constexpr int LayerMask_HypnotizedEnemy = 13;
inline constexpr int LayerMask_Ragdoll = 14;
inline constexpr int LayerMask_Hidden = 15; // meets nothing: what sinks into the ground before it goes
inline constexpr int LayerMask_Breakable = 16; // whole buildings
inline constexpr int LayerMask_Shatter = 17; // their pieces, held in place
inline constexpr int LayerMask_ShatterActive = 18; // and loose
inline constexpr int LayerMask_Collect = 19; // droppings, and where a nest takes an egg
inline constexpr int LayerMask_Shield = 20;
inline constexpr int LayerMask_UIModel = 21; // models drawn into a panel
inline constexpr int LayerMask_Attacker = 22; // who attacks the home base
inline constexpr int LayerMask_Loot = 23;
inline constexpr int LayerMask_Trigger = 24; // zones that bodies walk into
inline constexpr int LayerMask_Robot = 25; // who carries ammunition at home

/// The areas on which enemies walk, a bit each.
inline constexpr int NavLayerMask_Enemy = 1 << 3;

// ---- Animator parameters

inline constexpr const char* AniHashDragValue = "Speed";
inline constexpr const char* AniHashMoving = "Moving";
inline constexpr const char* AniHashMoveX = "MoveX";
inline constexpr const char* AniHashMoveY = "MoveY";
inline constexpr const char* AniHashMoveSpeed = "MoveSpeed";
inline constexpr const char* AniHashHaveTarget = "HaveTarget";
inline constexpr const char* AniHashControl = "Control";
inline constexpr const char* AniHashAttackSpeed = "AttackSpeed";
inline constexpr const char* AniHashHurt = "Hurt";
inline constexpr const char* AniHashReset = "Reset";

/// What designers call a role or a kind of loot; the member's name where they gave it none.
std::string GetDisplayName(RoleType role);
std::string GetDisplayName(LootObject loot);

} // namespace GameConstant

std::string GetDisplayName(PropType prop);
