#pragma once
#include "engine/core/World.h"

/// Makes the object's trigger collider call what data names when somebody comes or goes. The object that
/// came is passed to calls without an argument of their own.
class TriggerVolume : public Component {
	COMPONENT(TriggerVolume, Component)

protected:
	void OnTriggerEnter(Collider& other) override;
	void OnTriggerExit(Collider& other) override;

private:
	LayerSet layers{~0u}; // who counts
	Calls onEnter, onExit;
	bool once = false; // only the first to come, and the first to go
	FIELDS(layers, onEnter, onExit, once)

	bool used_ = false, left_ = false;
};
