/*
 * Builds a floor with a moving hole, scatters rubbish on it, and scores what falls through. The
 * floor's triangles are fixed once; afterwards only the points on the hole's edge move, and
 * display and collider are updated together. Pieces without ground below them are sped downwards
 * until they meet the scoring volume, which counts the target down, passes the rest on through
 * events and to CleanStageManager, and reports the win once. The target should be settled by
 * InitRubbishCount before scoring begins, as both work on i_WinScore.
 */
#include "game/modes/cleanup/CleanField.h"

#include "engine/anim/FloatingText.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshShape.h"
#include "game/core/GameConstant.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/modes/cleanup/CleanStage.h"
#include "game/modes/race/RaceScore.h"

using namespace GameConstant;

REGISTER_COMPONENT(Ring)
REGISTER_COMPONENT(ClearRubbishControl)
REGISTER_COMPONENT(RubbishCreater)
REGISTER_COMPONENT(Rubbish)

static constexpr float HoleGrowTime = 0.3f, ScoredLifeTime = 3; // s
static constexpr float FloorRayRise = 5, FloorRayLength = 50, OutOfSightDepth = 30; // m
static constexpr int ScoreChannel = 1;

// ---- The floor

void Ring::OnCreate() {
	CreateMesh();
	SetLevel(0);
}

// The minus sign sets the order of the points, and so which side the triangles face: with it, the
// cross product of their edges points up.
Vec3 Ring::Spoke(int k) const {
	float angle = float(-k) * 2 * Pi / float(segments);
	return {std::cos(angle), 0, std::sin(angle)};
}

// Must run once only, since triangles_ is appended to. In a square, each outer point is the corner
// of its spoke's quadrant, so every quadrant needs a spoke.
void Ring::CreateMesh() {
	int n = segments;
	points_.resize(size_t(2 * n));
	for (int k = 0; k < n; k++) {
		Vec3 spoke = Spoke(k), corner{spoke.x > 0 ? 1 : -1, 0, spoke.z > 0 ? 1 : -1};
		points_[size_t(k)] = spoke * innerRadius;
		points_[size_t(n + k)] = (landShape == LandShape::Square ? corner : spoke) * radius;
	}
	for (int k = 0; k < n; k++) {
		int next = (k + 1) % n;
		// Neighbours that share a corner would give a triangle without area. With 50 segments a
		// square keeps 4 of these and has 54 triangles, a round floor 100.
		if (points_[size_t(n + k)] != points_[size_t(n + next)]) triangles_.insert(triangles_.end(), {k, n + k, n + next});
		triangles_.insert(triangles_.end(), {k, n + next, next});
	}
	drawnRadius_ = innerRadius;
	meshCollider->SetTriangles(points_, triangles_);
	ShowMesh();
}

void Ring::DrawHole() {
	Vec3 at = isGameOver_ ? drawnAt_ : Flat(object->ToLocal(tran_Target->Position()));
	if (at == drawnAt_ && innerRadius == drawnRadius_) return;
	drawnAt_ = at;
	drawnRadius_ = innerRadius;
	for (int k = 0; k < segments; k++) points_[size_t(k)] = at + Spoke(k) * innerRadius;
	// Only the hole's points have changed; the triangles given in CreateMesh still hold.
	meshCollider->OpenAt(points_, object->ToWorld(at), innerRadius);
	ShowMesh();
}

void Ring::ShowMesh() {
	auto mesh = std::make_shared<Mesh>();
	for (Vec3 p : points_) {
		Mesh::Corner& corner = mesh->corners.emplace_back();
		corner.position = p;
		// Maps -radius to 0 and +radius to 1, whatever the hole does, so the texture stays put
		// while the hole moves.
		corner.at = Vec2(p.x, p.z) / radius * 0.5f + 0.5f;
	}
	mesh->triangles.assign(triangles_.begin(), triangles_.end());
	mesh->Finish();
	meshFilter->SetMesh(std::move(mesh));
}

void Ring::SetLevel(int level) {
	// A level past the last one is ignored, and the hole keeps its size.
	if (isGameOver_ || level >= int(ringDatas.size())) return;
	const RingData& size = ringDatas[size_t(level)];
	world->tweens.Kill(this);
	world->tweens.Kill(tran_Target.Get());
	world->tweens.Scale(tran_Target, size.innerTarget, HoleGrowTime);
	world->tweens.To(this, innerRadius, size.innerRadius, HoleGrowTime, [this](float r) { innerRadius = r; });
	// OnCreate asks for level 0, which level_ already holds, so the first sizing is silent.
	if (std::exchange(level_, level) != level) Sound2D::PlayEffect("Audio/expand");
}

void Ring::GameOver() {
	// A growth still running would open the hole again.
	world->tweens.Kill(this);
	innerRadius = 0;
	// Must be set before DrawHole, which then closes the hole where it was last drawn instead of
	// following tran_Target.
	isGameOver_ = true;
	DrawHole();
}

// ---- Scoring

static void CheckScoringPiece(const SceneObject& piece) {
	std::string name = piece.Path();
	size_t colliders = piece.GetAllInChildren<Collider>().size();
	if (piece.Layer() != LayerMask_Rubbish) LogError(name);
	if (!piece.GetComponent<Body>()) LogError(name + "    没有刚体");
	if (piece.GetAllInChildren<RaceScore>().size() > 1) LogError(name + "    有多个分数脚本");
	if (colliders != 1) LogError(name + (colliders ? "    有多个碰撞框" : "    没有碰撞框"));
}

int ClearRubbishControl::InitRubbishCount(bool debugLog) {
	i_AllRubbish = 0;
	if (go_Rubbishs)
		for (RaceScore* piece : go_Rubbishs->GetAllInChildren<RaceScore>()) {
			i_AllRubbish += piece->Score;
			if (debugLog) CheckScoringPiece(*piece->object);
		}
	if (SceneObject* field = object->Parent())
		for (RubbishCreater* heap : field->GetAllInChildren<RubbishCreater>()) i_AllRubbish += heap->i_Count;
	// With a target of 50, 30 points placed by hand and a heap of 10, the target becomes 40. Heaps
	// count by i_Count, so they needn't have scattered yet.
	return i_WinScore = std::min(i_WinScore, i_AllRubbish);
}

void ClearRubbishControl::GetScore() { LogTrace(std::to_string(InitRubbishCount(true))); }

void ClearRubbishControl::OnTriggerEnter(Collider& other) {
	SceneObject* piece = other.object;
	if (piece->Layer() != LayerMask_Rubbish) return;
	piece->SetLayer(world->LayerNumber("Hidden")); // it meets nothing more: it neither counts again nor sticks in the floor
	// Goes to the listeners alone: it scores nothing and isn't destroyed here.
	if (piece->Name() == "Bomm") return ED_OnBomm(piece);
	if (auto* worth = piece->GetComponent<RaceScore>()) Score(worth->Take());
	world->Destroy(piece, ScoredLifeTime);
	// The last piece may be worth more than was missing: 2 left and a score of 5 give -3, which
	// wins as well.
	if (i_WinScore > 0) return;
	ED_OnCleanAll(true);
	ED_OnCleanAll.Clear();
}

void ClearRubbishControl::Score(int score) {
	i_WinScore -= score;
	ED_OnValueChange(i_WinScore);
	CleanStageManager::Instance()->StageCount = i_WinScore;
	if (tran_ring) FloatingText::Show(ScoreChannel, tran_ring->Position() + Up * i_TipsHight, "+" + std::to_string(score));
}

// ---- Rubbish

void RubbishCreater::OnStart() {
	if (lis_Rubbishs.empty()) return LogError(object->Path() + ": it has no rubbish to scatter");
	for (int i = 0; i < i_Count; i++) {
		const Template* kind = world->random.Pick(lis_Rubbishs).Get();
		if (!kind) continue;
		Pose pose{object->Position() + object->Rotation() * RandomOffset(), world->random.Rotation()};
		SceneObject* piece = world->Instantiate(*kind, {object, pose});
		piece->SetActive(true);
		// One point each, whatever the template says, to agree with how InitRubbishCount counts
		// heaps.
		TavroUtils::AddMissingComponent<RaceScore>(*piece)->Score = 1;
	}
}

Vec3 RubbishCreater::RandomOffset() const {
	auto any = [this] { return world->random.Range(-f_Radius, f_Radius); };
	if (createrRandom == CreaterRandom::Line) return {0, 0, any()};
	if (createrRandom == CreaterRandom::Plane) return {any(), 0, any()};
	if (createrRandom == CreaterRandom::Cube) return {any(), any(), any()};
	Vec3 way = world->random.OnSphere();
	// The distance is drawn evenly, so pieces crowd the middle: half of them lie within half the
	// radius.
	return way * world->random.Range(0, f_Radius);
}

void Rubbish::OnUpdate(float dt) {
	if (rig->IsSleeping()) return;
	Vec3 at = object->Position();
	if (at.y < -OutOfSightDepth) return object->SetActive(false);
	// The ray reaches from 5 m above the piece to 45 m below it. Scaling by dt makes the gain 42
	// m/s in a second by default, at any frame rate.
	if (!world->Get<Physics>().Raycast(at + Up * FloorRayRise, -Up, FloorRayLength, 1u << LayerMask_Ground))
		rig->AddVelocity(-Up * (DropForce * 60 * dt));
}
