#pragma once
#include "engine/core/TempFolder.h"
