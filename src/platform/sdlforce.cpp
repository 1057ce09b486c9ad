#include "platform/sdlforce.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

class SdlForce : public ForceDevice {
public:
    explicit SdlForce(SDL_Haptic* haptic) : haptic_(haptic) {
        if (SDL_HapticQuery(haptic_) & SDL_HAPTIC_AUTOCENTER) SDL_HapticSetAutocenter(haptic_, 0);
    }
    ~SdlForce() override {
        SDL_HapticStopAll(haptic_);
        SDL_HapticClose(haptic_);
    }

    int create(const ForceEffect& effect) override {
        SDL_HapticEffect described = describe(effect);
        return SDL_HapticNewEffect(haptic_, &described);
    }
    bool update(int number, const ForceEffect& effect) override {
        SDL_HapticEffect described = describe(effect);
        return SDL_HapticUpdateEffect(haptic_, number, &described) == 0;
    }
    bool start(int number, uint32_t times) override {
        return SDL_HapticRunEffect(haptic_, number,
                                   times == ForceEffect::endless ? SDL_HAPTIC_INFINITY : times) ==
               0;
    }
    bool stop(int number) override { return SDL_HapticStopEffect(haptic_, number) == 0; }

private:
    static Uint16 milliseconds(uint32_t microseconds) {
        return static_cast<Uint16>(std::min(microseconds / 1000, 0x7FFFu));
    }
    static Sint16 strength(int value, const ForceEffect& effect) {
        const int64_t full = int64_t{value} * effect.gain / 10000 * 32767 / 10000;
        return static_cast<Sint16>(std::clamp<int64_t>(full, -32767, 32767));
    }

    static Uint16 typeOf(ForceKind kind) {
        constexpr Uint16 types[] = {
            SDL_HAPTIC_CONSTANT,     SDL_HAPTIC_RAMP,
            SDL_HAPTIC_SINE,  // for a square: few drivers know it, and this feels much the same
            SDL_HAPTIC_SINE,         SDL_HAPTIC_TRIANGLE, SDL_HAPTIC_SAWTOOTHUP,
            SDL_HAPTIC_SAWTOOTHDOWN, SDL_HAPTIC_SPRING,   SDL_HAPTIC_DAMPER,
            SDL_HAPTIC_INERTIA,      SDL_HAPTIC_FRICTION,
        };
        return types[static_cast<size_t>(kind)];
    }

    static void describe(const ForceEffect& effect, size_t axis, SDL_HapticCondition& to) {
        const auto share = [](uint32_t value) {
            return static_cast<Uint16>(value * 65535 / 10000);
        };
        const ForceCondition& from = effect.axes[axis];
        to.center[axis] = static_cast<Sint16>(from.centre * 32767 / 10000);
        to.right_coeff[axis] = strength(from.positive, effect);
        to.left_coeff[axis] = strength(from.negative, effect);
        to.right_sat[axis] = share(from.positiveLimit);
        to.left_sat[axis] = share(from.negativeLimit);
        to.deadband[axis] = share(from.deadBand);
    }

    static SDL_HapticEffect describe(const ForceEffect& effect) {
        SDL_HapticEffect result;
        std::memset(&result, 0, sizeof result);
        SDL_HapticDirection direction{};
        direction.type = SDL_HAPTIC_CARTESIAN;
        direction.dir[0] = effect.directionX;
        direction.dir[1] = effect.directionY;
        if (effect.directionX == 0 && effect.directionY == 0) direction.dir[1] = -1;
        const Uint32 length = effect.duration == ForceEffect::endless
                                  ? SDL_HAPTIC_INFINITY
                                  : std::min(effect.duration / 1000, 0x7FFFu);
        // The kinds of effect begin alike, but each record is a type of its own.
        const auto common = [&](auto& kind) {
            kind.type = typeOf(effect.kind);
            kind.direction = direction;
            kind.length = length;
            kind.delay = milliseconds(effect.delay);
        };
        const auto level = [&](uint32_t value) {
            return static_cast<Uint16>(std::abs(strength(static_cast<int>(value), effect)));
        };
        const auto envelope = [&](auto& kind) {
            common(kind);
            kind.attack_length = milliseconds(effect.attackTime);
            kind.attack_level = level(effect.attackLevel);
            kind.fade_length = milliseconds(effect.fadeTime);
            kind.fade_level = level(effect.fadeLevel);
        };
        switch (effect.kind) {
            case ForceKind::constant:
                envelope(result.constant);
                result.constant.level = strength(effect.magnitude, effect);
                break;
            case ForceKind::ramp:
                envelope(result.ramp);
                result.ramp.start = strength(effect.magnitude, effect);
                result.ramp.end = strength(effect.endMagnitude, effect);
                break;
            case ForceKind::square:
            case ForceKind::sine:
            case ForceKind::triangle:
            case ForceKind::sawtoothUp:
            case ForceKind::sawtoothDown:
                envelope(result.periodic);
                result.periodic.period = milliseconds(effect.period);
                result.periodic.magnitude = strength(effect.magnitude, effect);
                result.periodic.phase = static_cast<Uint16>(effect.phase);
                result.periodic.offset = strength(effect.offset, effect);
                break;
            case ForceKind::spring:
            case ForceKind::damper:
            case ForceKind::inertia:
            case ForceKind::friction:
                common(result.condition);
                for (size_t axis = 0; axis < 2; ++axis) describe(effect, axis, result.condition);
                break;
        }
        return result;
    }

    SDL_Haptic* haptic_;
};

}  // namespace

std::unique_ptr<ForceDevice> sdlForceDevice(SDL_Haptic* haptic) {
    return std::make_unique<SdlForce>(haptic);
}
