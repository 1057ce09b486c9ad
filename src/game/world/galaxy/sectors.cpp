#include "game/world/galaxy/sectors.h"

#include "base/log.h"
#include "base/random.h"
#include "base/reader.h"
#include "base/state.h"
#include "game/core/files.h"
#include "game/world/galaxy/bodyclass.h"
#include "game/world/galaxy/sysindex.h"
#include "Wbx/color.h"

namespace {

constexpr int systemsAcross = 32;
constexpr int starOdds = 2;  // in 256

struct Rgb {
    int red, green, blue;  // 0 to 31
};
constexpr Rgb starColors[] = {{3, 3, 22}, {22, 22, 31}, {29, 29, 29}, {31, 15, 4},
                              {28, 0, 0}, {31, 28, 23}, {31, 25, 6},  {24, 24, 24}};
constexpr Rgb quadrantColors[] = {{0, 0, 31},  {31, 0, 0},   {0, 31, 0},  {23, 11, 8},
                                  {0, 31, 31}, {31, 31, 31}, {31, 31, 0}, {20, 20, 20}};

struct Tables {
    std::array<int, 16> seeds{};
    QuadrantGrid quadrants{};
};
ProgramState<Tables> tables;

int paletteIndex(std::span<const Rgb> colors, int number) {
    if (number < 0 || number >= std::ssize(colors)) return 0;
    const Rgb& color = colors[static_cast<size_t>(number)];
    return colorRgb15ToIndex(color.red << 10 | color.green << 5 | color.blue);
}

size_t quadrantCell(int x, int y, int z) {
    return static_cast<size_t>((x & 3) + 4 * (y & 3) + 16 * (z & 3));
}

}  // namespace

void galaxyBuildTables() {
    randSetSeed(0);
    for (int& seed : tables->seeds) {
        seed = 0;
        for (int i = 0; i < 5; ++i) seed += randNext();
        seed /= 5;
    }
    const Bytes bytes = fileLoadWhole("quadrant.qad").value_or(Bytes());
    if (bytes.empty()) logMissing("galaxy", mainResolvePath("quadrant.qad"));
    ByteReader file(bytes);
    for (int i = 0; i < 64; ++i)
        tables->quadrants[quadrantCell(i / 16, i / 4, i)] = static_cast<int8_t>(file.u8());
}

int galaxyCoordinateSeed(const Location& location) {
    const auto of = [](int number) { return tables->seeds[static_cast<size_t>(number & 15)]; };
    const auto& [quadrant, sector, system] = location;
    return 8 * (of(sector[0]) + of(system[1])) + 2 * (of(sector[1]) + of(system[0])) +
           of(quadrant[0]) + of(quadrant[1]) + of(quadrant[2]) + of(sector[2]) + of(system[2]);
}

std::optional<int> galaxyGenerateStar(int seed) {
    randSetSeed(static_cast<uint32_t>(seed));
    if ((randNext() & 255) >= starOdds) return {};
    return bodyRandomClass(ObjectType::sun);
}

std::vector<int> galaxyBuildSectorGrid(const Location::Triple& quadrant,
                                       const Location::Triple& sector) {
    constexpr int layer = systemsAcross * systemsAcross;
    std::vector<int> grid(layer * systemsAcross);
    for (int i = 0; i < std::ssize(grid); ++i) {
        const int x = i / layer, y = i / systemsAcross % systemsAcross, z = i % systemsAcross;
        const int seed = galaxyCoordinateSeed({quadrant, sector, {x, y, z}});
        const SysIndexEntry* const written = sysIndexFindSeed(seed);
        grid[static_cast<size_t>(x + systemsAcross * y + layer * z)] =
            written ? written->sunClassCode : galaxyGenerateStar(seed).value_or(-1);
    }
    return grid;
}

const QuadrantGrid& galaxyGetQuadrantGrid() { return tables->quadrants; }

int galaxyGetQuadrantByte(const Location::Triple& sector) {
    return tables->quadrants[quadrantCell(sector[0], sector[1], sector[2])];
}

int galaxyPaletteColour(int quadrantByte) { return paletteIndex(quadrantColors, quadrantByte - 1); }

int galaxyClassColour(int sunClassCode) {
    return paletteIndex(starColors, bodyClassUnpack(sunClassCode).texture);
}
