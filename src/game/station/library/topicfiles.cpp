#include "game/station/library/topicfiles.h"

#include "base/text.h"

#include <algorithm>

namespace {

constexpr std::pair<std::string_view, LibraryKind> typeNames[] = {
    {"movie", LibraryKind::movie},   {"object", LibraryKind::object},
    {"ship", LibraryKind::ship},     {"image", LibraryKind::image},
    {"planet", LibraryKind::planet}, {"system", LibraryKind::system}};

std::string_view upTo(std::string_view text, char end) { return text.substr(0, text.find(end)); }

std::string_view after(std::string_view text, char mark) {
    const size_t at = text.find(mark);
    return at == text.npos ? "" : text.substr(at + 1);
}

std::string_view unquoted(std::string_view text) {
    return text.starts_with('"') ? upTo(text.substr(1), '"') : text;
}

std::vector<std::string> readCrossRefs(std::string_view list) {
    std::vector<std::string> topics;
    for (; !list.empty(); list = textTrimStart(after(list, ','))) {
        const bool quoted = list.starts_with('"');
        topics.emplace_back(quoted ? unquoted(list) : upTo(list, ','));
        if (quoted) list = after(list.substr(1), '"');
    }
    return topics;
}

struct TopicReader {
    std::string_view rest;
    std::string& fault;

    std::string_view line() {
        const std::string_view text = upTo(upTo(rest, '\n'), '\r');
        rest = after(rest, '\n');
        return text.substr(0, text.find_last_not_of(textBlanks) + 1);
    }

    // Only the first fault is kept.
    std::string_view field(const std::string& name) {
        const std::string_view text = line();
        if (textStartsNoCase(text, name + ":")) return textTrimStart(after(text, ':'));
        if (fault.empty())
            fault = textFormat("Badly formed database: read %s, expected %s",
                               std::string(text).c_str(), name.c_str());
        return {};
    }
};

}  // namespace

std::vector<LibraryIndexLine> libraryReadIndex(std::string_view text,
                                               const std::function<void(int)>& complain) {
    std::vector<LibraryIndexLine> lines;
    for (int number = 1; !text.empty(); text = after(text, '\n'), ++number) {
        const std::string_view line = upTo(upTo(text, '\n'), '\r'), file = after(line, ':');
        if (!file.empty())
            lines.push_back({std::string(unquoted(upTo(line, ':'))), std::string(file)});
        else if (!line.empty())
            complain(number);
    }
    return lines;
}

std::optional<LibraryEntry> libraryReadTopic(std::string_view text, std::string_view topic,
                                             std::string& fault) {
    fault.clear();
    TopicReader reader{text, fault};
    const std::string found(unquoted(reader.field("topic")));
    if (fault.empty() && !textEqualNoCase(found, topic))
        fault = textFormat("Error, topic %s not equal to topic %s in database file",
                           std::string(topic).c_str(), found.c_str());

    LibraryEntry entry;
    const std::string_view type = reader.field("type");
    for (const auto& [name, kind] : typeNames)
        if (textEqualNoCase(type, name)) entry.kind = kind;
    if (!textEqualNoCase(type, "none"))
        entry.data = reader.field("data");
    else if (textStartsNoCase(reader.rest, "data"))
        reader.line();
    entry.crossRefs = readCrossRefs(reader.field("crossref"));
    entry.text = reader.field("text");
    for (std::string_view piece; !(piece = reader.line()).empty();) entry.text += piece;
    if (!fault.empty()) return {};
    return entry;
}

std::vector<std::string> libraryLayOutText(std::string_view text, int width,
                                           const std::function<int(char)>& widthOf) {
    std::vector<std::string> lines;
    while (!text.empty()) {
        size_t end = 0;  // the first character that isn't on this line
        for (int used = 0; end < text.size() && text[end] != '#'; ++end)
            if ((used += widthOf(text[end])) > width && end > 0) break;
        const bool full = end < text.size() && text[end] != '#';
        const size_t blank = full ? text.rfind(' ', end) : text.npos;
        if (blank != text.npos) end = blank;
        lines.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(full && blank == text.npos ? end : end + 1, text.size()));
    }
    return lines;
}
