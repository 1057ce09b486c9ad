#include "tools/formats/strings.h"

#include "base/text.h"

namespace make {

Bytes packStrings(const std::vector<std::string>& texts) {
    constexpr uint32_t version = 1;

    ByteWriter pen;
    pen.text("SDBA");
    pen.u32be(version);
    pen.u32be(static_cast<uint32_t>(texts.size()));
    size_t offset = pen.data.size() + 4 * texts.size();
    for (const std::string& text : texts) {
        pen.u32be(static_cast<uint32_t>(offset));
        offset += 4 + text.size() + 1;
    }
    for (const std::string& text : texts) {
        pen.u32be(static_cast<uint32_t>(text.size() + 1));
        pen.text(text);
        pen.u8(0);
    }
    return std::move(pen.data);
}

std::vector<std::string> readNumberedTexts(std::string_view source) {
    std::vector<std::string> texts;
    LineReader lines(source);
    while (const auto line = lines.next()) {
        const size_t blank = line->find(' ');
        const auto number = textToNumber<uint16_t>(line->substr(0, blank));
        if (!number || blank == std::string_view::npos) continue;
        if (texts.size() <= *number) texts.resize(*number + 1u);
        texts[*number] = line->substr(blank + 1);
    }
    return texts;
}

std::string packTranslations(const std::vector<Translation>& translations) {
    std::string out;
    for (const auto& [source, shown] : translations) {
        out += '"' + source + "\",\"" + shown + "\"\n";
    }
    return out;
}

}  // namespace make
