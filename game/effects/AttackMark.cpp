#include "game/effects/AttackMark.h"

REGISTER_COMPONENT(AttackMark)
REGISTER_COMPONENT(MarkShape)

void AttackMark::Show() {
	object->SetActive(true);
	OnEnable();
}
void AttackMark::OnEnable() {
	age_ = 0;
	OnUpdate(0);
}
/// One that was cut short doesn't go on in its owner's next life.
void AttackMark::OnDisable() { object->SetActive(false); }

void AttackMark::OnUpdate(float dt) {
	age_ += dt;
	if (age_ > delay + time) {
		object->SetActive(false);
		return onFull.Invoke();
	}
	for (SceneObject* child : object->Children()) {
		child->SetActive(age_ >= delay);
		if (auto* shape = child->GetComponent<MarkShape>())
			shape->SetFilled(std::max(0.01f, InverseLerp(delay, delay + time, age_)));
	}
}
