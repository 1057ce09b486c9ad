#include "game/ai/process/leaveterrain.h"

#include "base/notyet.h"

ProcessPtr LeaveTerrainProcess(const SystemBody*, VectorCell, VectorCell, VectorCell) {
    NOT_YET();
    return std::make_unique<RProcess>("LeaveTerrainProcess");
}
