#include "game/screen/thermo.h"

#include "base/state.h"
#include "game/core/debug.h"
#include "game/frontend/movie/sprites.h"
#include "game/picture/flic.h"
#include "game/picture/images.h"
#include "game/screen/widget.h"
#include "game/screen/windowimages.h"
#include "game/ship/record.h"
#include "game/station/library.h"
#include "Wbx/font.h"
#include "Wbx/windows.h"

#include <algorithm>

struct Thermometer : Referable {
    int window = -1, slot = -1;
    Ref<ValueRegister> drawer;  // gone with its window, and then the slot may be another's
    int background = -1, bar = -1;
    int x = 0, y = 0, width = 0, height = 0;
    std::variant<std::monostate, const Generator*, const float*, FlicPtr> source;
    int flags = 0, shownFill = 0;
    std::vector<uint8_t> texture;  // of its size
    std::vector<uint8_t> under;    // the window's pixels in savedArea
    Rect savedArea;

    Rect rect() const { return rectOf(x, y, width, height); }
};

namespace {

constexpr int mostTextures = 15, glideColumns = 2, modeBits = 0xF000;

struct Gauges {
    std::vector<Ref<Thermometer>> textured;
    bool suspended = false;
};
ProgramState<Gauges> gauges;

void put(const Thermometer& gauge, const ImagePart& image, int x, int y, DrawCopy copy = drawCopy) {
    const WinsysWindow* const window = winsysWindowFind(gauge.window);
    if (!window || !window->buffer) return;
    imageCopyCut(image, {window->buffer.get(), window->width, window->height}, x, y, copy);
}

void fill(const Thermometer& gauge, int columns, int color) {
    if (color != -1 && columns > 0)
        winsysWindowFillRect(gauge.window, gauge.x, gauge.y, columns, gauge.height, color);
}

void drawTextureBox(const Thermometer& gauge, int columns) {
    const Rect& saved = gauge.savedArea;
    if (gauge.background != -1 && !gauge.under.empty())
        put(gauge, {gauge.under.data(), saved.width(), saved.height(), saved.width()}, saved.x1,
            saved.y1);
    if (gauge.texture.empty()) return;
    const int from = gauge.flags & thermoRightEnd ? gauge.width - columns : 0;
    put(gauge, {gauge.texture.data() + from, columns, gauge.height, gauge.width}, gauge.x, gauge.y);
}

void drawBar(Thermometer& gauge, float fraction) {
    const int columns = fraction > 0 ? int(float(gauge.width) * std::min(fraction, 1.0f)) : 0;
    if (gauge.flags & thermoPlain) {
        fill(gauge, gauge.width, gauge.background);
        return fill(gauge, columns, gauge.bar);
    }
    gauge.shownFill = std::clamp(std::min(columns, gauge.width - 1), gauge.shownFill - glideColumns,
                                 gauge.shownFill + glideColumns);
    drawTextureBox(gauge, gauge.shownFill);
}

void drawInvalid(const Thermometer& gauge) {
    const SelectedFont font(100);
    fill(gauge, gauge.width, gauge.background);
    winsysWindowPrint(gauge.window, "Invalid", gauge.width - 4, gauge.x + 2, gauge.y + 1,
                      (gauge.bar & 255) | textShadow);
}

void drawAnimation(Thermometer& gauge, FlicAnimation* flic) {
    const Ref<Thermometer> alive = &gauge;  // the animation's end callback may delete it
    if (flicRead(flic) != flicOk || !alive) return;
    const FlicFrame& frame = *flicGetFrame(flic);
    if (flicTestFlags(flic, flicToLibrary))
        return libraryStationSetImage(frame.pixels, flicGetPalette(flic), frame.width,
                                      frame.height);

    ImagePart image{frame.pixels, frame.width, frame.height, frame.stride};
    std::vector<uint8_t> scaled;
    if (frame.width != gauge.width || frame.height != gauge.height) {
        scaled.resize(size_t(gauge.width) * size_t(gauge.height));
        drawScaled(frame.pixels, frame.width, frame.height, frame.stride, scaled.data(),
                   gauge.width, gauge.height, gauge.width);
        image = {scaled.data(), gauge.width, gauge.height, gauge.width};
    }
    put(gauge, image, gauge.x, gauge.y,
        flicTestFlags(flic, flicTransparent) ? drawCopyTransparent : drawCopy);
    movieSpritesDrawClip(gauge.rect());
}

void thermoDrawCb(Thermometer& gauge) {
    if (gauge.rect().empty()) return;
    if (const auto* generator = std::get_if<const Generator*>(&gauge.source)) {
        const float rated = (*generator)->ratedOutput;
        drawBar(gauge, rated > 0 ? (*generator)->output / rated : 0);
    } else if (const auto* fraction = std::get_if<const float*>(&gauge.source)) {
        drawBar(gauge, **fraction);
    } else if (const auto* flic = std::get_if<FlicPtr>(&gauge.source)) {
        *flic ? drawAnimation(gauge, flic->get()) : drawInvalid(gauge);
    }
}

void thermoRefreshCb(const Thermometer& gauge) {
    if (!gauges->suspended && !(gauge.flags & thermoNoRefresh))
        winsysWindowDrawRect(gauge.window, gauge.rect());
}

void saveBackground(Thermometer& gauge) {
    const WinsysWindow* const window = winsysWindowFind(gauge.window);
    Rect& area = gauge.savedArea;
    gauge.under.clear();
    if (!window || !window->buffer ||
        rectIntersect(rectOf(gauge.x, gauge.y, gauge.width + gauge.width / 10, gauge.height),
                      rectOf(0, 0, window->width, window->height), area) != 0)
        return;
    gauge.under.resize(size_t(area.width()) * size_t(area.height()));
    drawCopy(window->buffer.get() + area.y1 * window->width + area.x1, area.width(), area.height(),
             window->width, gauge.under.data(), area.width());
}

template <class Operation, class... Arguments>
bool withFlic(Thermometer* gauge, Operation operation, Arguments... arguments) {
    const FlicPtr* const flic = gauge ? std::get_if<FlicPtr>(&gauge->source) : nullptr;
    if (!flic || !*flic) return false;
    operation(flic->get(), arguments...);
    return true;
}

}  // namespace

ThermometerPtr thermoNew(int background, int bar, int) {
    ThermometerPtr gauge(new Thermometer);
    gauge->background = background;
    gauge->bar = bar;
    return gauge;
}

void thermoDelete(Thermometer* gauge) {
    if (gauge && gauge->drawer) widgetRegisterDelete(gauge->slot);
    delete gauge;
}

bool thermoPlace(int window, Thermometer* gauge, int x, int y, int width, int height) {
    if (gauge->drawer) widgetRegisterDelete(gauge->slot);
    gauge->window = window;
    gauge->x = x;
    gauge->y = y;
    gauge->width = width;
    gauge->height = height;
    gauge->flags = thermoPlain;
    gauge->shownFill = 0;

    ValueRegister drawer;
    drawer.window = window;
    drawer.draw = [gauge] { thermoDrawCb(*gauge); };
    drawer.tick = [gauge] { thermoRefreshCb(*gauge); };
    gauge->slot = widgetRegisterAdd(std::move(drawer));
    gauge->drawer = widgetRegisterGet(gauge->slot);
    return gauge->slot != -1;
}

ThermometerPtr thermoNewRegistered(int window, std::string_view file, int x, int y, int width,
                                   int height) {
    ThermometerPtr gauge = thermoNew(-1, -1, -1);
    thermoPlace(window, gauge, x, y, width, height);
    thermoAttachFlic(file, gauge);
    return gauge;
}

void thermoSetFlags(Thermometer* gauge, int flags) { gauge->flags |= flags; }

bool thermoAttachInt(const Generator* generator, Thermometer* gauge) {
    if (generator && gauge) gauge->source = generator;
    return generator && gauge;
}

bool thermoAttachFloat(const float* fraction, Thermometer* gauge) {
    if (fraction && gauge) gauge->source = fraction;
    return fraction && gauge;
}

bool thermoAttachFlic(std::string_view file, Thermometer* gauge) {
    if (file.empty() || !gauge) return false;
    gauge->source = flicLoad(file);
    return true;
}

bool attachBufferToThermometer(std::string_view file, Thermometer* gauge, int mode) {
    if (file.empty() || !gauge || gauge->rect().empty()) return false;
    std::erase_if(gauges->textured, [&](const auto& other) { return !other || other == gauge; });
    if (gauges->textured.size() >= mostTextures) {
        debugPrint("attachBufferToThermometer:  max sliders alloc'd\n");
        return false;
    }
    gauge->flags = mode == 0 || (mode & ~modeBits) ? thermoRightEnd : mode;
    gauge->texture.clear();
    if (const Image picture = imageLoadRemapped(file)) {
        gauge->texture.resize(size_t(gauge->width) * size_t(gauge->height));
        imageScale(gauge->texture.data(), gauge->width, gauge->height, picture.pixels.data(),
                   picture.width, picture.height);
        gauges->textured.emplace_back(gauge);
    }
    saveBackground(*gauge);
    return true;
}

bool thermoFlicRewind(Thermometer* gauge) { return withFlic(gauge, flicPreload); }

bool thermoFlicSetFrame(Thermometer* gauge, int longest) {
    return withFlic(gauge, flicPreloadIfFits, longest);
}

bool thermoFlicSetFlags(Thermometer* gauge, int flags) {
    return withFlic(gauge, flicSetFlags, flags);
}

bool thermoFlicClearFlags(Thermometer* gauge, int flags) {
    return withFlic(gauge, flicClearFlags, flags);
}

bool thermoFlicSetEndCallback(Thermometer* gauge, void (*callback)(int, int)) {
    return withFlic(gauge, flicSetEndCallback, callback);
}

void thermoSuspendDraw(bool suspended) {
    gauges->suspended = suspended;
    flicSetHold(suspended ? &*gauges : nullptr);
}
