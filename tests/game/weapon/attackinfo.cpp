#include "game/weapon/attackinfo.h"

#include "game/ai/gunnery/bearing.h"
#include "game/ai/gunnery/targetvalue.h"
#include "game/weapon/attackfile.h"
#include "tests/game/weapon/range.h"

#include <chrono>
#include <thread>

class AttackPoints : public Range {
protected:
    AttackPoints() {
        armBeam(ship);
        ship->warp->paintObjects.push_back({ship->scenes[0].scene->objects[0], {aft}, {}, {}});
        shipInitResourceTargetValues(ship);
    }

    Ship* ship = addBox("Box", {500, 0, 0});
};

TEST_F(AttackPoints, KnowWhatCanBeSeenAndWhatBearsOnThem) {
    matrixRotationY(ship->object->orientation, 2);
    const std::vector<AttackInfo> points = attackInfoScan(ship);
    ASSERT_EQ(points.size(), 26u);
    const AttackInfo &before = points[21], &behind = points[20];
    EXPECT_EQ(before.point, DVector(0, 0, 3174));
    EXPECT_EQ(before.nearestPolygon, fore);
    EXPECT_EQ(before.mounts[0], std::vector{0});
    EXPECT_EQ(before.targets.size(), 1u);
    EXPECT_NEAR(vec3dLength(before.PointInShipFrame(ship) - DVector(0, 0, 100)), 0, 0.01);
    EXPECT_EQ(points[11].closeMounts[0], std::vector{0}) << "45 degrees above";

    EXPECT_TRUE(behind.mounts[0].empty());
    ASSERT_EQ(behind.targets.size(), 2u);
    for (const RTargetInfo& target : behind.targets)
        EXPECT_EQ(target.GetShield(ship), ship->ShieldAft);
    EXPECT_EQ(attackInfoBestPoint(ship, &behind)->GetResource(ship), ship->hull);
    ship->hull->flags.set(ResourceFlag::destroyed);
    EXPECT_EQ(attackInfoBestPoint(ship, &behind)->GetResource(ship), ship->warp);
}

TEST_F(AttackPoints, AFileIsReadBackwardsAndOnlyIfItFits) {
    const std::vector<AttackInfo> scanned = attackInfoScan(ship);
    const Bytes file = attackFileEncode(scanned);
    std::vector<AttackInfo> read = attackFileDecode(file).value();
    EXPECT_EQ(read.front().point, DVector(3174, 0, 0));
    EXPECT_EQ(attackFileDecode(attackFileEncode(read))->at(20), scanned[20]);
    EXPECT_TRUE(attackFileIsValidFor(read, ship));
    EXPECT_FALSE(attackFileDecode(std::span(file).first(file.size() - 1)));
    EXPECT_FALSE(attackFileDecode(Bytes{0, 113, 0, 0}));
    EXPECT_TRUE(attackFileDecode(Bytes{0, 114, 255, 255})->empty());

    void (*const faults[])(AttackInfo&) = {
        [](AttackInfo& info) { info.closeMounts[0] = {1}; },
        [](AttackInfo& info) { info.nearestPolygon = 6; },
        [](AttackInfo& info) { info.targets[0].path.indices[0] = 999; },
        [](AttackInfo& info) { info.targets[0].path.indices[0] = -1; },
        [](AttackInfo& info) { info.targets[0].shield = 6; }};
    for (const auto spoil : faults) {
        AttackInfo info = scanned[0];
        spoil(info);
        EXPECT_FALSE(info.IsValidFor(ship));
    }
}

TEST_F(AttackPoints, AreScannedOnceUntilTheClassChanges) {
    OpenDataFolder folder;
    ship->folderName = "box";
    folder.put("ships/box/box.shp", "");
    const auto wasScanned = [&] {
        attackFilesFreeAll();
        return shipGetAttackInfo(ship).front().point.x < 0;
    };
    EXPECT_TRUE(wasScanned());
    EXPECT_FALSE(wasScanned());
    std::this_thread::sleep_for(std::chrono::milliseconds(20));  // file times are coarse
    folder.put("ships/box/high/box.lwo", "");
    EXPECT_TRUE(wasScanned());
}
