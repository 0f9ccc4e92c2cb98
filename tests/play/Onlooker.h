#pragma once
#include <map>

#include "engine/ui/UiSystem.h"

class MeshShape;

/// Somebody who only watches a fight: what can he tell apart, and what covers what? It looks at the picture itself, so the world
/// must be able to draw.
class Onlooker {
public:
	/// All that he saw, summed up. Shares are of one.
	struct Figures {
		int looks = 0; // while the player was in control
		int hidden = 0; // looks at which more than half of the hero was covered
		std::map<std::string, double> hiders; // who covered him then, each by his part of it
		int aside = 0; // looks at which he stood less than a fifth of the picture from its edge, or under a button
		int enemies = 0; // on the screen, on their feet
		int crowded = 0; // of them: whose middle is within half a body of another body, so that the two overlap
		std::map<std::string, int> crowds; // of them: both kinds and what each was doing, "Zombie:walks+Sniper:attacks"
		int covered = 0; // under the interface
		int numbers = 0, blurred = 0; // of damage; that overlap another
		int names = 0, coveredNames = 0; // in the world; under the interface
		int fights = 0; // looks before the room was won
		double beyond = 0; // the picture's share beyond the floor, in those
		/// As if he had looked at nothing but fights.
		double Beyond() const { return fights ? beyond / fights * looks : 0; }
		void Add(const Figures& more);
	};

	explicit Onlooker(World& world) : world_(world) {}

	/// Call it as often as somebody blinks, between frames.
	void Look();
	/// The picture's share that shows no floor where one could walk at that height.
	static double ShareBeyondFloor(World& world, float height);
	/// What was seen since the last call.
	Figures TakeSeen() { return std::exchange(seen_, {}); }

private:
	using Interface = std::vector<UiSystem::Sight>;
	void LookForHero(SceneObject& hero, const Interface& interface);
	bool IsAside(const SceneObject& hero, const Interface& interface) const;
	void LookAtEnemies(const Interface& interface);
	void LookAtInterface(const Interface& interface);
	using Parts = std::vector<SceneObject*>;
	std::vector<bool> FindHero(const std::vector<MeshShape*>& figure, const Parts* others);
	void FindHiders(const std::vector<MeshShape*>& figure, const std::vector<bool>& whole, const Interface& interface);

	World& world_;
	Figures seen_;
};
