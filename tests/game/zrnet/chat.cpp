// Chat and response times, between the machines of one process.
#include "game/zrnet/chat.h"

#include "game/core/config.h"
#include "game/zrnet/lobby/slots.h"
#include "game/zrnet/ping.h"
#include "tests/support/datafolder.h"
#include "tests/support/netmachines.h"
#include "tests/support/testship.h"
#include "Wbx/database.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// The host and Bob are one team. The chat's own state is the host's.
class Chat : public ShipTest {
protected:
    Chat() { net.startGame(); }

    void type(std::string_view keys) {
        for (const char key : keys) host.run([key] { return chatHandleKey(key); });
        net.settle();
    }
    std::string takeListeners() {
        std::string names;
        if (!std::exchange(ann.heard, {}).empty()) names += "Ann";
        if (!std::exchange(bob.heard, {}).empty()) names += "Bob";
        return names;
    }
    std::vector<std::string> log() { return host.run(chatLogLines); }

    NetMachines net;
    NetMachine &host = net.host(), &ann = net.join("Ann"), &bob = net.join("Bob");
};

}  // namespace

TEST_F(Chat, ModesGoRoundAndChooseWhoHears) {
    for (const std::string_view expected : {"AnnBob", "Bob", "Ann", "Ann", "Bob", "AnnBob"}) {
        type(chatIsEntryMode() ? "hi\r" : "\rhi\r");
        EXPECT_EQ(takeListeners(), expected);
        host.run(chatCycleMode);
    }
}

// A slot may be somebody else's in the next game, or nobody's.
TEST_F(Chat, WhoeverWasChosenAndHasLeftIsForgotten) {
    const auto say = [this] {
        host.run([] { chatSendMacro(0); });
        type("\rhi\r");
        return takeListeners();
    };
    for (const auto leave :
         {+[] { playerSlot(1).playerName = "Eve"; }, +[] { slotResetToOpen(1); }}) {
        for (int i = 0; i < 3; ++i) host.run(chatCycleMode);
        host.run([] { chatProgramMacro(0); });
        type("Psst\r");
        host.run(chatLogFree);
        EXPECT_EQ(say(), "Ann");
        EXPECT_THAT(log(), ElementsAre("Host: Psst", "Host: hi"));
        host.run(chatLogFree);
        host.run(leave);
        EXPECT_THAT(say(), HasSubstr("Bob"));
        EXPECT_THAT(log(), ElementsAre("Host: hi"));
    }
    host.run([] { chatSendPrivate("Who?", noSlot); });
    EXPECT_EQ(log().size(), 1u);
}

TEST_F(Chat, TheLineIsEditedAndTheLogKeepsFourForTenSeconds) {
    type("\r\bab\bc%\r");
    type("\r" + std::string(60, 'x') + "\r");
    type("\r\r");
    EXPECT_THAT(log(), ElementsAre("Host: ac", "Host: " + std::string(54, 'x')));

    net.wait(5000);
    for (const char* line : {"1", "2", "3"}) host.run([line] { chatLogAdd(line); });
    EXPECT_EQ(log().size(), 4u);
    net.wait(9700);
    EXPECT_THAT(log(), ElementsAre("1", "2", "3"));
    net.wait(0);
    EXPECT_THAT(log(), IsEmpty());

    EXPECT_EQ(chatHandleKey('\r'), 0) << "outside a network game";
    EXPECT_EQ(chatHandleKey(344), -1);
}

TEST_F(Chat, AMacroIsWrittenWhenProgrammedAndNotWhenRead) {
    DataFolder folder;
    ASSERT_TRUE(dbOpen(std::nullopt, "", ""));
    const auto stored = [] {
        std::string lines;
        (void)configForEach("options.cfg", [&](std::string_view key, std::string_view value) {
            lines += std::string(key) + '=' + std::string(value) + ';';
        });
        return lines;
    };
    chatSetMacro(0, "EYield");
    host.run(chatCycleMode);
    chatProgramMacro(1);
    type("Help\r");
    EXPECT_EQ(takeListeners(), "");
    EXPECT_EQ(stored(), "chat1=THelp;");

    for (const auto& [macro, expected] : {std::pair{0, "Ann"}, {1, "Bob"}, {2, ""}, {4, ""}}) {
        host.run([macro] { chatSendMacro(macro); });
        net.settle();
        EXPECT_EQ(takeListeners(), expected);
    }
    EXPECT_THAT(log(), ElementsAre("Host: Yield", "Host: Help"));
    dbCloseAll();
}

TEST_F(Chat, TheRadioGarblesByDistanceAndDamage) {
    shipStorePlayer(addShip("Here"));
    const struct {
        bool byRadio;
        float distance, efficiency;
        int percentLost;
    } cases[] = {{false, 60000, 0, 0}, {true, 2000, 1, 0},      {true, 60000, 1, 60},
                 {true, 40000, 1, 10}, {true, 20000, 0.4f, 30}, {true, 2000, 0, 100}};
    for (int id = 0x01000001; const auto& row : cases) {
        shipSetId(addShip("There", {0, 0, row.distance}), ++id);
        Packet packet(NetMessage::chat);
        packet.WriteInt(2).WriteBool(row.byRadio).WriteInt(id).WriteFloat(row.efficiency);
        packet.WriteString(std::string(250, ' '));
        host.run([&] { chatOnMessage(1, packet); });
        const std::string line = log().back();
        ASSERT_TRUE(line.starts_with("Ann: ")) << "whatever slot it names";
        const double lost = static_cast<double>(251 - std::ranges::count(line, ' ')) / 2.5;
        EXPECT_NEAR(lost, row.percentLost, row.percentLost % 100 == 0 ? 0 : 9) << row.distance;
    }
}

TEST_F(Chat, ResponseTimesAreMeasuredOnlyWhileShown) {
    host.session.slots[2].locked = false;
    ann.onMessage = pingOnRequest;
    host.onMessage = pingOnReply;
    const auto askedAfter = [this](uint32_t milliseconds) {
        net.wait(milliseconds);
        host.run(pingService);
        net.settle();
        return takeListeners();
    };
    EXPECT_EQ(askedAfter(0), "");
    netTogglePingDisplay();
    EXPECT_EQ(askedAfter(0), "Ann") << "Bob has not locked";
    EXPECT_EQ(pingRoundTrip(1), 20);
    EXPECT_EQ(askedAfter(4000), "");

    ann.onMessage = {};
    EXPECT_EQ(askedAfter(1000), "Ann");
    EXPECT_EQ(askedAfter(6000), "") << "the last one is still open";
    pingReset(1);
    EXPECT_EQ(askedAfter(0), "Ann");
}
