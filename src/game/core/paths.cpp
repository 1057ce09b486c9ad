#include "game/core/paths.h"

#include "base/state.h"
#include "base/text.h"

#include <algorithm>

namespace {

ProgramState<PathSettings> settings;

using Setting = std::string PathSettings::*;

struct Kind {
    std::string_view extension;
    std::string_view folder, stored;  // where such a file lies, and its extension there
    Setting before = nullptr;         // a folder of "qel.cfg" that comes first
};

constexpr Kind kinds[] = {
    {"saf", "ships/", "txt"},
    {"mus", "music/", "scm"},
    {"mdf", "pointers/", "mdf"},
    {"otl", "planets/", "otl"},
    {"icn", "gfx/icons/", "pcx"},
    {"sub", "movies/", "sub"},
    {"mfl", "scripts/", "txt"},
    {"bdt", "planets/", "pcx"},
    {"dbi", "library/", "dbi"},
    {"dbe", "library/", "dbe"},
    {"pal", "palettes/", "pal"},
    {"xcg", "gfx/explos/", "cfg"},
    {"xpl", "gfx/", "bmp"},
    {"msp", "movies/", "rlv"},
    {"mra", "movies/", "mra"},
    {"rlv", "movies/", "rlv", &PathSettings::moviepath},
    {"efx", "sounds/", "acm", &PathSettings::effectsPath},
    {"sfx", "sounds/stereo/", "scm", &PathSettings::effectsPath},
    {"vor", "voice/", "acm"},
    {"vod", "voice/", "acm"},
    {"egd", "voice/", "acm"},
    {"scd", "voice/", "acm"},
    {"mjl", "music/", "txt", &PathSettings::musicpath},
    {"sdf", "screens/", "sdf"},
    {"bmp", "textures/", "bmp"},
    {"pcx", "textures/", "pcx"},
    {"col", "gfx/", "bmp"},
    {"opa", "gfx/", "pcx"},
    {"gfx", "gfx/", "pcx"},
    {"qad", "systems/", "dat"},
    {"sys", "systems/", "sys"},
    {"kas", "systems/", "kas"},
    {"int", "scripts/", "int"},
    {"flc", "anims/", "flc"},
    {"net", "scripts/", "net"},
    {"sav", "savegame/", "sav"},
    {"sdb", "strings/", "sdb"},
    {"mou", "pointers/", "pcx"},
};

std::string under(Setting folder, std::string_view path) {
    return pathUnder((*settings).*folder, path);
}

// Movies and voices of dialogues stay on the hard disk when the missions' are left on the disc.
bool isDialogueMedia(std::string_view name) {
    const std::string_view start = name.substr(0, 3);
    return textEqualNoCase(start, "dlg") || textEqualNoCase(start, "grs") ||
           textEqualNoCase(start, "drs");
}

// "ships/bird/" for "bird_def.scs", or nothing when the name has no "_".
std::string modelFolder(std::string_view folder, std::string_view name) {
    name.remove_prefix(name.find_last_of("/\\") + 1);  // npos + 1 is 0
    const size_t end = name.find('_');
    if (end == name.npos) return {};
    return std::string(folder).append(name.substr(0, end)) + "/";
}

std::string damagePicture(std::string_view name, std::string_view base) {
    const size_t end = name.find('_');
    const std::string_view ship = name.substr(0, end != name.npos ? end : name.find('.'));
    return std::string("ships/").append(ship).append("/damage/").append(base) + ".pcx";
}

std::string resolve(std::string_view name) {
    const size_t dot = name.rfind('.');
    if (dot == name.npos) return std::string(name);
    const std::string_view extension = name.substr(dot + 1);
    const std::string base(name.substr(0, dot));
    const auto is = [extension](std::string_view other) {
        return textEqualNoCase(extension, other);
    };

    if (is("mf2"))  // a mission's sounds, in a folder that is named as they begin
        return under(&PathSettings::voicePath,
                     std::string("sounds/").append(name.substr(0, 3)) + "/" + base + ".acm");
    if (is("mmf"))
        return under(
            isDialogueMedia(name) ? &PathSettings::defaultMoviePath : &PathSettings::moviepath,
            "movies/" + base + ".rlv");
    if (is("msf") && isDialogueMedia(name))
        return under(&PathSettings::defaultVoicePath,
                     std::string("voice/").append(name.substr(0, 3)) + "/" + base + ".acm");
    if (is("msf")) return under(&PathSettings::missiondatapath, "voice/" + base + ".acm");
    if (is("rad")) return damagePicture(name, base);
    if (textEqualNoCase(name, "default.mou")) return "pointers/vostrane.pcx";

    for (const Kind& kind : kinds) {
        if (!is(kind.extension)) continue;
        std::string path = std::string(kind.folder).append(base) + "." + std::string(kind.stored);
        return kind.before ? under(kind.before, path) : path;
    }
    return std::string(name);
}

}  // namespace

GamePath mainResolvePath(std::string_view name) {
    // The sign for names that are taken as they stand is the code's alone.
    while (name.starts_with('@')) name.remove_prefix(1);
    std::string path;
    if (textEndsNoCase(name, ".scs") || textEndsNoCase(name, ".sco")) {
        path = modelFolder(textEndsNoCase(name, ".scs") ? "ships/" : "objects/", name);
        if (path.empty()) return GamePath(std::string(name));
    } else {
        path = resolve(name);
    }
    std::replace(path.begin(), path.end(), '/', '\\');
    return GamePath(std::move(path));
}

std::string mainResolvePathText(std::string_view name) { return mainResolvePath(name).text(); }

PathSettings& pathSettings() { return *settings; }
std::string pathUnder(const std::string& folder, std::string_view path) {
    return (folder.empty() ? "" : folder + '\\').append(path);
}
