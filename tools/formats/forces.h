// Files of force-feedback effects; game/core/effectsfile.h tells their form.
#pragma once

#include "base/reader.h"
#include "platform/directinput.h"

namespace make {

struct NamedForce {
    std::string_view name;
    ForceEffect effect;
};
Bytes packForces(std::span<const NamedForce> forces);

}  // namespace make
