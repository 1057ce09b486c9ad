// The tractor beam, and the special weapons that work through it: they shake, drain or cage the
// ship that they hold until their time is over.
//
// An order engages the ship's "Tractor Beam" system, whose activation makes the link. A ship holds
// one other, and may be held itself meanwhile. Of links in conflict the strongest stays.
#pragma once

#include "base/ref.h"
#include "game/names.h"
#include "game/ship/systems/resource.h"

#include <memory>
#include <string_view>

class TractorBeamShape;

// What peers are told of a link. Of the numbers that they send, any other engages, too.
enum class TractorMode : int {
    engage = 0,
    release = -1,
    adjust = -2,  // only tells the hold distance and the beam's output
};

struct TractorLink {
    Ref<Ship> holder, held;
    WeaponMount* mount = nullptr;            // the holder's weapon; null for its plain beam
    std::shared_ptr<TractorBeamShape> beam;  // null without a model
    float length = 0;
    double strength = 0;
    double now = 0, engagedAt = 0;  // game seconds: of the last update, of its making
    double lastDamageSound = 0;     // real seconds
};

struct TractorRefusal {
    std::string_view clip;
    const char* words;  // the same stand in data/voices/lines.txt
};
// Why the ship's beam would fail; null if it would take hold of the target, or pull at the ship's
// own holder.
const TractorRefusal* tractorFindRefusal(Ship* ship);

// The order. Without a mount it is for the plain beam, and lets go when that holds a ship.
void tractorBeamOn(Ship* ship, WeaponMount* mount);
void tractorEngage(Ship* holder, Ship* held, WeaponMount* mount);
void tractorRelease(Ship* holder);
void tractorSetReleaseVoice(bool on);  // off while the order has a spoken line of its own

void tractorInstallResourceOps(Ship* ship);
bool tractorResourceActivate(Resource* tractor, ResourceProblems problems);

TractorLink* shipGetTractorLink(const Ship* holder);  // or null
Ship* shipGetTractorTarget(const Ship* holder);
Ship* shipGetTractorHolder(const Ship* held);

void tractorFreeLink(Ship* holder);  // without the rest of a release
void tractorAdjustHoldDistance(Ship* holder, float amount);
bool tractorSetWeaponAndEngage(Ship* ship, WeaponMount* mount);
void tractorReleaseHolder(Ship* held);

void tractorUpdateAll();
void tractorUpdateLink(TractorLink* link);
void tractorCheckRange();  // sorts the links by their strength
void tractorDrawBeams();
void tractorDrawLink(const TractorLink* link);
void tractorFreeAll();
