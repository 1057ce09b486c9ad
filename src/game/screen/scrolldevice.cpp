#include "game/screen/scrolldevice.h"

#include "base/ref.h"
#include "base/state.h"
#include "game/picture/images.h"
#include "game/screen/editkeys.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "Wbx/mouse.h"

#include <algorithm>

namespace {

constexpr uint64_t stepIntervalMs = 62;
// Pixels along the track in which a narrower thumb can be grabbed, and an end be hit.
constexpr int easyGrip = 13;

enum class Part { none, firstArrow, secondArrow, before, after, thumb };

struct Block {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // may be empty
};

struct Arrow {
    Rect rect;
    Block normal, pressed;
    bool shownPressed = false;
};

}  // namespace

struct ScrollDevice : Referable {
    Rect track;
    Arrow arrows[2];
    Block thumb;
    int flags = 0;
    int thumbOffset = 0, grabOffset = 0;
    int range = 0, page = 0, lowest = -1, highest = -1, position = 0;
    std::function<void(int)> changed;
    DeviceRectCallback erase = deviceEraseBlack, refresh = deviceRefresh;
    std::function<void()> pressed, released;
    uint64_t pressTime = 0, stepTime = 0;
    // The press that opened a screen is not meant for what lies there.
    bool mouseHeld = deviceMouseIsDown();
    Part heldPart = Part::none;
    HeldKey key;
    bool disabled = false;
    void* userData = nullptr;

    bool vertical() const { return flags & scrollVertical; }
    int start() const { return vertical() ? track.y1 : track.x1; }
    int thumbLength() const { return vertical() ? thumb.height : thumb.width; }
    int length() const { return vertical() ? track.height() : track.width(); }
    int travel() const { return std::max(length() - thumbLength(), 0); }
    int first() const { return lowest == -1 ? 0 : lowest; }
    int last() const { return highest == -1 ? range : highest; }
    int limited(int wanted) const {
        if (lowest != -1) wanted = std::max(wanted, lowest);
        return highest != -1 ? std::min(wanted, highest) : wanted;
    }
};

namespace {

ProgramState<Ref<ScrollDevice>> current;

Block copyOf(const uint8_t* pixels, int width, int height, int pitch) {
    Block block{width, height, {}};
    if (!pixels || width < 1 || height < 1) return block;
    block.pixels.resize(size_t(width) * size_t(height));
    drawCopy(pixels, width, height, pitch, block.pixels.data(), width);
    return block;
}

void load(Block& block, std::string_view file) {
    if (file.empty()) return;
    const Image image = imageLoadRemapped(file);
    block = copyOf(image.pixels.data(), image.width, image.height, image.width);
}

void draw(const ScrollDevice& device, const Block& block, int x, int y) {
    if (block.pixels.empty()) return;
    const auto blit = device.flags & scrollTransparent ? nwinBlitTransparent : nwinBlit;
    blit(block.pixels.data(), block.width, block.height, x, y, block.width, block.height);
}

// Returns whether the device is still there afterwards.
template <class Callback, class... Arguments>
bool call(ScrollDevice& device, Callback callback, Arguments... arguments) {
    const Ref<ScrollDevice> alive = *current = &device;
    if (callback) callback(arguments...);
    return bool(alive);
}

bool callOver(ScrollDevice& device, const DeviceRectCallback& callback, Rect r) {
    return call(device, callback, r.x1, r.y1, r.width(), r.height());
}

void scrollDevRedrawThumb(ScrollDevice& device) {
    const double share = device.range < 1 ? 0 : double(device.position) / device.range;
    const int offset = device.thumbOffset = int(std::clamp(share, 0.0, 1.0) * device.travel());
    if (!callOver(device, device.erase, device.track)) return;
    draw(device, device.thumb, device.track.x1 + (device.vertical() ? 0 : offset),
         device.track.y1 + (device.vertical() ? offset : 0));
    callOver(device, device.refresh, device.track);
}

void moveTo(ScrollDevice& device, int position) {
    if (std::exchange(device.position, position) == position) return;
    if (call(device, device.changed, position)) scrollDevRedrawThumb(device);
}

void drawArrow(const ScrollDevice& device, Arrow& arrow, bool pressed) {
    arrow.shownPressed = pressed;
    if (arrow.rect.empty()) return;
    draw(device, pressed ? arrow.pressed : arrow.normal, arrow.rect.x1, arrow.rect.y1);
    deviceRefresh(arrow.rect.x1, arrow.rect.y1, arrow.rect.width(), arrow.rect.height());
}

void showPressed(ScrollDevice& device, Part part) {
    const bool pressed[] = {part == Part::firstArrow, part == Part::secondArrow};
    for (const int i : {0, 1})
        if (device.arrows[i].shownPressed != pressed[i])
            drawArrow(device, device.arrows[i], pressed[i]);
}

struct Hit {
    Part part;
    int along;  // from the start of the track
};

Hit scrollDevHitTest(const ScrollDevice& device) {
    int x, y;
    mouseGetPosition(x, y);
    x -= nwinGetX();
    y -= nwinGetY();
    const int along = (device.vertical() ? y : x) - device.start();
    if (device.track.contains(x, y)) {
        const int length = device.thumbLength();
        const int beside = length > 0 ? std::max(easyGrip - length, 0) / 2 : 0;
        if (along < device.thumbOffset - beside) return {Part::before, along};
        const bool holds = along < device.thumbOffset + length + beside;
        return {holds ? Part::thumb : Part::after, along};
    }
    if (device.arrows[0].rect.contains(x, y)) return {Part::firstArrow, along};
    return {device.arrows[1].rect.contains(x, y) ? Part::secondArrow : Part::none, along};
}

int stepSize(const ScrollDevice& device, const Hit& hit) {
    if (hit.part == Part::firstArrow || hit.part == Part::secondArrow) return 1;
    const int toEnd = hit.part == Part::before ? hit.along : device.length() - 1 - hit.along;
    return device.flags & scrollToEnds && toEnd < easyGrip ? device.range : device.page;
}

void stepBy(ScrollDevice& device, const Hit& hit) {
    const int size = stepSize(device, hit);
    showPressed(device, hit.part);
    scrollDevStep(&device, hit.part == Part::firstArrow || hit.part == Part::before ? -size : size);
}

void scrollDevDrag(ScrollDevice& device, int offset) {
    if (offset == device.thumbOffset) return;
    const int travel = device.travel();
    if (offset < 0) return moveTo(device, device.first());
    if (offset > travel || travel == 0) return moveTo(device, device.last());
    // Half a step further, so that the thumb snaps to the nearest position.
    const auto rounded = int64_t(offset + travel / (2.0 * device.range));
    moveTo(device, device.limited(int(device.range * rounded / travel)));
}

void press(ScrollDevice& device) {
    const Hit hit = scrollDevHitTest(device);
    const Ref<ScrollDevice> alive = &device;
    device.mouseHeld = true;
    device.pressTime = tickCount64();
    device.heldPart = hit.part;
    if (hit.part == Part::none) return;
    if (hit.part == Part::thumb)
        device.grabOffset = hit.along - device.thumbOffset;
    else
        stepBy(device, hit);
    if (alive) call(device, device.pressed);
}

void hold(ScrollDevice& device) {
    const Hit hit = scrollDevHitTest(device);
    if (device.heldPart == Part::thumb) return scrollDevDrag(device, hit.along - device.grabOffset);
    if (device.heldPart == Part::none || tickCount64() - device.pressTime < repeatDelayMs) return;
    if (hit.part == device.heldPart)
        stepBy(device, hit);
    else
        showPressed(device, Part::none);
}

void release(ScrollDevice& device) {
    device.mouseHeld = false;
    // It may have gone on since the last frame. Without a release the player has lost the window.
    if (device.heldPart == Part::thumb && mouseGetButtons() & mouseLeftRelease) {
        const Ref<ScrollDevice> alive = &device;
        scrollDevDrag(device, scrollDevHitTest(device).along - device.grabOffset);
        if (!alive) return;
    }
    showPressed(device, Part::none);
    if (device.heldPart != Part::none) call(device, device.released);
}

void setArrow(Arrow& arrow, const uint8_t* normal, const uint8_t* pressed, const Rect& rect,
              int pitch) {
    arrow = {rect, copyOf(normal, rect.width(), rect.height(), pitch),
             copyOf(pressed, rect.width(), rect.height(), pitch)};
}

void loadArrow(Arrow& arrow, const ScrollArrowFiles& files) {
    if (files.pressed.empty() && files.normal.empty()) return;
    load(arrow.pressed, files.pressed);
    load(arrow.normal, files.normal);
    const Block& shown = arrow.normal.pixels.empty() ? arrow.pressed : arrow.normal;
    arrow.rect = rectOf(files.x, files.y, shown.width, shown.height);
}

}  // namespace

void deviceEraseBlack(int x, int y, int width, int height) {
    nwinFillRect(x, y, width, height, 0, 0, 0);
}

void deviceRefresh(int x, int y, int width, int height) {
    nwinRefreshRect(x, y, x + width, y + height);
}

bool deviceMouseIsDown() { return mouseGetButtons() & (mouseLeftPress | mouseLeftHeld); }

ScrollDevicePtr scrollDevNew() { return ScrollDevicePtr(new ScrollDevice); }
void scrollDevFree(ScrollDevice* device) { delete device; }

void scrollDevSetRect(ScrollDevice* device, int x, int y, int width, int height) {
    if (device) device->track = rectOf(x, y, width, height);
}

void scrollDevSetFlags(ScrollDevice* device, int flags) { device->flags = flags; }

void scrollDevSetUpArrow(ScrollDevice* device, const uint8_t* normal, const uint8_t* pressed, int x,
                         int y, int width, int height, int pitch) {
    if (device) setArrow(device->arrows[0], normal, pressed, rectOf(x, y, width, height), pitch);
}

void scrollDevSetDownArrow(ScrollDevice* device, const uint8_t* normal, const uint8_t* pressed,
                           int x, int y, int width, int height, int pitch) {
    if (device) setArrow(device->arrows[1], normal, pressed, rectOf(x, y, width, height), pitch);
}

void scrollDevSetThumb(ScrollDevice* device, const uint8_t* image, int width, int height,
                       int pitch) {
    device->thumb = copyOf(image, width, height, pitch);
    device->position = -1;
}

void scrollDevLoadImages(ScrollDevice* device, const ScrollArrowFiles& first,
                         const ScrollArrowFiles& second, std::string_view thumb) {
    loadArrow(device->arrows[0], first);
    loadArrow(device->arrows[1], second);
    load(device->thumb, thumb);
    if (!thumb.empty()) device->position = -1;
}

void scrollDevSetCallbacks(ScrollDevice* device, std::function<void(int)> changed,
                           DeviceRectCallback erase, DeviceRectCallback refresh) {
    if (changed) device->changed = std::move(changed);
    if (erase) device->erase = std::move(erase);
    if (refresh) device->refresh = std::move(refresh);
}

void scrollDevSetArrowCallbacks(ScrollDevice* device, std::function<void()> pressed,
                                std::function<void()> released) {
    if (pressed) device->pressed = std::move(pressed);
    if (released) device->released = std::move(released);
}

ScrollDevice* scrollDevCurrent() { return current->get(); }
void scrollDevSetUserData(ScrollDevice* device, void* data) { device->userData = data; }
void* scrollDevGetUserData(const ScrollDevice* device) { return device->userData; }

void scrollDevSetRange(ScrollDevice* device, int highest, int page) {
    device->range = highest;
    device->page = page;
}

void scrollDevSetPage(ScrollDevice* device, int page) { device->page = page; }

void scrollDevSetLimits(ScrollDevice* device, int lowest, int highest) {
    device->lowest = lowest;
    device->highest = highest;
}

void scrollDevSetPos(ScrollDevice* device, int position) {
    if (device && !device->disabled) moveTo(*device, device->limited(position));
}

void scrollDevShowPos(ScrollDevice* device, int position) {
    if (!device) return;
    device->position = device->limited(position);
    scrollDevRedrawThumb(*device);
}

int scrollDevGetPos(const ScrollDevice* device) { return device->position; }

bool scrollDevStep(ScrollDevice* device, int delta) {
    if (tickCount64() - device->stepTime < stepIntervalMs) return false;
    device->stepTime = tickCount64();
    const int from = device->position;
    if (delta == 0 || (delta < 0 ? from == device->first() : from >= device->last())) return false;
    moveTo(*device, delta < 0 ? std::max(from + delta, device->first())
                              : std::min(from + delta, device->last()));
    return true;
}

bool scrollDevMouse(ScrollDevice* device) {
    if (!device || device->disabled || device->range < 1) return false;
    *current = device;
    if (deviceMouseIsDown())
        device->mouseHeld ? hold(*device) : press(*device);
    else if (device->mouseHeld)
        release(*device);
    return true;
}

bool scrollDevKey(ScrollDevice* device, int key, int accepted) {
    if (!device || device->disabled || device->mouseHeld) return false;
    if (key < 0) return device->key.held = false;
    if (key == editHome || key == editEnd)
        return (accepted & deviceHomeEnd) && !device->key.held &&
               scrollDevStep(device, key == editHome ? -device->range : device->range);

    const int back = device->vertical() ? editUp : editLeft;
    const int on = device->vertical() ? editDown : editRight;
    const bool arrow = (accepted & deviceArrowKeys) && (key == back || key == on);
    const bool page = (accepted & devicePageKeys) && (key == editPageUp || key == editPageDown);
    if (!(arrow || page) || !device->key.counts()) return false;
    const int size = page ? device->page : 1;
    return scrollDevStep(device, key == back || key == editPageUp ? -size : size);
}

void scrollDevDraw(ScrollDevice* device) {
    if (device) scrollDevRedrawThumb(*device);
}

void scrollDevDrawArrows(ScrollDevice* device, bool firstPressed, bool secondPressed) {
    if (!device) return;
    drawArrow(*device, device->arrows[0], firstPressed);
    drawArrow(*device, device->arrows[1], secondPressed);
}

void scrollDevEnable(ScrollDevice* device) {
    if (device) device->disabled = false;
}

void scrollDevDisable(ScrollDevice* device) {
    if (device) device->disabled = true;
}

bool scrollDevIsHeld(const ScrollDevice* device) {
    return device->mouseHeld && device->heldPart != Part::none;
}

bool scrollDevThumbHeld(const ScrollDevice* device) {
    return device->mouseHeld && device->heldPart == Part::thumb;
}

bool scrollDevArrowHeld(const ScrollDevice* device) {
    return device->heldPart != Part::none && device->heldPart != Part::thumb;
}
