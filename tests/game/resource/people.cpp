#include "game/resource/people.h"

#include "game/core/teams.h"
#include "game/resource/crew.h"
#include "game/resource/medical.h"
#include "tests/support/testship.h"

namespace {

using enum PeopleKind;
using Counts = std::array<int, 4>;

class People : public ShipTest {
protected:
    Ship* ship = addCruiser("Ember");
    PeopleGroup& crew = *ship->crew;
};

TEST_F(People, TransfersTakeTheHealthiestAndNoMoreThanThereAre) {
    struct Case {
        PeopleKind from, to;
        int count, moved;
        Counts after;
    };
    const Case cases[] = {
        {healthy, dead, 9, 5, {0, 2, 1, 8}},
        {all, dead, 6, 6, {0, 1, 1, 9}},
        {all, all, 7, 7, {1, 1, 2, 7}},
        {healthy, dead, -1, 0, {5, 2, 1, 3}},
        {PeopleKind{5}, dead, 1, 0, {5, 2, 1, 3}},
        {healthy, PeopleKind{-1}, 1, 0, {5, 2, 1, 3}},
    };
    for (const Case& row : cases) {
        PeopleGroup group{{5, 2, 1, 3}};
        EXPECT_EQ(PeopleTransfer(&group, row.from, row.to, row.count), row.moved);
        EXPECT_EQ(group.count, row.after) << &row - cases;
    }
    PeopleGroup from{{5, 2, 1, 3}}, to{{1, 0, 0, 0}};
    EXPECT_EQ(PeopleMove(&from, &to, all, 6), 6);
    EXPECT_EQ(to.count, (Counts{6, 1, 0, 0}));
}

TEST_F(People, APointOfDamageHurtsOnePerson) {
    EXPECT_FALSE(PeopleTakeDamage(&crew, 10));
    EXPECT_EQ(crew.count[0], 90);
    EXPECT_TRUE(crew.count[1] >= 1 && crew.count[2] >= 3 && crew.count[3] >= 4);
    EXPECT_TRUE(PeopleTakeDamage(&crew, 1e30f));
    EXPECT_FALSE(PeopleTakeDamage(&crew, 1));
    EXPECT_EQ(PeopleGetQuantity(&crew, all), 100);

    crew.count = {5000};
    for (int i = 0; i < 3000; ++i) PeopleTakeDamage(&crew, 0.3f);
    EXPECT_NEAR(crew.count[0], 4100, 90);
    EXPECT_NEAR(crew.count[3], 900 * 0.42, 60);
}

TEST_F(People, NewcomersDiluteExperienceAndEnemiesGetTheDifficulty) {
    crew = {.count = {60, 15, 5, 20}, .experience = 0.5f};
    EXPECT_FLOAT_EQ(shipGetCrewEfficiency(ship), 0.3f);
    shipRestorePeople(ship, ShipPeople::crew);
    EXPECT_EQ(crew.count, (Counts{100, 0, 0, 0}));
    shipEnemyCrewFactor() = 1.5f;
    shipStorePlayer(addShip("Player", {}, 1));
    EXPECT_FLOAT_EQ(shipGetCrewEfficiency(ship), 0.6f);
    teamSetRelationship(1, 0, teamEnemy);
    EXPECT_FLOAT_EQ(shipGetCrewEfficiency(ship), 0.9f);
}

TEST_F(People, TheSickBayHealsOrNeglectsByItsOutput) {
    struct Case {
        float output;
        double seconds;
        Counts after;
    };
    const Case cases[] = {
        {0.505f, 60, {50, 100, 50, 0}}, {0, 60, {0, 100, 100, 0}},  {-0.205f, 60, {0, 80, 96, 24}},
        {1, 1, {7, 100, 93, 0}},        {1.4f, 1, {7, 100, 93, 0}},
    };
    ship->security->marines.reset();
    for (const Case& row : cases) {
        crew.count = {0, 100, 100, 0};
        medicalInit(ship->medical);
        ship->medical->output = row.output;
        passTime(row.seconds);
        MedicalUpdate(ship->medical);
        EXPECT_EQ(crew.count, row.after) << row.output;
    }
    Ship* const other = addCruiser("Spark");
    PeopleGroup& marines = *shipGetMarines(other);
    marines.count = {0, 100, 0, 0};
    medicalInit(other->medical);
    other->medical->output = 1;
    passTime(60);
    MedicalUpdate(other->medical);
    EXPECT_GT(marines.count[0], 90);
}

}  // namespace
