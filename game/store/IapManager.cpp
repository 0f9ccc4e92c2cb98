/*
 * Registers the component that keeps the set of owned purchases.
 */
#include "game/store/IapManager.h"

REGISTER_COMPONENT(IapManager)
