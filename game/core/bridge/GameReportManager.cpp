/*
 * Registers the component; its methods stand inline in the header.
 */
#include "game/core/bridge/GameReportManager.h"

REGISTER_COMPONENT(GameReportManager)
