#pragma once
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/weapons/HitRecords.h"

class Image;
class Text;

/// The moment after a death: the player sees where he fell, and who struck him, before he is revived or told the result.
class LastMoment : public PassingTip {
	COMPONENT(LastMoment, PassingTip)

public:
	struct Fall {
		Vec3 place{0, 0, 0}, culpritPlace{0, 0, 0}; // the same when who struck is no longer there
		double endsAt = 0; // s of game time
		DamageInfo blow;
		Ref<SceneObject> player; // gone with his scene
		Ref<ActorBase> culprit; // as long as he lives
	};
	/// Notes the blow that takes the last hit point.
	static void Struck(const DamageInfo& blow);
	static void Begin(SceneObject* player);
	/// He is back on his feet.
	static void End();
	/// Does it once all has been seen; at once when nobody has just fallen.
	static void Then(Component* owner, std::function<void()> next);
	/// Null when nobody has just fallen.
	static const Fall* Now();

private:
	Needed<Text> text;
	Needed<Image> portrait;
	Asset<Template> fallen, culprit; // what lies where he fell, and marks who struck him
	FIELDS(text, portrait, fallen, culprit)

	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnDestroy() override;
	static Fall& Latest();

	Ref<SceneObject> fallen_, mark_;
};
