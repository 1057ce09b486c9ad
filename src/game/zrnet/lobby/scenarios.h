// The scenarios of network games: the folders that "netscen.lst" names, each with an info script.
//
// That script is never started. The lobby calls its procedures by name, and has an answer of its
// own for each that is missing or gives another type. docs/lobby.md lists them.
#pragma once

#include "game/script/calls.h"
#include "game/zrnet/lobby/settings.h"

class ScenarioData {
public:
    explicit ScenarioData(ScriptProgram* info) : info_(info) {}  // owns it
    ~ScenarioData();
    ScenarioData(const ScenarioData&) = delete;
    ScenarioData& operator=(const ScenarioData&) = delete;

    ScenarioKind GetType() const;
    std::string GetName() const;
    std::string GetDesc() const;
    std::string GetStartScript() const;
    bool GetShips() const;  // adds them to the edit copy's lists
    bool CanStartGame() const;
    bool CanLockGame() const;
    bool HasTeams() const;

    int GetDefaultDiff() const;
    VictoryCondition GetDefaultVictoryCondition() const;
    int GetDefaultTimeLimit() const;
    int GetDefaultKills() const;
    GameType GetDefaultGameType() const;
    bool GetDefaultBasesRepair() const;
    bool GetDefaultTeamsSharePoints() const;
    int GetDefaultMaxShipPointValue() const;

    // The value after one click on an arrow.
    int ModifyTimeLimit(int current, bool up) const;
    int ModifyKills(int current, bool up) const;
    int ModifyMaxShipPointValue(int current, bool up) const;

private:
    ScriptArg ask(std::string_view procedure, std::span<const ScriptArg> arguments) const;
    std::string askText(std::string_view procedure, std::string_view otherwise) const;
    int askInt(std::string_view procedure, int otherwise,
               std::initializer_list<ScriptArg> arguments = {}) const;

    Ref<ScriptProgram> info_;
};

void netScenarioReload();
void netScenarioClear();

int netScenarioCount(ScenarioKind kind);
ScenarioKind netScenarioDefaultKind();  // quick matches come first
std::vector<std::string> netScenarioNames(ScenarioKind kind);
const ScenarioData* netScenarioSelected(const GameSettings& settings);  // null: there is none
// On a guest: what the host plays, by its start script. None when this machine lacks that.
void netScenarioSelectAsHost(GameSettings& settings);

// --- Into the edit copy

// The start script and the ship lists of its scenario. Without one the script's name stays.
void lobbyLoadScenarioData();
void lobbyLoadScenario();  // and the scenario's defaults
