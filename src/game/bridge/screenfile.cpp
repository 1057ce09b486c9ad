#include "game/bridge/screenfile.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/text.h"
#include "game/bridge/screens.h"
#include "game/core/files.h"

namespace {

// The value of a line, taken apart from the left.
struct Line {
    Ship* ship;
    std::string_view screen, rest;

    std::string_view upTo(char separator) {
        const std::string_view part = rest.substr(0, rest.find(separator));
        rest.remove_prefix(std::min(part.size() + 1, rest.size()));
        rest = textTrimStart(rest, " ");
        return part;
    }
    std::string_view word() { return upTo(' '); }
    std::string_view field() { return upTo(','); }
    ScreenArea area(char last = ',') {
        const int x = textLeadingInt(field()), y = textLeadingInt(field());
        const int width = textLeadingInt(field());
        return {x, y, width, textLeadingInt(upTo(last))};
    }
};

bool readBackground(Line& line) {
    shipAddScreen(line.ship, line.screen, line.rest);
    return true;
}

bool readRegion(Line& line) {
    const std::string_view name = line.word();
    const auto numbers = textSplit(line.word(), ',');
    for (size_t i = 0; i + 1 < numbers.size(); i += 2)
        shipAddMenuItemPoint(line.ship, line.screen, name, textLeadingInt(numbers[i]),
                             textLeadingInt(numbers[i + 1]));
    if (numbers.size() % 2 != 0) return false;
    const std::string_view command = line.word(), pointer = line.word();
    return shipSetMenuItem(line.ship, line.screen, name, command, pointer,
                           textLeadingInt(line.word()));
}

bool readView(Line& line) {
    const ScreenArea area = line.area();
    return shipSetInterfaceRect(line.ship, line.screen, line.field(), area);
}

bool readControl(Line& line) {
    const std::string_view name = line.word();
    const int value = textLeadingInt(line.word());
    const ScreenArea area = line.area();
    return shipSetBridgeInterface(line.ship, line.screen, name, value, area, line.field());
}

bool readMovieGroup(Line& line) {
    const std::string_view group = line.field();
    const int x = textLeadingInt(line.field()), y = textLeadingInt(line.field());
    return shipAddBridgeAnimGroup(line.ship, line.screen, group, x, y) &&
           shipAddBridgeAnim(line.ship, line.screen, group, line.field());
}

bool readMovie(Line& line) {
    const std::string_view group = line.field();
    return shipAddBridgeAnim(line.ship, line.screen, group, line.field());
}

bool readAnimation(Line& line) {
    const ScreenArea area = line.area(' ');
    return !line.rest.empty() && shipAddScreenAnim(line.ship, line.screen, line.word(), area);
}

struct Keyword {
    std::string_view name;
    bool (*read)(Line&);
};
constexpr Keyword keywords[] = {
    {"background", readBackground}, {"region", readRegion},         {"3d", readView},
    {"interface", readControl},     {"bridgeanim", readMovieGroup}, {"addbridgeanim", readMovie},
    {"anim", readAnimation},
};

// A line that lets a control show something: its name, perhaps a word, and pictures. Where the word
// counts, it is a number with the bits of further kinds, shifted.
constexpr int noWord = -1, unusedWord = -2;
struct Display {
    std::string_view name;
    ControlKind kind;
    int shift;
    size_t pictures;
};
using enum ControlKind;
constexpr Display displays[] = {
    {"radar", radar, 13, 2},
    {"leftRadar", leftRadar, noWord, 1},
    {"playerDamage", playerDamage, 19, 0},
    {"targetDamage", targetDamage, 16, 0},
    {"submenu", submenu, 22, 0},
    {"verbalOrders", verbalOrders, 0, 0},
    {"verbalOrdersMenu", verbalOrdersMenu, 0, 0},
    {"playerDamageIcon", playerDamageIcon, 0, 0},
    {"targetDamageIcon", targetDamageIcon, 0, 0},
    {"hudBorder", hudBorder, 0, 0},
    {"multiDisplay", multiDisplay, 0, 0},
    {"hudDialog", hudDialog, 0, 0},
    {"hudMessage", hudMessage, 0, 0},
    {"gunneryRadar", gunneryRadar, 0, 0},
    {"reticleInterface", reticleInterface, 0, 0},
    {"billboard", billboard, 0, 0},
    {"pictureInPicture", pictureInPicture, 0, 1},
    {"pictureInPictureL", pictureInPictureL, 0, 1},
    {"impulseInterface", impulseInterface, unusedWord, 7},
    {"alert", alert, unusedWord, 3},
    {"speed", speed, unusedWord, 4},
    {"phaser", phaser, noWord, 0},
    {"fphaser", fphaser, noWord, 0},
    {"numphoton", numphoton, noWord, 0},
    {"fnumphoton", fnumphoton, noWord, 0},
    {"photon", photon, noWord, 1},
    {"fphoton", fphoton, noWord, 1},
};

bool readDisplay(Line& line, const Display& display) {
    const std::string_view control = line.word();
    Flags<ControlKind> modes = display.kind;
    const auto bits =
        static_cast<uint32_t>(display.shift == noWord ? 0 : textLeadingInt(line.word()));
    if (display.shift >= 0) modes.set(Flags<ControlKind>::fromWord(bits << display.shift));
    std::vector<std::string> pictures;
    while (pictures.size() < display.pictures) pictures.emplace_back(line.field());
    return shipSetInterfaceRegion(line.ship, line.screen, control, modes, pictures);
}

// What is wrong with the line; empty when nothing is.
std::string_view readLine(std::string_view keyword, Line& line) {
    constexpr std::string_view misfit = "a name or a number doesn't fit";
    for (const Keyword& known : keywords)
        if (textEqualNoCase(known.name, keyword)) return known.read(line) ? "" : misfit;
    for (const Display& display : displays)
        if (textEqualNoCase(display.name, keyword)) return readDisplay(line, display) ? "" : misfit;
    return "unknown keyword";
}

}  // namespace

void shipParseScreen(Ship* ship, std::string_view screen, std::string_view fileName) {
    if (const auto bytes = fileLoadWhole(fileName))
        shipParseScreenText(ship, screen, textOf(*bytes), fileName);
    else
        logDataFault(fileName, 0, "", "Couldn't find screen definition file");
}

void shipParseScreenText(Ship* ship, std::string_view screen, std::string_view text,
                         std::string_view fileName) {
    shipAddScreen(ship, screen, "");
    LineReader lines(text);
    for (int number = 1; const auto whole = lines.next(); ++number) {
        const size_t blank = whole->find(' ');
        if (whole->starts_with('#') || blank == whole->npos) continue;
        const std::string_view keyword = whole->substr(0, blank);
        Line line{ship, screen, whole->substr(blank + 1)};
        if (const std::string_view fault = readLine(keyword, line); !fault.empty())
            logDataFault(fileName, number, keyword, fault);
    }
}
