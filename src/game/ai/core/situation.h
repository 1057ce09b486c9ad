// How the processes of one reactor find each other: situations, which are named entries on a
// blackboard, and the ids by which a guarded process is killed. The processes that work on both
// are in instructions.h.
#pragma once

#include "game/ai/core/process.h"

#include <array>
#include <cstdint>
#include <list>
#include <string>
#include <string_view>
#include <vector>

struct Situation;

struct SituationInstance : Referable {
    int number = 0;
    RRSVarList arguments;  // the first is the situation's name
    Status status = Status::running;
    Situation* situation = nullptr;

    void Print() const;
};

struct Situation {
    explicit Situation(std::string_view text);

    bool NameIs(std::string_view text) const { return name == text; }
    SituationInstance* find(int number);
    void Print() const;

    std::string name;
    int id;
    int nextNumber = 0;
    std::list<SituationInstance> instances;  // the newest first
    bool inhibited = false;                  // such a one stays without instances
};

class Situations {
public:
    Situation* FindSituation(std::string_view name);
    Situation& FindOrCreateSituation(std::string_view name);
    SituationInstance& AssertSituation(RRSVarList arguments);
    bool RetractSituation(SituationInstance* instance);
    bool RetractSituationByNumber(std::string_view name, int number);
    bool DropSituation(const Situation* situation);  // false: it is another reactor's

private:
    std::list<Situation> situations_;
};

std::string_view situationName(const RRSVarList& arguments);

// An id is free, then taken, then killed, then free again. They are handed out from 0 upward.
class GuardIdPool {
public:
    static constexpr int capacity = 1024;

    int Take();  // -1: none is left
    bool Kill(int id);
    bool Release(int id);  // only one that is killed
    bool isKilled(int id) const { return stateOf(id) == State::killed; }

private:
    enum class State : uint8_t { free, taken, killed };
    State stateOf(int id) const;

    std::vector<State> states_;  // of the ids that were ever taken
    std::vector<int> released_;
};
