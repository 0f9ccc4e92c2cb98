#include "engine/app/App.h"

int main(int argc, char** argv) { return RunApp({argv + 1, argv + argc}, "Application"); }
