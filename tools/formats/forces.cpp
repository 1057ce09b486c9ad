#include "tools/formats/forces.h"

#include "game/core/effectsfile.h"

namespace make {
namespace {

template <class... Numbers>
void put(ByteWriter& out, Numbers... numbers) {
    (out.u32le(static_cast<uint32_t>(numbers)), ...);
}

Bytes ownNumbers(const ForceEffect& effect) {
    ByteWriter out;
    if (effect.kind == ForceKind::constant)
        put(out, effect.magnitude);
    else if (effect.kind == ForceKind::ramp)
        put(out, effect.magnitude, effect.endMagnitude);
    else if (effect.kind < ForceKind::spring)
        put(out, effect.magnitude, effect.offset, effect.phase, effect.period);
    else
        for (const ForceCondition& axis : effect.axes)
            put(out, axis.centre, axis.positive, axis.negative, axis.positiveLimit,
                axis.negativeLimit, axis.deadBand);
    return out.data;
}

Bytes packForce(std::string_view name, const ForceEffect& effect) {
    constexpr uint32_t headSize = 56, envelopeSize = 20, axesByOffset = 2, noButton = ~0u;
    const Bytes own = ownNumbers(effect);
    const bool hasEnvelope = effect.attackTime || effect.fadeTime;
    ByteWriter out;
    out.text("EFCT");
    out.text(name);
    out.zeros(effectsFileNameSize - name.size());
    put(out, headSize, effectsFileCartesian | axesByOffset, effect.duration, 0, effect.gain,
        noButton, 0, 2, true, true, hasEnvelope, own.size(), true, effect.delay);
    put(out, effectsFileFirstKind + static_cast<uint32_t>(effect.kind), 0x11D08E33, 0xA000D09A,
        0x356EA0C9, 1);
    put(out, 0, 4, effect.directionX, effect.directionY);
    if (hasEnvelope)
        put(out, envelopeSize, effect.attackLevel, effect.attackTime, effect.fadeLevel,
            effect.fadeTime);
    out.bytes(own);
    return out.data;
}

}  // namespace

Bytes packForces(std::span<const NamedForce> forces) {
    ByteWriter out;
    out.text("RIFF....FORC");
    for (const auto& [name, effect] : forces) {
        const Bytes list = packForce(name, effect);
        out.text("LIST");
        put(out, list.size());
        out.bytes(list);
    }
    out.setU32le(4, static_cast<uint32_t>(out.data.size() - 8));
    return out.data;
}

}  // namespace make
