// The options by name. A row reads and sets the live setting of another module, as a whole number
// from 0 to its maximum; rows that scale a real value take that maximum as their range.
//
// Of a group such as "Sounds8", "Sounds16" and "Sounds32", setting one to 0 does nothing.
#pragma once

#include <span>
#include <string_view>

struct OptionsRegistryRow {
    std::string_view name;
    int (*get)();
    void (*set)(int value);
    bool (*enabled)() = [] { return true; };  // on this machine
    int max = 100;
    int step = 1;  // a slider's page
};

std::span<const OptionsRegistryRow> optionsRegistry();            // in the order of "options.kmf"
const OptionsRegistryRow* optionsFindRow(std::string_view name);  // letter case counts
