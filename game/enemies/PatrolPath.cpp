/*
 * Treats its child objects as numbered nodes and reads them afresh on each call, so a moved, added
 * or removed child changes the route at once.
 */
#include "game/enemies/PatrolPath.h"

REGISTER_COMPONENT(PatrolPath)

Vec3 PatrolPath::GetPositionOfPathNode(int i) const {
	return i >= 0 && i < NodeCount() ? object->Children()[size_t(i)]->Position() : Vec3(0);
}
float PatrolPath::GetDistanceToNode(Vec3 origin, int i) const {
	return i >= 0 && i < NodeCount() ? Distance(origin, GetPositionOfPathNode(i)) : -1;
}
// The first of equally near nodes wins. An empty path gives 0 too, whose position is then (0,0,0).
int PatrolPath::GetClosetPathNodeIndex(Vec3 position) const {
	int best = 0;
	for (int i = 1; i < NodeCount(); i++)
		if (GetDistanceToNode(position, i) < GetDistanceToNode(position, best)) best = i;
	return best;
}
std::vector<Vec3> PatrolPath::GetPathList() const {
	std::vector<Vec3> all;
	for (SceneObject* node : object->Children()) all.push_back(node->Position());
	return all;
}
float PatrolPath::GetTotalDistance() const {
	float sum = 0;
	for (int i = 1; i < NodeCount(); i++) sum += GetDistanceToNode(GetPositionOfPathNode(i - 1), i);
	return sum;
}
