#include "game/core/bridge.h"

#include "base/state.h"

namespace {

struct Way {
    Bridge nobody;
    Bridge* installed = nullptr;
};
ProgramState<Way> way;

}  // namespace

Bridge& bridge() { return way->installed ? *way->installed : way->nobody; }
void bridgeInstall(Bridge* installed) { way->installed = installed; }
