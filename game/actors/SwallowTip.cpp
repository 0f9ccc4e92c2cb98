#include "game/actors/SwallowTip.h"

#include "engine/render/Trail.h"
#include "game/enemies/EnemyBase.h"

REGISTER_COMPONENT(SwallowTip)

void SwallowTip::OnUpdate(float) {
	if (followTrans) object->SetPosition(followTrans->Position() + offset);
}
void SwallowTip::ShowTip(float attachRange) {
	isShow_ = true;
	radius = attachRange;
	if (!ring) return;
	ring->SetActive(true);
	ring->SetLocalScale({radius, 1, radius});
}
void SwallowTip::HideTip() {
	if (!isShow_) return;
	isShow_ = false;
	if (ring) ring->SetActive(false);
	HideLine();
}
void SwallowTip::ShowLine(const std::vector<Ref<EnemyBase>>& enemies) {
	HideLine();
	if (enemies.empty() || !enemies.front() || swallowLines.empty() || !swallowLines.front()) return;
	Line& line = *swallowLines.front();
	line.object->SetActive(true);
	line.SetPoints(object->Position() + Up * 0.5f, enemies.front()->object->Position() + Up * 0.5f);
}
void SwallowTip::HideLine() {
	for (auto& line : swallowLines)
		if (line) line->object->SetActive(false);
}
