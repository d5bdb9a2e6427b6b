#include "engine/play/Workbench.h"
#include "compose/GameWorkbench.h"

int main(int argc, char** argv) { return RunWorkbench(argc, argv, WorkbenchProgram()); }
