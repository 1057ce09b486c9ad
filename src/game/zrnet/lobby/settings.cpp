#include "game/zrnet/lobby/settings.h"

#include "base/state.h"
#include "base/text.h"
#include "game/text/langstring.h"

#include <algorithm>
#include <cmath>

namespace {

struct Settings {
    GameSettings current, edit;
};
ProgramState<Settings> copies;

bool isRace(int race) { return race >= 0 && race < slotRaceCount; }

const ShipListEntry* findEntry(const GameSettings& settings, int race, int index) {
    if (index < 0 || index >= shipListCount(settings, race)) return nullptr;
    return &settings.shipLists[size_t(race)][size_t(index)];
}

// A host may name any script below the scripts' folder, and no other file.
bool isScriptName(std::string_view name) {
    return textEndsNoCase(name, ".int") && name.find("..") == name.npos &&
           name.find_first_of("@:") == name.npos && name.find_first_of("/\\") != 0;
}

}  // namespace

GameSettings& gameSettings() { return copies->current; }
GameSettings& gameSettingsEdit() { return copies->edit; }

void gameSettingsWrite(const GameSettings& settings, Packet& packet) {
    packet.WriteShort(int(settings.scenarioKind)).WriteShort(int(settings.victoryCondition));
    packet.WriteShort(int(settings.gameType)).WriteShort(settings.timeLimit);
    packet.WriteBool(settings.basesRepair).WriteShort(settings.difficulty);
    packet.WriteShort(settings.kills).WriteBool(settings.teamsSharePoints);
    packet.WriteInt(settings.campaignIndex).WriteInt(settings.quickMatchIndex);
    packet.WriteString(settings.startScript).WriteInt(settings.maxShipPointValue);
    packet.WriteDouble(settings.gameSpeed).WriteInt(settings.bandwidth);
}

bool gameSettingsRead(GameSettings& settings, Packet& packet) {
    GameSettings read = settings;
    read.scenarioKind = ScenarioKind(packet.ReadShort());
    read.victoryCondition = VictoryCondition(packet.ReadShort());
    read.gameType = GameType(packet.ReadShort());
    read.timeLimit = packet.ReadShort();
    read.basesRepair = packet.ReadBool();
    read.difficulty = packet.ReadShort();
    read.kills = packet.ReadShort();
    read.teamsSharePoints = packet.ReadBool();
    read.campaignIndex = packet.ReadInt();
    read.quickMatchIndex = packet.ReadInt();
    read.startScript = packet.ReadString();
    read.maxShipPointValue = packet.ReadInt();
    const double speed = packet.ReadDouble();
    const int bandwidth = packet.ReadInt();
    if (packet.ReadFailed() || !std::isfinite(speed)) return false;

    read.gameSpeed = std::clamp(speed, read.lowestSpeed, read.highestSpeed);
    read.bandwidth = std::clamp(bandwidth, read.lowestBandwidth, read.highestBandwidth);
    if (!read.startScript.empty() && !isScriptName(read.startScript))
        read.startScript = usualStartScript;
    settings = std::move(read);
    return true;
}

bool gameSettingsExceedsMax(const GameSettings& settings, int cost) {
    return settings.maxShipPointValue >= 0 && cost > settings.maxShipPointValue;
}

const char* difficultyName(int difficulty) {
    constexpr const char* names[GameSettings::difficultyCount] = {"Human",   "Recruit", "Cadet",
                                                                  "Warrior", "Veteran", "Master"};
    if (difficulty < 0 || difficulty >= GameSettings::difficultyCount) return "";
    return langTranslate(names[difficulty]);
}

const char* gameTypeName(GameType type) {
    if (type == GameType::closed) return langTranslate("Closed");
    return type == GameType::open ? langTranslate("Open") : "";
}

std::string gameSettingsGoalText(const GameSettings& settings) {
    if (settings.victoryCondition == VictoryCondition::kills)
        return settings.kills == 1 ? langTranslate("1 Kill")
                                   : textFormat(langTranslate("%d Kills"), settings.kills);
    if (settings.victoryCondition == VictoryCondition::timeLimit)
        return textFormat(langTranslate("%d Minutes"), settings.timeLimit);
    return "";
}

std::string shipListName(const GameSettings& settings, int race, int index) {
    const ShipListEntry* entry = findEntry(settings, race, index);
    return entry ? entry->className : "None";
}

int shipListCost(const GameSettings& settings, int race, int index) {
    const ShipListEntry* entry = findEntry(settings, race, index);
    return entry ? entry->cost : 0;
}

int shipListCount(const GameSettings& settings, int race) {
    return isRace(race) ? int(settings.shipLists[size_t(race)].size()) : 0;
}

bool shipListAdd(GameSettings& settings, int race, ShipListEntry entry) {
    if (isRace(race)) settings.shipLists[size_t(race)].push_back(std::move(entry));
    return isRace(race);
}
