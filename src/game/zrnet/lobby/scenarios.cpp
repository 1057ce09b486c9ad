#include "game/zrnet/lobby/scenarios.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/script/interpret.h"

#include <algorithm>

namespace {

constexpr size_t kindCount = 16, listLineSize = 2048;

struct NetScenarioList {
    std::array<std::vector<std::unique_ptr<ScenarioData>>, kindCount> lists;
};
ProgramState<NetScenarioList> scenarios;

bool isListed(ScenarioKind kind) { return size_t(kind) < kindCount && kind != ScenarioKind::none; }

void loadScenario(const std::string& folder) {
    const std::string path = interpretMapPath(folder + "\\" + folder + "info.int");
    if (!fileExists(path)) return logMissing("scenario", path);
    ScriptProgram* const info = interpretLoadProgram(path);
    if (!info) return;
    auto scenario = std::make_unique<ScenarioData>(info);
    const ScenarioKind kind = scenario->GetType();
    if (isListed(kind)) scenarios->lists[size_t(kind)].push_back(std::move(scenario));
}

// One step, and from either end of the range to the other.
int cycle(int64_t value, int lowest, int highest) {
    return value < lowest ? highest : value > highest ? lowest : int(value);
}

int64_t stepped(int value, bool up, int step) { return int64_t{value} + (up ? step : -step); }

}  // namespace

// --- One scenario

ScenarioData::~ScenarioData() {
    if (info_) interpretFreeProgram(info_.get());
}

ScriptArg ScenarioData::ask(std::string_view procedure,
                            std::span<const ScriptArg> arguments) const {
    ScriptArg answer;
    const int number = info_ ? interpretFindProcedure(info_.get(), procedure) : -1;
    if (number >= 0) interpretCallProcedureResult(info_.get(), number, &answer, arguments);
    return answer;
}

std::string ScenarioData::askText(std::string_view procedure, std::string_view otherwise) const {
    const ScriptArg answer = ask(procedure, {});
    return answer.argType == ScriptArg::string ? answer.text : std::string(otherwise);
}

int ScenarioData::askInt(std::string_view procedure, int otherwise,
                         std::initializer_list<ScriptArg> arguments) const {
    const ScriptArg answer = ask(procedure, {arguments.begin(), arguments.size()});
    return answer.argType == ScriptArg::integer ? answer.number : otherwise;
}

ScenarioKind ScenarioData::GetType() const {
    return ScenarioKind(askInt("mscenarioGetType", int(ScenarioKind::none)));
}

std::string ScenarioData::GetName() const { return askText("mscenarioGetName", "Missing"); }
std::string ScenarioData::GetDesc() const { return askText("mscenarioGetDesc", "Missing"); }

std::string ScenarioData::GetStartScript() const {
    return askText("mscenarioGetStartScript", usualStartScript).substr(0, Packet::longestString);
}

bool ScenarioData::GetShips() const { return askInt("mscenarioGetShips", false); }
bool ScenarioData::CanStartGame() const { return askInt("mscenarioCanStartGame", true); }
bool ScenarioData::CanLockGame() const { return askInt("mscenarioCanLockGame", true); }
bool ScenarioData::HasTeams() const { return askInt("mscenarioHasTeams", true); }
int ScenarioData::GetDefaultDiff() const { return askInt("mscenarioGetDefaultDiff", 2); }

VictoryCondition ScenarioData::GetDefaultVictoryCondition() const {
    return VictoryCondition(askInt("mscenarioGetDefaultVictoryCondition", 0));
}

int ScenarioData::GetDefaultTimeLimit() const {
    return int16_t(askInt("mscenarioGetDefaultTimeLimit", 90));
}

int ScenarioData::GetDefaultKills() const {
    return int16_t(askInt("mscenarioGetDefaultKills", 10));
}

GameType ScenarioData::GetDefaultGameType() const {
    return GameType(askInt("mscenarioGetDefaultGameType", 0));
}

bool ScenarioData::GetDefaultBasesRepair() const {
    return askInt("mscenarioGetDefaultBasesRepair", true);
}

bool ScenarioData::GetDefaultTeamsSharePoints() const {
    return askInt("mscenarioGetDefaultTeamsSharePoints", true);
}

int ScenarioData::GetDefaultMaxShipPointValue() const {
    return askInt("mscenarioGetDefaultMaxShipPointValue", GameSettings::unlimited);
}

int ScenarioData::ModifyTimeLimit(int current, bool up) const {
    const int usual = cycle(stepped(current, up, 5), 10, 90);
    return int16_t(askInt("mscenarioModifyTimeLimit", usual, {current, int(up)}));
}

int ScenarioData::ModifyKills(int current, bool up) const {
    const int usual = cycle(stepped(current, up, 1), 1, 50);
    return int16_t(askInt("mscenarioModifyKills", usual, {current, int(up)}));
}

int ScenarioData::ModifyMaxShipPointValue(int current, bool up) const {
    constexpr int lowest = 5, highest = 50, unlimited = GameSettings::unlimited;
    const int64_t next = current != unlimited ? stepped(current, up, 5) : up ? lowest : highest;
    const int usual = next < lowest || next > highest ? unlimited : int(next);
    return askInt("mscenarioModifyMaxShipPointValue", usual, {current, int(up)});
}

// --- The list

void netScenarioClear() { scenarios->lists = {}; }

void netScenarioReload() {
    netScenarioClear();
    std::string line;
    if (const DbFilePtr file = fileOpen("netscen.lst", "r"))
        dbfReadLine(line, listLineSize, file.get());
    else
        logMissing("scenario list", "netscen.lst");
    const OutsideScripts outside;  // a damaged file must not end the script that shows the menu
    for (const std::string_view folder : textTokens(line, " \t\r\n"))
        loadScenario(std::string(folder));
}

int netScenarioCount(ScenarioKind kind) {
    return isListed(kind) ? int(scenarios->lists[size_t(kind)].size()) : 0;
}

ScenarioKind netScenarioDefaultKind() {
    using enum ScenarioKind;
    return netScenarioCount(quickMatch) ? quickMatch : netScenarioCount(campaign) ? campaign : none;
}

std::vector<std::string> netScenarioNames(ScenarioKind kind) {
    std::vector<std::string> names;
    for (int i = 0; i < netScenarioCount(kind); ++i)
        names.push_back(scenarios->lists[size_t(kind)][size_t(i)]->GetName());
    return names;
}

const ScenarioData* netScenarioSelected(const GameSettings& settings) {
    const ScenarioKind kind = settings.scenarioKind;
    const int index = kind == ScenarioKind::campaign     ? settings.campaignIndex
                      : kind == ScenarioKind::quickMatch ? settings.quickMatchIndex
                                                         : -1;
    if (index < 0 || index >= netScenarioCount(kind)) return nullptr;
    return scenarios->lists[size_t(kind)][size_t(index)].get();
}

void netScenarioSelectAsHost(GameSettings& settings) {
    const ScenarioKind kind = settings.scenarioKind;
    if (!isListed(kind) || settings.startScript.empty()) return;
    const auto isPlayed = [&](const auto& scenario) {
        return textEqualNoCase(scenario->GetStartScript(), settings.startScript);
    };
    const ScenarioData* const usual = netScenarioSelected(settings);
    const auto& list = scenarios->lists[size_t(kind)];
    const auto found = std::ranges::find_if(list, [&](const auto& scenario) {
        return usual && isPlayed(usual) ? scenario.get() == usual : isPlayed(scenario);
    });
    const bool starts = fileExists(interpretMapPath(settings.startScript));
    int& index = kind == ScenarioKind::campaign ? settings.campaignIndex : settings.quickMatchIndex;
    index = found == list.end() || !starts ? -1 : int(found - list.begin());
}

void lobbyLoadScenarioData() {
    GameSettings& settings = gameSettingsEdit();
    settings.shipLists = {};
    const ScenarioData* scenario = netScenarioSelected(settings);
    if (!scenario) return;
    settings.startScript = scenario->GetStartScript();
    scenario->GetShips();
}

void lobbyLoadScenario() {
    lobbyLoadScenarioData();
    GameSettings& settings = gameSettingsEdit();
    const ScenarioData* scenario = netScenarioSelected(settings);
    if (!scenario) return;
    settings.difficulty = scenario->GetDefaultDiff();
    if (settings.scenarioKind != ScenarioKind::quickMatch) return;
    settings.victoryCondition = scenario->GetDefaultVictoryCondition();
    settings.gameType = scenario->GetDefaultGameType();
    settings.timeLimit = scenario->GetDefaultTimeLimit();
    settings.basesRepair = scenario->GetDefaultBasesRepair();
    settings.kills = scenario->GetDefaultKills();
    settings.teamsSharePoints = scenario->GetDefaultTeamsSharePoints();
    settings.maxShipPointValue = scenario->GetDefaultMaxShipPointValue();
}
