// Script procedures that run once, after a delay in game seconds.
#pragma once

#include "game/script/procref.h"

#include <cstdint>

using CallbackId = uint64_t;  // never used again; 0 names none

CallbackId callbackAdd(ProcRef procedure, double delaySeconds);
void callbackRunDue();  // once a tick
void callbackDelete(CallbackId id);
void callbackDeleteAll();
void callbackDeleteByKey(const ProcRef& procedure);
void callbackDumpAll();
