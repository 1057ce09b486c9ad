#include "game/ship/load/defaultcurves.h"
#include "tests/game/ship/load/yard.h"

#include <cmath>

namespace {

class Defaults : public Yard {
protected:
    static void read(const std::string& text) {
        freeDefaultResourceParameters();
        readShipDefaultText(text, "defaults");
    }
    // Each record can be told by its plow.
    static std::string record(const std::string& head, int plow) {
        const std::string curve = ": " + std::to_string(plow) + ": 1: 100: 2: 1: 1: 1: 1\n";
        return head + "\nOutputParams" + curve + "ChargeRateParams" + curve + "MaxChargeParams" +
               curve;
    }
};

}  // namespace

TEST_F(Defaults, WhatEndsTheReading) {
    const struct {
        std::string text;
        double range;
    } cases[] = {
        {"  maxtractorrange: 7\n#\n", 7},
        {"#" + std::string(400, 'x') + "\nMaxTractorRange: 7\n#\n", 7},
        {"MaxTractorRange : 7\n#\n", 0},
        {"MaxTractorRange: 7\n", 0},
        {"\nMaxTractorRange: 7\n#\n", 0},
        {"ScannerParameters: 0: 50: 100: 0.1\nMaxTractorRange: 7\n#\n", 0},
        {"ScannerParameters: 5: 5: 5: 0.1\nMaxTractorRange: 7\n#\n", 0},
        {"BeginResourceParameters:\n\nMaxTractorRange: 7\n#\n", 7},
        {"BeginResourceParameters:\nWarp:\nOutputParams: y: 0:1:2:3:4:5:6:7\nMaxTractorRange: "
         "7\n#\n",
         0},
    };
    for (const auto& [text, range] : cases) {
        read(text);
        EXPECT_EQ(shipDefaults().MaxTractorRange, range) << text;
    }
}

TEST_F(Defaults, TheScannerCurvePassesThroughItsMiddle) {
    read("ScannerParameters: 100: 300: 1100: 0.2\nAIMaxTimeInSecWithAGlimpse: 5\n#\n");
    const ScannerCurve& curve = shipDefaults().scanner;
    EXPECT_NEAR(std::log(1 + 200 * curve.slope) * curve.inverseLnY, 0.5, 1e-9);
    EXPECT_EQ(shipDefaults().aiGlimpse.MaxTimeInSecWithAGlimpse, 5);
    EXPECT_EQ(shipDefaults().glimpse.MaxTimeInSecWithAGlimpse, 30);
}

TEST_F(Defaults, FillWhatADefinitionLeavesUnset) {
    read(
        "TractorDistance: 900\nDamageParameters: gun: 0.5: 0.25: 0.1\nDamageParameters: Gun: 1: 1: "
        "1\n"
        "BeginResourceParameters:\n" +
        record("Top: LEAVESONLY", 1) + record("Top: nonsense", 2) +
        record("Other: CHILDRENONLY", 3) + record("Named: NODEONLY", 4) +
        "EndResourceParameters:\n#\n");
    const Ship* const ship = build(
        node("Top") + node("Bank(Top)") + node("Gun(Bank)") + node("D01(Gun)") + node("Other") +
        node("Child(Other)") + node("Named(Other)") + node("Own(Other)") + node("Transporter") +
        node("Pad(Transporter)") + "ResourceOutputFunctionParams: Own: 9: 1: 100: 2: 1: 1: 1: 1\n");
    for (const auto& [name, plow] : {std::pair("Top", 2),
                                     {"Bank", 2},
                                     {"Gun", 1},
                                     {"D01", 0},
                                     {"Other", 0},
                                     {"Child", 3},
                                     {"Named", 4},
                                     {"Own", 9}})
        EXPECT_EQ(shipFindResource(ship, name)->outputParams.plow, plow) << name;
    EXPECT_EQ(shipFindResource(ship, "Own")->maxChargeParams.plow, 3);
    EXPECT_EQ(shipFindResource(ship, "Gun")->damageParams.toParent, 0.5f);
    EXPECT_EQ(ship->tractorDistance, 900);
    EXPECT_TRUE(shipFindResource(ship, "Pad")->has(ResourceFlag::cloakBlocked));
    EXPECT_FALSE(shipFindResource(ship, "Gun")->has(ResourceFlag::cloakBlocked));

    EXPECT_THAT(shipDumpResourceTreeResourceParams(ship),
                testing::HasSubstr("\n  Gun\n      output     plow    1.0 olow     1.00"));
    EXPECT_THAT(shipDumpResourceTreePowerUsage(ship), testing::HasSubstr("\n  Gun wants power"));
    EXPECT_THAT(folder.written("junk.txt"), testing::HasSubstr("\nGun wants power"));
}
