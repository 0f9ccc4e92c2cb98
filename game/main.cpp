/*
 * Describes the game to the engine and runs it with the arguments after the program's name.
 */
#include "engine/app/App.h"
#include "game/core/GameConstant.h"

int main(int argc, char** argv) {
	Program game{.firstScene = GameConstant::NameOfScene("scenes/Application"),
	    .name = "Slime",
	    .saves = "slime",
	    .about = "slime: swallow an enemy and fight in its body"};
	return RunApp({argv + 1, argv + argc}, game);
}
