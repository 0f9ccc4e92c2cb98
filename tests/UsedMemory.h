#pragma once
#include "engine/core/UsedMemory.h"
