/*
 * Keeps one record of the latest fall in the world and shows it as a panel. Struck notes the blow
 * first; Begin completes the record with place, end time and culprit and creates the panel, whose
 * OnStart reads it. Now is the gate through which the others learn whether the moment still runs.
 * End clears the whole record, the blow included.
 */
#include "game/actors/LastMoment.h"

#include "engine/ui/Graphic.h"
#include "game/actors/ActorBase.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/tables/StringTemplate.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(LastMoment)

static constexpr float Length = 1; // s of game time, which runs slowly then

LastMoment::Fall& LastMoment::Latest() { return World::Current()->Get<Fall>(); }

/// And not in his next life: the pool may give his body to somebody else.
static bool IsThere(const ActorBase* culprit, Vec3 lastSeen) {
	constexpr float Step = 2; // m
	// Between two looks a walker moves far less than Step: 6 m/s at 60 frames a second is 0.1 m. A
	// greater jump means that the body was placed elsewhere.
	return culprit && culprit->object->IsActive() && culprit->CurrentHp > 0 &&
	    FlatDistance(culprit->object->Position(), lastSeen) < Step;
}

const LastMoment::Fall* LastMoment::Now() {
	Fall& fall = Latest();
	if (!fall.player || World::Current()->time.now >= fall.endsAt) return nullptr;
	// Compares with the place of the last call, so it must come before that place is renewed. Once
	// the culprit is dropped, his last place stays for the mark.
	if (!IsThere(fall.culprit, fall.culpritPlace)) fall.culprit = nullptr;
	if (fall.culprit) fall.culpritPlace = Flat(fall.culprit->object->Position());
	return &fall;
}

void LastMoment::Struck(const DamageInfo& blow) { Latest().blow = blow; }

void LastMoment::Begin(SceneObject* player) {
	Fall& fall = Latest();
	fall.player = player;
	fall.place = fall.culpritPlace = Flat(player->Position());
	fall.endsAt = World::Current()->time.now + Length;
	ActorBase* attacker = fall.blow.attacker;
	// His own place serves as the last one seen, so the distance is 0 and only activity and hit
	// points decide.
	fall.culprit = attacker && IsThere(attacker, attacker->object->Position()) ? attacker : nullptr;
	if (fall.culprit) fall.culpritPlace = Flat(attacker->object->Position());
	if (SceneObject* top = Ui::CanvasTop()) ResMgr::InstantiatePrefab("UI/Prefabs/LastMoment", top);
}

void LastMoment::End() {
	// Asked before the record is cleared; afterwards Now would be null and the time scale would
	// not be reset.
	if (Now()) TavroUtils::ResetTimeScale();
	Latest() = {};
	if (auto* shown = World::Current()->Find<LastMoment>()) shown->DestroySelf();
}

void LastMoment::Then(Component* owner, std::function<void()> next) {
	// The wait is a full Length from this call, not the rest up to endsAt.
	Now() ? void(owner->world->After(owner, Length, std::move(next))) : next();
}

/// What is said of a blow that nobody dealt.
static std::string Mishap(DamageType type) {
	switch (type) {
		case DamageType::Trap: return "Death:Trap";
		case DamageType::Explosion: return "Death:Explosion";
		case DamageType::Fire: return "Death:Fire";
		case DamageType::Poison: return "Death:Poison";
		default: return "Death:Other";
	}
}

void LastMoment::OnStart() {
	const Fall& fall = Latest();
	fallen_ = fallen ? world->Instantiate(*fallen, {.pose = Pose{fall.place}}) : nullptr;
	// Taken from the blow, not from fall.culprit: an attacker without hit points still gets his
	// name and portrait, though no mark.
	ActorBase* attacker = fall.blow.attacker;
	portrait->object->SetActive(attacker);
	if (!attacker) return text->SetText(StringTemplate::TextOf(Mishap(fall.blow.damageType)));
	text->SetText(FillText(StringTemplate::TextOf("Death:By"), {RoleTypeSO::Instance()->GetRoleName(attacker->roleType)}));
	Ui::SetIcon(portrait, RoleTypeSO::CardIconPath(attacker->roleType), "UI/Icons/Attack");
	// The member culprit is the template of the mark, fall.culprit the actor it follows.
	mark_ = culprit && fall.culprit ? world->Instantiate(*culprit, {.pose = Pose{fall.culpritPlace}}) : nullptr;
}

void LastMoment::OnUpdate(float) {
	const Fall* fall = Now();
	if (mark_ && fall) mark_->SetPosition(fall->culpritPlace);
}

void LastMoment::OnDestroy() {
	// No parent was named for these two, so the panel has to take them along itself.
	for (SceneObject* shown : {fallen_.Get(), mark_.Get()})
		if (shown) world->Destroy(shown);
}
