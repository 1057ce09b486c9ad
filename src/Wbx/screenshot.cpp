#include "Wbx/screenshot.h"

#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "platform/files.h"
#include "Wbx/color.h"
#include "Wbx/draw.h"
#include "Wbx/input.h"
#include "Wbx/pixelbuffer.h"
#include "Wbx/video.h"
#include "Wbx/windows.h"

#include <utility>

namespace {

struct Screenshots {
    int key = keyAltC;
    ScreenshotHandler handler = inputDefaultScreenshotWriter;
    PixelBuffer image;  // while one is taken
};
ProgramState<Screenshots> shots;

std::string screenshotName(int number) { return textFormat("scr%.5d.bmp", number); }

}  // namespace

void inputSetScreenshotKey(int code, ScreenshotHandler handler) {
    shots->key = code;
    shots->handler = handler ? std::move(handler) : inputDefaultScreenshotWriter;
}

int inputGetScreenshotKey() { return shots->key; }

void winsysScreenshot() {
    const int width = ScreenRect.width(), height = ScreenRect.height();
    if (ScreenRect.empty()) return;
    shots->image = pixelBufferMake(width, height);
    if (!shots->image) return;
    const size_t size = static_cast<size_t>(width) * static_cast<size_t>(height);
    std::fill_n(shots->image.get(), size, uint8_t{0});

    const ScreenBlit window = std::exchange(screenBlitWindow, inputScreenshotCapture);
    const ScreenBlit plain = std::exchange(screenBlitPlain, inputScreenshotCapture);
    const ScreenBlitKeyed transparent = std::exchange(screenBlitTransparent, nullptr);
    winsysRefreshScreenRect(ScreenRect);
    screenBlitWindow = window;
    screenBlitPlain = plain;
    screenBlitTransparent = transparent;

    const PixelBuffer image = std::move(shots->image);
    shots->handler(width, height, {image.get(), size}, colorGetPalette());
}

int inputScreenshotCapture(const uint8_t* source, int pitch, int, int sourceX, int sourceY,
                           int width, int height, int x, int y) {
    Rect part;
    if (!shots->image || rectIntersect(rectOf(x, y, width, height), ScreenRect, part) != 0)
        return 0;
    const int screenWidth = ScreenRect.width();
    drawCopy(source + static_cast<ptrdiff_t>(sourceY + part.y1 - y) * pitch + sourceX + part.x1 - x,
             part.width(), part.height(), pitch,
             shots->image.get() + static_cast<ptrdiff_t>(part.y1) * screenWidth + part.x1,
             screenWidth);
    return 0;
}

int inputDefaultScreenshotWriter(int width, int height, std::span<const uint8_t> image,
                                 std::span<const uint8_t, 768> palette) {
    constexpr uint32_t headerSize = 1078;
    int number = 0;
    while (number < 100000 && Files::get().info(screenshotName(number))) ++number;
    if (number == 100000) return -1;

    const auto columns = static_cast<size_t>(width), rows = static_cast<size_t>(height);
    const size_t stride = (columns + 3) / 4 * 4;
    ByteWriter bmp;
    bmp.text("BM");
    bmp.u32le(static_cast<uint32_t>(stride * rows) + headerSize);
    bmp.u32le(0);
    bmp.u32le(headerSize);
    bmp.u32le(40);
    bmp.u32le(static_cast<uint32_t>(width));
    bmp.u32le(static_cast<uint32_t>(height));
    bmp.u16le(1);
    bmp.u16le(8);
    bmp.zeros(24);  // no compression; sizes, resolutions and colours are not told
    for (size_t i = 0; i < palette.size(); i += 3) {
        for (const size_t channel : {i + 2, i + 1, i})
            bmp.u8(static_cast<uint8_t>(palette[channel] << 2));
        bmp.u8(0);
    }
    for (size_t row = rows; row-- > 0;) {
        bmp.bytes(image.subspan(row * columns, columns));
        bmp.zeros(stride - columns);
    }

    const auto file = Files::get().open(screenshotName(number), "wb");
    if (!file) return -1;
    const bool written = file->write(bmp.data.data(), bmp.data.size()) == bmp.data.size();
    return file->close() && written ? 0 : -1;
}
