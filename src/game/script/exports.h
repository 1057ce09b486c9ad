// Variables and procedures that scripts share by name, and the savegame's block of variables.
#pragma once

#include "game/script/program.h"
#include "Wbx/database.h"

#include <string>
#include <string_view>
#include <vector>

struct ExportValue {
    uint16_t tag = 0;     // 0: there is no such variable
    uint32_t number = 0;  // the int, or the float's bits
    std::string text;
};

// Variables. Each tells whether it did it.
bool exportAddVariable(ScriptProgram* program, std::string_view name);
bool exportSetVariableFromScript(ScriptProgram* program, std::string_view name, uint16_t tag,
                                 uint32_t payload);
bool exportStoreVariableByTag(std::string_view name, const ExportValue& value);
bool exportGetVariableForScript(ScriptProgram* program, std::string_view name, uint16_t& tag,
                                uint32_t& payload);
ExportValue exportLookupVariable(std::string_view name);
std::vector<std::string> exportGetVariableList();
bool exportSave(DbFile* file);
bool exportLoad(DbFile* file);
void exportClear();
int& exportSaveFailures();  // how often a script's savegame could not be written

// Procedures.
bool exportAddProcedure(ScriptProgram* program, std::string_view name, int bodyAddress,
                        int argCount);
ScriptProgram* exportFindProcedure(std::string_view name, int& bodyAddress, int& argCount);
void exportForgetProgram(ScriptProgram* program);
void exportRegisterKillCallback();
