// The agent of a ship, and what its plans, its processes and its orders share about that ship.
//
// Any ship that has moved has one, the player's too. It only thinks while the ship's AI_ON is
// set. Other ships are held as Refs: null means that they are gone.
#pragma once

#include "game/ai/combat/evaluation.h"
#include "game/ai/core/agent.h"
#include "game/ai/motion/agentmotion.h"

#include <optional>
#include <string>
#include <unordered_map>

enum class AiFlag : uint32_t;
enum class GunnerMode;
struct AttackInfo;
struct MotionSample;

// The bits of the mode word that tell of which family the running plan is.
constexpr auto agentPlanFamilies = Flags<AgentMode>::fromWord(0x3ff8);

class RShipAI : public RIA, public AgentMotion {
public:
    explicit RShipAI(Ship* own);
    ~RShipAI() override;

    // --- Plans. The ship's script hears once of each installed graph that it has gone, after its
    // successor is in place, and may give the next order then.
    void SetPlan(Plan root) override;  // sets AI_ON; in a warp it waits for the next tick only
    void givePlan(Plan root, Flags<AiFlag> set, Flags<AiFlag> clear = {});
    // The old plan may forget whom it fought as it goes: this holds again once `root` is in place.
    void tellToAttackWith(const Plan& root, Ship* enemy);
    void switchOn();
    void switchOff();    // drops the plans
    void suspendPlan();  // the AI goes off and the script is told, but the plan stays
    void dismiss();      // its ship is going: no more steps, and no more orders
    bool isDismissed() const { return dismissed_; }
    bool HandleCommand(std::string_view word, const CommandArgument& argument) override;
    const char* GetName() const override;

    // --- Other ships
    Ship* target() const;
    void SetTarget(Ship* other);  // the ship's own target too
    void SetTargetOnly(Ship* other);
    void SetAvoidShip(Ship* other);
    void SetPlanet(Ship* body);
    Ship* GetPlanet() const;
    void SetPreferredTarget(std::string_view system) { preferredTarget = system; }
    void SetWarpDirection(const DVector& direction) { warpDirection = vec3Normalized(direction); }

    // Of the target; null when there is none.
    const AttackInfo* AttackPointAt(int index) const;
    const AttackInfo* SelectAttackPoint(int index) { return attackPoint = AttackPointAt(index); }
    const AttackInfo* NearestAttackPoint() const;

    bool IsEnemy(const Ship* other) const;
    bool IsFriend(const Ship* other) const;
    bool IsNeutral(const Ship* other) const;
    Ship* FindEnemyInSystem() const;  // a plainly visible one beside the target

    Ship* NearestPlanet();  // within 40000; looked for once a frame
    void RefreshNearestPlanet();

    // --- Perception
    CombatEvaluation& GetCombatEvaluation(const Ship* other);  // which must not be null
    void RemoveCombatEvaluation(const Ship* other) { evaluations_.erase(other); }
    double TimeSinceGlimpse(const Ship* other);  // -1: it is gone; 0 for any uncloaked one here
    bool CanSee(const Ship* other);
    int FacingTowardUs(const Ship* other);  // its side: +z, -z, -x, +x, -y, +y
    // Cosines between an axis, times the sign, and the line to the other ship.
    double OtherAxisTowardUs(const Ship* other, int axis, double sign);  // at least 0
    double OwnAxisTowardOther(const Ship* other, int axis, double sign);
    double LogDistanceTo(const Ship* other) const;  // -1e30 at the same place

    // --- Motion
    void PredictPath();
    void UpdateHistory() { PredictPath(); }                   // old name
    const PredictedPath& GetHistory() const { return path; }  // old name
    void UpdateTargetAspectTimer();

    void MoveShip();                            // once a frame, whoever owns it
    void UpdateNetPrediction() { MoveShip(); }  // old name
    void ResetNetPrediction();
    void ClearNetPrediction() { motionSync.reset(); }
    void ApplyNetUpdate(const MotionSample& received);

    void SelectMemoryFile(const Ship* opponent);

    Ref<Ship> toldToAttack;  // an enemy, whatever its team
    const AttackInfo* attackPoint = nullptr;
    std::string preferredTarget;  // the name of one of the target's systems
    GunnerMode gunnerMode;        // cease fire, until the first order
    // How long the target has been near, not ahead, and the ship not on its tail.
    double aspectTimer = 0;
    double decloakTimer = 0, decloakHold = 1000;
    double lastWarpTime = 0;  // mission time
    DVector warpDirection;    // in which it arrives in another system

private:
    void selectDefaultMemoryFile() override { SelectMemoryFile(nullptr); }
    void onRootRemoved(const RPlan& root) override;
    void onSettled() override;

    Ref<Ship> target_, nearestPlanet_, comingEnemy_;
    Ref<RPlan> comingEnemyPlan_;
    std::optional<int> nearestPlanetFrame_;
    std::unordered_map<const Ship*, CombatEvaluation> evaluations_;
    std::optional<std::string> donePlan_;  // of which the script has yet to hear
    bool reporting_ = false, switchingOff_ = false, dismissed_ = false;
};

// A new agent starts with the ship's AI switched off. To look, use ship->ai.
RShipAI* GetOrMakeShipAI(Ship* ship);
inline constexpr auto& GetShipAI = GetOrMakeShipAI;    // old name
std::string GetShipCurrentPlanName(const Ship* ship);  // empty while its AI is off

// The attack point of the target that is nearest to a point of the world, or null.
const AttackInfo* nearestAttackPoint(const Ship* target, const DVector& point);

Vector shipWorldToLocal(const Ship* ship, const Vector& point);
Vector shipLocalToWorld(const Ship* ship, const Vector& point);
