#include "persistence/SaveRoot.h"

#include "persistence/records/Kept.h"

KEPT(SaveRoot)
