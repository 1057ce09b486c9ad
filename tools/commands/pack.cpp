// Makes one file of the game from one source, for data folders of your own. The output's ending
// says what it becomes:
//
//     pack FOLDER OUT.dat               an archive of all that lies in the folder
//     pack TEXTS OUT.sdb                numbered texts, a line each
//     pack FACE.ttf OUT.aaf LINEHEIGHT  an antialiased font; OUT.fon is a bitmap font
#include "tools/formats/archive.h"
#include "tools/formats/files.h"
#include "tools/formats/fonts.h"
#include "tools/formats/strings.h"

#include <cstdio>
#include <filesystem>

namespace {

namespace fs = std::filesystem;
using Made = std::optional<Bytes>;

Made packFolder(const fs::path& folder) {
    make::Archive archive;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        const std::string name = fs::relative(entry.path(), folder).generic_string();
        if (!archive.add(name, make::toBytes(make::readText(entry.path())))) {
            std::fprintf(stderr, "%s: the archive can't hold this name\n", name.c_str());
            return {};
        }
    }
    return archive.pack();
}

Made packFont(const fs::path& face, int lineHeight, make::FontKind kind) {
    const auto font = make::drawFont(face, lineHeight, kind);
    if (!font) return {};
    return kind == make::FontKind::bitmap ? make::packBitmapFont(*font)
                                          : make::packAntialiasedFont(*font);
}

}  // namespace

int main(int count, char** arguments) {
    const fs::path source = count > 2 ? arguments[1] : "", out = count > 2 ? arguments[2] : "";
    const std::string ending = textLower(out.extension().string());
    const int lineHeight = count > 3 ? textToNumber<int>(arguments[3]).value_or(0) : 0;
    std::error_code none;
    Made made;
    if (ending == ".dat" && fs::is_directory(source, none)) {
        made = packFolder(source);
    } else if (ending == ".sdb" && fs::is_regular_file(source, none)) {
        made = make::packStrings(make::readNumberedTexts(make::readText(source)));
    } else if ((ending == ".aaf" || ending == ".fon") && lineHeight > 0) {
        made = packFont(source, lineHeight,
                        ending == ".fon" ? make::FontKind::bitmap : make::FontKind::antialiased);
    } else {
        std::fputs("pack FOLDER OUT.dat | TEXTS OUT.sdb | FACE.ttf OUT.aaf LINEHEIGHT\n", stderr);
        return 2;
    }
    if (made && make::writeFile(out, *made)) return 0;
    std::fprintf(stderr, "%s could not be made\n", out.c_str());
    return 1;
}
