// A ship's system: a node in the tree of all its systems.
//
// The ship owns its top-level nodes, every node its children. What is done with a node stands in
// the neighbouring modules: curves (output and charge), power, activation, damage, repair,
// handlers, lookup and messages. All their queries take null and give a neutral value.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "game/core/events.h"
#include "game/names.h"
#include "game/script/procref.h"
#include "math/vector.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct BoardingParty;
struct CommList;
struct DebrisEmitter;
struct MessageTable;
struct Scene;
struct StatusRule;
struct StatusRules;
struct SystemStatusCopy;

// Scripts and peers see the bits of both words.
enum class ResourceFlag : uint32_t {
    working = 0x1,  // cleared by damage, set by repair
    online = 0x2,   // powered and running
    underRepair = 0x4,
    wasOnline = 0x8,  // it went down against its captain's will, and may come back by itself
    charging = 0x10,
    hidden = 0x20,  // from the stations' lists
    areaHitTaken = 0x80,
    oneAreaHit = 0x100,
    DeathCondition = 0x200,  // the ship explodes when its efficiency reaches 0
    destroyed = 0x400,
    deferredActivation = 0x800,  // declared "on": switched on once the whole tree exists
    workingBeforeDestroyed = 0x1000,
    vital = 0x2000,               // when all vital top-level systems are down, the ship is disabled
    destructionPending = 0x4000,  // a peer has told of it
    RedAlert = 0x8000,
    YellowAlert = 0x10000,
    GreenAlert = 0x20000,
    DisableWithShip = 0x40000,
    ImmuneNormal = 0x80000,
    ImmunePhaser = 0x100000,
    ImmunePhoton = 0x200000,
    unusable = 0x400000,
    noRecharge = 0x800000,
    cloakBlocked = 0x1000000,  // gets no power while the cloak is in use
    created = 0x4000000,
    repairLock = 0x8000000,        // damage control leaves its repair priority alone
    damagePainted = 0x10000000,    // it belongs to a damage area, and so can be targeted
    requestIsOutput = 0x20000000,  // powerRequest holds a wanted output
    switchedOn = 0x40000000,       // it asks for power
    damageArea = 0x80000000,       // a place where the ship can be hit, not a part of it
};

enum class ResourceFlag2 : uint32_t {
    ReceivesHullDamage = 0x1,
    engageRequested = 0x2,  // since the last power pass
    engaged = 0x4,          // the cloak is on, the scanner runs, the tractor beam holds
    activating = 0x8,       // switched on, and waiting for its first power pass
    engageWanted = 0x10,
    altEngageHook = 0x20,
    difficultyScaled = 0x40,  // it needs less power on ships that the AI flies
    statusSound = 0x100,      // the crew comments on its charge
    sabotaged = 0x200,        // in this frame
};

enum class DamageKind : int {
    ordinary = 0,
    impact = 1,     // torpedoes, blasts, terrain
    internal = 2,   // beams, nebulae, breakdowns, scripts: never shared with the hull
    collision = 3,  // with another ship
    sabotage = 4,   // only ever told to the damage callbacks
    grit = 5,       // nothing is immune to it
};

// Why a system can't come online or engage. The hooks get these; none means that all is well.
enum class ResourceProblem : uint32_t {
    noPower = 0x1,  // for an engagement: not online
    scriptRefused = 0x2,
    terrainFailure = 0x4,
};
using ResourceProblems = Flags<ResourceProblem>;

// A curve from power to output, to charge rate or to charge capacity. All three of a system run
// between the plow and the phigh of its output curve.
struct ResourceFunctionParams {
    float ooff = 0;              // the value below plow
    float plow = 0, olow = 0;    // where it starts to work; a negative plow marks the set as unset
    float phigh = 0, ohigh = 0;  // where it stops rising
    float lgndry = 0;            // factor for a legendary officer
    float crew = 0;              // the share that doesn't depend on the crew
    float dhigh = 0;             // the impairment at which it gives nothing
    float mdhigh = 0;            // the factor just below that impairment
    bool log = false;
    double lnPlow = 0, slope = 0, inverseSlope = 0;  // by resourceParamsPrepare
};

// How damage and repair spread through the tree, as fractions.
struct DamageParams {
    float toParent = 0, fromParent = 0, repairFromParent = 0;
};

// The polygons of one part of the model on which a system's damage shows.
struct PaintRecord {
    Ref<Object3D> object;
    std::vector<int> polygons;
    Vector centre, normal;
    double cone = 0;
};

// When its owner is destroyed, the target takes this much damage for good.
struct MurderSuicideLink {
    Ref<Resource> target;
    float fraction = 0;
};

// What a kind of system adds to switching and engaging. Empty slots are skipped; false refuses.
struct ResourceHooks {
    // At the request:
    bool (*onActivate)(Resource*, bool scriptAccepted) = nullptr;
    bool (*onEngage)(Resource*, bool scriptAccepted) = nullptr;
    // In the power pass: the first one after switching on, and whenever power arrives or goes.
    bool (*onActivationResult)(Resource*, bool newlyPowered, ResourceProblems) = nullptr;
    bool (*onPowered)(Resource*, ResourceProblems) = nullptr;
    bool (*onRepowered)(Resource*, ResourceProblems) = nullptr;  // in its place, if wasOnline
    void (*onPowerLost)(Resource*) = nullptr;
    // At the request:
    void (*onDeactivate)(Resource*) = nullptr;
    void (*onUse)(Resource*, int argument) = nullptr;
    // In the power pass, while it is engaged or wants to be:
    void (*onEngagedTick)(Resource*) = nullptr;
    bool (*onEngageRequest)(Resource*, ResourceProblems) = nullptr;
    bool (*onEngagePowered)(Resource*, ResourceProblems) = nullptr;
    bool (*onEngagePoweredAlt)(Resource*, ResourceProblems) = nullptr;  // if altEngageHook
};

// The four handlers that a ship's definition names for each system, see handlers.h.
using ActivateHandler = bool (*)(Resource*, bool on);  // true: refused
using UseHandler = bool (*)(Resource*);                // true: refused
using DamageHandler = void (*)(Resource*, DamageKind, float amount);
using RepairHandler = bool (*)(Resource*);  // true: fully repaired

using ResourceList = std::vector<std::unique_ptr<Resource>>;

struct Resource : Referable, ResourceHooks {
    Resource() = default;
    Resource(const Resource&) = delete;
    Resource& operator=(const Resource&) = delete;
    ~Resource();

    bool has(ResourceFlag flag) const { return flags.has(flag); }
    bool has(ResourceFlag2 flag) const { return flags2.has(flag); }

    std::string name;  // compared in any letter case
    Flags<ResourceFlag> flags;
    Flags<ResourceFlag2> flags2;

    // --- The tree
    Ship* ship = nullptr;
    Resource* parent = nullptr;
    ResourceList children;
    int treeIndex = 0;  // its place in the ship's tree, in pre-order

    // --- Damage and repair
    float efficiency = 1, maxEfficiency = 1;
    float interference = 0;    // 0 to 1, gathered anew in each frame
    float damageModifier = 1;  // 1 / hit points
    DamageParams damageParams;
    bool damageParamsBound = false;                     // by the ship's own file or by the defaults
    std::vector<MurderSuicideLink> murderSuicide;       // newest first
    float repairPriority = 0;                           // its weight when repair work is shared out
    float repairRate = 1000, defaultRepairRate = 1000;  // ms between two steps of repairHandler
    double lastRepair = 0;                              // game time, ms
    float repairTime = 0;                               // ms to the next step
    float BoardingPartyResourceMultiplier = 1;
    float targetValue = 0;  // what hitting it is worth to an enemy

    // --- Power, output and charge
    ResourceFunctionParams outputParams, chargeRateParams, maxChargeParams;
    uint32_t legendaryMask = 0;  // the officers who improve it
    float powerRequest = 0, receivedPower = 0;
    int powerLowPriority = 5, abovePowerLowPriority = 5;  // 0 is served first, 128 last
    double budgetAfterMinimum = 0, budgetAfterExtra = 0;  // the AI's own bookkeeping
    float output = 0;
    float charge = 0, maxCharge = 1000, chargeRate = 0;
    float rechargeDelay = 0;  // seconds

    // --- Switching
    int activateTime = 0;        // ms from switching on to asking for power
    TimedEvent activationEvent;  // set while that time runs
    ProcRef activateScript, useScript;
    ActivateHandler activateHandler = nullptr;
    UseHandler useHandler = nullptr;
    DamageHandler damageHandler = nullptr;  // call it through resourceDamage
    RepairHandler repairHandler = nullptr;

    // --- What is said of it, see messages.h and statusrules.h
    std::shared_ptr<MessageTable> messageTable;
    int priority = 0;  // added to the priority of its messages
    const StatusRules* statusRules = nullptr;
    const StatusRule* statusRuleLast = nullptr;
    double statusRuleTime = 0;

    // --- What is seen of it
    Scene* anim = nullptr;  // owned
    std::vector<PaintRecord> paintObjects;
    std::shared_ptr<DebrisEmitter> debrisEmitter;

    // --- What only one kind of system has
    WeaponMount* mount = nullptr;            // a weapon: the mount that fires through it
    WeaponMount* tractorMount = nullptr;     // Tractor Beam: the mount that it was fired from
    float warpFactor = 0;                    // Warp
    int impulseSetting = 0;                  // Impulse
    double medicalTime = 0;                  // Medical: mission time of its last update
    std::shared_ptr<BoardingParty> marines;  // Security: the ship's own
    std::shared_ptr<CommList> commList;      // Comm
    std::vector<Ship*> probes;               // Probe: all that were launched, deleted ones too

    std::shared_ptr<SystemStatusCopy> lastSent;  // the network's
};

// A node that belongs to no ship yet. Of the flags, `working` marks it as working, and `online`
// switches it on and fills its charge.
std::unique_ptr<Resource> resourceCreate(std::string_view name, Flags<ResourceFlag> flags,
                                         float efficiency = 1, ActivateHandler = nullptr,
                                         UseHandler = nullptr);
// Makes it the parent's last child, or without a parent the ship's last top-level system.
Resource* resourceAttach(std::unique_ptr<Resource> resource, Ship* ship, Resource* parent);

// The first child whose name begins with f, a, p or s.
Resource* resourceGetForeChild(const Resource* resource);
Resource* resourceGetAftChild(const Resource* resource);
Resource* resourceGetPortChild(const Resource* resource);
Resource* resourceGetStarboardChild(const Resource* resource);
// It has no children but damage areas, and is none itself.
bool resourceIsLeaf(const Resource* resource);
// It is the root or lies below it. False when either is null.
bool resourceIsWithin(const Resource* resource, const Resource* root);

inline bool resourceIsOnline(const Resource* resource) {
    return resource && resource->has(ResourceFlag::online);
}
bool resourceBlockedByCloak(const Resource* resource);

// At the start of a ship's frame: takes interference and sabotage off the whole subtree.
void resourceResetFrame(Resource* resource);
void resourceAddInterference(Resource* resource, float amount);
float resourceGetEfficiency(const Resource* resource);
// The impairment: 0 is intact and undisturbed, 1 useless or missing.
float resourceGetCondition(const Resource* resource);
// What damage, interference and the crew leave of it.
float resourceGetEffectiveEfficiency(const Resource* resource);

void resourceSetRepairPriority(Resource* resource, double weight);
float resourceGetRepairPriority(const Resource* resource);

// Visits the nodes of a list and all below them in pre-order.
template <class Visit>
void resourceForEach(const ResourceList& nodes, const Visit& visit) {
    for (const auto& node : nodes) {
        visit(*node);
        resourceForEach(node->children, visit);
    }
}
