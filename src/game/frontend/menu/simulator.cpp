#include "game/frontend/menu/simulator.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/frontend/menu.h"
#include "game/frontend/menu/skin.h"
#include "game/frontend/menu/slotlist.h"
#include "game/screen/editkeys.h"
#include "game/sound/uisounds.h"
#include "game/text/langstring.h"
#include "game/text/stringsfile.h"

namespace {

constexpr int launchNameEntry = 254;

struct Simulator {
    std::vector<bool> available;  // for each line of the file
    std::optional<FeSlotList> titles;
    std::vector<std::string> files;
};
ProgramState<Simulator> simulator;

std::vector<FeListLine> readMissions(bool newOnesAvailable) {
    std::vector<FeListLine> missions = feReadColonList("missions.mfl");
    if (missions.empty()) logMissing("mission list", mainResolvePath("missions.mfl"));
    simulator->available.resize(missions.size(), newOnesAvailable);
    return missions;
}

void launch() {
    const int chosen = simulator->titles->list.selected();
    if (chosen == -1) return;
    const std::string& file = simulator->files[size_t(chosen)];
    if (textEqualNoCase(file, "quick.int")) return feSetNextScreen(FeScreen::quickBattle);
    feEndWithMission(file);
}

void clickAndLaunch(int) {
    uiPlayClick();
    launch();
}

}  // namespace

void feSetMissionAvailable(std::string_view fileName, bool available) {
    const std::vector<FeListLine> missions = readMissions(true);
    const auto line = std::ranges::find_if(
        missions, [&](const FeListLine& one) { return textEqualNoCase(one.key, fileName); });
    if (line != missions.end()) simulator->available[size_t(line - missions.begin())] = available;
}

void feForgetMissions() { simulator->available.clear(); }

void feSimulatorOpen() {
    const std::vector<FeListLine> missions = readMissions(false);
    std::vector<std::string> titles;
    simulator->files.clear();
    for (size_t i = 0; i < missions.size(); ++i) {
        const GamePath script = mainResolvePath(missions[i].key);
        if (!fileExists(script)) logMissing("mission", script);
        if (!simulator->available[i] || !fileExists(script)) continue;
        simulator->files.push_back(missions[i].key);
        titles.push_back(missions[i].value);
    }
    FeList& list = simulator->titles.emplace(std::move(titles)).list;
    if (missions.empty()) return;
    const std::string button = stringsText(launchNameEntry);
    feAddActionButton({button, langTranslate("LOAD"), 132, 370, feDisabledLook}, launch);
    list.onSelect([button](int) { feSetButtonLook(button, langTranslate("LOAD"), fePlainLook); });
    list.onDoubleClick(clickAndLaunch);
}

bool feSimulatorStep(int code) {
    simulator->titles->list.mouse();
    simulator->titles->list.key(code);
    if (code == editEnter) clickAndLaunch(0);
    return false;
}

void feSimulatorClose() {
    nwinDeleteButton(stringsText(launchNameEntry));
    simulator->titles.reset();
}
