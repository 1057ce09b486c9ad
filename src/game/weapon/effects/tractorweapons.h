// What the weapons that work through a tractor link do to the ship in it: turbulence shakes it
// apart, a cage keeps it from firing, pulses drain its shields.
#pragma once

struct TractorLink;

// One frame of a link that has a mount. False when the weapon's time is over.
[[nodiscard]] bool tractorWeaponWorks(TractorLink& link, double now);
