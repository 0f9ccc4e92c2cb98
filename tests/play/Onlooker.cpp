/*
 * Measures how well the picture shows what goes on. `Look` judges one moment of play and adds it
 * to `seen_`, taking the visible graphics once and handing them to all its checks. Whether the
 * hero is hidden is found by painting him in a signal colour and counting pixels; enemies, names
 * and numbers are compared by their boxes and places on the screen, and the view by points on the
 * floor. `FindHero` changes colours, layers and render passes for its picture and must put them
 * all back.
 */
#include "tests/play/Onlooker.h"

#include <algorithm>
#include <array>
#include <cctype>

#include "engine/anim/FloatingText.h"
#include "engine/nav/Navigation.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshShape.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"

namespace {
// Text that doesn't wrap may be far smaller or larger than its box, so what it really shows is
// measured.
ScreenBox BoxOf(const UiSystem::Sight& s) {
	auto* text = SceneObject::As<Text>(s.graphic);
	if (!text || text->wrap) return s.box; // as far as a list shows it
	return UiSystem::ShownBox(*text);
}

/// What nobody looks through.
bool IsSolid(const UiSystem::Sight& s) { return s.alpha > 0.4f; }

/// Over the whole picture, such as the red edge after a hit: its middle is clear.
bool IsVeil(const UiSystem::Sight& s) {
	static constexpr float Share = 0.5f; // of the screen
	Vec2 screen = s.graphic->world->Get<Screen>().Size();
	return s.box.Area() >= Share * screen.x * screen.y;
}

/// By its rows from above, as pictures have them.
template <class Do>
void EachPixelUnder(const UiSystem::Sight& s, Int2 screen, Do&& call) {
	if (!IsSolid(s) || IsVeil(s)) return;
	ScreenBox box = BoxOf(s);
	// The box counts from below and the picture from above: on a screen 1080 high, y = 0 is row
	// 1079. Clamping keeps the index within the picture when a graphic hangs over its edge.
	for (int y = std::max(0, int(box.low.y)); y < std::min(screen.y, int(box.high.y)); y++)
		for (int x = std::max(0, int(box.low.x)); x < std::min(screen.x, int(box.high.x)); x++)
			call(size_t((screen.y - 1 - y) * screen.x + x));
}

/// The template that it comes from, whose copies bear its path, or the panel or canvas of which it is a part.
std::string NameOf(const SceneObject& part) {
	// Climbs until a parent, or the part itself, gives a name; the root always does. Without a
	// slash `rfind` gives `npos`, and adding 1 wraps to 0, so the whole name is kept.
	for (const SceneObject* top = &part;; top = top->Parent()) {
		auto isEnemy = [](const SceneObject* child) { return child->GetComponent<EnemyBase>() != nullptr; };
		if (std::ranges::any_of(top->Children(), isEnemy)) return "enemies";
		if (top->GetComponent<LevelPart>()) return "room";
		const SceneObject* parent = top->Parent();
		auto* canvas = parent ? parent->GetComponent<Canvas>() : nullptr;
		bool isPanel = canvas && canvas->mode == CanvasMode::Screen && parent->Parent();
		if (!parent || isPanel || top->Name().find('/') != std::string::npos)
			return top->Name().substr(top->Name().rfind('/') + 1);
	}
}

std::string Doing(const EnemyBase& e) {
	auto* agent = e.GetComponent<NavAgent>();
	bool walks = agent && glm::length(agent->Velocity()) > 0.1f;
	return ToText(e.roleType) + (e.IsCantMove() ? ":stunned" : e.IsAttacking ? ":attacks" : walks ? ":walks" : ":stands");
}

/// A part of the interface proper, not a number over somebody's head.
bool IsPanel(const UiSystem::Sight& s) {
	return !s.isInScene && IsSolid(s) && !IsVeil(s) && !s.graphic->object->GetInParents<FloatingText>();
}
} // namespace

void Onlooker::Figures::Add(const Figures& more) {
	looks += more.looks, hidden += more.hidden, aside += more.aside;
	enemies += more.enemies, crowded += more.crowded, covered += more.covered;
	numbers += more.numbers, blurred += more.blurred;
	names += more.names, coveredNames += more.coveredNames;
	for (auto& [name, part] : more.hiders) hiders[name] += part;
	for (auto& [pair, count] : more.crowds) crowds[pair] += count;
	fights += more.fights, beyond += more.beyond;
}

void Onlooker::Look() {
	SceneObject* hero = PlayerContainer::Instance() ? PlayerContainer::Instance()->ControlledPlayerTrans() : nullptr;
	// Moments that are left out here don't count as looks either, so the shares stay those of real
	// play.
	if (!hero || GameManager::State() != GameState::Playing || world_.time.scale == 0) return;
	if (auto* body = hero->GetComponent<PlayerBase>(); body && body->IsDead()) return; // another figure lies there for him
	seen_.looks++;
	Interface interface = world_.Get<UiSystem>().VisibleGraphics();
	LookForHero(*hero, interface);
	seen_.aside += IsAside(*hero, interface);
	auto* room = EnemyContainer::Instance();
	if ((!room || !room->IsClear) && world_.Find<NavFloor>()) { // a race has none
		constexpr float HighestLeap = 6; // m
		Vec3 floor = hero->Position();
		// Finds the floor's height even while he leaps, so that `ShareBeyondFloor` measures on the
		// ground and not at the height of his feet.
		world_.Get<Navigation>().NearestPoint(floor, HighestLeap, &floor);
		seen_.fights++, seen_.beyond += ShareBeyondFloor(world_, floor.y);
	}
	LookAtEnemies(interface);
	LookAtInterface(interface);
}

// ---- The hero

/// The pixels of the hero, painted in a colour that nothing else has, his outline neither; the interface apart. With `others` the
/// rest of the world is left out.
std::vector<bool> Onlooker::FindHero(const std::vector<MeshShape*>& figure, const Parts* others) {
	static constexpr int AloneLayer = 31;
	struct Look {
		Color color, emission;
	};
	std::vector<Look> looks;
	std::map<SceneObject*, int> layers;
	auto setApart = [&](SceneObject* part) {
		// An object may be met twice. Only the first time is its layer kept, or else 31 would be
		// restored as its own.
		if (others && layers.emplace(part, part->Layer()).second) part->SetLayer(AloneLayer);
	};
	for (MeshShape* part : figure) {
		looks.push_back({part->color, part->emission});
		part->color = Color{0, 0, 0, 1}, part->emission = Color{1, 0, 1, 1};
		setApart(part->object);
	}
	if (others) std::ranges::for_each(*others, setApart);
	Renderer& renderer = world_.Get<Renderer>();
	Renderer::Passes passes = std::exchange(renderer.passes, {.outline = false, .shadows = false, .quality = 0});
	View view = world_.Get<Cameras>().Now();
	view.withBoards = false;
	if (others) view.layers = LayerSet{1u << AloneLayer};

	std::vector<uint8_t> pixels = world_.Get<Screen>().Pixels(&view);
	std::vector<bool> found(pixels.size() / 4);
	for (size_t i = 0; i < found.size(); i++) {
		const uint8_t* p = &pixels[4 * i];
		// Magenta has much red and blue and hardly any green: (255, 0, 255) is found, while white
		// fails by its green and pure red by its blue.
		found[i] = p[0] > 180 && p[1] < 90 && p[2] > 180;
	}

	renderer.passes = passes;
	for (size_t i = 0; i < figure.size(); i++) figure[i]->color = looks[i].color, figure[i]->emission = looks[i].emission;
	for (auto [part, layer] : layers) part->SetLayer(layer);
	return found;
}

void Onlooker::LookForHero(SceneObject& hero, const Interface& interface) {
	std::vector<MeshShape*> figure = hero.GetAllInChildren<MeshShape>();
	std::erase_if(figure, [](MeshShape* part) { return !part->shadow; }); // rings and marks
	const Parts nobody;
	// An empty list leaves him alone in the picture, which gives his full outline; a null pointer
	// leaves the world around him. Both pictures come from the same view, so their pixels can be
	// compared one by one.
	std::vector<bool> whole = FindHero(figure, &nobody), seen = FindHero(figure, nullptr);
	Int2 screen = world_.Get<Screen>().Size();
	for (const UiSystem::Sight& s : interface) EachPixelUnder(s, screen, [&](size_t i) { seen[i] = false; });
	int visible = 0;
	for (size_t i = 0; i < whole.size(); i++) visible += whole[i] && seen[i]; // others may have his colour
	// Of 1000 pixels 500 are enough, 499 are not. A hero outside the picture has no pixels and
	// isn't called hidden; `IsAside` counts him.
	if (2 * visible >= std::ranges::count(whole, true)) return;
	seen_.hidden++;
	FindHiders(figure, whole, interface);
}

/// What each would hide of him alone, by the names of templates and panels.
void Onlooker::FindHiders(const std::vector<MeshShape*>& figure, const std::vector<bool>& whole, const Interface& interface) {
	std::map<std::string, double> covered; // pixels
	for (const UiSystem::Sight& s : interface)
		EachPixelUnder(s, world_.Get<Screen>().Size(), [&](size_t i) { covered[NameOf(*s.graphic->object)] += whole[i]; });
	std::map<std::string, Parts> others;
	for (Visual* v : world_.FindAll<Visual>())
		if (!std::ranges::count(figure, v)) others[NameOf(*v->object)].push_back(v->object);
	// Paints a picture for each name, which is why it is done only for a hidden hero. Things that
	// stand behind one another are each charged with all that they would hide alone.
	for (auto& [name, parts] : others) {
		std::vector<bool> left = FindHero(figure, &parts);
		for (size_t i = 0; i < whole.size(); i++) covered[name] += whole[i] && !left[i];
	}
	double all = 0;
	for (auto& [name, pixels] : covered) all += pixels;
	// The shares of one look add up to 1: 300 and 100 pixels give 0.75 and 0.25. Where nothing was
	// covered the test also avoids a division by zero.
	for (auto& [name, pixels] : covered)
		if (pixels > 0) seen_.hiders[name] += pixels / all;
}

bool Onlooker::IsAside(const SceneObject& hero, const Interface& interface) const {
	static constexpr float Edge = 0.2f; // of the picture
	const View& view = world_.Get<Cameras>().Now();
	Vec2 screen(view.screen), at = view.ToScreen(hero.Position() + Up * 0.5f);
	// On a screen of 1920 by 1080 he must be between 384 and 1536 across and between 216 and 864
	// up.
	if (!ScreenBox{screen * Edge, screen * (1 - Edge)}.Has(at)) return true;
	// How opaque it is doesn't matter here, since a clear button takes a touch just as well.
	auto takesTouches = [](auto& s) { return !s.isInScene && s.graphic->blocksRays && !IsVeil(s); };
	return std::ranges::any_of(interface, [&](auto& s) { return takesTouches(s) && s.box.Has(at); });
}

// ---- The others

void Onlooker::LookAtEnemies(const Interface& interface) {
	static constexpr float InTheAir = 0.5f; // m
	EnemyContainer* room = EnemyContainer::Instance();
	if (!room || room->IsClear) return;
	const View& view = world_.Get<Cameras>().Now();
	std::vector<EnemyBase*> standing;
	for (EnemyBase* e : room->targetEnemyList) {
		if (!e || !e->object->IsActive() || e->IsStaticProp() || e->IsAdEnemy || e->IsControlled || e->IsSpawning) continue;
		Vec3 floor;
		if (!world_.Get<Navigation>().NearestPoint(e->object->Position(), 1, &floor)) continue;
		if (e->object->Position().y - floor.y > InTheAir) continue;
		standing.push_back(e);
	}
	// Only enemies in the picture are counted, but one outside it can still crowd them, as
	// `standing` holds both.
	for (EnemyBase* e : standing) {
		Vec3 at = view.ToScreen(e->object->Position() + Vec3(0, e->radius, 0));
		if (!ScreenBox{Vec2(0), Vec2(view.screen)}.Has(at)) continue;
		seen_.enemies++;
		seen_.covered += std::ranges::any_of(interface, [&](auto& s) { return IsPanel(s) && BoxOf(s).Has(at); });
		// Radii of 0.5 and 0.7 m overlap when the centres are less than 1.2 m apart. Only the
		// first such neighbour is taken.
		auto other = std::ranges::find_if(standing, [&](EnemyBase* o) {
			return o != e && FlatDistance(o->object->Position(), e->object->Position()) < e->radius + o->radius;
		});
		if (other == standing.end()) continue;
		// Sorting makes one key of both orders. Two that crowd each other are met from either side
		// and count twice.
		auto [one, two] = std::minmax({Doing(*e), Doing(**other)});
		seen_.crowded++, seen_.crowds[one + "+" + two]++;
	}
}

void Onlooker::LookAtInterface(const Interface& interface) {
	std::vector<ScreenBox> numbers;
	for (const UiSystem::Sight& s : interface) {
		auto* text = SceneObject::As<Text>(s.graphic);
		if (!text || text->text.empty()) continue;
		if (text->object->GetInParents<FloatingText>()) numbers.push_back(BoxOf(s));
		char first = text->Plain().empty() ? ' ' : text->Plain()[0]; // "5s" is no name
		// Where `char` is signed, a negative one begins a letter beyond ASCII, and such text
		// counts as a name too.
		if (!s.isInScene || (!std::isalpha(uint8_t(first)) && first >= 0)) continue;
		seen_.names++;
		seen_.coveredNames += std::ranges::any_of(
		    interface, [&](auto& over) { return IsPanel(over) && BoxOf(over).In(BoxOf(s)).Area() > BoxOf(s).Area() / 10; });
	}
	for (size_t i = 0; i < numbers.size(); i++) {
		seen_.numbers++;
		for (size_t k = 0; k < numbers.size(); k++) {
			// A tenth of the smaller one is enough: areas of 400 and 200 blur from an overlap of
			// 20. Each number counts once, however many lie over it.
			if (i == k || numbers[i].In(numbers[k]).Area() < std::min(numbers[i].Area(), numbers[k].Area()) / 10) continue;
			seen_.blurred++;
			break;
		}
	}
}

double Onlooker::ShareBeyondFloor(World& world, float height) {
	static constexpr int Columns = 32, Rows = 18;
	static constexpr float Rim = 1; // m around walls and things that stand there, where nobody walks
	static constexpr int Pool = 9; // m across the widest thing amid a room
	const View& view = world.Get<Cameras>().Now();
	auto isFloor = [&](Vec3 at) {
		Vec3 nearest;
		return world.Get<Navigation>().NearestPoint(at, Rim, &nearest);
	};
	// A gap counts as part of the room when floor lies within 9 m on all four sides. One open side
	// is enough to make the point lie beyond.
	auto isAmidFloor = [&](Vec3 at) {
		return std::ranges::all_of(std::array{Right, -Right, Forward, -Forward}, [&](Vec3 way) {
			for (int far = 1; far <= Pool; far++)
				if (isFloor(at + way * float(far))) return true;
			return false;
		});
	};
	int beyond = 0;
	for (int row = 0; row < Rows; row++)
		for (int column = 0; column < Columns; column++) {
			// Takes the middle of each of the 576 cells, so no point lies on the very edge; 144
			// points beyond the floor give 0.25.
			Vec2 point = Vec2(view.screen) * Vec2((float(column) + 0.5f) / Columns, (float(row) + 0.5f) / Rows);
			Vec3 at = view.ScreenRay(point).AtHeight(height);
			beyond += !isFloor(at) && !isAmidFloor(at);
		}
	return double(beyond) / (Columns * Rows);
}
