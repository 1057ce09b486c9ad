#include "base/state.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/findgame.h"
#include "game/zrnet/lobby/screens/screens.h"
#include "platform/clock.h"

#include <algorithm>

namespace {

constexpr size_t mostGames = 256;
constexpr uint32_t silenceMs = 10000;

struct GameListEntry {
    std::string name;
    SockAddress address;
    bool hasPassword = false;
    uint32_t lastHeard = 0;
    bool selected = false;
};

struct GameList {
    std::vector<GameListEntry> entries;
    std::vector<std::string> names;  // for the list box, which doesn't clip them
};
ProgramState<GameList> games;

void changed() {
    games->names.clear();
    for (const GameListEntry& entry : games->entries)
        games->names.push_back(entry.name.substr(0, netLongestGameName));
    lobbyRefreshGameList();
}

template <class Test>
void removeIf(Test test) {
    if (std::erase_if(games->entries, test) > 0) changed();
}

}  // namespace

void gameListUpdate(std::string_view name, const SockAddress& address, bool hasPassword,
                    bool open) {
    if (name.empty()) name = "Fixed game name";
    const auto same = [&](const GameListEntry& entry) {
        return entry.name == name && entry.address.Equals(address);
    };
    if (!open) return removeIf(same);

    std::vector<GameListEntry>& entries = games->entries;
    if (const auto known = std::ranges::find_if(entries, same); known != entries.end()) {
        known->lastHeard = tickCount();
    } else if (entries.size() < mostGames) {
        entries.push_back({std::string(name), address, hasPassword, tickCount()});
        changed();
    }
}

void gameListExpire() {
    removeIf([](const GameListEntry& entry) { return tickCount() - entry.lastHeard > silenceMs; });
}

void gameListClear() {
    removeIf([](const GameListEntry&) { return true; });
}

const std::vector<std::string>& gameListNames() { return games->names; }

void gameListSelect(int index) {
    for (GameListEntry& entry : games->entries) entry.selected = index-- == 0;
}

int gameListSelected() {
    const auto found = std::ranges::find_if(games->entries, &GameListEntry::selected);
    return found == games->entries.end() ? -1 : int(found - games->entries.begin());
}

std::optional<SockAddress> gameListGetSelectedAddress() {
    const int index = gameListSelected();
    if (index < 0) return {};
    return games->entries[size_t(index)].address;
}
