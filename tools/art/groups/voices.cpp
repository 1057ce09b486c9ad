// The lines that the crew speaks.
#include "base/text.h"
#include "tools/art/group.h"
#include "tools/paint/speech.h"

namespace make {

namespace {

Files speakLines(const fs::path& source, const std::vector<std::string>& sets) {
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
        for (const std::string& set : sets) {
            files["voice/" + set + std::string(fields[0]) + ".acm"] = packCompressed(*spoken);
        }
    }
    return files;
}

}  // namespace

// Reports come in two sets, by the place that the game plays in.
Made makeGroup(const fs::path& folder) {
    return makeSideBySide({[&] {
                               return speakLines(folder / "lines.txt", {"c", "q"});
                           },
                           [&] { return speakLines(folder / "answers.txt", {""}); },
                           [&] { return speakLines(folder / "story.txt", {""}); }});
}

}  // namespace make
