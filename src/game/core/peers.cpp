#include "game/core/peers.h"

#include "base/state.h"

namespace {

struct Way {
    Peers nobody;
    Peers* installed = nullptr;
};
ProgramState<Way> way;

}  // namespace

Peers& peers() { return way->installed ? *way->installed : way->nobody; }
void peersInstall(Peers* installed) { way->installed = installed; }
