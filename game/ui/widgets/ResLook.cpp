/*
 * Looks up how a resource appears in a constant table, and sends icons along bent ways at whose
 * end they are destroyed. The references that Of returns stay valid, since the table is static.
 */
#include "game/ui/widgets/ResLook.h"

#include "game/core/ResMgr.h"
#include "game/store/rules/IapManager.h"

using GameConstant::ResType;

const ResLook& ResLook::Of(ResType type) {
	static constexpr ResLook Looks[] = {
	    {ResType::Coin, "money", -300, -250, true, true},
	    {ResType::Diamond, "diamond", -250, -200, true, true},
	    {ResType::Card, "card", -200, -150, true, true},
	    {ResType::Gold, "gold", -250, -300, true, false},
	    {ResType::Hammer, "hammer", -350, -300, true, false},
	    {ResType::Screw, "screw", -300, -250, true, true},
	    {ResType::Sugar, "sugar", -300, -250, true, false},
	    {ResType::Key, "key", -300, -250, true, false},
	    {ResType::Drug, "drug", -300, -250, true, false},
	    {ResType::Token, "token", -300, -250, false, true},
	};
	static constexpr ResLook Others{ResType::None, "adsmoney", -150, -100, false, false};
	for (const ResLook& look : Looks)
		if (look.type == type) return look;
	// The shared entry has the type None, by which IsOwn tells it from a look of its own.
	return Others;
}
bool ResLook::IsUnused(ResType type) { return type == ResType::Reward && IapManager::Instance()->IsEnableIap; }

void IconFlight::Start(const std::string& iconPath, SceneObject* parent, int icons) const {
	// The flight is copied, because prefabs may arrive after the caller's IconFlight is gone.
	auto fly = [flight = *this](SceneObject* icon) {
		if (!icon) return;
		World& world = *icon->world;
		// From (0, 0) to (200, 100) with a bow of 50, the middle lies within 50 of (100, 50),
		// drawn anew for each icon.
		Vec3 middle = (flight.from + flight.to) / 2.f + Vec3(Vec2(world.random.InSphere()) * flight.bow, 0);
		icon->SetPosition(flight.from);
		Tween& way = world.tweens.Path(icon, {middle, flight.to}, world.random.Range(flight.shortest, flight.longest));
		way.Real().OnComplete([icon] { icon->world->Destroy(icon); });
	};
	for (int i = 0; i < icons; i++) ResMgr::InstantiatePrefab(iconPath, parent, fly);
}
