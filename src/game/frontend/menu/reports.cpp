#include "game/frontend/menu/reports.h"

#include "base/state.h"
#include "base/text.h"
#include "game/frontend/debrief.h"
#include "game/frontend/menu/skin.h"
#include "game/frontend/options.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/screen/windowtext.h"
#include "game/script/exports.h"
#include "game/sound/sfx.h"
#include "game/sound/soundlib.h"
#include "game/text/langstring.h"
#include "game/text/stringsfile.h"
#include "game/zrnet/netgame.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"

namespace {

struct Color {
    float red, green, blue;

    int flags() const { return nwinColorIndex(red, green, blue) | textNoBackground; }
};
constexpr Color titleColor{1, 0, 0}, plainColor{0.9f, 0.9f, 0.92f}, passedColor{0.35f, 0.85f, 0.4f};

struct Officer {
    const char *name, *score;  // exported variables
    const char *title, *missing;
    Color color;
};
constexpr Officer officers[] = {
    {"captain", "captinScore", "Captain ", "No Captain", {0.22f, 1, 0.22f}},
    {"scienceofficer",
     "scienceofficerScore",
     "Sci Officer ",
     "No Science Officer",
     {1, 0.22f, 0.22f}},
    {"engineer", "engineerScore", "Engineer ", "No Engineer", {0.9f, 0.6f, 0.5f}},
    {"weaponsofficer",
     "weaponsOfficerScore",
     "Weap Officer ",
     "No Weap Officer",
     {0.66f, 1, 0.66f}},
    {"helmsman", "helmsmanScore", "Helmsman ", "No Helmsman", {1, 0.22f, 1}},
    {"commofficer", "commofficerScore", "Comm Officer ", "No Comm Officer", {1, 0.66f, 0.22f}},
};
constexpr int crewFootEntry = 262;

struct Playback {
    size_t nextBlock = 0;
    Ref<Sound> voice;
};
ProgramState<Playback> playback;

void openPage(std::string_view file) {
    feShowBackground();
    optionsBuildScreen(file);
    const SelectedFont font(106);
    nwinPrintColored(debrief().title, 10, 40, 420, 24, justifyCenter, titleColor.flags());
}

void printBlocks(const std::vector<ReportLine>& blocks) {
    constexpr int width = 380, bottom = 460, gap = 12;
    const SelectedFont font(feListFont);
    int top = 80;
    for (const auto& [text, color] : blocks) {
        if (text.empty() || top >= bottom) continue;
        nwinPrintColored(text, 30, top + 10, width, bottom - top, justifyCenter, color);
        top += nwinCountTextLines(text, width) * (fontCurrent().lineHeight() + 1) + gap;
    }
}

void playNextVoice() {
    if (playback->voice || playback->nextBlock >= debrief().blocks.size()) return;
    const std::string& file = debrief().blocks[playback->nextBlock++].voice;
    if (file.empty()) return;
    Sound* const sound = soundAllocate(soundStreamed | soundDeleteWhenDone, sound16Bit);
    if (!sound) return;
    playback->voice = sound;
    const bool plays =
        soundLoad(sound, file) == 0 && soundPlay(sound, 0, sfxGetSetting(sfxVoiceVolume)) == 0;
    if (!plays && playback->voice) soundDelete(sound);
}

}  // namespace

std::vector<ReportLine> objectivesLines() {
    std::vector<ReportLine> lines;
    for (const auto& [text, state] : debrief().objectives) {
        const auto marked = [&words = text](const char* mark) {
            return words + " (" + langTranslate(mark) + ')';
        };
        if (state == 0) lines.push_back({text, plainColor.flags()});
        if (state >= 1 && state <= 3) lines.push_back({marked("PASSED"), passedColor.flags()});
        if (state >= 4 && state <= 6) lines.push_back({marked("FAILED"), feNormalColor()});
    }
    return lines;
}

std::vector<CrewLine> crewLines() {
    std::vector<CrewLine> lines;
    for (const Officer& officer : officers) {
        const ExportValue name = exportLookupVariable(officer.name);
        const ExportValue score = exportLookupVariable(officer.score);
        lines.push_back({ScriptValue{0, name.tag}.isString()
                             ? langTranslate(officer.title) + name.text
                             : langTranslate(officer.missing),
                         score.tag == tagInt ? std::to_string(uint16_t(score.number)) + '%'
                                             : langTranslate("Not Found!")});
    }
    return lines;
}

void debriefScreenOpen() {
    if (netGameActive()) netEndGame();
    openPage("screens\\debrief.oef");
    std::vector<ReportLine> blocks;
    for (const DebriefBlock& block : debrief().blocks)
        blocks.push_back({block.text, plainColor.flags()});
    printBlocks(blocks);
    playNextVoice();
}

bool debriefScreenStep(int) {
    optionsStepScreen();
    playNextVoice();
    return true;
}

void debriefScreenClose() {
    if (playback->voice) soundDelete(playback->voice.get());
    *playback = {};
    optionsCloseScreen();
}

void statsScreenOpen() { openPage("screens\\stats.oef"); }

void objectivesScreenOpen() {
    openPage("screens\\objs.oef");
    printBlocks(objectivesLines());
}

bool reportScreenStep(int) {
    optionsStepScreen();
    return false;
}

void crewScreenOpen() {
    constexpr int width = 362, height = 100;
    feShowBackground();
    nwinDrawImageFile("crew.gfx", 0, 0, 444, 480);
    const std::vector<CrewLine> lines = crewLines();
    const SelectedFont font(feButtonFont);
    for (size_t i = 0; i < lines.size(); ++i) {
        const int y = 126 + 42 * int(i), color = officers[i].color.flags();
        nwinPrintColored(lines[i].officer, 51, y, width, height, justifyLeft, color);
        nwinPrintColored(lines[i].score, 291, y, width, height, justifyLeft, color);
    }
    const SelectedFont large(107);
    nwinPrintColored(stringsText(crewFootEntry), 43, 408, width, height, justifyRight,
                     Color{0.22f, 0.22f, 1}.flags());
}
