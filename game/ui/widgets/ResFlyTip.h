#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Image;
class Text;

/// A badge that sums up the gains of one resource for as long as they keep coming.
class ResFlyTip : public Component {
	COMPONENT(ResFlyTip, Component)

public:
	/// Not at home, nor in the modes in which gains never end.
	static void AddResTip(GameConstant::ResType type, int number);
	/// One more rescued slime; that badge flies into their counter at its end.
	static void AddCollectSlime();

	/// Adds to the sum; its time begins anew.
	void SetRes(int add);

private:
	float hideTime = 1.5f; // real s after the last gain
	Ref<Text> resNumber;
	Ref<Image> ResIcon;
	FIELDS(hideTime, resNumber, ResIcon)

	/// Adds to the badge of this name; a new one is set up by `init` first.
	static void Add(const char* path, std::string name, int number, std::function<void(ResFlyTip&)> init);
	/// Some resources share a height: whose place is taken goes below.
	void Glide(float fromY, float toY);
	void OnUpdate(float dt) override;

	int totalNumber_ = 0;
	float hideLeftTime_ = 0;
	std::optional<float> place_; // units; none once it leaves
	bool countsSlimes_ = false;
};

/// A shower of icons for a large gain.
namespace ResFlyTipBig {
void AddResTip(GameConstant::ResType type, int number);
}
