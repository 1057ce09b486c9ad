#include "Wbx/color.h"

#include "base/reader.h"
#include "base/state.h"
#include "Wbx/draw.h"
#include "Wbx/video.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <new>
#include <utility>
#include <vector>

namespace {

constexpr int levels5 = 32;   // of a channel in a 15-bit colour
constexpr int highest6 = 63;  // of a channel in a screen palette
constexpr size_t maxSavedSets = 16;
constexpr uint32_t readBinary = 0x8000;

// What a push keeps; the other tables are built from it.
struct SavedTables {
    std::array<uint8_t, 256> used;
    ColorPalette palette;
    std::array<uint8_t, 32768> inverse;
};

struct ShadeSlot {
    int references = 0;  // one of them is the cache's own, until colorFreeShadeTables
    bool cached = false;
    MemBlock table;
};

constexpr std::array<uint8_t, 64> plainGamma() {
    std::array<uint8_t, 64> table{};
    for (size_t i = 0; i < table.size(); ++i) table[i] = uint8_t(i);
    return table;
}

struct ColorState {
    ColorPalette shown{};  // before gamma
    double gamma = 1.0;
    std::array<uint8_t, 64> gammaTable = plainGamma();
    ColorTables tables;
    std::array<ShadeSlot, 256> shades;
    std::vector<std::unique_ptr<SavedTables>> saved;
    std::string_view error = "color: No errors\n";
    MemFunctions functions;
    ColorFileHooks files;
    std::function<std::string(std::string_view)> mapName;
    bool tableLoaded = false;  // at the start
    bool started = false;

    ColorState() { std::fill_n(tables.palette.begin(), 3, uint8_t(highest6)); }
};
ProgramState<ColorState> state;

constexpr int rgb15(int red, int green, int blue) { return red << 10 | green << 5 | blue; }

struct Rgb5 {
    int red, green, blue;
};
Rgb5 tableColor(int index) {
    const uint8_t* entry = &state->tables.palette[size_t(index) * 3];
    return {entry[0] >> 1, entry[1] >> 1, entry[2] >> 1};
}
uint8_t nearest(int red, int green, int blue) {
    return state->tables.inverse[size_t(rgb15(red, green, blue))];
}

const uint8_t* setEntry(ColorPalette& palette, int index, int red, int green, int blue) {
    const auto limited = [](int value) { return uint8_t(std::clamp(value, 0, highest6)); };
    uint8_t* entry = &palette[size_t(index & 255) * 3];
    entry[0] = limited(red), entry[1] = limited(green), entry[2] = limited(blue);
    return entry;
}
void getEntry(const ColorPalette& palette, int index, int& red, int& green, int& blue) {
    const uint8_t* entry = &palette[size_t(index & 255) * 3];
    red = entry[0], green = entry[1], blue = entry[2];
}

// --- Building the tables -------------------------------------------------------------------------

// Visits the cells of a row from the start up, then from the start down. A direction ends where
// the colour, once nearest, is nearest nowhere any more.
template <class Visit>
bool walkBothWays(int start, Visit visit) {
    bool found = false;
    for (int i = start; i < levels5; ++i) {
        if (visit(i))
            found = true;
        else if (found)
            break;
    }
    for (int i = start - 1; i >= 0; --i) {
        if (visit(i))
            found = true;
        else if (found)
            break;
    }
    return found;
}

// The squared distances of one channel from a colour's value to the middles of all cells. How far
// the colour is off the middle of its own cell counts less than the rest, for green least of all.
struct ChannelDistances {
    int cell;
    std::array<int, levels5> squares;

    ChannelDistances(int value, int weight) : cell(value >> 3) {
        const auto square = [value](int c) { return (c * 8 + 4 - value) * (c * 8 + 4 - value); };
        const int start = square(cell);
        for (int c = 0; c < levels5; ++c) squares[size_t(c)] = square(c) - start + start / weight;
    }
};

// 8-bit palette values; false without memory.
bool buildInverse(ColorPaletteView palette, std::span<const uint8_t> excluded) {
    const MemBlock block(state->functions, sizeof(int) * state->tables.inverse.size());
    if (!block) return false;
    const std::span distances(reinterpret_cast<int*>(block.data()), state->tables.inverse.size());
    std::ranges::fill(distances, INT32_MAX);

    ColorTables& tables = state->tables;
    tables.inverse.fill(0);
    for (size_t i = 0; i < 256; ++i) {
        tables.used[i] = i >= excluded.size() || excluded[i] == 0;
        if (!tables.used[i]) continue;
        const ChannelDistances red(palette[i * 3], 9), green(palette[i * 3 + 1], 36),
            blue(palette[i * 3 + 2], 1);
        walkBothWays(red.cell, [&](int r) {
            return walkBothWays(green.cell, [&](int g) {
                const int rest = red.squares[size_t(r)] + green.squares[size_t(g)];
                return walkBothWays(blue.cell, [&](int b) {
                    const auto cell = size_t(rgb15(r, g, b));
                    const int distance = rest + blue.squares[size_t(b)];
                    if (distance >= distances[cell]) return false;
                    distances[cell] = distance;
                    tables.inverse[cell] = uint8_t(i);
                    return true;
                });
            });
        });
        for (size_t channel = i * 3; channel < i * 3 + 3; ++channel)
            tables.palette[channel] = palette[channel] / 4;
    }
    return true;
}

void buildIntensity() {
    auto& intensity = state->tables.intensity;
    for (int color = 0; color < 256; ++color) {
        uint8_t* row = &intensity[size_t(color) * 256];
        if (!state->tables.used[size_t(color)]) {
            std::fill_n(row, 256, uint8_t(0));
            continue;
        }
        const auto [red, green, blue] = tableColor(color);
        const auto lighter = [](int channel, int i) { return channel + (31 - channel) * i / 128; };
        for (int i = 0; i < 128; ++i) {
            row[i] = nearest(red * i / 128, green * i / 128, blue * i / 128);
            row[128 + i] = nearest(lighter(red, i), lighter(green, i), lighter(blue, i));
        }
    }
}

uint8_t addColors(const Rgb5& a, const Rgb5& b) {
    const int red = a.red + b.red, green = a.green + b.green, blue = a.blue + b.blue;
    const int most = std::max({red, green, blue});
    if (most < levels5) return nearest(red, green, blue);
    // Too bright: the same hue at full strength, and from there towards white.
    const auto scaled = [most](int channel) { return std::max(0, channel - most + 31); };
    const size_t base = nearest(scaled(red), scaled(green), scaled(blue));
    return state->tables.intensity[base * 256 + size_t(most) + 97];
}

void colorBuildBlendRow(int row) {
    ColorTables& tables = state->tables;
    uint8_t* add = &tables.add[size_t(row) * 256];
    uint8_t* multiply = &tables.multiply[size_t(row) * 256];
    const Rgb5 a = tableColor(row);
    const bool rowUsed = tables.used[size_t(row)];
    for (int column = 0; column < 256; ++column) {
        const bool columnUsed = tables.used[size_t(column)];
        if (!rowUsed || !columnUsed) {
            add[column] = multiply[column] = uint8_t(!rowUsed && columnUsed ? column : row);
            continue;
        }
        const Rgb5 b = tableColor(column);
        add[column] = addColors(a, b);
        multiply[column] =
            nearest(a.red * b.red >> 5, a.green * b.green >> 5, a.blue * b.blue >> 5);
    }
}

void buildBlends() {
    for (int row = 0; row < 256; ++row) colorBuildBlendRow(row);
}

void fillShadeTable(int color, uint8_t* table) {
    for (int k = 0; k < 256; ++k) table[k] = uint8_t(k);
    const Rgb5 target = tableColor(color);
    for (int row = 1; row < 8; ++row) {
        const auto mix = [row](int to, int from) { return (to * row + from * (7 - row)) / 7; };
        for (int k = 0; k < 256; ++k) {
            const Rgb5 below = tableColor(k);
            table[row * 256 + k] =
                nearest(mix(target.red, below.red), mix(target.green, below.green),
                        mix(target.blue, below.blue));
        }
    }
    for (int row = 8; row < 16; ++row) {
        const int level = ((row - 8) * 65536 / 7 + 65535) >> 9;
        std::fill_n(table + row * 256, 256, state->tables.intensity[size_t(color * 256 + level)]);
    }
}

void fillShadeTables() {
    for (int color = 0; color < 256; ++color)
        if (const MemBlock& table = state->shades[size_t(color)].table)
            fillShadeTable(color, table.data());
}

// All that follows from the palette and its inverse table.
void buildFromInverse() {
    buildIntensity();
    buildBlends();
    fillShadeTables();
}

// --- Reading "color.pal" -------------------------------------------------------------------------

Bytes readTableFile(std::string_view name) {
    constexpr size_t fullSize = 768 + 32768 + 4 + 3 * 65536;
    const std::string mapped = state->mapName ? state->mapName(name) : std::string(name);
    void* handle = state->files.open ? state->files.open(mapped, readBinary) : nullptr;
    if (!handle) return {};
    Bytes bytes(fullSize);
    const size_t size = state->files.read(handle, bytes.data(), fullSize);
    bytes.resize(std::min(size, fullSize));
    state->files.close(handle);
    return bytes;
}

// False when the file ends before.
bool take(ByteReader& file, std::span<uint8_t> to) {
    std::ranges::copy(file.bytes(to.size()), to.begin());
    return !file.failed();
}

// --- The palette on the screen -------------------------------------------------------------------

ColorPalette withGamma(ColorPaletteView palette) {
    ColorPalette result;
    std::ranges::transform(palette, result.begin(), [](uint8_t value) {
        return state->gammaTable[std::min<size_t>(value, highest6)];
    });
    return result;
}

int upload() { return videoSetPalette(withGamma(state->shown)); }

void show(ColorPaletteView palette) { std::ranges::copy(palette, state->shown.begin()); }

}  // namespace

int colorInit() {
    if (state->started) return 1;
    state->started = true;
    state->gamma = 1.0;
    state->gammaTable = plainGamma();
    upload();
    state->tableLoaded = colorLoadTable("color.pal");
    if (!state->tableLoaded) return 0;
    colorSetPalette(state->tables.palette);
    return 1;
}

bool colorTableWasLoaded() { return state->tableLoaded; }

void colorSetFileHooks(ColorFileHooks hooks) { state->files = std::move(hooks); }
void colorSetNameHook(std::function<std::string(std::string_view)> hook) {
    state->mapName = std::move(hook);
}
void colorSetAllocators(const MemFunctions& functions) { state->functions = functions; }
std::string_view colorGetErrorText() { return state->error; }

void colorFreeShadeTables() {
    for (int color = 0; color < 256; ++color) {
        ShadeSlot& slot = state->shades[size_t(color)];
        if (std::exchange(slot.cached, false)) colorShadeTableRelease(uint8_t(color));
    }
    state->saved.clear();
}

int colorSetPalette(ColorPaletteView palette) {
    show(palette);
    return upload();
}

int colorSetPaletteRange(std::span<const uint8_t> triplets, int first, int last) {
    const int count = last - first + 1;
    if (first < 0 || last > 255 || count < 1 || triplets.size() < size_t(count) * 3) return -1;
    std::ranges::copy(triplets.first(size_t(count) * 3), state->shown.begin() + first * 3);
    const ColorPalette shown = withGamma(state->shown);
    return videoSetPaletteRange(std::span(shown).subspan(size_t(first) * 3, size_t(count) * 3),
                                first, count);
}

int colorSetPaletteEntry(int index, int red, int green, int blue) {
    if (index < 0 || index > 255) return -1;
    const uint8_t* entry = setEntry(state->shown, index, red, green, blue);
    const auto& gamma = state->gammaTable;
    return videoSetPaletteEntry(index, gamma[entry[0]], gamma[entry[1]], gamma[entry[2]]);
}

void colorGetPaletteEntry(int index, int& red, int& green, int& blue) {
    getEntry(state->shown, index, red, green, blue);
}

ColorPaletteView colorGetPalette() { return state->shown; }

int colorRestorePalette() {
    state->shown.fill(0);
    return upload();
}

void colorFadePalette(ColorPaletteView from, ColorPaletteView to, int steps) {
    // Either may be the palette that is on the screen, which changes meanwhile.
    ColorPalette first, last, step;
    std::ranges::copy(from, first.begin());
    std::ranges::copy(to, last.begin());
    for (int i = 0; i < steps; ++i) {
        for (size_t k = 0; k < step.size(); ++k)
            step[k] = uint8_t(first[k] + i * (last[k] - first[k]) / steps);
        colorSetPalette(step);
    }
    colorSetPalette(last);
}

void colorSetGamma(double gamma) {
    if (!std::isfinite(gamma) || gamma <= 0) return;
    state->gamma = gamma;
    for (size_t i = 0; i < state->gammaTable.size(); ++i)
        state->gammaTable[i] = uint8_t(std::min<double>(std::pow(double(i), gamma), highest6));
    upload();
}

double colorGetGamma() { return state->gamma; }

int colorLoadTable(std::string_view name) {
    const Bytes bytes = readTableFile(name);
    ByteReader file(bytes);
    ColorPalette read;
    if (!take(file, read)) {
        state->error = "color: color table not found\n";
        return 0;
    }

    ColorPalette palette8{};
    std::array<uint8_t, 256> unused{};
    for (size_t i = 0; i < unused.size(); ++i) {
        uint8_t* entry = &read[i * 3];
        unused[i] = std::max({entry[0], entry[1], entry[2]}) > highest6;
        if (unused[i]) std::fill_n(entry, 3, uint8_t(0));
        for (size_t k = i * 3; k < i * 3 + 3; ++k) palette8[k] = uint8_t(read[k] * 4);
    }
    ColorTables& tables = state->tables;
    // Without a table in the file it is built, and so are those that depend on it.
    if (take(file, tables.inverse)) {
        for (size_t i = 0; i < unused.size(); ++i) tables.used[i] = !unused[i];
    } else if (!buildInverse(palette8, unused)) {
        return 0;
    }
    tables.palette = read;

    constexpr std::array<uint8_t, 4> tag = {0x43, 0x57, 0x45, 0x4E};
    std::array<uint8_t, 4> found{};
    const bool hasMore = take(file, found) && found == tag;
    if (!hasMore || !take(file, tables.intensity)) buildIntensity();
    if (!hasMore || !take(file, tables.add) || !take(file, tables.multiply)) buildBlends();
    fillShadeTables();
    return 1;
}

int colorBuildTables(ColorPaletteView palette, std::span<const uint8_t> excluded) {
    if (!buildInverse(palette, excluded)) return 1;
    buildFromInverse();
    return 0;
}

int colorBuildTablesAndSet(ColorPaletteView palette, std::span<const uint8_t> excluded) {
    const int result = colorBuildTables(palette, excluded);
    colorSetPalette(state->tables.palette);
    return result;
}

int colorPaletteStackPush() {
    if (state->saved.size() == maxSavedSets) {
        state->error = "color: colorpalettestack overflow\n";
        return 0;
    }
    const ColorTables& tables = state->tables;
    std::unique_ptr<SavedTables> set(new (std::nothrow) SavedTables);
    if (!set) return 0;
    *set = {tables.used, tables.palette, tables.inverse};
    state->saved.push_back(std::move(set));
    return 1;
}

int colorPaletteStackPop() {
    if (state->saved.empty()) {
        state->error = "color: colorpalettestack underflow";
        return 0;
    }
    ColorTables& tables = state->tables;
    const SavedTables& set = *state->saved.back();
    tables.used = set.used;
    tables.palette = set.palette;
    tables.inverse = set.inverse;
    state->saved.pop_back();
    buildFromInverse();
    return 1;
}

const ColorTables& colorTables() { return state->tables; }

int colorIndexToRgb15(uint8_t index) {
    const auto [red, green, blue] = tableColor(index);
    return rgb15(red, green, blue);
}
uint8_t colorRgb15ToIndex(int color) { return state->tables.inverse[size_t(color & 0x7FFF)]; }
uint8_t colorIntensity(uint32_t intensity, uint8_t index) {
    return state->tables.intensity[index * 256u + std::min(intensity >> 9, 255u)];
}
uint8_t colorBlendAdd(uint8_t a, uint8_t b) { return state->tables.add[a * 256u + b]; }
uint8_t colorBlendMultiply(uint8_t a, uint8_t b) { return state->tables.multiply[a * 256u + b]; }
int colorIsEntryUsed(uint8_t index) { return state->tables.used[index]; }
ColorPaletteView colorGetTablePalette() { return state->tables.palette; }

void colorSetTablePalette(ColorPaletteView palette) {
    std::ranges::transform(palette, state->tables.palette.begin(),
                           [](uint8_t value) { return std::min<uint8_t>(value, highest6); });
    state->tables.used.fill(1);
}

void colorSetTableEntry(int index, int red, int green, int blue) {
    setEntry(state->tables.palette, index, red, green, blue);
}

void colorGetTableEntry(int index, int& red, int& green, int& blue) {
    getEntry(state->tables.palette, index, red, green, blue);
}

const ColorShadeTable* colorShadeTableGet(uint8_t color) {
    ShadeSlot& slot = state->shades[color];
    if (!slot.table) {
        slot.table = MemBlock(state->functions, sizeof(ColorShadeTable));
        if (!slot.table) return nullptr;
        slot.references = 1;
        slot.cached = true;
        fillShadeTable(color, slot.table.data());
    }
    ++slot.references;
    return reinterpret_cast<const ColorShadeTable*>(slot.table.data());
}

void colorShadeTableRelease(uint8_t color) {
    ShadeSlot& slot = state->shades[color];
    if (slot.references > 0 && --slot.references == 0) slot = {};
}

int colorSetMmx(int on) {
    if (cpuHasMmx()) videoUseMmx = on;
    return cpuHasMmx();
}
