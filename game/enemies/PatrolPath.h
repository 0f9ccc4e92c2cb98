#pragma once
#include "engine/core/World.h"

/// A route through its child objects, walked in their order and from the start again.
class PatrolPath : public Component {
	COMPONENT(PatrolPath, Component)

public:
	int NodeCount() const { return int(object->Children().size()); }
	/// (0,0,0) for a number that no node has.
	Vec3 GetPositionOfPathNode(int nodeIndex) const;
	/// -1 for a number that no node has.
	float GetDistanceToNode(Vec3 origin, int nodeIndex) const;
	int GetClosetPathNodeIndex(Vec3 position) const;
	int GetNextNodeIndex(int currentIndex) const { return currentIndex + 1 < NodeCount() ? currentIndex + 1 : 0; }
	std::vector<Vec3> GetPathList() const;
	/// Without the way back to the first node.
	float GetTotalDistance() const;
};
