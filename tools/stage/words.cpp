#include "tools/stage/words.h"

#include "base/text.h"
#include "tools/formats/files.h"
#include "tools/stage/stage.h"

#include <cstdlib>

namespace {

constexpr std::string_view betweenTexts = " | ", indent = "    ";

// The game's own colors lie well between these bounds.
struct Hue {
    int below;  // degrees
    std::string_view name;
    int bright;  // from this brightness on
};
constexpr Hue hues[] = {{18, "red", 228},    {48, "orange", 207}, {70, "yellow", 228},
                        {165, "green", 225}, {260, "blue", 237},  {340, "violet", 228},
                        {360, "red", 228}};

const Hue& hueOf(Tint tint) {
    const double most = tint.brightest(), least = std::min({tint.red, tint.green, tint.blue});
    const double sixth = tint.red == most     ? (tint.green - tint.blue) / (most - least)
                         : tint.green == most ? 2 + (tint.blue - tint.red) / (most - least)
                                              : 4 + (tint.red - tint.green) / (most - least);
    const double degrees = sixth < 0 ? sixth * 60 + 360 : sixth * 60;
    return *std::ranges::find_if(hues, [=](const Hue& hue) { return degrees < hue.below; });
}

std::string nameOf(Tint tint) {
    const int brightest = tint.brightest();
    if (brightest - std::min({tint.red, tint.green, tint.blue}) < 40)
        return brightest >= 190 ? "white" : brightest >= 80 ? "grey" : "black";
    const Hue& hue = hueOf(tint);
    return (brightest >= hue.bright ? "bright "
            : brightest >= 130      ? ""
                                    : "dark ") +
           std::string(hue.name);
}

// Dark letters are told by what they stand on, such as a button that can be pressed.
std::string nameOf(const SeenText& text) {
    if (text.letters.brightest() < text.ground.brightest()) return "on " + nameOf(text.ground);
    return nameOf(text.letters);
}

// Whether somebody could give the color this name: it may lie between two.
bool mayBeCalled(const SeenText& text, std::string_view name) {
    constexpr int doubt[] = {-6, 0, 6};
    const auto shifted = [](Tint tint, int red, int green, int blue) {
        return Tint{std::clamp(tint.red + red, 0, 255), std::clamp(tint.green + green, 0, 255),
                    std::clamp(tint.blue + blue, 0, 255)};
    };
    for (const int red : doubt)
        for (const int green : doubt)
            for (const int blue : doubt)
                if (nameOf(SeenText{shifted(text.letters, red, green, blue),
                                    shifted(text.ground, red, green, blue)}) == name)
                    return true;
    return false;
}

std::string mostFrequentColor(const std::vector<PlacedText>& texts) {
    std::map<std::string, int> counts;
    for (const PlacedText& text : texts) ++counts[nameOf(text)];
    const auto most =
        std::ranges::max_element(counts, {}, [](const auto& one) { return one.second; });
    return most == counts.end() ? "" : most->first;
}

bool alike(Tint a, Tint b) {
    constexpr int doubt = 48;
    return std::abs(a.red - b.red) < doubt && std::abs(a.green - b.green) < doubt &&
           std::abs(a.blue - b.blue) < doubt;
}

// A line that was printed in pieces, such as a clock, is read as one.
void joinNeighbours(std::vector<PlacedText>& row) {
    constexpr int letterGap = 1, wordGap = 12;
    for (size_t i = 1; i < row.size();) {
        PlacedText &left = row[i - 1], &right = row[i];
        const int gap = right.place.x1 - left.place.x2 - 1;
        const bool level = std::abs(left.place.y1 - right.place.y1) <= 1;
        if (!level || gap > wordGap || !alike(left.letters, right.letters)) {
            ++i;
            continue;
        }
        left.text += (gap > letterGap ? " " : "") + right.text;
        left.place.x2 = right.place.x2;
        row.erase(row.begin() + ptrdiff_t(i));
    }
}

// From the top down, and each from the left.
std::vector<std::vector<PlacedText>> rowsOf(std::vector<PlacedText> texts) {
    constexpr int mostSlant = 8;  // of doubled heights: texts of a row may have several fonts
    const auto middle = [](const PlacedText& text) { return text.place.y1 + text.place.y2; };
    std::ranges::sort(texts, {}, middle);
    std::vector<std::vector<PlacedText>> rows;
    for (PlacedText& text : texts) {
        if (rows.empty() || middle(text) - middle(rows.back()[0]) > mostSlant) rows.emplace_back();
        rows.back().push_back(std::move(text));
    }
    for (auto& row : rows) {
        std::ranges::sort(row, {}, [](const PlacedText& text) { return text.place.x1; });
        joinNeighbours(row);
    }
    return rows;
}

}  // namespace

ScreenWords::ScreenWords(Stage& stage) : file_(stage.beside(".words")) {
    const std::string file = make::readText(file_);
    for (const auto line : textSplit(file, '\n')) {
        const auto words = textTokens(line);
        if (line.starts_with("at ") && words.size() >= 2) {
            const size_t color = line.find(", ");
            moments_.push_back({std::string(line.substr(3, color - 3)),
                                color == line.npos ? "" : std::string(line.substr(color + 2)),
                                {},
                                {}});
        } else if (!moments_.empty() && !words.empty()) {
            moments_.back().written.emplace_back(textTrim(line));
        } else if (moments_.empty()) {
            head_.append(line) += '\n';
        }
    }
    if (!asked()) return;
    reader_.emplace();
    for (Moment& moment : moments_)
        stage.shoot(std::atof(moment.second.c_str()),
                    [this, &moment](const Picture32& picture) { look(moment, picture); });
}

void ScreenWords::look(Moment& moment, const Picture32& picture) {
    const std::vector<PlacedText> texts = reader_->read(picture);
    if (++looks_ == moments_.size()) reader_.reset();  // long scenes go on without it
    if (moment.usualColor.empty()) moment.usualColor = mostFrequentColor(texts);
    // A text whose color lies between two names keeps the written one.
    std::string written;
    for (const std::string& row : moment.written) written.append(betweenTexts) += row;
    written += betweenTexts;
    const auto colored = [&](const PlacedText& text) {
        const std::string words(textTrim(text.text));
        if (mayBeCalled(text, moment.usualColor)) return words;
        for (size_t at = 0; (at = written.find(words + " (", at)) != written.npos; ++at) {
            const size_t name = at + words.size() + 2, end = written.find(')', name);
            if (mayBeCalled(text, written.substr(name, end - name)))
                return written.substr(at, end + 1 - at);
        }
        return words + " (" + nameOf(text) + ')';
    };
    for (const auto& row : rowsOf(texts)) {
        std::string& line = moment.seen.emplace_back();
        for (const PlacedText& text : row)
            line.append(line.empty() ? "" : betweenTexts).append(colored(text));
    }
}

double ScreenWords::lastSecond() const {
    double last = 0;
    for (const Moment& moment : moments_) last = std::max(last, std::atof(moment.second.c_str()));
    return last;
}

std::string ScreenWords::difference() const {
    std::string all;
    const auto tell = [&all](char sign, const std::vector<std::string>& rows,
                             const std::vector<std::string>& others) {
        for (const std::string& row : rows)
            if (std::ranges::count(rows, row) != std::ranges::count(others, row))
                all.append({sign, ' '}).append(row) += '\n';
    };
    for (const auto& [second, color, written, seen] : moments_) {
        if (written == seen) continue;
        all +=
            "at " + second + (std::ranges::is_permutation(written, seen) ? ", rows moved\n" : "\n");
        tell('-', written, seen);
        tell('+', seen, written);
    }
    return all;
}

bool ScreenWords::renew() const {
    std::string text = head_;
    for (const Moment& moment : moments_) {
        text += "at " + moment.second + ", " + moment.usualColor + '\n';
        for (const std::string& row : moment.seen) text.append(indent).append(row) += '\n';
    }
    return make::writeFile(file_, make::toBytes(text));
}
