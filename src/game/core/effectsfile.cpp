#include "game/core/effectsfile.h"

#include "base/reader.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int full = 10000;
constexpr uint32_t mostAxes = 32, conditionSize = 24;

int readStrength(ByteReader& in) { return std::clamp(in.i32le(), -full, full); }
uint32_t readLevel(ByteReader& in) { return std::min<uint32_t>(in.u32le(), full); }

// Angles are hundredths of a degree: polar ones from away from the player, spherical ones from the
// right, both clockwise.
void readDirection(ByteReader& in, uint32_t flags, uint32_t axes, ForceEffect& effect) {
    ByteReader numbers(in.bytes(4 * axes));
    const int first = numbers.i32le(), second = numbers.i32le();
    if (flags & effectsFileCartesian) {
        effect.directionX = first;
        effect.directionY = second;
        return;
    }
    const double angle =
        (first - (flags & effectsFilePolar ? 9000.0 : 0)) * std::numbers::pi / 18000;
    effect.directionX = static_cast<int>(std::lround(full * std::cos(angle)));
    effect.directionY = static_cast<int>(std::lround(full * std::sin(angle)));
}

void readEnvelope(ByteReader& in, ForceEffect& effect) {
    in.skip(4);
    effect.attackLevel = readLevel(in);
    effect.attackTime = in.u32le();
    effect.fadeLevel = readLevel(in);
    effect.fadeTime = in.u32le();
}

ForceCondition readCondition(ByteReader& in) {
    return {readStrength(in), readStrength(in), readStrength(in),
            readLevel(in),    readLevel(in),    readLevel(in)};
}

void readOwnNumbers(ByteReader& in, ForceEffect& effect) {
    if (effect.kind >= ForceKind::spring) {
        effect.axes[0] = readCondition(in);
        effect.axes[1] = in.remaining() >= conditionSize ? readCondition(in) : effect.axes[0];
        return;
    }
    effect.magnitude = readStrength(in);
    if (effect.kind == ForceKind::ramp) effect.endMagnitude = readStrength(in);
    if (effect.kind <= ForceKind::ramp) return;
    effect.offset = readStrength(in);
    effect.phase = in.u32le() % 36000;
    effect.period = in.u32le();
}

std::optional<ForceEffect> readEffect(ByteReader& in) {
    ForceEffect effect;
    in.skip(effectsFileNameSize + 4);
    const uint32_t flags = in.u32le();
    effect.duration = in.u32le();
    in.skip(4);
    effect.gain = readLevel(in);
    in.skip(8);
    const uint32_t axes = in.u32le();
    const bool hasAxes = in.u32le(), hasDirections = in.u32le(), hasEnvelope = in.u32le();
    const uint32_t ownSize = in.u32le();
    const bool hasOwn = in.u32le();
    effect.delay = in.u32le();
    const uint32_t kind = in.u32le() - effectsFileFirstKind;
    in.skip(16);
    if (kind > static_cast<uint32_t>(ForceKind::friction) || axes > mostAxes || !hasOwn) return {};
    effect.kind = static_cast<ForceKind>(kind);

    if (hasAxes) in.skip(4 * axes);
    if (hasDirections) readDirection(in, flags, axes, effect);
    if (hasEnvelope) readEnvelope(in, effect);
    ByteReader own(in.bytes(ownSize));
    readOwnNumbers(own, effect);
    return in.failed() || own.failed() ? std::nullopt : std::optional(effect);
}

}  // namespace

std::optional<ForceEffects> effectsFileDecode(std::span<const uint8_t> bytes) {
    ByteReader in(bytes);
    if (in.text(4) != "RIFF") return {};
    in.skip(4);
    if (in.text(4) != "FORC") return {};
    ForceEffects effects;
    while (!in.atEnd()) {
        const bool isList = in.text(4) == "LIST";
        const uint32_t size = in.u32le();
        ByteReader chunk(in.bytes(size));
        if (in.failed()) return {};
        if (size % 2 && !in.atEnd()) in.skip(1);
        if (isList && chunk.text(4) == "EFCT") effects.push_back(readEffect(chunk));
    }
    return effects;
}
