#include "compose/Game.h"
#include "engine/play/Program.h"

int main(int argc, char** argv) { return RunProgram(argc, argv, GameProgram()); }
