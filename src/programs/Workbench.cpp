#include "compose/Workbench.h"
#include "engine/play/Workbench.h"

int main(int argc, char** argv) { return RunWorkbench(argc, argv, WorkbenchProgram()); }
