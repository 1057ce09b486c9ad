// List boxes of the network screens, and their scroll bars.
//
// The items are the screen's: the list reads them on every use, so they must outlive it. A screen
// that changes them marks the container dirty.
#pragma once

#include "game/screen/controls/control.h"

#include <cstdint>
#include <memory>

using ScreenTexts = std::vector<std::string>;

struct ScreenListSetup {
    const ScreenTexts* items = nullptr;
    int normalColor = 0, selectedColor = 0;
    int font = screenControlFont;
    bool bottomAnchored = false;                   // like a chat log: it shows its end
    std::function<void(int index)> onSelect = {};  // -1: a click below the last item
    std::function<void()> onDoubleClick = {};      // on the selected item
    const ScreenTexts* secondColumn = nullptr;
    int secondColumnX = 0;
    const std::vector<uint8_t>* itemFlags = nullptr;  // 1: can be selected; 0: disabled color
    int disabledColor = 0;
};

class ScreenListBox;

// Its arrows are in the background, and pressed in the pressed picture. The thumb moves in the
// column of its source.
class ScreenScrollBar : public Referable {
public:
    ScreenScrollBar(ScreenListBox& list, const ScreenArea& area, int arrowHeight,
                    const ScreenArea& thumb)
        : list_(list), area_(area), arrowHeight_(arrowHeight), thumb_(thumb) {}

    void Draw() const;
    int ThumbY() const;
    void Track(int mouseY);    // each frame while the mouse button is down
    void Release(int mouseY);  // on the first frame that it is up

private:
    friend class ScreenListBox;
    enum class Arrow { none, up, down };

    ScreenArea arrowArea(Arrow) const;
    ScreenArea trackArea() const;
    void onArrowEvent(Arrow, int event);
    void onTrackEvent(int event);
    void scroll(Arrow);
    void follow(int mouseY);
    void letGo();

    ScreenListBox& list_;
    const ScreenArea area_;
    const int arrowHeight_;
    const ScreenArea thumb_;
    Arrow pressed_ = Arrow::none;
    bool dragging_ = false;
    ScreenRepeat repeat_;
};

class ScreenListBox : public ScreenControl {
public:
    ScreenListBox(int id, const ScreenArea& area, ScreenListSetup setup);

    void Draw() override;
    void Attach() override;
    void Detach() override;

    // Only while it is detached.
    void SetScrollBar(const ScreenArea& area, int arrowHeight, const ScreenArea& thumb);
    void SetTop(int index);  // really the selected item, -1 for none; no callback
    void SetSecondColumn(const ScreenTexts* texts, int x);
    void SetItemFlags(const std::vector<uint8_t>* flags, int disabledColor);
    void SelectLine(int line);  // as a click does
    void ScrollUp();
    void ScrollDown();
    ScreenTexts WrapText(std::string_view text) const;

    int Selected() const { return selected_; }
    int VisibleLines() const { return visibleLines_; }
    int FirstShown() const;
    int ScrollFraction() const;  // in 1024ths
    const ScreenScrollBar* ScrollBar() const { return scrollBar_.get(); }

private:
    int count() const;
    int hidden() const;  // how many items don't fit
    int top() const;
    int flagOf(int index) const;
    void scrollBy(int lines);
    void attachScrollBar(ScreenScrollBar& bar);

    ScreenListSetup setup_;
    const int lineHeight_, visibleLines_;
    int top_ = 0;  // items hidden above; when bottom-anchored, below
    int selected_ = -1;
    uint32_t lastClick_ = 0;
    std::unique_ptr<ScreenScrollBar> scrollBar_;
};
