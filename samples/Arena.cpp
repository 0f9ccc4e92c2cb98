// What the scene "samples/arena" is made of: a crowd hunts a slime through a yard full of crates, while
// guns shoot at the crowd. It shows how bodies, paths, triggers and shots are used, and is measured by bench/.

#include "engine/anim/Animator.h"
#include "engine/anim/FloatingText.h"
#include "engine/input/InputAction.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshShape.h"

/// Wrong content is told once, and the rest plays on without that component.
static bool HasOrRests(Component& who, bool has, const char* what) {
	if (has) return true;
	LogError(who.object->Path() + ": " + who.Type().name + " needs " + what);
	who.SetEnabled(false);
	return false;
}

/// Puts copies of templates all over an area, none too near to another.
class Scatter : public Component {
	COMPONENT(Scatter, Component)

	std::vector<Asset<Template>> templates; // in turn
	int count = 10;
	Vec2 area{10, 10}; // m, around the object
	float apart = 2; // m between two of them
	float free = 0; // m around the middle that stay empty
	Vec2 scale{1, 1}; // from, to
	int seed = 1;
	Calls onDone;
	FIELDS(templates, count, area, apart, free, scale, seed, onDone)

	void OnCreate() override {
		Random random{uint64_t(seed)};
		std::vector<Vec3> taken;
		for (int tries = count * 50; tries > 0 && int(taken.size()) < count && !templates.empty(); tries--) {
			Vec3 at(random.Range(-0.5f, 0.5f) * area.x, 0, random.Range(-0.5f, 0.5f) * area.y);
			auto tooNear = [&](Vec3 other) { return Distance(at, other) < apart; };
			if (glm::length(at) < free || std::any_of(taken.begin(), taken.end(), tooNear)) continue;
			const Template* what = templates[taken.size() % templates.size()].Get();
			taken.push_back(at);
			if (!what) continue;
			Pose pose{object->ToWorld(at), Euler({0, random.Range(0, 360), 0})};
			SceneObject* copy = world->Instantiate(*what, {.parent = object, .pose = pose});
			copy->SetLocalScale(copy->LocalScale() * random.Range(scale.x, scale.y));
		}
		onDone.Invoke();
	}
};
REGISTER_COMPONENT(Scatter)

/// One of those that are hunted. The first goes where the player steers it, or its own way while nobody
/// does; the others follow the one before them.
class ArenaPrey : public Component {
	COMPONENT(ArenaPrey, Component)

	Ref<ArenaPrey> leader;
	InputAction steer;
	float speed = 6; // m/s
	Vec2 area{50, 50}; // m, where it strolls
	FIELDS(leader, steer, speed, area)

	Ref<NavAgent> agent_;

	void OnCreate() override { HasOrRests(*this, agent_ = GetComponent<NavAgent>(), "a NavAgent"); }
	void OnEnable() override { steer.Enable(); }
	void OnDisable() override { steer.Disable(); }

	void OnUpdate(float dt) override {
		if (leader) {
			agent_->SetDestination(leader->object->Position());
		} else if (Vec2 stick = steer.Read(); stick != Vec2(0)) {
			Vec3 way(stick.x, 0, stick.y);
			agent_->ResetPath();
			agent_->Move(way * (speed * dt));
			object->SetRotation(RotateTowards(object->Rotation(), LookRotation(way), 720 * dt));
		} else if (!agent_->PathPending() && agent_->RemainingDistance() < 1) {
			Random& random = world->random;
			agent_->SetDestination({random.Range(-0.5f, 0.5f) * area.x, 0, random.Range(-0.5f, 0.5f) * area.y});
		}
	}
};
REGISTER_COMPONENT(ArenaPrey)

/// Runs after the nearest prey, strikes at it, flinches when it is hit and comes back after its fall.
class ArenaHunter : public Component {
	COMPONENT(ArenaHunter, Component)

public:
	void Hit(int damage) {
		if (!IsActive() || state_ == State::Down) return;
		hp_ -= damage;
		FloatingText::Show(hp_ > 0 ? hitChannel : fallChannel, object->Position() + Up * 1.8f, std::to_string(damage));
		Enter(hp_ > 0 ? State::Flinch : State::Down);
	}

private:
	CLASS_ENUM(State, Rest, Hunt, Strike, Flinch, Down)

	int maxHp = 200;
	float reach = 1.6f; // m
	Ref<MeshShape> body;
	int hitChannel = 1, fallChannel = 4; // of the numbers that rise from it
	FIELDS(maxHp, reach, body, hitChannel, fallChannel)

	static constexpr int StepsToAsk = 12; // between two ways

	Ref<NavAgent> agent_;
	Ref<Animator> animator_;
	std::vector<Ref<ArenaPrey>> prey_;
	Ref<ArenaPrey> target_;
	State state_ = State::Rest;
	float timer_ = 0;
	int hp_ = 0, steps_ = 0;

	void OnStart() override {
		agent_ = GetComponent<NavAgent>();
		animator_ = GetComponent<Animator>();
		if (!HasOrRests(*this, agent_ && animator_ && body, "a NavAgent, an Animator and its body")) return;
		for (ArenaPrey* p : world->FindAll<ArenaPrey>()) prey_.push_back(p);
		hp_ = maxHp;
		steps_ = world->random.Int(0, StepsToAsk);
		timer_ = world->random.Range(0, 1);
	}

	void Enter(State next) {
		static constexpr float Length[] = {0.4f, 1e9f, 0.5f, 0.12f, 1.5f}; // s
		state_ = next;
		timer_ = Length[int(next)];
		agent_->SetStopped(next != State::Hunt);
		animator_->SetBool("Moving", next == State::Hunt);
		body->emission = next == State::Flinch ? Color{0.9f, 0.5f, 0.4f, 1} : Color{0, 0, 0, 1};
		if (next == State::Strike) world->tweens.PunchScale(body->object, Vec3(0.25f, -0.2f, 0.25f), 0.4f);
		if (next == State::Down) body->object->SetLocalRotation(Euler({-90, 0, 0}));
	}

	void OnUpdate(float dt) override {
		timer_ -= dt;
		float distance = FindTarget();
		switch (state_) {
			case State::Hunt:
				if (distance < reach) return Enter(State::Strike);
				if (++steps_ % StepsToAsk == 0 && target_) agent_->SetDestination(target_->object->Position());
				break;
			case State::Down:
				if (timer_ <= 0) Return();
				break;
			case State::Strike:
				if (timer_ <= 0) Enter(State::Rest);
				break;
			default:
				if (timer_ <= 0) Enter(State::Hunt);
		}
	}

	float FindTarget() {
		float nearest = 1e9f;
		for (auto& p : prey_)
			if (float d = SqrDistance(p->object->Position(), object->Position()); d < nearest) nearest = d, target_ = p;
		return std::sqrt(nearest);
	}

	/// Comes in again at the edge.
	void Return() {
		float turn = world->random.Range(0, 2 * Pi);
		hp_ = maxHp;
		body->object->SetLocalRotation(NoRotation);
		Vec3 place;
		if (world->Get<Navigation>().NearestPoint(Vec3(std::sin(turn), 0, std::cos(turn)) * 28.0f, 5, &place))
			agent_->Warp(place);
		Enter(State::Rest);
	}
};
REGISTER_COMPONENT(ArenaHunter)

/// Flies straight on until it meets something, then goes back to the guns.
class ArenaShot : public Component {
	COMPONENT(ArenaShot, Component)

	float speed = 25; // m/s
	float radius = 0.2f; // m
	int damage = 10;
	float life = 3; // s
	LayerSet layers; // what stops it
	FIELDS(speed, radius, damage, life, layers)

	float age_ = 0;

	void OnEnable() override { age_ = 0; }
	void OnPhysicsStep(float dt) override {
		Vec3 way = object->Forward();
		RayHit hit;
		bool met = world->Get<Physics>().SphereCast(object->Position(), radius, way, speed * dt, layers, &hit, Triggers::Ignored);
		if (met)
			if (auto* hunter = hit.collider->GetComponent<ArenaHunter>()) hunter->Hit(damage);
		if (met || (age_ += dt) > life) return object->SetActive(false);
		object->SetPosition(object->Position() + way * (speed * dt));
	}
};
REGISTER_COMPONENT(ArenaShot)

/// Keep a number of shots in the air: each gun sways and fires whenever one has come back.
class ArenaGuns : public Component {
	COMPONENT(ArenaGuns, Component)

	Asset<Template> shot;
	std::vector<Ref<SceneObject>> guns;
	int shots = 300;
	float swing = 60; // degrees to both sides
	FIELDS(shot, guns, shots, swing)

	std::vector<Ref<SceneObject>> pool_;
	size_t next_ = 0;

	void OnStart() override {
		std::erase_if(guns, [](auto& gun) { return !gun; });
		if (!HasOrRests(*this, !guns.empty(), "guns")) return;
		SceneObject* folder = world->Create("Shots");
		for (int i = 0; i < shots && shot; i++) pool_.push_back(world->Instantiate(*shot, {.parent = folder, .inactive = true}));
	}
	void OnUpdate(float dt) override {
		float turn = std::cos(float(world->time.now)) * swing * dt;
		for (auto& gun : guns) gun->SetRotation(gun->Rotation() * Euler({0, turn, 0}));
		int most = 12; // in one frame, so that they come as a stream
		for (auto& s : pool_) {
			if (s->IsActive()) continue;
			SceneObject* gun = guns[next_++ % guns.size()];
			Quat way = gun->Rotation() * Euler({0, world->random.Range(-6, 6), 0});
			s->SetPose({gun->Position() + way * Vec3(0, 0, 1), way});
			s->SetActive(true);
			if (--most == 0) return;
		}
	}
};
REGISTER_COMPONENT(ArenaGuns)

/// An area on the ground that lights up while somebody is in it.
class ArenaZone : public Component {
	COMPONENT(ArenaZone, Component)

	Color empty{0.5f, 0.5f, 0.5f, 1}, full{1, 0.8f, 0.3f, 1};
	FIELDS(empty, full)

	Ref<MeshShape> plate_;
	int inside_ = 0;

	void OnCreate() override {
		if (HasOrRests(*this, plate_ = GetComponent<MeshShape>(), "a MeshShape")) Show();
	}
	void OnTriggerEnter(Collider&) override {
		inside_++;
		Show();
	}
	void OnTriggerExit(Collider&) override {
		inside_--;
		Show();
	}
	void Show() { plate_->color = inside_ > 0 ? full : empty; }
};
REGISTER_COMPONENT(ArenaZone)
