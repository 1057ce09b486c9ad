// What scripts can't see of the science station, and the scan readouts.
#include "game/ai/combat/evaluation.h"
#include "game/bridge/blips.h"
#include "game/core/teams.h"
#include "game/resource/crew.h"
#include "game/screen/namedwindows.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/scan.h"
#include "game/station/science/details.h"
#include "game/station/science/display.h"
#include "game/station/science/readouts.h"
#include "game/station/science/scopes.h"
#include "game/station/space/editbodies.h"
#include "game/station/space/editsystem.h"
#include "game/station/space/planetattr.h"
#include "game/world/galaxy/bodyclass.h"
#include "game/world/galaxy/sysfile.h"
#include "game/world/objects.h"
#include "tests/support/ownscreen.h"

namespace {

using testing::ElementsAre;
using testing::StartsWith;
using Texts = std::vector<std::string>;

Texts textsOf(const ScanReadout& readout, size_t first = 0) {
    Texts texts;
    for (size_t i = first; i < readout.lines.size(); ++i) texts.push_back(readout.lines[i].text);
    return texts;
}

Ship& placeOther(const Vector& at) {
    Ship& other = *loadShipSystems("dcru", 1, at.x, at.y, at.z);
    other.location = shipGetPlayer()->location;
    return other;
}

// The level rises evenly with the scanners' output.
void setLevel(const Ship& other, float level) {
    Ship* const own = shipGetPlayer();
    const auto at = [&](float output) {
        own->scanners->output = output;
        return shipDetectionLevel(own, &other);
    };
    const float low = at(10), slope = (at(20) - low) / 10;
    ASSERT_NEAR(at(10 + (level - low) / slope), level, 0.01);
}

TEST(ScienceStation, ListsAScriptsLinesBehindItsOwnUntilTheContactChanges) {
    Stage stage(Stage::Source{"include \"shared/command.script\"\ntakeCommand()\nwait 60000",
                              "0.1 key 9\n0.2 key 6\n0.7 click 174 246\n1.0 click 275 306\n"
                              "1.3 key Esc"});
    stage.at(0.6, [] {
        for (const int line : {10, 5, 0, 21}) scienceSetScanLine(line, std::string(70, 'x'));
        const Texts lines = scienceDetailLines();
        ASSERT_EQ(lines.size(), 14u);
        EXPECT_THAT(
            Texts(lines.begin(), lines.begin() + 5),
            ElementsAre("Prism", StartsWith("Range: "), StartsWith("Lifeforms: "), "ECM: OFF", ""));
        EXPECT_EQ(lines[8], std::string(63, 'x'));
        shipSetSubtarget(shipGetPlayer(), shipTargetShip(shipGetPlayer())->warp);
    });
    stage.at(1.25, [] {
        EXPECT_EQ(scienceDetailLines(), Texts(4));
        EXPECT_FALSE(shipGetPlayer()->subtarget);
        EXPECT_EQ(shipGetPlayer()->ProbeCount, 5) << "no probe without a target";
    });
    stage.at(1.5, [] {
        scienceSetScanLine(1, "too late");
        EXPECT_EQ(scienceDetailLines(), Texts());
    });
    stage.endAt(1.6);
    EXPECT_EQ(stage.run().failure, "");
}

// Its choice stands for four seconds more on the bridge.
TEST(ScienceStation, KeepsItsContactThoughAnotherEnemyIsNearer) {
    Stage stage(Stage::Source{R"(include "shared/command.script"
                                 takeCommand()
                                 place("Crysand Freighter", "Nearer", 2, 0, 0, 2000)
                                 wait 60000)",
                              "0.1 key 9\n0.2 key 6\n5 key Esc"});
    stage.setFrameRate(20);
    const auto target = [] { return shipTargetShip(shipGetPlayer())->name; };
    stage.at(8, [=] { EXPECT_EQ(target(), "Prism"); });
    stage.at(9.5, [=] { EXPECT_EQ(target(), "Nearer"); });
    stage.endAt(9.6);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Scopes, PlotTheDirectionsOfWhatTheShipKnows) {
    OwnScreen().run([] {
        Ship& own = *shipGetPlayer();
        objectSetAngles(own.object, 0, 0, 0);
        own.scanMode = 0;
        Ship& other = placeOther({3000, 0, 4000});
        other.team = own.team + 1;
        teamSetRelationship(own.team, other.team, teamEnemy);
        stageFrame();
        other.flags.set(ShipState::identified);
        const auto dot = [&] {
            for (const ScopeDot& one : scienceScopeDots(own))
                if (one.ship == &other) return std::vector{one.x, one.y, one.color};
            return std::vector<int>();
        };
        const auto dotAt = [&](const Vector& place) {
            other.object->position = own.object->position + place;
            return dot();
        };
        EXPECT_THAT(dotAt({3000, 0, 4000}), ElementsAre(220 + 24, 135, 0x7C00));
        EXPECT_THAT(dotAt({0, 4000, -3000}), ElementsAre(99, 135 - 32, 0x7C00));
        other.team = own.team;
        EXPECT_THAT(dotAt({0, 0, 20001}), ElementsAre());
        EXPECT_THAT(dotAt({}), ElementsAre(99, 135, 0x1F));

        for (const ShipState state : {ShipState::hidden, ShipState::unscannable}) {
            other.flags.set(state);
            EXPECT_THAT(dot(), ElementsAre());
            other.flags.clear(state);
        }
        other.location.system[0] ^= 1;
        EXPECT_THAT(dot(), ElementsAre());
        other.location = own.location;

        own.scanners->flags.clear(ResourceFlag::online);
        other.flags.clear(ShipState::identified);
        EXPECT_THAT(dot(), ElementsAre(99, 135, 0x6318)) << "friends tell where they are";
        other.team = own.team + 1;
        EXPECT_THAT(dot(), ElementsAre());
    });
}

TEST(ScanReadout, OfAShipGrowsAndSteadiesWithTheLock) {
    OwnScreen().run([] {
        Ship &own = *shipGetPlayer(), &other = placeOther({0, 0, 6000});
        stageFrame();
        other.object->localVelocity = {0, 0, 1000};
        for (Resource* drive : {other.impulse, other.warp}) {
            drive->efficiency = 0.625f;
            drive->flags.set(ResourceFlag::online);
        }
        const auto variants = [&](size_t line, const Resource* system) {
            std::set<std::string> seen;
            for (int i = 0; i < 20; ++i)
                seen.insert(scanReadShip(own, other, system).lines.at(line).text);
            return seen.size();
        };
        constexpr size_t speed = 1, mass = 3, system = 5, efficiency = 7;

        setLevel(other, 0.4f);
        EXPECT_THAT(textsOf(scanReadShip(own, other, other.warp), system),
                    ElementsAre("Signal too weak", "to read its systems"));
        EXPECT_GT(variants(speed, nullptr), 1u);
        setLevel(other, 0.75f);
        EXPECT_EQ(variants(speed, nullptr), 1u);
        EXPECT_GT(variants(mass, nullptr), 1u);
        EXPECT_GT(variants(efficiency, other.warp), 1u);
        EXPECT_EQ(variants(efficiency, other.impulse), 1u);

        setLevel(other, 2);
        const auto linesOf = [&](const Resource* selected, ScanColor color) {
            const ScanReadout readout = scanReadShip(own, other, selected);
            EXPECT_EQ(readout.lines.back().color, color) << selected->name;
            return textsOf(readout, system);
        };
        other.warp->flags.set(ResourceFlag::underRepair);
        EXPECT_THAT(linesOf(other.warp, ScanColor::yellow),
                    ElementsAre("Warp:", " Online", " Efficiency: 62%", " Under repair"));
        other.warp->flags.clear(ResourceFlag::online);
        EXPECT_THAT(linesOf(other.warp, ScanColor::blue), ElementsAre("Warp:", " Offline"));
        other.hull->flags.clear(ResourceFlag::online);
        EXPECT_THAT(linesOf(other.hull, ScanColor::blue), ElementsAre("Hull:", " Integrity: 100%"));
        other.hull->flags.clear(ResourceFlag::working);
        EXPECT_THAT(linesOf(other.hull, ScanColor::red), ElementsAre("Hull:", " Breached"));

        const ScanReadout self = scanReadShip(own, own, nullptr);
        EXPECT_EQ(self.title, "Own");
        EXPECT_THAT(self.lines.at(0).text, StartsWith("Speed"));
    });
}

TEST(ScanReadout, OfABodyTellsItsClassAndFromNearItsPeople) {
    OwnScreen().run([] {
        Ship& own = *shipGetPlayer();
        WorldObject& body = *syseditHomestar();
        const auto linesAs = [&](ObjectType type, int number, int texture, int people = 0) {
            body.type = type;
            body.userData->classCode = bodyClassPack(people, number, texture);
            return scanBodyLines(body);
        };
        using enum ObjectType;
        EXPECT_THAT(linesAs(sun, 0, 3),
                    ElementsAre(StartsWith("Mass: 654498"), "Size: 500000000k", "Class: Supergiant",
                                "Spectrum: K", "Heat: 4500K"));
        EXPECT_THAT(linesAs(sun, 6, 7),
                    ElementsAre("Mass: 65449Ku", "Size: 5000k", "Class: White dwarf",
                                "Spectrum: None", "Heat: 30000K"));
        EXPECT_THAT(linesAs(planet, 7, 8),
                    ElementsAre("Mass: 8377u", "Size: 2000k", "Class: ", "Surface: ", "Air: "));
        EXPECT_THAT(linesAs(planet, 14, 17),
                    ElementsAre("Mass: 8181Mu", "Size: 250000k", "Class: Huge giant",
                                "Surface: Storms", "Air: Ammonia"));
        EXPECT_THAT(linesAs(planet, 10, 13, planetAttrPack(4, 0, 3)),
                    ElementsAre("Mass: 5751Ku", "Size: 13000k", "Class: Rocky", "Surface: Water",
                                "Air: Oxygen"));

        const auto readFrom = [&](float gap) {
            const float centres = gap + body.object->radius + own.object->radius;
            own.object->position = body.object->position + Vector{0, 0, centres};
            return scanReadObject(own, body);
        };
        EXPECT_THAT(textsOf(readFrom(12000), 6), ElementsAre("Liege: Dask", "Life: Animals"));
        EXPECT_EQ(readFrom(13000).lines.size(), 6u);
        EXPECT_THAT(textsOf(readFrom(150500)), ElementsAre("Out of reach", "of the sensors"));
        scanEditorMode() = true;
        EXPECT_EQ(readFrom(150500).lines.at(0).text, "Range: 150k");
        EXPECT_EQ(readFrom(150500).lines.size(), 8u);
    });
}

TEST(ScienceDisplay, DrawsTheReadoutOfWhatIsTheTarget) {
    OwnScreen().run([] {
        Ship* const own = shipGetPlayer();
        const auto pixels = [&] {
            scienceRefreshTarget(own);
            std::vector<uint8_t> box;
            for (int y = 219; y < 331; ++y)
                std::copy_n(nwinGetBuffer() + y * nwinGetWidth() + 514, 110, back_inserter(box));
            return box;
        };
        std::set seen{pixels()};
        shipSetTargetObject(own, &placeOther({0, 0, 6000}));
        seen.insert(pixels());
        shipSetTargetObject(own, syseditHomestar());
        seen.insert(pixels());
        EXPECT_EQ(seen.size(), 3u);
    });
}

}  // namespace
