// What the controls of the network screens have in common: an id, a rectangle, a help text, and
// hot buttons through which they hear the mouse.
//
// Controls live in the one ScreenContainer, and screens reach them through it. They never draw on
// a change; they mark the container dirty. Their looks are cut from the screen's pressed picture.
#pragma once

#include "base/ref.h"
#include "platform/clock.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

constexpr int screenControlFont = 110;

struct ScreenPoint {
    int x = 0, y = 0;
};
struct ScreenArea {
    int x = 0, y = 0, width = 0, height = 0;
    ScreenPoint corner() const { return {x, y}; }
};

struct ScreenHelp {
    std::string title, text;
};

class ScreenControl : public Referable {
public:
    ScreenControl(int controlId, const ScreenArea& place) : id(controlId), area(place) {}
    virtual ~ScreenControl() = default;  // frees memory only; the container detaches first

    virtual void Draw() = 0;
    virtual void Attach() {}  // creates the hot buttons
    virtual void Detach();    // deletes them

    void SetHelp(std::string_view title, std::string_view text);
    const ScreenHelp& Help() const { return help_; }

    const int id;
    const ScreenArea area;

protected:
    // In help mode the handler isn't called; a release shows the help, if `helps`.
    void addHotButton(const std::string& name, const ScreenArea& place,
                      std::function<void(int event)> handler, bool helps = true);

private:
    ScreenHelp help_;
    std::vector<std::string> hotButtons_;
};

// When something that is held acts again.
class ScreenRepeat {
public:
    void start() { pressed_ = repeated_ = tickCount64(); }
    bool due();  // counts as a repeat when true

private:
    uint64_t pressed_ = 0, repeated_ = 0;
};

// In the current font and window, clipped to a width.
void screenControlPrint(std::string_view text, int x, int y, int width, int color);
int screenControlBlack();
