#include "game/weapon/effects/gddsshells.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/poly.h"
#include "engine3d/viewspace.h"
#include "game/core/gamestate.h"
#include "game/weapon/effects/glowmodel.h"
#include "math/fastmath.h"

#include <algorithm>

namespace {

constexpr int quadsInShell = 64, tableSize = 64;
constexpr int angleMask = fastTurn - 1;
constexpr uint32_t dischargeColor = 0x80d138ff;
constexpr float halfWidth = 8;
constexpr float halfWidthFromInside = 0.5f;  // near the eye, they would fill the view
constexpr float firstStrength = 0.6f, leastStrength = 0.1f;

// Both tables are read by frame number, so that the branches wander and breathe.
struct Discharges {
    Discharges() {
        int sum = 0;
        for (int i = 0; i < tableSize; ++i) {
            walkTable[i] = sum & angleMask;
            const int step = random.next();
            const bool towardZero = random.below(1) <= 0.75f;
            sum += towardZero == (sum >= 0) ? -step : step;
            const int t = i * (fastTurn / tableSize);
            lengthTable[i] =
                0.5f * (fastCos(t / 8) + fastCos(t / 4) + fastCos(t / 2) + fastCos(t)) / 4 + 0.35f;
        }
    }

    DecorRandom random;
    int walkTable[tableSize];
    float lengthTable[tableSize];
};
ProgramState<Discharges> discharges;

struct Branch {
    int angle1, angle2;
    float length;
};

std::array<Branch, 3> drawBranches(uint32_t seed) {
    std::array<Branch, 3> branches{};
    int index = mainGetFrameCount() % tableSize;
    randPushSeed(seed);
    for (Branch& branch : branches) {
        branch.angle1 = (randNext() + discharges->walkTable[index]) & angleMask;
        branch.angle2 = (randNext() + discharges->walkTable[index]) & angleMask;
        branch.length = randFloat(0.2f) - 0.1f + discharges->lengthTable[index];
        index = (index + 8) % tableSize;
    }
    randPopSeed();
    return branches;
}

struct ShellBuilder {
    Object3D& shell;
    Vector viewDirection;
    float halfWidth;
    int quads = 0;

    void addQuad(const Vector& from, const Vector& to, float strength) {
        Vector across = vectorCross(viewDirection, from - to);
        if (vectorNormalize(across) == 0) return;
        across *= halfWidth;
        const int first = 4 * quads++;
        std::ranges::copy(std::array{to + across, from + across, from - across, to - across},
                          &shell.points[first]);
        std::ranges::copy(
            std::array{0.64f * strength, 0.8f * strength, 0.8f * strength, 0.64f * strength},
            shell.pointWeights.begin() + first);
    }

    // The matrix's first column is the point on the sphere where the branches start.
    void gddsAnimate(const Matrix& start, float strength, uint32_t seed) {
        uint32_t nextSeed = seed + 2;
        for (const Branch& branch : drawBranches(seed)) {
            const uint32_t ownSeed = std::exchange(nextSeed, nextSeed + 4);
            const float left = strength * branch.length;
            if (quads == quadsInShell) return;
            if (left <= leastStrength) continue;
            Matrix end;
            matrixFromFastAngles(start, fastFloatToInt(fastSin(branch.angle1) * left * 65536),
                                 fastFloatToInt(fastCos(branch.angle2) * left * 65536), end);
            const int before = quads;
            addQuad(start.column(0), end.column(0), left);
            // A field without size gives no quads, and would never reach their limit.
            if (quads > before) gddsAnimate(end, left, ownSeed);
        }
    }
};

int wander(int angle) { return (angle + (discharges->random.next() & 0x3fff) - 8191) & angleMask; }

}  // namespace

GddsShells::GddsShells() {
    for (Shell& shell : shells_) {
        shell.object = glowModelOfQuads(quadsInShell, dischargeColor);
        shell.angleX = discharges->random.next() * 8;
        shell.angleY = discharges->random.next() * 8;
    }
}

void GddsShells::draw(const Object3D& ship, float radius) {
    Vector viewDirection;
    polyGetViewDirection(viewDirection);
    Vector eye;
    polyGetViewPosition(eye);
    const bool fromInside = vectorDistance(eye, ship.position) < radius;
    uint32_t seed = 1;
    for (Shell& shell : shells_) {
        shell.angleX = wander(shell.angleX);
        shell.angleY = wander(shell.angleY);
        Matrix start;
        matrixFromFastAngles(ship.orientation, shell.angleX, shell.angleY, start);
        matrixScale(start, start, radius);

        Object3D& object = *shell.object;
        ShellBuilder builder{object, viewDirection, fromInside ? halfWidthFromInside : halfWidth};
        builder.gddsAnimate(start, firstStrength, seed);
        seed += 2;
        for (int i = 0; i < quadsInShell; ++i)
            object.polygons[i].set(PolygonFlag::excluded, i >= builder.quads);
        object.position = ship.position;
        glowModelSetRadius(object, radius + halfWidth);
        polyDrawObject(&object, polyDrawFullBright | polyDrawNoCulling);
    }
}
