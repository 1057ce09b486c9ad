// The settings of a network game, as its host has chosen them, and the ships that it offers.
//
// There are two copies. The host's screens and the scenario's script work on the edit copy, which
// becomes the current one when he confirms it.
#pragma once

#include "game/zrnet/lobby/slotrecord.h"

#include <vector>

enum class ScenarioKind { campaign, quickMatch, none };
enum class VictoryCondition { kills, timeLimit };
enum class GameType { closed, open };  // to latecomers

struct ShipListEntry {
    static constexpr int usualCost = 100;

    std::string className;
    int cost = usualCost;
};

struct GameSettings {
    static constexpr double lowestSpeed = 0.6, highestSpeed = 1.2;
    static constexpr int lowestBandwidth = 1024, highestBandwidth = 20480;
    static constexpr int unlimited = -1, difficultyCount = 6;

    ScenarioKind scenarioKind = ScenarioKind::campaign;
    VictoryCondition victoryCondition = VictoryCondition::kills;
    GameType gameType = GameType::closed;
    int timeLimit = 1;  // minutes
    bool basesRepair = true;
    int difficulty = 0;
    int kills = 1;
    bool teamsSharePoints = true;
    int maxShipPointValue = unlimited;
    int campaignIndex = -1, quickMatchIndex = -1;
    double gameSpeed = 1.0;
    int bandwidth = highestBandwidth;  // bytes a second
    std::string startScript;
    // By race. They don't travel: every machine asks its own copy of the scenario.
    std::array<std::vector<ShipListEntry>, slotRaceCount> shipLists;
};

constexpr std::string_view usualStartScript = "network.int";

GameSettings& gameSettings();  // the current ones
GameSettings& gameSettingsEdit();

void gameSettingsWrite(const GameSettings& settings, Packet& packet);
// Changes only what travels, and nothing when the message is cut short or makes no sense.
[[nodiscard]] bool gameSettingsRead(GameSettings& settings, Packet& packet);

bool gameSettingsExceedsMax(const GameSettings& settings, int cost);

// For the player; empty for a value that doesn't exist.
const char* difficultyName(int difficulty);
const char* gameTypeName(GameType type);
std::string gameSettingsGoalText(const GameSettings& settings);  // the kills or the minutes

// Out of range: "None", 0, 0 and false.
std::string shipListName(const GameSettings& settings, int race, int index);
int shipListCost(const GameSettings& settings, int race, int index);
int shipListCount(const GameSettings& settings, int race);
bool shipListAdd(GameSettings& settings, int race, ShipListEntry entry);
