#pragma once
// An attack of these only starts the holder's clip; they let go when the clip says so.
#include "game/weapons/arms/Guns.h"

/// Throws one thing at where its target stands.
class ThrowWeaponBase : public WeaponBase {
	COMPONENT(ThrowWeaponBase, WeaponBase)

public:
	void Attack() override;

private:
	void OnStart() override;
	void AimUpdate(float dt) override;
	Task AttackThrow();
};

/// Lets go of a whole volley.
class ThrowRangeWeapon : public RangeWeapon {
	COMPONENT(ThrowRangeWeapon, RangeWeapon)

public:
	void Attack() override;

private:
	void OnStart() override;
	Task AttackThrow();
};

/// An enemy's: it marks the ground, then throws once.
class ThrowEnemyWeapon : public WeaponBase {
	COMPONENT(ThrowEnemyWeapon, WeaponBase)

public:
	/// Lets go at once.
	void Attack() override;

private:
	void OnStart() override;
	void AimUpdate(float dt) override;
	bool FireAimed() override;
};

/// The thing in the hand: gone from the release until the throw is over.
class ThrowWeaponShow : public Component {
	COMPONENT(ThrowWeaponShow, Component)

public:
	void Show() { object->SetActive(true); }
	void Hide() { object->SetActive(false); }

private:
	OPERATIONS(Show, Hide)
	void OnCreate() override;
};
