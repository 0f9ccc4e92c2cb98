#include "engine/nav/Navigation.h"

REGISTER_COMPONENT(NavFloor)
REGISTER_COMPONENT(NavAgent)

struct Navigation::Inside {};
Navigation::Navigation(World& world) : world_(world), in_(std::make_unique<Inside>()) {}
Navigation::~Navigation() = default;
bool Navigation::NearestPoint(Vec3, float, Vec3*) { return (void)world_, false; }
bool Navigation::Raycast(Vec3, Vec3, Vec3*) { return false; }
bool Navigation::FindPath(Vec3, Vec3, std::vector<Vec3>& corners) { return corners.clear(), false; }
void Navigation::Animate(float, float) {}

struct NavFloor::Mesh {};
NavFloor::NavFloor() = default;
NavFloor::~NavFloor() = default;
void NavFloor::Rebuild() {}
Bounds NavFloor::Area() const { return {}; }
void NavFloor::OnPrepare() {}
void NavFloor::OnEnable() {}
void NavFloor::OnDisable() {}

struct NavAgent::Walk {};
NavAgent::NavAgent() = default;
NavAgent::~NavAgent() = default;
bool NavAgent::SetDestination(Vec3) { return false; }
void NavAgent::ResetPath() {}
float NavAgent::RemainingDistance() const { return 0; }
bool NavAgent::IsOnNavMesh() const { return slot_ >= 0; }
bool NavAgent::Warp(Vec3) { return false; }
void NavAgent::Move(Vec3) {}
void NavAgent::OnEnable() {}
void NavAgent::OnDisable() {}
