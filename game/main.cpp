#include "engine/app/App.h"
#include "game/core/GameConstant.h"

int main(int argc, char** argv) { return RunApp({argv + 1, argv + argc}, GameConstant::NameOfScene("scenes/Application")); }
