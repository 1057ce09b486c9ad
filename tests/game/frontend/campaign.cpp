// The campaign. The scene "campaign" plays it through, and the scenes "astray-..." play it wrong.
#include "base/text.h"
#include "platform/process.h"
#include "tools/formats/files.h"

#include <gtest/gtest.h>

namespace {

TEST(Campaign, SpeaksTheWordsThatItShows) {
    const auto sources = std::filesystem::path(programFile()).parent_path() / "sources";
    std::string scripts;
    for (const char* const name : {"watch", "light", "ledger", "shared/story", "shared/mission",
                                   "shared/reports"})
        scripts += make::readText(sources / "scripts" / (std::string(name) + ".script"));
    const std::string spoken = make::readText(sources / "voices/story.txt");
    int lines = 0;
    for (const std::string_view line : textSplit(spoken, '\n')) {
        const auto fields = textSplit(line, ':');
        if (fields.size() < 3) continue;
        const size_t voice = scripts.find('"' + std::string(fields[0]) + '"');
        if (voice == scripts.npos) continue;
        const size_t start = scripts.rfind('\n', voice);
        const std::string_view words = line.substr(size_t(fields[2].data() - line.data()) + 1);
        EXPECT_NE(scripts.substr(start, scripts.find('\n', voice) - start).find(words),
                  scripts.npos)
            << line;
        ++lines;
    }
    EXPECT_GT(lines, 40);
}

}  // namespace
