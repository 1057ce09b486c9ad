#include "tools/stage/cues.h"

#include "base/reader.h"
#include "base/text.h"
#include "platform/fakes.h"
#include "Wbx/mouse.h"

#include <optional>
#include <sstream>

namespace {

constexpr double tapSeconds = 0.05;

// Keys that follow each other in their codes.
struct KeyRun {
    int first;
    std::string_view names;
};
constexpr KeyRun keyRuns[] = {
    {0x01,
     "Esc 1 2 3 4 5 6 7 8 9 0 - = Backspace Tab Q W E R T Y U I O P [ ] Enter Ctrl A S D F G H J K "
     "L ; ' ` Shift \\ Z X C V B N M , . / RightShift Pad* Alt Space Caps F1 F2 F3 F4 F5 F6 F7 F8 "
     "F9 F10 Num Scroll Pad7 Pad8 Pad9 Pad- Pad4 Pad5 Pad6 Pad+ Pad1 Pad2 Pad3 Pad0 Pad. Print"},
    {0x57, "F11 F12"},
    {0x9C, "PadEnter"},
    {0xB5, "Pad/"},
    {0xC7, "Home Up PageUp"},
    {0xCB, "Left"},
    {0xCD, "Right"},
    {0xCF, "End Down PageDown Insert Delete"},
};

std::optional<uint8_t> keyNamed(std::string_view name) {
    for (const KeyRun& run : keyRuns)
        for (int code = run.first; const auto one : textSplit(run.names, ' ')) {
            if (textEqualNoCase(one, name)) return static_cast<uint8_t>(code);
            ++code;
        }
    return {};
}

using Switch = std::function<void(FakeInput&, bool on)>;

// On now, and off after the seconds that the line may still give.
void hold(std::vector<Cue>& cues, double second, std::istream& line, const Switch& change) {
    double seconds = tapSeconds;
    if (double given; line >> given) seconds = given;
    cues.push_back({second, [change](FakeInput& input) { change(input, true); }});
    cues.push_back({second + seconds, [change](FakeInput& input) { change(input, false); }});
}

JoystickReading& pad(FakeInput& input) { return input.joysticks[0].reading; }
int padAxis(double share) { return static_cast<int>(32767.5 + share * 32767.5); }

bool readCue(std::vector<Cue>& cues, double second, std::istream& line) {
    std::string verb, name;
    line >> verb;
    if (verb == "key" && line >> name) {
        const auto key = keyNamed(name);
        if (!key) return false;
        hold(cues, second, line, [key](FakeInput& in, bool on) { in.keys.change(*key, on); });
    } else if (verb == "left" || verb == "right") {
        hold(cues, second, line,
             [left = verb == "left"](FakeInput& in, bool on) { in.mouse.button(left, on); });
    } else if (int x, y; (verb == "point" || verb == "click") && line >> x >> y) {
        cues.push_back({second, [x, y](FakeInput& in) { pointAt(in, x, y); }});
        if (verb == "click")
            hold(cues, second + tapSeconds, line,
                 [](FakeInput& in, bool on) { in.mouse.button(true, on); });
    } else if (verb == "move" && line >> x >> y) {
        cues.push_back({second, [x, y](FakeInput& in) { in.move(x, y); }});
    } else if (double a, b, c; verb == "stick" && line >> a >> b >> c) {
        cues.push_back({second, [a, b, c](FakeInput& in) {
                            pad(in).x = padAxis(a);
                            pad(in).y = padAxis(b);
                            pad(in).rudder = padAxis(c);
                        }});
    } else if (verb == "button" && line >> x && x >= 1 && x <= 32) {
        hold(cues, second, line, [bit = 1u << (x - 1)](FakeInput& in, bool on) {
            pad(in).buttons = on ? pad(in).buttons | bit : pad(in).buttons & ~bit;
        });
    } else if (verb == "hat" && line >> x) {
        hold(cues, second, line, [x](FakeInput& in, bool on) {
            pad(in).hat = on ? static_cast<uint16_t>(x * 100) : hatCentred;
        });
    } else {
        return false;
    }
    return true;
}

bool readLine(Cues& list, std::istream& line) {
    std::string word;
    if (!(line >> word) || word.starts_with('#')) return true;
    if (word == "display") return bool(line >> list.width >> list.height);
    if (word == "limit") return bool(line >> list.limit);
    if (word == "gamepad") return list.gamepad = true;
    if (word == "testpilot") return list.testPilot = true;
    if (word == "option") return bool(std::getline(line >> std::ws, list.options.emplace_back()));
    const auto second = textToNumber<double>(word);
    return second && readCue(list.cues, *second, line);
}

}  // namespace

Cues readCues(std::string_view text) {
    Cues list;
    LineReader lines(text);
    for (int number = 1; const auto line = lines.next(); ++number) {
        std::istringstream words{std::string(*line)};
        if (readLine(list, words)) continue;
        list.error = textFormat("%d: \"%s\" is no cue", number, words.str().c_str());
        break;
    }
    return list;
}

void pointAt(FakeInput& input, int x, int y) {
    int nowX, nowY;
    mouseGetPosition(nowX, nowY);
    input.move(x - nowX, y - nowY);
}
