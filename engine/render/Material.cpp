/*
 * Makes Material known as a data asset; its fields are in the header.
 */
#include "engine/render/Material.h"

REGISTER_DATA_ASSET(Material)
