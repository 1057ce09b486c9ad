#include "tools/world.h"

#include <cstdio>
#include <fstream>
#include <functional>
#include <future>

#include "tools/archive.h"
#include "tools/assembler.h"
#include "tools/effects.h"
#include "tools/files.h"
#include "tools/flic.h"
#include "tools/hulls.h"
#include "tools/scenery.h"
#include "tools/screens.h"
#include "tools/speech.h"
#include "tools/strings.h"
#include "tools/synth.h"

namespace make {
namespace {

namespace fs = std::filesystem;
using Files = std::map<std::string, Bytes>;  // by path below the data folder
using Made = std::optional<Files>;           // nothing after an error, which was told

std::string readText(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

Bytes toBytes(std::string_view text) { return {text.begin(), text.end()}; }

Files copySources(const fs::path& folder) {
    Files files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        files[fs::relative(entry.path(), folder).generic_string()] =
            toBytes(readText(entry.path()));
    }
    return files;
}

Files makeStrings(const fs::path& folder) {
    Files files;
    for (const auto& entry : fs::directory_iterator(folder)) {
        files["strings/" + entry.path().stem().string() + "en.sdb"] =
            packStrings(readNumberedTexts(readText(entry.path())));
    }
    return files;
}

Made makeScripts(const fs::path& folder) {
    Files files;
    bool fine = true;
    std::error_code none;  // there may be no scripts yet
    for (const auto& entry : fs::directory_iterator(folder, none)) {
        if (entry.path().extension() != ".script") continue;
        AssembledScript script = assembleScript(readText(entry.path()), entry.path().string());
        if (!script.error.empty()) std::fprintf(stderr, "%s\n", script.error.c_str());
        fine = fine && script.error.empty();
        files["scripts/" + entry.path().stem().string() + ".int"] = std::move(script.code);
    }
    return fine ? Made(files) : std::nullopt;
}

// The narrow face is preferred, any DejaVu will do.
struct Faces {
    fs::path plain, bold;
};

std::optional<Faces> findFaces() {
    const fs::path folder = "/usr/share/fonts/truetype/dejavu";
    for (const std::string name : {"DejaVuSansCondensed", "DejaVuSans"}) {
        Faces faces{folder / (name + ".ttf"), folder / (name + "-Bold.ttf")};
        if (fs::exists(faces.plain) && fs::exists(faces.bold)) return faces;
    }
    std::fprintf(stderr, "make-data: no font. Install fonts-dejavu-core and fonts-dejavu-extra.\n");
    return std::nullopt;
}

Files makeFonts(const Faces& faces) {
    // The game numbers its fonts from 100 on and gives each a purpose.
    struct Font {
        int lineHeight;
        bool bold = false;
    };
    constexpr Font fonts[] = {
        {13},                                // 100 messages, lists
        {13},       {15},       {17},        // 101 to 103 dialogs, in the size that fits
        {12},       {14, true},              // 104 credits, 105 buttons
        {20, true}, {24, true},              // 106, 107 titles
        {12},       {13},                    // 108, 109 read-outs
        {11},                                // 110 head-up display
        {11},       {13},       {15}, {19},  // 111 to 114 stations
    };
    Files files;
    for (size_t i = 0; i < std::size(fonts); i++) {
        const auto source = drawFont(fonts[i].bold ? faces.bold : faces.plain, fonts[i].lineHeight,
                                     FontKind::antialiased);
        if (source) files["font" + std::to_string(i) + ".aaf"] = packAntialiasedFont(*source);
    }
    for (int i = 0; const int lineHeight : {13, 15, 18, 10}) {
        const auto source = drawFont(faces.plain, lineHeight, FontKind::bitmap);
        if (source) files["font" + std::to_string(i++) + ".fon"] = packBitmapFont(*source);
    }
    return files;
}

void addPictures(Files& files, const Pictures& pictures) {
    for (const auto& [path, picture] : pictures) files[path + ".pcx"] = packPcx(picture);
}

// One model that stands still, as the scenes of ships and planets need it.
void addScene(Files& files, const std::string& folder, const std::string& name,
              const Model& model) {
    const Scene scene{.objects = {{.file = name + ".lwo"}}};
    files[folder + '/' + name + "_def.lws"] = toBytes(packScene(scene));
    files[folder + "/obj/" + name + ".lwo"] = packModel(model);
}

Files makeShip(const People& people, const Lettering& letters) {
    const Hull hull = makeHull(people);
    const std::string name = std::string(1, people.letter) + "cru";
    Files files;
    addScene(files, "ships/" + name, name, hull.model);
    for (const auto& [image, photo] : hull.images) files["textures/" + image] = packBmp(photo);
    addPictures(files, {{"gfx/icons/" + name + "0000", toPicture(paintIcon(hull, 32))},
                        {"gfx/" + name, paintPortrait(people, hull, letters)}});
    return files;
}

Files makeMenu(const Lettering& letters) {
    Files files;
    addPictures(files, paintMenu(makeHull(peopleOf('v')), letters));
    addPictures(files, paintDialogs());
    addPictures(files, paintPointers());
    files["anims/banim.flc"] = packFlic(paintUnfoldingButton(), 60);
    return files;
}

Files makeGlobes() {
    struct Globe {
        std::string_view name;
        World world;
        float radius;
    };
    constexpr Globe globes[] = {
        {"pl2", World::ice, 2000},         {"pl3", World::rock, 3000},
        {"pl5", World::whiteDwarf, 5000},  {"pl8", World::earthly, 8000},
        {"pl9", World::blueGas, 9000},     {"pl10", World::amberGas, 10000},
        {"pl15", World::bandedGas, 15000}, {"pl20", World::sun, 20000},
    };
    constexpr Vector sun{-0.6f, 0.5f, 0.6f};
    Files files;
    for (uint32_t seed = 1; const auto& [name, world, radius] : globes) {
        const std::string text(name);
        const bool shines = world == World::sun || world == World::whiteDwarf;
        addScene(files, "objects/" + text, text, makeBall(text + ".bmp", radius, shines));
        files["textures/" + text + ".bmp"] = packBmp(toPhoto(paintWrapped(world, seed, 256, 128)));
        Canvas icon(96, 96);
        paintGlobe(icon, world, seed++, 48, 48, 44, sun);
        addPictures(files, {{"gfx/icons/" + text + "0000", toPicture(icon.scaled(24, 24))}});
    }
    return files;
}

Files makeEffects() {
    Files files;
    for (const auto& [name, frames] : paintEffects()) {
        for (size_t i = 0; i < frames.size(); i++) {
            const std::string path = "gfx/" + name + textFormat("%02zu", i + 1);
            files[path + ".bmp"] = packBmp(toPhoto(frames[i]));
            files[path + ".pcx"] = packPcx(toMask(frames[i]), greyPalette());
        }
    }
    return files;
}

Files makeSounds() {
    Files files;
    for (const Recipe& recipe : recipes()) {
        const std::string name(recipe.name);
        files["sounds/" + name + ".acm"] = packCompressed(play(recipe, 1));
        files["sounds/stereo/" + name + ".scm"] = packCompressed(play(recipe, 2), 2, 8);
    }
    return files;
}

Files makeVoices(const fs::path& source) {
    Files files;
    const std::string text = readText(source);
    LineReader lines(text);
    while (const auto line = lines.next()) {
        const auto fields = textSplit(*line, ':');
        if (line->starts_with('#') || fields.size() < 3) continue;
        const auto words =
            textTrim(line->substr(static_cast<size_t>(fields[2].data() - line->data())));
        const auto spoken = speak(textTrim(fields[1]), std::string(words));
        if (!spoken) return files;
        for (const std::string set : {"c", "q"}) {
            files["voice/" + set + std::string(fields[0]) + ".acm"] = packCompressed(*spoken);
        }
    }
    return files;
}

bool liesOpen(const fs::path& path) {
    constexpr std::string_view packed[] = {".pcx", ".bmp", ".flc", ".lwo",
                                           ".lws", ".aaf", ".fon", ".sdb"};
    return std::ranges::find(packed, path.extension().string()) == std::end(packed);
}

}  // namespace

bool makeWorld(const fs::path& sources, const fs::path& out) {
    const auto faces = findFaces();
    if (!faces) return false;
    const auto title = drawFont(faces->bold, 38, FontKind::antialiased);
    const auto label = drawFont(faces->bold, 14, FontKind::antialiased);
    if (!title || !label) return false;
    const Lettering letters{*title, *label};

    std::vector<std::function<Made()>> makers{
        [&] { return copySources(sources / "files"); },
        [&] { return makeStrings(sources / "strings"); },
        [&] { return makeScripts(sources / "scripts"); },
        [&] { return makeVoices(sources / "voices.txt"); },
        [&] { return makeFonts(*faces); },
        [&] { return makeMenu(letters); },
        [] {
            return Files{{"palettes/color.pal", packSharedColours()}};
        },
        makeGlobes,
        makeEffects,
        makeSounds,
    };
    for (const People& people : peoples)
        makers.emplace_back([&] { return makeShip(people, letters); });

    std::vector<std::future<Made>> work;
    for (const auto& maker : makers) work.push_back(std::async(std::launch::async, maker));
    Archive archive;
    bool fine = true;
    for (auto& result : work) {
        Made made = result.get();
        fine = fine && made;
        if (!made) continue;
        for (auto& [path, data] : *made) {
            const bool stored =
                liesOpen(path) ? writeFile(out / path, data) : archive.add(path, std::move(data));
            if (!stored) std::fprintf(stderr, "make-data: can't store %s\n", path.c_str());
            fine = fine && stored;
        }
    }
    return writeFile(out / "data.dat", archive.pack()) && fine;
}

}  // namespace make
