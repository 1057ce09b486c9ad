#include "tools/stage/survey.h"

#include "base/text.h"
#include "tools/formats/files.h"
#include "tools/stage/stage.h"

#include <algorithm>
#include <cstdio>

namespace fs = std::filesystem;

namespace {

std::string nameOfClass(const fs::path& definition) {
    constexpr std::string_view key = "Name:";
    const std::string text = make::readText(definition);
    for (const std::string_view line : textSplit(text, '\n'))
        if (line.starts_with(key)) return std::string(textTrim(line.substr(key.size())));
    return {};
}

std::vector<fs::path> filesOfShips(const fs::path& folder, std::string_view extension) {
    std::vector<fs::path> files;
    std::error_code none;
    for (const auto& entry : fs::recursive_directory_iterator(folder / "ships", none))
        if (entry.path().extension() == extension) files.push_back(entry.path());
    std::ranges::sort(files);
    return files;
}

}  // namespace

bool surveyShips(const fs::path& data) {
    std::string script = "include \"shared/space.script\"\nopenSpace()\ncritical {\n";
    for (const fs::path& file : filesOfShips(data, ".shp"))
        script += "loadship(\"" + nameOfClass(file) + "\")\n";
    for (const fs::path& file : filesOfShips(data, ".atk")) fs::remove(file);

    Stage stage(Stage::Source{script + "finish()\n}\n"});
    const SceneVerdict verdict = stage.run();
    const auto made = filesOfShips(stage.userFolder(), ".atk");
    for (const fs::path& file : made)  // the game names the folders in capitals
        fs::copy_file(file, data / textLower(file.lexically_relative(stage.userFolder()).string()));
    // What else the game has complained of is for the scenes to tell.
    if (made.size() == filesOfShips(data, ".shp").size()) return true;
    std::fprintf(stderr, "Not every ship class could be loaded: %s\n", verdict.failure.c_str());
    return false;
}
