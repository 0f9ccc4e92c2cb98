/*
 * Only registers GameReportManager as a component; it defines no methods.
 */
#include "game/core/GameReportManager.h"

REGISTER_COMPONENT(GameReportManager)
