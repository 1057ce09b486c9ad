#include "game/text/langstring.h"

#include "base/log.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"

#include <algorithm>
#include <deque>
#include <map>
#include <optional>
#include <vector>

// All texts, and the translations that they show. It is there before the first static text is made
// and stays until the last one is gone.
class LangRegistry {
public:
    static LangRegistry& get() {
        static auto& registry = *new LangRegistry;
        return registry;
    }

    void add(LangString* text) { texts_.push_back(text); }
    void remove(LangString* text) { std::erase(texts_, text); }

    void translate(std::string_view source, std::string_view shown) {
        const std::string& kept = translations_.emplace_back(shown);
        bySource_[std::string(source)] = kept.c_str();
        for (LangString* text : texts_) {
            if (source != text->source_) continue;
            text->own_.clear();
            text->current_ = kept.c_str();
        }
    }

    void forgetTranslations() {
        for (LangString* text : texts_) {
            text->own_.clear();
            text->current_ = text->source_;
        }
        translations_.clear();
        bySource_.clear();
    }

    const char* find(const char* source) const {
        const auto found = bySource_.find(source);
        return found == bySource_.end() ? source : found->second;
    }

private:
    std::vector<LangString*> texts_;
    std::deque<std::string> translations_;  // whose addresses stay
    std::map<std::string, const char*, std::less<>> bySource_;
};

const char* langTranslate(const char* source) { return LangRegistry::get().find(source); }

namespace {

// The conversions of a printf format, without what only shapes their output: "%-5d of %s" gives
// "ds". Stars and sizes count, since they decide what is taken from the arguments.
std::string placeholdersOf(std::string_view format) {
    std::string found;
    for (size_t i = 0; i < format.size(); ++i) {
        if (format[i] != '%') continue;
        if (++i < format.size() && format[i] == '%') continue;
        for (; i < format.size(); ++i) {
            const char letter = format[i];
            if (std::string_view("-+ #0123456789.").find(letter) != std::string_view::npos)
                continue;
            found += letter;
            if (std::string_view("*hlLqjzt").find(letter) == std::string_view::npos) break;
        }
        if (i >= format.size()) found += '%';  // the text ends in the middle of it
    }
    return found;
}

struct Translation {
    std::string_view source, shown;
};

// "source","shown": what stands between the first two quotes, and behind a comma and a third one.
std::optional<Translation> readLine(std::string_view line) {
    constexpr size_t none = std::string_view::npos;
    const size_t open = line.find('"');
    const size_t close = open == none ? none : line.find('"', open + 1);
    const size_t comma = close == none ? none : line.find(',', close + 1);
    const size_t second = comma == none ? none : line.find('"', comma + 1);
    if (second == none) return {};
    const auto rest = line.substr(second + 1);
    return Translation{line.substr(open + 1, close - open - 1), rest.substr(0, rest.find('"'))};
}

}  // namespace

LangString::LangString(const char* literal) : source_(literal), current_(literal) {
    LangRegistry::get().add(this);
}

LangString::LangString(const LangString& other)
    : source_(other.source_), current_(other.current_), own_(other.own_) {
    if (other.ownsText()) current_ = own_.c_str();
    LangRegistry::get().add(this);
}

LangString::~LangString() { LangRegistry::get().remove(this); }

void LangString::Set(std::string_view text, int length) {
    // The text may be the very one that is replaced.
    std::string copy(text.substr(0, size_t(std::max(length, 0))));
    own_ = std::move(copy);
    current_ = own_.c_str();
}

void LangString::SetFrom(const LangString& other, int length) {
    const std::string_view text = other.current_;
    if (other.ownsText() || length < int(text.size())) {
        Set(text, length);
        return;
    }
    FreeText();
    current_ = other.current_;
}

void LangString::FreeText() {
    if (!ownsText()) return;
    own_.clear();
    current_ = source_;
}

void langInit() { langLoadTranslations("language.csv"); }

void langLoadTranslations(std::string_view fileName) {
    const DbFilePtr file = fileOpen(fileName, "r");
    if (!file) logMissing("translations", fileName);
    std::string line;
    for (int number = 1; dbfReadLine(line, dbfAnyLength, file); ++number) {
        while (line.ends_with('\n') || line.ends_with('\r')) line.pop_back();
        const auto translation = readLine(line);
        if (!translation) {
            debugOutputString(textFormat("***   ERROR   *** line %d of %s.\n", number,
                                         std::string(fileName).c_str()));
            continue;
        }
        if (placeholdersOf(translation->source) == placeholdersOf(translation->shown))
            LangRegistry::get().translate(translation->source, translation->shown);
    }
}

void langFree() { LangRegistry::get().forgetTranslations(); }
