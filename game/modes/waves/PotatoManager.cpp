#include "game/modes/waves/PotatoManager.h"

REGISTER_COMPONENT(PotatoManager)
