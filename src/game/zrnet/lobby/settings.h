// The settings of a network game, as its host has chosen them.
#pragma once

#include <string>

enum class ScenarioKind { campaign, quickMatch, none };
enum class VictoryCondition { kills, timeLimit };
enum class GameType { closed, open };  // to latecomers

struct GameSettings {
    ScenarioKind scenarioKind = ScenarioKind::campaign;
    VictoryCondition victoryCondition = VictoryCondition::kills;
    GameType gameType = GameType::closed;
    int timeLimit = 1;  // minutes
    bool basesRepair = true;
    int difficulty = 0;
    int kills = 1;
    bool teamsSharePoints = true;
    int maxShipPointValue = -1;  // -1: unlimited
    int campaignIndex = -1, quickMatchIndex = -1;
    double gameSpeed = 1.0;
    int bandwidth = 2048;  // bytes a second
    std::string startScript;
};

GameSettings& gameSettings();  // the current ones
