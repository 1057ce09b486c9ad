#include "game/ship/systems/messages.h"

#include "base/random.h"
#include "game/core/bridge.h"
#include "game/ship/lifecycle.h"
#include "game/ship/messagequeue.h"
#include "game/ship/systems/lookup.h"
#include "tests/support/testship.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Messages : public ShipTest, public Bridge {
protected:
    Messages() {
        shipStorePlayer(player);
        bridgeInstall(this);
    }
    ~Messages() override { bridgeInstall(nullptr); }

    void historyAddText(std::string_view text) override { history.emplace_back(text); }
    // All that is queued, in the order in which it is played.
    std::vector<std::string> heard() {
        for (int i = 0; i < 5; ++i) shipMessageQueueUpdate();
        return std::exchange(history, {});
    }

    Ship *player = addCruiser("Ember"), *other = addCruiser("Fang");
    std::vector<std::string> history;
};

TEST_F(Messages, ComeFromTheNearestTableOrForOthersFromTheDefaults) {
    player->weaponGroups[0].name = player->weaponSystems[0]->name = "Lances";
    EXPECT_TRUE(shipSetMessage(player, "phasers", M_DEFAULT_DAMAGED, "Guns", "Hit!", "hit"));
    EXPECT_TRUE(shipSetMessage(nullptr, "warp", M_DEFAULT_DAMAGED, "Scan", "Their drive", "d"));
    const uint32_t seed = randGetSeed();
    resourceSayMessage(shipFindResource(player, "Fwd Phasers 1"), M_DEFAULT_DAMAGED);
    resourceSayMessage(player->warp, M_DEFAULT_DAMAGED);
    resourceSayMessage(other->warp, M_DEFAULT_DAMAGED);
    EXPECT_EQ(shipMessageQueue().front().soundFile, "hit.msf");
    EXPECT_THAT(heard(), ElementsAre("Guns:  Hit!"));
    other->flags.set(ShipState::friendly);
    resourceSayMessage(other->warp, M_DEFAULT_DAMAGED);
    EXPECT_THAT(heard(), ElementsAre("Scan:  Their drive"));
    EXPECT_EQ(randGetSeed(), seed);

    const ShipLoadingScope loading;
    resourceSayMessage(other->warp, M_DEFAULT_DAMAGED);
    EXPECT_THAT(heard(), IsEmpty());
}

TEST_F(Messages, UrgentOnesGoFirstAndRepeatsAndStaleOnesAreDropped) {
    for (const char* system : {"Shields", "ShieldAft"})
        for (int row : {M_DEFAULT_DAMAGED, M_DEFAULT_DESTROYED, M_DEFAULT_ONLINE})
            shipSetMessage(player, system, row, system, std::to_string(row), "");
    player->ShieldAft->priority = 10;
    for (int row : {M_DEFAULT_ONLINE, M_DEFAULT_DAMAGED, M_DEFAULT_DAMAGED})
        resourceSayMessage(player->shields, row);
    resourceSayMessage(player->ShieldAft, M_DEFAULT_ONLINE);
    resourceSayMessage(player->ShieldAft, M_DEFAULT_DAMAGED);
    EXPECT_THAT(heard(), ElementsAre("Shields:  3", "ShieldAft:  3", "Shields:  6"));

    resourceSayMessage(player->shields, M_DEFAULT_DESTROYED);
    EXPECT_EQ(shipMessageQueue().front().soundFile, "") << "it has no voice";
    passTime(1.1);
    EXPECT_THAT(heard(), IsEmpty());
}

TEST_F(Messages, RowsAndSystemsThatAreNoneStoreNothing) {
    for (int row : {-1, 4096}) EXPECT_FALSE(shipSetMessage(player, "Warp", row, "a", "b", "c"));
    EXPECT_FALSE(shipSetMessage(player, "Teapot", 1, "a", "b", "c"));
    EXPECT_TRUE(shipSetMessage(player, "Warp", 4095, "a", "b", "c"));
    for (int row : {-1, 20, 5000}) resourceSayMessage(player->warp, row);
    EXPECT_THAT(heard(), IsEmpty());
}

}  // namespace
