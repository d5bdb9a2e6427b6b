#pragma once
#include "engine/play/Program.h"

/// For developers: in a window too, or from a script, or by random taps, and at any moment. It has a data folder of its
/// own; what another one holds is copied aside before. Returns the exit code.
int RunWorkbench(int argc, char** argv, const Program& program);
