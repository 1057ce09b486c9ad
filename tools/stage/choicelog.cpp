#include "tools/stage/choicelog.h"

#include "game/ai/agent/shipai.h"
#include "game/core/clock.h"
#include "game/ship/ship.h"

void ChoiceLog::look() {
    for (const Ship& ship : ships()) {
        const RPlan* root = ship.ai ? ship.ai->planner.root() : nullptr;
        if (!root || !root->currentChild()) {
            running_.erase(ship.serial);
            continue;
        }
        const RPlan* leaf = root;
        while (leaf->currentChild()) leaf = leaf->currentChild();
        const std::pair<const void*, int> now{leaf, leaf->uses()};
        if (std::exchange(running_[ship.serial], now) == now) continue;

        choices_.push_back(
            {clockGetMissionTime(), ship.name, root->currentChild()->name(), leaf->name()});
        for (const RPlan* node = root->currentChild(); node; node = node->currentChild())
            ++counts_[node->name()];
    }
}
