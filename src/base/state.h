// What a module remembers, with a stated lifetime.
//
// A module keeps all its variables in one struct, held in one of these and used with "->":
// ProgramState lives until the program ends, MissionState until a mission's tear-down is over.
// Tests empty both before they begin.
#pragma once

#include <memory>

enum class StateLife { mission, program };

class ModuleState {
public:
    ModuleState(const ModuleState&) = delete;
    ModuleState& operator=(const ModuleState&) = delete;

protected:
    explicit ModuleState(StateLife life);
    ~ModuleState() = default;
    virtual void reset() = 0;

private:
    friend void stateReset(StateLife);
    StateLife life_;
    ModuleState* next_;
};

// Makes every struct of this lifetime anew, as it was at program start.
void stateReset(StateLife life);

template <class T, StateLife life>
class StateHolder final : public ModuleState {
public:
    StateHolder() : ModuleState(life) { std::construct_at(&value_); }
    // The struct is not destroyed at exit: other modules' destructors may still ask for it then.
    ~StateHolder() {}

    T* operator->() { return &value_; }
    T& operator*() { return value_; }

private:
    void reset() override {
        std::destroy_at(&value_);
        std::construct_at(&value_);
    }
    union {
        T value_;
    };
};

template <class T>
using ProgramState = StateHolder<T, StateLife::program>;
template <class T>
using MissionState = StateHolder<T, StateLife::mission>;
