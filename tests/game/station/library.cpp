// The library's files and registry, what the small world has in it, and the station that shows it.
#include "game/station/library.h"

#include "base/text.h"
#include "engine3d/light.h"
#include "game/bridge/viewer.h"
#include "game/core/files.h"
#include "game/ship/load/classes.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/curves.h"
#include "game/station/space/map.h"
#include "game/world/galaxy/starsystem.h"
#include "tests/support/datafolder.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

using Texts = std::vector<std::string>;

TEST(LibraryFiles, IndexLinesAreWholeAndHaveAFile) {
    const std::string longTopic(200, 'x');
    std::vector<int> bad;
    Texts read;
    for (const auto& line : libraryReadIndex(
             "A: a.dbe\r\nno colon\nB:\n\n\"C\" more:c\n\"D:E\":d\n" + longTopic + ":f",
             [&](int number) { bad.push_back(number); }))
        read.push_back(line.topic + "|" + line.file);
    EXPECT_EQ(read, (Texts{"A| a.dbe", "C|c", "D|E\":d", longTopic + "|f"}));
    EXPECT_EQ(bad, (std::vector{2, 3}));
}

TEST(LibraryFiles, ATopicIsReadOrRefused) {
    std::string fault;
    const auto entry = libraryReadTopic(
        "TOPIC: \"Law\" \r\ntype: Planet\ndata:  Ice World\ncrossref: a , \"b, c\" d,  \"e, f\n"
        "text: one  \ntwo\n three\n \nnot this",
        "law", fault);
    ASSERT_TRUE(entry) << fault;
    EXPECT_EQ(entry->kind, LibraryKind::planet);
    EXPECT_EQ(entry->data, "Ice World");
    EXPECT_EQ(entry->crossRefs, (Texts{"a ", "b, c", "e, f"}));
    EXPECT_EQ(entry->text, "onetwo three");

    const std::pair<const char*, const char*> cases[] = {
        {"topic: Law\ntype: none\ncrossref:\ntext: a", ""},
        {"topic: Law\ntype: none\ndata whatever\ncrossref:\ntext: a", ""},
        {"topic: Law\ntype: song\ncrossref:\ntext: a",
         "Badly formed database: read crossref:, expected data"},
        {"topic: Law\ntype: none\ncrossref:", "Badly formed database: read , expected text"},
        {"topic: Ore\n", "Error, topic law not equal to topic Ore in database file"}};
    for (const auto& [text, expected] : cases) {
        EXPECT_EQ(libraryReadTopic(text, "law", fault).has_value(), !*expected) << text;
        EXPECT_EQ(fault, expected);
    }
}

TEST(LibraryFiles, TextIsBrokenAtMarksBlanksOrAnywhere) {
    const std::pair<const char*, Texts> cases[] = {{"ab cd ef", {"ab cd", "ef"}},
                                                   {"a bcdef", {"a", "bcdef"}},
                                                   {"abcdefghijk", {"abcde", "fghij", "k"}},
                                                   {"a##abcde#b", {"a", "", "abcde", "b"}},
                                                   {"WW", {"W", "W"}}};
    for (const auto& [text, lines] : cases)
        EXPECT_EQ(libraryLayOutText(text, 5, [](char c) { return c == 'W' ? 9 : 1; }), lines);
}

TEST(Library, AScriptsEntryHidesTheIndexedOne) {
    const OpenDataFolder folder;
    folder.put("library/indexe.dbi", "law:old/law.dbx\nZinc:zinc.dbe\n");
    folder.put("library/old/law.dbe", "topic: Law\ntype: none\ncrossref: Zinc\ntext: on disk");
    const std::string name(40, 'n');
    EXPECT_FALSE(libraryAddEntry(name, "a", "b", "", 0));
    ASSERT_TRUE(libraryCreate(name));
    EXPECT_FALSE(libraryCreate(textUpper(name)));
    ASSERT_TRUE(librarySetDatabaseLocation(name, ""));
    EXPECT_EQ(libraryGetCrossRefs(name, "LAW"), Texts{"Zinc"});
    EXPECT_FALSE(libraryGetEntry(name, "Zinc"));

    libraryAddEntry(name, "Law", "new", "x.gfx", 4);
    libraryAddEntry(name, "apple", "", "ignored", 0);
    EXPECT_TRUE(libraryAddCrossRef(name, "law", "apple"));
    EXPECT_EQ(libraryGetTopics(name), (Texts{"apple", "Law", "Zinc"}));
    EXPECT_EQ(libraryGetEntry(name, "law")->kind, LibraryKind::image);
    EXPECT_EQ(libraryGetCrossRefs(name, "law"), Texts{"apple"});

    EXPECT_TRUE(libraryDeleteEntry(name, "LAW"));
    EXPECT_EQ(libraryGetTopics(name), (Texts{"apple", "Zinc"}));
    EXPECT_EQ(libraryGetEntry(name, "law")->text, "on disk");
    EXPECT_TRUE(libraryDelete(name));
    EXPECT_EQ(libraryGetTopics(name), Texts{});
}

bool canBeShown(const LibraryEntry& entry) {
    switch (entry.kind) {
        case LibraryKind::ship:
        case LibraryKind::planet:
            return shipClassFindIndex(entry.data) >= 0;
        case LibraryKind::system:
            return systemFindByName(entry.data);
        default:
            return entry.kind == LibraryKind::none || fileExists(mainResolvePath(entry.data));
    }
}

Stage::Source inLibrary(const std::string& script, const std::string& cues) {
    return {"include \"shared/visits.script\"\nsitDown()\n" + script + "\nwait 60000",
            "0.1 key 9\n0.3 key 8\n" + cues};
}

TEST(LibraryStation, EveryTopicOfTheSmallWorldLeadsSomewhere) {
    Stage stage(inLibrary("", ""));
    size_t count = 0;
    stage.at(0.5, [&] {
        for (const std::string& topic : libraryGetTopics(mainLibrary)) {
            const auto entry = libraryGetEntry(mainLibrary, topic);
            ASSERT_TRUE(entry && canBeShown(*entry)) << topic;
            for (const std::string& other : entry->crossRefs)
                EXPECT_TRUE(libraryGetEntry(mainLibrary, other)) << topic << ": " << other;
            ++count;
        }
    });
    stage.endAt(0.6);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_GT(count, 30u);
}

// The number after this word, in which a comma parts the thousands; 0 when there is none.
float numberAfter(const std::string& word, std::string text) {
    std::erase(text, ',');
    const size_t place = text.find(word + " ");
    return place == text.npos ? 0 : std::strtof(text.c_str() + place + word.size(), nullptr);
}

TEST(LibraryStation, ItsNumbersAreThoseOfTheFleet) {
    constexpr struct {
        const char *topic, *carrier;
        size_t group;
    } arms[] = {{"Beams", "Dask Cruiser", 0},
                {"Bolts", "Varkesh Cruiser", 0},
                {"Torpedoes", "Varkesh Cruiser", 1},
                {"Guided Torpedoes", "Nolvari Cruiser", 1}};
    const auto load = [](const std::string& name) {
        return loadShipSystems(shipClasses()[size_t(shipClassFindIndex(name))].fileName, 0, 0, 0,
                               0);
    };
    Stage stage(inLibrary("", ""));
    int count = 0;
    stage.at(0.5, [&] {
        for (const auto& [topic, carrier, group] : arms) {
            Ship* const ship = load(carrier);
            const std::string text = libraryGetEntry(mainLibrary, topic)->text;
            EXPECT_EQ(numberAfter("Damage", text), ship->weaponGroups[group].damage) << topic;
            EXPECT_EQ(numberAfter("Range", text), ship->weaponGroups[group].range) << topic;
            shipDelete(ship);
        }
        for (const std::string& topic : libraryGetTopics(mainLibrary)) {
            const auto entry = libraryGetEntry(mainLibrary, topic);
            if (entry->kind != LibraryKind::ship) continue;
            Ship* const ship = load(entry->data);
            EXPECT_NEAR(numberAfter("Hull", entry->text), 1 / ship->hull->damageModifier, 1)
                << topic;
            EXPECT_EQ(numberAfter("Speed", entry->text), ship->MaxVelocity) << topic;
            if (const float shields = numberAfter("Shields", entry->text); shields > 0) {
                EXPECT_EQ(shields, resourceGetMaxChargeCapacity(ship->ShieldAft)) << topic;
            }
            shipDelete(ship);
            ++count;
        }
    });
    stage.endAt(0.6);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_EQ(count, 9);
}

TEST(LibraryStation, AModelIsTurnedAndLitButIsNoPartOfTheWorld) {
    Stage stage(
        inLibrary("addlibentry(\"main\", \"A\", \"a\", \"Varkesh Cruiser\", 3)\n"
                  "critical proc meet(other) {}\n"
                  "while 1 { IterateOver(1, meet)  wait 10 }",
                  "0.5 click 60 134\n1 point 408 413\n1.1 left 0.2\n"
                  "1.5 point 543 426\n1.6 left 0.3\n1.7 point 630 426\n2.2 key Esc"));
    const auto present = [] {
        std::vector<const Ship*> all;
        for (const Ship& ship : ships()) all.push_back(&ship);
        return all;
    };
    std::vector<const Ship*> before;
    float ambient = 0;
    stage.at(0.2, [&] {
        before = present();
        ambient = lightGetAmbient();
    });
    stage.at(1.2, [&] {
        ASSERT_TRUE(viewerGetModel());
        EXPECT_EQ(viewerGetRotation(), (ViewerRotation{19, 6}));
        EXPECT_EQ(present(), before);  // neither the cruiser nor its two fighters
    });
    stage.at(2.1, [] {
        EXPECT_EQ(viewerGetRotation(), ViewerRotation{});
        EXPECT_EQ(lightGetAmbient(), 1);
    });
    stage.at(2.5, [&] {
        EXPECT_EQ(present(), before);
        EXPECT_EQ(lightGetAmbient(), ambient);
    });
    stage.endAt(2.6);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(LibraryStation, ShowsATopicsReferenceAndAnotherStarSystem) {
    Stage stage(inLibrary(R"(addlibentry("main", "A", "a", "", 0)
                             addlibentry("main", "B", "b", "Varkesh Cruiser", 3)
                             addlibentry("main", "A1", "a", "Kelmarr", 8))",
                          "0.5 click 60 134\n0.8 click 60 320\n"
                          "1.2 point 490 391\n1.3 left 0.3\n1.4 point 590 391\n"
                          "1.9 click 60 148"));
    float distance = 0;
    stage.at(0.2, [] { EXPECT_TRUE(libraryAddCrossRef(mainLibrary, "A", "B")); });
    stage.at(0.75, [] { EXPECT_FALSE(viewerIsActive()); });
    stage.at(1.1, [&] {
        ASSERT_TRUE(viewerIsActive());
        distance = vectorLength(viewerGetEye()->position);
    });
    stage.at(1.8, [&] {
        ASSERT_TRUE(viewerIsActive());
        EXPECT_LT(vectorLength(viewerGetEye()->position), distance);
    });
    stage.at(2.1, [] {
        mapSelectBody(0);
        ASSERT_TRUE(mapGetSelectedBodyRecord());
        EXPECT_EQ(mapGetSelectedBodyRecord()->name, "Kelm");
    });
    stage.endAt(2.2);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(LibraryStation, SurvivesHugePicturesBadKindsAndTheLossOfItsLibrary) {
    Stage stage(
        inLibrary(R"(addlibentry("main", "A1", "a", "vlib.gfx", 4)
                             addlibentry("main", "A2", "a", "x", 6)
                             addlibentry("main", "A3", "a", "No Such Ship", 3)
                             wait 1500
                             deletelib("main"))",
                  "0.5 click 60 134\n0.9 click 60 148\n1.2 click 60 162\n1.7 click 60 134"));
    std::vector<bool> viewing;
    for (const double second : {0.8, 1.1, 1.4, 1.9})
        stage.at(second, [&] { viewing.push_back(viewerIsActive()); });
    stage.fillAlways();
    stage.endAt(2);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_EQ(viewing, (std::vector{true, false, false, false}));
}

}  // namespace
