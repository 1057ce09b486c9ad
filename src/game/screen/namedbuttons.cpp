#include "game/screen/namedbuttons.h"

#include "base/state.h"
#include "game/picture/images.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/screen/windowtext.h"
#include "Wbx/color.h"
#include "Wbx/font.h"

#include <algorithm>
#include <utility>

namespace {

struct Feedback {
    ButtonProc press, release, disabled;
};
ProgramState<Feedback> feedback;

const uint8_t* pointer(const std::vector<uint8_t>& image) {
    return image.empty() ? nullptr : image.data();
}

// Tells an event of the left or the right mouse button.
ButtonProc teller(NamedButton& target, bool left, int event, ProcRef MouseTarget::*proc) {
    return [button = Ref<NamedButton>(&target), left, event, proc](int, int) {
        if (!button) return;
        if (button->state & namedButtonDisabled) {
            winsysButtonSetState(button->buttonId, 0, 0);
            return;
        }
        // A critical procedure runs at once, and may delete the button.
        if (const ProcRef script = *button.*proc) script.start();
        if (!button) return;
        const NamedButtonCallback callback = left ? button->callback : button->rightCallback;
        if (callback) callback(left ? button->callbackValue : button->rightCallbackValue, event);
    };
}

void routeLeftButton(NamedButton& button) {
    winsysButtonSetProcs(button.buttonId, teller(button, true, eventEnter, &MouseTarget::enterProc),
                         teller(button, true, eventExit, &MouseTarget::exitProc),
                         teller(button, true, eventPress, &MouseTarget::pressProc),
                         teller(button, true, eventRelease, &MouseTarget::releaseProc));
}

void routeRightButton(NamedButton& button) {
    winsysButtonSetRightProcs(button.buttonId, -1, -1,
                              teller(button, false, eventPress, &MouseTarget::rightPressProc),
                              teller(button, false, eventRelease, &MouseTarget::rightReleaseProc));
}

void giveFeedback(const NamedButton& button) {
    if (feedback->press || feedback->release)
        winsysButtonSetFeedbackProcs(button.buttonId, feedback->press, feedback->release);
}

size_t pixelCount(const NamedButton& button) {
    return static_cast<size_t>(button.width) * static_cast<size_t>(button.height);
}

// The window system shows the pictures anew, and a transparent button is hit where it has some.
void imagesChanged(NamedButton& button) {
    if (button.state & namedButtonTransparent)
        for (auto* image : {&button.upImage, &button.downImage, &button.hoverImage})
            for (size_t i = 0; i < std::min(image->size(), button.covered.size()); ++i)
                if ((*image)[i] == 0) (*image)[i] = button.covered[i];
    if (button.creationFlags.has(ButtonFlag::transparent))
        winsysButtonSetMask(button.buttonId, pointer(button.upImage));
    winsysButtonSetImages(button.buttonId, pointer(button.upImage), pointer(button.downImage),
                          pointer(button.hoverImage), 1);
}

// The default look, or an empty one.
void makeImages(NamedButton& button, bool bevelled) {
    button.upImage.assign(pixelCount(button), 0);
    button.downImage.assign(pixelCount(button), 0);
    if (bevelled)
        nwinDrawBevels(button.width, button.height, button.upImage.data(), button.downImage.data(),
                       nullptr);
}

// The record for a new button, in the place of an older one of its name.
NamedButton& makeRecord(NamedWindow& window, std::string_view name, int x, int y, int width,
                        int height, ButtonFlags flags) {
    auto made = std::make_unique<NamedButton>();
    NamedButton& button = *made;
    button.name = screenName(name);
    button.x = window.pixelsX(x);
    button.y = window.pixelsY(y);
    button.width = window.pixelsX(width);
    button.height = window.pixelsY(height);
    button.creationFlags = flags;
    const auto old = findTarget(window.buttons, name);
    if (old == window.buttons.end()) {
        window.buttons.push_back(std::move(made));
    } else {
        winsysButtonDelete((*old)->buttonId);
        *old = std::move(made);
    }
    return button;
}

bool fits(const NamedButton& button, const NamedWindow& window) {
    return button.x >= 0 && button.y >= 0 && button.width > 0 && button.height > 0 &&
           button.width <= window.width - button.x && button.height <= window.height - button.y;
}

void addToWindow(NamedButton& button, int window, ButtonFlags flags) {
    button.buttonId = winsysButtonAdd(window, button.x, button.y, button.width, button.height, -1,
                                      -1, -1, -1, pointer(button.upImage),
                                      pointer(button.downImage), pointer(button.hoverImage), flags);
    routeLeftButton(button);
}

void drawLabel(std::vector<uint8_t>& image, const NamedButton& button, std::string_view text,
               int dx, int dy) {
    if (image.empty()) return;
    const FontFunctions& font = fontCurrent();
    const int width = font.stringWidth(text) + 1, height = font.lineHeight() + 1;
    const int x = std::max((button.width - width - dx) / 2 + dx, 0);
    const int y = std::max((button.height - height) / 2 + dy, 0);
    font.print({image.data(), button.width, button.height, button.width, x, y}, text,
               std::min(width, button.width - x), nwinGetTextFlags() | nwinGetTextColorIndex());
}

// Straight or diagonal, from corner to corner; what a tiny button has no room for is left out.
void drawEdge(uint8_t* image, int width, int height, int x1, int y1, int x2, int y2,
              uint8_t color) {
    const int dx = (x2 > x1) - (x2 < x1), dy = (y2 > y1) - (y2 < y1);
    for (int x = x1, y = y1;; x += dx, y += dy) {
        if (x >= 0 && x < width && y >= 0 && y < height) image[y * width + x] = color;
        if (x == x2 && y == y2) return;
    }
}

}  // namespace

int nwinAddButton(std::string_view name, int x, int y, int width, int height, ButtonFlags flags) {
    NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    NamedButton& button = makeRecord(*window, name, x, y, width, height, flags);
    // Scripts go on to name a button that lies outside, so its record stays.
    if (!fits(button, *window)) return 0;
    const bool transparent = flags.has(ButtonFlag::transparent);
    makeImages(button, !transparent);
    button.covered.resize(pixelCount(button));
    imageCopyCut({nwinGetBuffer(), window->width, window->height, window->width},
                 {button.covered.data(), button.width, button.height}, -button.x, -button.y);
    addToWindow(button, window->windowId, flags);
    giveFeedback(button);
    if (transparent) winsysButtonSetMask(button.buttonId, button.upImage.data());
    return button.buttonId != -1;
}

int nwinAddHotButton(std::string_view name, int x, int y, int width, int height,
                     ButtonFlags flags) {
    NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    NamedButton& button = makeRecord(*window, name, x, y, width, height, flags);
    addToWindow(button, window->windowId, flags);
    return button.buttonId != -1;
}

int nwinDeleteButton(std::string_view name) {
    NamedWindow* window = nwinCurrentWindow();
    if (!window || window->buttons.empty()) return 1;
    const auto found = findTarget(window->buttons, name);
    if (found == window->buttons.end()) return 0;
    winsysButtonDelete((*found)->buttonId);
    window->buttons.erase(found);
    return 1;
}

int nwinDeleteAllButtons() {
    NamedWindow* window = nwinCurrentWindow();
    if (!window) return 1;
    for (const auto& button : window->buttons) winsysButtonDelete(button->buttonId);
    window->buttons.clear();
    return 1;
}

int nwinFindButton(std::string_view name) {
    const NamedButton* button = nwinGetButton(name);
    return button ? button->buttonId : -1;
}

int nwinEnableButton(std::string_view name, int enable) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) {
        if (enable) {
            giveFeedback(button);
            button.state &= ~namedButtonDisabled;
        } else {
            if (feedback->disabled)
                winsysButtonSetFeedbackProcs(button.buttonId, feedback->disabled, {});
            button.state |= namedButtonDisabled;
        }
    });
}

int nwinSetButtonFlag(std::string_view name, int bits) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) {
        button.state |= bits;
        if (bits & namedButtonTransparent) imagesChanged(button);
    });
}

int nwinClearButtonFlag(std::string_view name, int bits) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) { button.state &= ~bits; });
}

void nwinSetEnableImages(ButtonProc pressFeedback, ButtonProc releaseFeedback,
                         ButtonProc disabledFeedback) {
    *feedback = {std::move(pressFeedback), std::move(releaseFeedback), std::move(disabledFeedback)};
}

// ---- Pictures ----

int nwinSetButtonGfx(std::string_view name, std::string_view down, std::string_view up,
                     std::string_view hover) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) {
        if (button.upImage.empty()) return;
        const auto load = [&](std::string_view file, std::vector<uint8_t>& image) {
            if (file.empty()) return;
            const Image picture = imageLoadRemapped(file);
            if (!picture) return;
            image.resize(pixelCount(button));
            imageScale(image.data(), button.width, button.height, picture.pixels.data(),
                       picture.width, picture.height);
        };
        load(down, button.downImage);
        load(up, button.upImage);
        load(hover, button.hoverImage);
        imagesChanged(button);
    });
}

int nwinSetButtonImages(std::string_view name, const uint8_t* down, const uint8_t* up,
                        const uint8_t* hover, int sourceWidth, int sourceHeight, int sourcePitch) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) {
        if (button.upImage.empty()) return;
        const auto copy = [&](const uint8_t* source, std::vector<uint8_t>& image) {
            if (!source) return;
            image.assign(pixelCount(button), 0);
            imageScaleCopy(image.data(), button.width, button.height, button.width, source,
                           sourceWidth, sourceHeight, sourcePitch);
        };
        copy(down, button.downImage);
        copy(up, button.upImage);
        copy(hover, button.hoverImage);
        imagesChanged(button);
    });
}

int nwinSetButtonImage(std::string_view name, const uint8_t* pixels) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) {
        if (button.upImage.empty()) return;
        button.hitMask.assign(pixels, pixels + pixelCount(button));
        winsysButtonSetMask(button.buttonId, button.hitMask.data());
    });
}

// ---- Who hears of a button ----

int nwinSetButtonProc(std::string_view name, ScriptProgram* program, int enter, int exit, int press,
                      int release) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) {
        button.setProcs(program, enter, exit, press, release);
    });
}

int nwinSetButtonRightProc(std::string_view name, ScriptProgram* program, int press, int release) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) {
        button.setRightProcs(program, press, release);
        routeRightButton(button);
    });
}

int nwinSetButtonCallback(std::string_view name, NamedButtonCallback callback, int value) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) {
        button.callback = std::move(callback);
        button.callbackValue = value;
    });
}

int nwinSetButtonRightCallback(std::string_view name, NamedButtonCallback callback, int value) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) {
        button.rightCallback = std::move(callback);
        button.rightCallbackValue = value;
        routeRightButton(button);
    });
}

// ---- Labels and the default look ----

int nwinSetButtonText(std::string_view name, std::string_view text) {
    return nwinSetButtonTextEx(name, text, 2, 2, 0, 0);
}

int nwinSetButtonTextEx(std::string_view name, std::string_view text, int downX, int downY, int upX,
                        int upY) {
    return withTarget(nwinGetButton(name), [&](NamedButton& button) {
        if (button.upImage.empty()) return;
        const int font = fontGetCurrent();
        const SelectedFont selected(font);
        if (nwinShrinkToFit())
            for (int smaller = font; smaller > nwinMinFont() &&
                                     fontCurrent().stringWidth(text) + 1 > button.width - upX;)
                fontSelect(--smaller);
        drawLabel(button.upImage, button, text, upX, upY);
        drawLabel(button.downImage, button, text, downX, downY);
        drawLabel(button.hoverImage, button, text, downX, downY);
        imagesChanged(button);
    });
}

void nwinDrawBevels(int width, int height, uint8_t* up, uint8_t* down, uint8_t* hover) {
    const ColorTables& tables = colorTables();
    const uint8_t light = colorRgb15ToIndex(0x7FFF), black = colorRgb15ToIndex(0);
    const uint8_t dark = tables.intensity[light * 256u + 44];
    const uint8_t face = tables.intensity[light * 256u + 89];
    const int right = width - 1, bottom = height - 1;
    const auto face3d = [&](uint8_t* image) {
        drawFill(image, width, height, width, black);
        if (width > 2 && height > 2)
            drawFill(image + width + 1, width - 2, height - 2, width, face);
    };
    const auto edge = [&](uint8_t* image, int x1, int y1, int x2, int y2, uint8_t color) {
        drawEdge(image, width, height, x1, y1, x2, y2, color);
    };
    for (uint8_t* image : {up, hover}) {
        if (!image) continue;
        face3d(image);
        for (const int i : {1, 2}) {
            edge(image, i, i, right - i, i, light);
            edge(image, i, i + 1, i, bottom - i - 1, light);
            edge(image, i, bottom - i, right - i, bottom - i, dark);
            edge(image, right - i, i + 1, right - i, bottom - i - 1, dark);
        }
        edge(image, right - 1, 1, right - 2, 2, face);
        edge(image, 1, bottom - 1, 2, bottom - 2, face);
    }
    if (!down) return;
    face3d(down);
    edge(down, 1, 1, right - 1, 1, dark);
    edge(down, 1, 1, 1, bottom - 1, dark);
}

// ---- For the window ----

void nwinMoveButtons(NamedWindow& window, int newWindowId, int newWidth, int newHeight) {
    const auto across = [&](int x) { return targetResized(x, window.width, newWidth); };
    const auto down = [&](int y) { return targetResized(y, window.height, newHeight); };
    for (const auto& button : window.buttons) {
        const int oldWidth = button->width, oldHeight = button->height;
        button->x = across(button->x);
        button->y = down(button->y);
        button->width = across(oldWidth);
        button->height = down(oldHeight);
        winsysButtonDelete(button->buttonId);
        button->hitMask.clear();
        if (button->buttonId == -1 || button->width < 1 || button->height < 1) {
            button->buttonId = -1;
            continue;
        }
        for (auto* image : {&button->hoverImage, &button->covered}) {
            if (image->empty()) continue;
            std::vector<uint8_t> scaled(pixelCount(*button));
            imageScale(scaled.data(), button->width, button->height, image->data(), oldWidth,
                       oldHeight);
            *image = std::move(scaled);
        }
        // An area without pictures stays one.
        if (!button->upImage.empty()) makeImages(*button, true);
        addToWindow(*button, newWindowId, {});
    }
}

NamedButton* nwinGetButton(std::string_view name) {
    NamedWindow* window = nwinCurrentWindow();
    if (!window) return nullptr;
    const auto found = findTarget(window->buttons, name);
    return found == window->buttons.end() ? nullptr : found->get();
}
