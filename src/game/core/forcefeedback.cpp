#include "game/core/forcefeedback.h"

#include "base/log.h"
#include "base/state.h"
#include "game/core/effectsfile.h"
#include "game/core/files.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr const char* effectsFile = "zr.ffe";
constexpr int failure = static_cast<int>(0x80004005);
constexpr int full = 10000;
constexpr double longestSeconds = 10;
constexpr int blasts[] = {1, 2}, resistance = 3, breakdown = 4, tractor = 8;

struct Effect {
    ForceEffect described;
    int onDevice;
};

struct Feedback {
    std::unique_ptr<ForceDevice> device;
    std::array<std::optional<Effect>, tractor + 1> effects;
    bool active = false;
};
ProgramState<Feedback> feedback;

Effect* effectAt(int place) {
    if (place < 0 || place > tractor) return nullptr;
    auto& effect = feedback->effects[static_cast<size_t>(place)];
    return effect ? &*effect : nullptr;
}

bool create(size_t place, const ForceEffect& described) {
    const int number = feedback->device->create(described);
    if (number >= 0) feedback->effects[place] = Effect{described, number};
    return number >= 0;
}

bool createEffects() {
    const auto bytes = fileLoadWhole(GamePath(effectsFile));
    const auto inFile = bytes ? effectsFileDecode(*bytes) : std::nullopt;
    if (!inFile) {
        logMissing("effects", effectsFile);
        return false;
    }
    for (size_t place = 0; place < std::min<size_t>(inFile->size(), tractor); ++place)
        if (const auto& described = (*inFile)[place]) create(place, *described);
    return create(tractor, {.magnitude = full / 2});
}

int start(int place, uint32_t times) {
    const Effect* const effect = effectAt(place);
    return !effect || feedback->device->start(effect->onDevice, times) ? 0 : failure;
}

// The change stays for later starts.
template <class Change>
int startChanged(int place, Change change) {
    Effect* const effect = effectAt(place);
    if (!effect) return 0;
    change(effect->described);
    return feedback->device->update(effect->onDevice, effect->described) ? start(place, 1)
                                                                         : failure;
}

}  // namespace

int FFInit() {
    FFShutdown();
    feedback->device = DirectInput::get().openForceDevice();
    if (!feedback->device || !createEffects()) {
        FFShutdown();
        return failure;
    }
    FFSetActive(true);
    return 0;
}

void FFShutdown() {
    FFStopEffect(tractor);
    *feedback = {};
}

bool FFIsActive() { return feedback->active; }

void FFSetActive(bool on) {
    if (!feedback->device || on == feedback->active) return;
    feedback->active = on;
    if (on) return (void)start(resistance, 1);
    // Nobody would end a pull that is under way.
    for (int place = 0; place <= tractor; ++place) FFStopEffect(place);
}

int FFPlayEffect(int effect) { return start(effect, 1); }
int FFPlayEffectLoop(int effect) { return start(effect, ForceEffect::endless); }

void FFStopEffect(int place) {
    if (const Effect* const effect = effectAt(place)) feedback->device->stop(effect->onDevice);
}

int FFPlayEffectGain(int place, int gain) {
    return startChanged(place, [gain](ForceEffect& effect) {
        effect.gain = static_cast<uint32_t>(std::clamp(gain, 0, full));
    });
}

int FFPlayEffectTime(int place, double seconds) {
    return startChanged(place, [seconds](ForceEffect& effect) {
        effect.duration = static_cast<uint32_t>(std::fmin(std::abs(seconds), longestSeconds) * 1e6);
    });
}

int FFPlayCollisionEffect(int gain) {
    if (gain <= 0) return 0;
    for (const int blast : blasts)
        if (const int result = FFPlayEffectGain(blast, gain); result < 0) return result;
    return 0;
}

int FFPlayCollisionTimed(int gain, double seconds) {
    if (const int result = FFPlayCollisionEffect(gain); result < 0) return result;
    return FFPlayEffectTime(breakdown, seconds > 0 ? seconds : longestSeconds);
}

int FFUpdateTractor(int x, int y) {
    const double dx = -static_cast<double>(x), dy = -static_cast<double>(y);
    const double larger = std::max({std::abs(dx), std::abs(dy), double{full}});
    return startChanged(tractor, [=](ForceEffect& effect) {
        effect.magnitude = static_cast<int>(std::fmin(4 * std::trunc(std::hypot(dx, dy)), full));
        effect.directionX = static_cast<int>(dx * full / larger);
        effect.directionY = static_cast<int>(dy * full / larger);
    });
}
