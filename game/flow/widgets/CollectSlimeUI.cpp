/*
 * Shows two numbers, the slimes collected so far and the slots there are; the total is filled in
 * on creation from SkillControl, while the current number waits for a caller.
 */
#include "game/flow/widgets/CollectSlimeUI.h"

#include "engine/ui/Graphic.h"
#include "game/core/SceneInstance.h"
#include "game/skills/rules/SkillControl.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(CollectSlimeUI)

CollectSlimeUI* CollectSlimeUI::GetSlimeUI() { return SceneInstance<CollectSlimeUI>(); }
void CollectSlimeUI::SetCurrentSlimeNumber(int number) { Ui::SetText(currentNumberText, std::to_string(number)); }
void CollectSlimeUI::SetTotalSlimeNumber(int number) { Ui::SetText(totalNumberText, std::to_string(number)); }
void CollectSlimeUI::OnCreate() { SetTotalSlimeNumber(SkillControl::GetMaxHostageSlimeSlotNumber()); }
