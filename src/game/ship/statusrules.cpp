#include "game/ship/statusrules.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/clock.h"
#include "game/core/events.h"
#include "game/core/files.h"
#include "game/ship/ship.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/resource.h"
#include "game/sound/sfxtable.h"
#include "game/sound/voices.h"
#include "Wbx/debug.h"

#include <algorithm>
#include <list>
#include <optional>

namespace {

struct Rules {
    std::list<StatusRules> blocks;  // newest first
};

ProgramState<Rules> state;

struct ArcName {
    std::string_view name;
    size_t group;
};
// With "Fore", "Aft", "Port" or "Starboard" behind them.
constexpr ArcName arcGroups[] = {{"Primary", 0}, {"Secondary", 1}, {"Heavy", 2}, {"Advanced", 4}};
constexpr std::string_view arcs[weaponArcCount] = {"Fore", "Aft", "Port", "Starboard"};

std::vector<std::string_view> fieldsOf(std::string_view line) {
    std::vector<std::string_view> fields;
    for (const std::string_view part : textSplit(line, ':'))
        if (const std::string_view text = textTrim(part); !text.empty()) fields.push_back(text);
    return fields;
}

// Reads the fields one after another.
class Fields {
public:
    explicit Fields(std::string_view line) : fields_(fieldsOf(line)) {}
    std::string_view next() {
        if (!atEnd()) return fields_[at_++];
        missing_ = true;
        return {};
    }
    float number() { return static_cast<float>(textLeadingDouble(next())); }
    int integer() { return textLeadingInt(next()); }
    bool atEnd() const { return at_ >= fields_.size(); }
    bool wereMissing() const { return missing_; }

private:
    std::vector<std::string_view> fields_;
    size_t at_ = 0;
    bool missing_ = false;
};

void complain() { debugPrintf("Malformed resource status message line\n"); }

// Nothing when the line is too short.
std::optional<StatusRule> readRule(std::string_view line) {
    constexpr std::string_view kinds[] = {"Destroyed", "Efficiency", "BackOnline", "Repaired"};
    Fields fields(line);
    StatusRule rule;
    const auto kind = std::ranges::find(kinds, fields.next());
    if (kind == std::end(kinds))
        complain();
    else
        rule.kind = static_cast<StatusRule::Kind>(kind - std::begin(kinds));
    if (rule.kind == StatusRule::efficiency) rule.threshold = fields.number() / 100;

    rule.report.role = sfxCrewRoleFromName(fields.next());
    rule.report.fileName = fields.next();
    constexpr float never = 1e6f;
    rule.repeatInterval = fields.number();
    if (rule.repeatInterval < 0) rule.repeatInterval = never;
    rule.report.maxWait = fields.number();
    rule.report.priority = fields.integer();
    if (fields.wereMissing()) return {};
    if (fields.atEnd()) return rule;
    rule.reply.role = sfxCrewRoleFromName(fields.next());
    rule.reply.fileName = fields.next();
    rule.reply.maxWait = fields.number();
    rule.reply.priority = fields.integer();
    if (fields.wereMissing()) return {};
    constexpr int longestDelay = 24 * 60 * 60;
    if (!fields.atEnd()) rule.replyDelay = std::clamp(fields.integer(), 0, longestDelay);
    return rule;
}

void say(const StatusRule::Line& line) {
    VoiceLine voice;
    voice.type = voiceReport;
    voice.speakers = line.role;
    voice.fileName = line.fileName;
    voice.maxWait = static_cast<double>(line.maxWait);
    voice.priority = line.priority;
    sfxQueueVoice(voice);
}

bool fires(const StatusRule& rule, float before, float now) {
    switch (rule.kind) {
        case StatusRule::efficiency:
            return before > rule.threshold && rule.threshold >= now;
        case StatusRule::backOnline:
            return before < 0.25f && 0.25f <= now;
        case StatusRule::repaired:
            return before < 1 && 1 <= now;
        default:
            return before > 0 && 0 >= now;
    }
}

Resource* findArcSystem(const Ship& ship, std::string_view name) {
    for (const ArcName& group : arcGroups)
        for (size_t arc = 0; arc < weaponArcCount; ++arc)
            if (name == std::string(group.name) + std::string(arcs[arc]))
                return ship.weaponGroups[group.group].arcSystems[arc];
    return nullptr;
}

void unbind(const std::vector<std::unique_ptr<Resource>>& resources) {
    for (const auto& resource : resources) {
        resource->statusRules = nullptr;
        resource->statusRuleLast = nullptr;
        unbind(resource->children);
    }
}

}  // namespace

int sfxLoadResourceRules() {
    sfxFreeResourceRules();
    const DbFilePtr file = fileOpen("rsrcstat.dat", "r");
    if (!file) {
        debugPrintf("Unable to open rsrcstat.dat.\n");
        logMissing("sound rules", "rsrcstat.dat");
        return 1;
    }
    constexpr size_t longestLine = 257;
    std::string line;
    while (dbfReadLine(line, longestLine, file)) {
        const auto head = fieldsOf(line);
        if (head.size() < 2 || head[0] != "ResourceBegin") continue;
        StatusRules& block = state->blocks.emplace_front();
        block.name = head[1];
        while (dbfReadLine(line, longestLine, file)) {
            if (line.starts_with("ResourceEnd") || line.starts_with('#')) break;
            if (textTrim(line).empty()) continue;
            if (auto rule = readRule(line))
                block.rules.push_back(std::move(*rule));
            else
                complain();
        }
    }
    return 0;
}

void sfxFreeResourceRules() {
    for (const Ship* ship = shipGetNext(nullptr); ship; ship = shipGetNext(ship))
        unbind(ship->resources);
    state->blocks.clear();
}

int sfxBindShipResourceRules(Ship* ship) {
    if (!ship) return 0;
    for (const StatusRules& block : state->blocks) {
        Resource* resource = shipFindResource(ship, block.name);
        if (!resource) resource = findArcSystem(*ship, block.name);
        if (resource) resource->statusRules = &block;
    }
    return 0;
}

void sfxResourceStatus(Resource* resource, float before, float now) {
    if (!sfxTablesLoaded() || !resource || !resource->statusRules) return;
    if (!resource->ship || resource->ship != shipGetPlayer()) return;
    const double time = clockGetRealTime();
    for (const StatusRule& rule : resource->statusRules->rules) {
        const bool wasLast = &rule == resource->statusRuleLast;
        if (wasLast && time - resource->statusRuleTime <= static_cast<double>(rule.repeatInterval))
            continue;
        if (!fires(rule, before, now)) continue;
        say(rule.report);
        // The rules may be gone by the time of the reply.
        if (!rule.reply.fileName.empty())
            eventAdd([reply = rule.reply] { say(reply); }, rule.replyDelay * 1000);
        resource->statusRuleTime = time;
        resource->statusRuleLast = &rule;
        return;
    }
}
