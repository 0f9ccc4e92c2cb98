/*
 * Turns roles, loot and attributes into Chinese display texts. Each GetDisplayName overload owns a
 * constant table of value and text pairs and hands it to FindDisplayName, which searches it and
 * falls back on ToText. Nothing is cached or changed, so calls may come in any order.
 */
#include "game/core/GameConstant.h"

#include <algorithm>

namespace {
// One table row. The text is a bare pointer, so what it points to has to outlive the table; string
// literals do.
template <class E>
struct DisplayName {
	E value;
	const char* text;
};

// N comes from the table itself, so a new row needs no count to be adjusted. The search goes by
// value because the enums have gaps and RoleType starts at -1, which rules out plain indexing.
template <class E, size_t N>
std::string FindDisplayName(const DisplayName<E> (&names)[N], E value) {
	auto it = std::find_if(names, names + N, [&](auto& n) { return n.value == value; });
	// A value without a row is no error: LootObject::Coin is not in its table, so the search ends
	// at names + N and ToText supplies the text.
	return it == names + N ? ToText(value) : it->text;
}
} // namespace

// The using enum stays inside the function because None and Tank exist in LootObject too.
std::string GameConstant::GetDisplayName(RoleType role) {
	using enum RoleType;
	// Rows may stand in any order; of two rows for one value the first would win.
	static constexpr DisplayName<RoleType> names[] = {
	    {None, "无"},
	    {Goobin, "史莱姆"},
	    {VendMachine, "售货机"},
	    {Tank, "坦克"},
	    {Car, "汽车"},
	    {Soldier, "士兵"},
	    {Hydrant, "消防栓"},
	    {Truck, "卡车"},
	    {MeleeSoldier, "近战士兵"},
	    {Chomper, "咬咬怪"},
	    {SweepingRobot, "扫地机器人"},
	    {GarbageCan, "垃圾桶"},
	    {IceCar, "冰淇淋车"},
	    {MeleeVertical, "竖劈兵"},
	    {MeleeClown, "近战小丑"},
	    {FlamethrowerTrooper, "喷火兵"},
	    {MolotovTrooper, "燃烧瓶兵"},
	    {RapperOld, "说唱-废弃"},
	    {JumpingClown, "跳跳小丑"},
	    {Scientist, "科学家"},
	    {SoldierGun, "步枪兵"},
	    {SuitGun, "西装枪手"},
	    {SuitMelee, "西装打手"},
	    {JumpingWorker, "跳跳工人"},
	    {Zombie, "僵尸"},
	    {Robber, "强盗"},
	    {Rapper, "说唱歌手远程"},
	    {Rascal, "小混混"},
	    {Experimenter, "实验员"},
	    {ChainsawRobot, "电锯机器人"},
	    {Cabinet, "柜子"},
	    {GasRobot, "毒气机器人"},
	    {ShotgunMan, "霰弹枪手"},
	    {DoubleGunMan, "双枪手"},
	    {SwordMan, "剑客"},
	    {BoxerMan, "拳击手"},
	    {Sneak, "潜行者"},
	    {Eggplant, "茄子"},
	    {Woman, "女人"},
	    {Mummy, "木乃伊"},
	    {Coffin, "棺材"},
	    {BunnyGirl, "兔女郎"},
	    {RaceTaxi, "赛车出租车"},
	    {ArmoredCar, "装甲车"},
	    {RaceArmoredCar, "赛车装甲车"},
	    {RaceCoffin, "赛车棺材"},
	    {BombRobot, "炸弹机器人"},
	    {Zombie_Range, "远程僵尸"},
	    {CrazyRobot, "疯狂机器人"},
	    {BombBarrel, "炸药桶"},
	    {RPGMan, "火箭筒兵"},
	    {SmallSnowman, "小雪人"},
	    {LampMan, "路灯人"},
	    {SmallPumpkin, "小南瓜"},
	    {TowerGatling, "加特林炮塔"},
	    {Piggy, "小猪"},
	    {Sniper, "狙击手"},
	    {Zombie_New, "新僵尸"},
	    {Zombie_Bomb, "炸弹僵尸"},
	    {Zombie_Swing, "挥击僵尸"},
	    {Zombie_Rider, "骑手僵尸"},
	    {Zombie_Axe, "斧头僵尸"},
	    {Zombie_Crawl, "爬行僵尸"},
	    {Zombie_Summoner, "召唤僵尸"},
	    {Zombie_Shield, "盾牌僵尸"},
	    {Zombie_Chest, "宝箱僵尸"},
	    {Zombie_Wheel, "车轮僵尸"},
	    {Zombie_Scientist, "科学家僵尸"},
	    {Zombie_Tank, "坦克僵尸"},
	    {Zombie_Cooper, "桶匠僵尸"},
	    {Zombie_Hammer, "铁锤僵尸"},
	    {Zombie_Doublegun, "双枪僵尸"},
	    {Lightning_Ball, "闪电球"},
	    {SmallLightning_Ball, "小闪电球"},
	    {Orc, "兽人"},
	    {BlackSlime, "黑史莱姆"},
	    {BlackChomper, "黑咬咬怪"},
	    {Skeleton, "骷髅"},
	    {ThornSlime, "尖刺史莱姆"},
	    {Gorvash, "戈瓦什"},
	    {Frankenstein, "科学怪人"},
	    {ScareHouse, "鬼屋"},
	    {Pumpkin, "南瓜王"},
	    {Snowman, "雪人"},
	    {UFO, "UFO"},
	    {Virus, "病毒"},
	    {Magician, "魔术师"},
	};
	return FindDisplayName(names, role);
}

// Only buffs have rows; coins, weapons and other loot get ToText's result.
std::string GameConstant::GetDisplayName(LootObject loot) {
	using enum LootObject;
	static constexpr DisplayName<LootObject> names[] = {
	    {BuffDamageUp, "攻击提升"},
	    {BuffSpeedUp, "移速提升"},
	    {BuffResUp, "资源提升"},
	    {BuffShootRange, "射程提升"},
	    {BuffMaxHp, "血量提升"},
	};
	return FindDisplayName(names, loot);
}

// Stands outside GameConstant because PropType does; argument-dependent lookup then finds the
// overload that belongs to the argument's enum.
std::string GetDisplayName(PropType prop) {
	using enum PropType;
	// PropType::None has no row and so takes the ToText path, unlike RoleType::None, which has a
	// text.
	static constexpr DisplayName<PropType> names[] = {
	    {Hp, "血量"},
	    {MoveSpeed, "移动速度"},
	    {SearchRange, "搜索范围"},
	    {ChaseSpeed, "追逐速度"},
	    {CollectRange, "拾取范围"},
	    {AttackDamage, "攻击力"},
	    {AttackCooldown, "冷却"},
	    {AttackRange, "攻击范围"},
	    {RammingDamage, "冲撞伤害"},
	    {KnockBack, "击退距离"},
	    {ExplosionDamage, "爆炸伤害"},
	    {ExplosionRadius, "爆炸半径"},
	    {ShotNumber, "子弹数量"},
	    {SpreadAngle, "散射角度"},
	    {AttackMinRange, "最小攻击范围"},
	    {DurationTime, "持续时间"},
	    {GroundEffectRange, "地面效果范围"},
	    {AttackSpeed, "攻击速度"},
	    {ScreenShake, "屏幕震动"},
	    {SuperKnockBack, "大招击退距离"},
	    {SuperScreenShake, "大招屏幕震动"},
	    {CriticalRate, "暴击率"},
	    {CriticalDamage, "暴击伤害"},
	    {Defense, "防御"},
	    {Dodge, "闪避"},
	    {GoldRate, "金币倍率"},
	    {FuelCapacity, "油箱容量"},
	    {AttachDuration, "附身持续时间"},
	    {AimTime, "瞄准时间"},
	    {AttachTime, "吸附施放时间"},
	    {AttachRange, "吸附半径"},
	    {DamageBonus, "伤害加成"},
	    {ResistantThunder, "麻痹抗性"},
	    {ResistantFire, "燃烧抗性"},
	    {ResistantIce, "冰冻抗性"},
	    {ResistantWater, "湿润抗性"},
	    {ResistantToxin, "中毒抗性"},
	    {ResistantHypnotized, "魅惑抗性"},
	};
	return FindDisplayName(names, prop);
}
