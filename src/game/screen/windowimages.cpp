#include "game/screen/windowimages.h"

#include "game/frontend/movie.h"
#include "game/picture/images.h"
#include "game/screen/namedwindows.h"
#include "Wbx/color.h"
#include "Wbx/draw.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

// Copies over the whole current window. The game's display hook sees the picture first.
int showInWindow(const ImagePart& image) {
    const int index = nwinGetCurrent();
    NamedWindow* window = nwinCurrentWindow();
    if (!window || !image.first) return 0;
    if (const auto display = nwinHooks().display)
        display(index, *window, image.first, image.width, image.height);
    uint8_t* buffer = nwinGetBuffer();
    if (!buffer) return 0;
    imageScaleCopy(buffer, nwinGetWidth(), nwinGetHeight(), nwinGetWidth(), image.first,
                   image.width, image.height, image.pitch);
    return 1;
}

int showInWindow(const Image& image) {
    return image ? showInWindow({image.pixels.data(), image.width, image.height, image.width}) : 0;
}

ImageTarget currentWindow() { return {nwinGetBuffer(), nwinGetWidth(), nwinGetHeight()}; }

// Copies the upper left part of a picture into the current window.
int copyInto(ImagePart image, int x, int y, int width, int height, DrawCopy copy) {
    const ImageTarget window = currentWindow();
    if (!window.first || !image.first) return 0;
    image.width = std::max(std::min(image.width, width), 0);
    image.height = std::max(std::min(image.height, height), 0);
    imageCopyCut(image, window, x, y, copy);
    return 1;
}

// Scales a picture into a rectangle of the current window that may hang over its edges.
int scaleInto(const ImagePart& image, int x, int y, int width, int height) {
    const ImageTarget window = currentWindow();
    if (!window.first || !image.first) return 0;
    if (width < 1 || height < 1 || image.width < 1 || image.height < 1) return 1;
    const int64_t stepX = (int64_t{image.width} << 16) / width;
    const int64_t stepY = (int64_t{image.height} << 16) / height;
    const int64_t right = std::min<int64_t>(int64_t{x} + width, window.width);
    const int64_t bottom = std::min<int64_t>(int64_t{y} + height, window.height);
    for (int64_t row = std::max(y, 0); row < bottom; ++row) {
        const uint8_t* from = image.first + ((row - y) * stepY >> 16) * image.pitch;
        for (int64_t column = std::max(x, 0); column < right; ++column)
            window.first[row * window.width + column] = from[(column - x) * stepX >> 16];
    }
    return 1;
}

uint8_t blend(uint8_t background, uint8_t sprite, uint8_t alpha) {
    const ColorPaletteView palette = colorGetTablePalette();
    // Of a component with 6 bits, for one with 5.
    const auto share = [&](uint8_t color, size_t component, int part) {
        return (palette[color * 3u + component] & 63) * part >> 9;
    };
    int rgb = 0;
    for (size_t i = 0; i < 3; ++i)
        rgb = rgb << 5 | (share(background, i, 255 - alpha) + share(sprite, i, alpha));
    return colorRgb15ToIndex(rgb);
}

// The runs of a mask stream.
class MaskReader {
public:
    enum Kind { skip, copy, mix, end };
    struct Run {
        Kind kind;
        int count;
        const uint8_t* alpha;  // for mix
    };

    explicit MaskReader(std::span<const uint8_t> mask) : rest_(mask) {}

    Run next() {
        if (rest_.size() < 2) return {end, 0, nullptr};
        const int header = rest_[0] << 8 | rest_[1];
        rest_ = rest_.subspan(2);
        if (header & 0x8000) return {skip, header & 0x7FFF, nullptr};
        if (header & 0x4000) return {copy, header & 0x3FFF, nullptr};
        const size_t count = static_cast<size_t>(header), padded = (count + 1) & ~size_t{1};
        if (rest_.size() < count) return {end, 0, nullptr};
        const Run run{mix, header, rest_.data()};
        rest_ = rest_.subspan(std::min(padded, rest_.size()));
        return run;
    }

private:
    std::span<const uint8_t> rest_;
};

struct Sprite {
    const uint8_t* colors;
    int colorPitch;
    const uint8_t* background;
    int width;
};

void drawMasked(const Sprite& sprite, std::span<const uint8_t> mask, uint8_t* destination,
                int pitch, int left, int top, int right, int bottom) {
    MaskReader reader(mask);
    left = std::max(left, 0);
    right = std::min(right, sprite.width);
    for (int y = 0; y < bottom; ++y) {
        const uint8_t* colors = sprite.colors + static_cast<ptrdiff_t>(y) * sprite.colorPitch;
        const uint8_t* background = sprite.background + static_cast<ptrdiff_t>(y) * sprite.width;
        uint8_t* row = destination + static_cast<ptrdiff_t>(y) * pitch;
        for (int x = 0; x < sprite.width;) {
            const MaskReader::Run run = reader.next();
            if (run.kind == MaskReader::end) return;
            const int from = std::max(x, left), to = std::min(x + run.count, right);
            if (y >= top && from < to) {
                if (run.kind == MaskReader::copy)
                    std::memcpy(row + from, colors + from, static_cast<size_t>(to - from));
                else if (run.kind == MaskReader::mix)
                    for (int i = from; i < to; ++i)
                        row[i] = blend(background[i], colors[i], run.alpha[i - x]);
            }
            x += run.count;
        }
    }
}

}  // namespace

// ---- The whole current window ----

int nwinDisplay(std::string_view file) { return showInWindow(imageLoadRemapped(file)); }
int nwinDisplayRaw(std::string_view file) { return showInWindow(imageLoad(file)); }
int nwinDisplayImage(std::string_view file) { return nwinDisplayRaw(file); }

int nwinDisplayMasked(std::string_view file, std::span<const uint8_t> mask) {
    Image image = imageLoad(file);
    if (!image || !nwinCurrentWindow()) return 0;
    if (mask.size() < 256) mask = {};
    colorBuildTables(imageGetPalette(), mask);
    imageRemapToPalette(image.pixels, imageGetPalette());
    ColorPalette shown{};
    const ColorPaletteView palette = colorGetTablePalette();
    for (size_t i = 0; i < 256 && !mask.empty(); ++i)
        if (mask[i] != 0) std::copy_n(&palette[i * 3], 3, &shown[i * 3]);
    colorSetPalette(shown);
    const int result = showInWindow(image);
    nwinRefresh();
    colorSetPalette(colorGetTablePalette());
    return result;
}

int nwinCopyImage(const uint8_t* pixels, int width, int height, int pitch) {
    return showInWindow({pixels, width, height, pitch});
}

// ---- A rectangle of it ----

int nwinDrawImageFile(std::string_view file, int x, int y, int width, int height) {
    const Image image = imageLoadRemapped(file);
    if (!image) return 0;
    return copyInto({image.pixels.data(), image.width, image.height, image.width}, x, y, width,
                    height, drawCopy);
}

int nwinDrawImageFileScaled(std::string_view file, int x, int y, int width, int height) {
    const Image image = imageLoadRemapped(file);
    return image
               ? nwinBlitScaled(image.pixels.data(), image.width, image.height, x, y, width, height)
               : 0;
}

int nwinBlit(const uint8_t* pixels, int pitch, int rows, int x, int y, int width, int height) {
    return copyInto({pixels, pitch, rows, pitch}, x, y, width, height, drawCopy);
}

int nwinBlitTransparent(const uint8_t* pixels, int pitch, int rows, int x, int y, int width,
                        int height) {
    return copyInto({pixels, pitch, rows, pitch}, x, y, width, height, drawCopyTransparent);
}

int nwinBlitScaled(const uint8_t* pixels, int sourceWidth, int sourceHeight, int x, int y,
                   int width, int height) {
    return scaleInto({pixels, sourceWidth, sourceHeight, sourceWidth}, x, y, width, height);
}

// ---- Plain images ----

void imageScale(uint8_t* destination, int width, int height, const uint8_t* source, int sourceWidth,
                int sourceHeight) {
    imageScaleCopy(destination, width, height, width, source, sourceWidth, sourceHeight,
                   sourceWidth);
}

void imageScaleCopy(uint8_t* destination, int width, int height, int pitch, const uint8_t* source,
                    int sourceWidth, int sourceHeight, int sourcePitch) {
    if (width < 1 || height < 1 || sourceWidth < 1 || sourceHeight < 1) return;
    if (width == sourceWidth && height == sourceHeight) {
        drawCopy(source, width, height, sourcePitch, destination, pitch);
        return;
    }
    const int64_t stepX = (int64_t{sourceWidth} << 16) / width;
    const int64_t stepY = (int64_t{sourceHeight} << 16) / height;
    int64_t previous = -1;
    for (int y = 0; y < height; ++y, destination += pitch) {
        const int64_t from = (y * stepY) >> 16;
        if (from == previous) {
            std::memcpy(destination, destination - pitch, static_cast<size_t>(width));
            continue;
        }
        previous = from;
        const uint8_t* row = source + from * sourcePitch;
        int64_t x = 0;
        for (int i = 0; i < width; ++i, x += stepX) destination[i] = row[x >> 16];
    }
}

void imageCopyCut(const ImagePart& image, const ImageTarget& target, int x, int y, DrawCopy copy) {
    if (x >= target.width || y >= target.height || x <= -image.width || y <= -image.height) return;
    const int left = std::max(-x, 0), top = std::max(-y, 0);
    const int right = std::min(image.width, target.width - x);
    const int bottom = std::min(image.height, target.height - y);
    if (left < right && top < bottom)
        copy(image.first + static_cast<ptrdiff_t>(top) * image.pitch + left, right - left,
             bottom - top, image.pitch,
             target.first + static_cast<ptrdiff_t>(y + top) * target.width + (x + left),
             target.width);
}

void imageCopyCentred(uint8_t* destination, int width, int height, const uint8_t* source,
                      int sourceWidth, int sourceHeight) {
    imageCopyCut({source, sourceWidth, sourceHeight, sourceWidth}, {destination, width, height},
                 (width - sourceWidth) / 2, (height - sourceHeight) / 2);
}

void imageRleDecode(const uint8_t* colors, int width, int height, int colorPitch,
                    const uint8_t* background, std::span<const uint8_t> mask, uint8_t* destination,
                    int pitch) {
    drawMasked({colors, colorPitch, background, width}, mask, destination, pitch, 0, 0, width,
               height);
}

void imageRleBlend(const uint8_t* colors, int width, const uint8_t* background,
                   std::span<const uint8_t> mask, uint8_t* destination, int pitch, int left,
                   int top, int right, int bottom) {
    drawMasked({colors, width, background, width}, mask, destination, pitch, left, top, right,
               bottom);
}

void nwinFill3x3(const uint8_t* source, int sourceWidth, int sourceHeight, uint8_t* destination,
                 int width, int height) {
    const int cellWidth = sourceWidth / 3, cellHeight = sourceHeight / 3;
    if (cellWidth < 1 || cellHeight < 1 || width < 1 || height < 1) return;
    const int right = width - cellWidth, bottom = height - cellHeight;
    const auto cell = [&](int column, int row, int x, int y) {
        const uint8_t* first =
            source + static_cast<ptrdiff_t>(row * cellHeight) * sourceWidth + column * cellWidth;
        imageCopyCut({first, cellWidth, cellHeight, sourceWidth}, {destination, width, height}, x,
                     y);
    };
    for (int y = 0; y < height; y += cellHeight)
        for (int x = 0; x < width; x += cellWidth) cell(1, 1, x, y);
    for (int x = 0; x < width; x += cellWidth) {
        cell(1, 0, x, 0);
        cell(1, 2, x, bottom);
    }
    for (int y = 0; y < height; y += cellHeight) {
        cell(0, 1, 0, y);
        cell(2, 1, right, y);
    }
    cell(0, 0, 0, 0);
    cell(2, 0, right, 0);
    cell(0, 2, 0, bottom);
    cell(2, 2, right, bottom);
}

// ---- Movies ----

int nwinSetMovieFlags(int flags) {
    movieSetFlags(flags);
    return 1;
}

int nwinPlayMovie(std::string_view file) {
    return nwinCurrentWindow() && moviePlayInWindow(nwinGetWbxId(), file) == 0;
}

int nwinPlayMovieAt(std::string_view file, int x, int y, int width, int height) {
    return nwinCurrentWindow() && moviePlayInRect(nwinGetWbxId(), file, x, y, width, height) == 0;
}

void nwinStopMovie() { movieRequestStop(); }
