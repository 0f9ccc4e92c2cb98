#include "game/core/sound/Sound2D.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/StageControl.h"

namespace {
/// The tune that begins when its room wakes. It goes on undisturbed when the last room had the same.
class RoomMusic : public LevelStatusCheck {
	COMPONENT(RoomMusic, LevelStatusCheck)

	AssetPath clip;
	float volume = 0.7f;
	float fadeIn = 0.6f; // s
	FIELDS(clip, volume, fadeIn)

	void OnLevelStart() override {
		if (StageControl::CurrentLevelPart() == object->GetInParents<LevelPart>()) Sound2D::PlayBackground(clip, volume, fadeIn);
	}
	void OnLevelClear() override {}
};
REGISTER_COMPONENT(RoomMusic)
} // namespace
