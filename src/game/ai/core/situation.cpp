#include "game/ai/core/situation.h"

#include "base/state.h"
#include "game/core/debug.h"

namespace {

struct Counter {
    int nextId = 0;
};

ProgramState<Counter> counter;

}  // namespace

void SituationInstance::Print() const {
    debugPrint("    (%3d) %s\n", number,
               status == Status::succeeded ? "SUCCEEDED"
               : status == Status::failed  ? "FAILED"
               : status == Status::running ? "RUNNING"
                                           : "UNKNOWN");
}

Situation::Situation(std::string_view text) : name(text), id(counter->nextId++) {}

SituationInstance* Situation::find(int number) {
    for (SituationInstance& instance : instances)
        if (instance.number == number) return &instance;
    return nullptr;
}

void Situation::Print() const {
    debugPrint("Situation %s id %d inhibited %d instances:\n", name.c_str(), id, inhibited);
    for (const SituationInstance& instance : instances) instance.Print();
}

std::string_view situationName(const RRSVarList& arguments) {
    const void* text = arguments.get<const void*>(0);
    return text ? static_cast<const char*>(text) : "";
}

Situation* Situations::FindSituation(std::string_view name) {
    for (Situation& situation : situations_)
        if (situation.NameIs(name)) return &situation;
    return nullptr;
}

Situation& Situations::FindOrCreateSituation(std::string_view name) {
    Situation* found = FindSituation(name);
    return found ? *found : situations_.emplace_front(name);
}

SituationInstance& Situations::AssertSituation(RRSVarList arguments) {
    Situation& situation = FindOrCreateSituation(situationName(arguments));
    SituationInstance& instance = situation.instances.emplace_front();
    instance.number = situation.nextNumber++;
    instance.arguments = std::move(arguments);
    instance.situation = &situation;
    return instance;
}

bool Situations::RetractSituation(SituationInstance* instance) {
    if (!instance) return false;
    Situation* situation = instance->situation;
    situation->instances.remove_if([instance](const auto& other) { return &other == instance; });
    if (situation->instances.empty() && !situation->inhibited) DropSituation(situation);
    return true;
}

bool Situations::RetractSituationByNumber(std::string_view name, int number) {
    Situation* situation = FindSituation(name);
    return situation && RetractSituation(situation->find(number));
}

bool Situations::DropSituation(const Situation* situation) {
    return !situation || situations_.remove_if(
                             [situation](const auto& other) { return &other == situation; }) > 0;
}

GuardIdPool::State GuardIdPool::stateOf(int id) const {
    return id >= 0 && size_t(id) < states_.size() ? states_[size_t(id)] : State::free;
}

int GuardIdPool::Take() {
    if (released_.empty()) {
        if (states_.size() == capacity) return -1;
        states_.push_back(State::taken);
        return int(states_.size()) - 1;
    }
    const int id = released_.back();
    released_.pop_back();
    states_[size_t(id)] = State::taken;
    return id;
}

bool GuardIdPool::Kill(int id) {
    if (stateOf(id) == State::free) return false;
    states_[size_t(id)] = State::killed;
    return true;
}

bool GuardIdPool::Release(int id) {
    if (!isKilled(id)) return false;
    states_[size_t(id)] = State::free;
    released_.push_back(id);
    return true;
}
