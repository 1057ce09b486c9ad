// The arguments of a script's command word, read as the parameters of its order ask for them.
#pragma once

#include "game/script/program.h"
#include "math/dvector.h"
#include "math/location.h"

#include <array>
#include <string_view>

class RShipAI;

using CommandSlots = std::array<ScriptValue, 32>;

class CommandReader {
public:
    CommandReader(const ScriptProgram* program, const CommandSlots& slots)
        : program_(program), slots_(slots) {}

    // Each goes on to the next slot, a vector by three and a location by nine.
    void read(Ship*& ship);
    void read(RShipAI*& agent);  // of the ship
    void read(int& integer);
    void read(double& number);
    void read(std::string_view& text);
    void read(DVector& vector);
    void read(Location& location);

    static const char* letters(Ship*) { return "S"; }
    static const char* letters(RShipAI*) { return "S"; }
    static const char* letters(int) { return "I"; }
    static const char* letters(double) { return "N"; }
    static const char* letters(std::string_view) { return "T"; }
    static const char* letters(DVector) { return "NNN"; }
    static const char* letters(Location) { return "IIIIIIIII"; }

private:
    ScriptValue take() { return slots_[next_++]; }

    const ScriptProgram* program_;
    const CommandSlots& slots_;
    size_t next_ = 0;
};
