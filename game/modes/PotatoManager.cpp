/*
 * Registers the component; its one setting is in the header.
 */
#include "game/modes/PotatoManager.h"

REGISTER_COMPONENT(PotatoManager)
