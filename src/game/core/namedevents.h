// Named events: up to 40 slots that a script or the game fills and that are signalled by name.
//
// Each slot serves one signal per update, so a slot signalled three times runs in three updates.
// A slot that isn't kept is free again before its handler runs, and the handler may take it anew.
#pragma once

#include "game/script/procref.h"

#include <functional>
#include <span>
#include <string_view>

void nevs_initonce();
void nevs_free();
// All of these tell whether they did it.
[[nodiscard]] bool nevs_addEvent(std::string_view name, ProcRef handler, bool keep);
[[nodiscard]] bool nevs_addCevent(std::string_view name, std::function<void(std::string_view)> run,
                                  bool keep);
bool nevs_clearevent(std::string_view name);
bool nevs_signal(std::string_view name);
// Runs the handler at once and waits for its result.
bool nevs_signalArgs(std::string_view name, ScriptArg* result, std::span<const ScriptArg> args);
void nevs_update();  // once a frame
