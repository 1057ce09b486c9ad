#include "game/core/missionhold.h"

#include "base/state.h"

namespace {

struct Holds {
    int count = 0;
};
ProgramState<Holds> holds;

}  // namespace

MissionHold::MissionHold() { ++holds->count; }
MissionHold::~MissionHold() { --holds->count; }

bool missionIsHeld() { return holds->count > 0; }
