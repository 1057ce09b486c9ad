// Switching systems on and off, engaging and releasing them.
//
// All of these are requests: they set flags and ask for power, and the next power pass decides,
// with the system's scripts and hooks. A system with an activation delay asks only after it.
#pragma once

#include "game/names.h"

#include <span>

void resourceActivate(Resource* resource);
void resourceDeactivate(Resource* resource);
inline void resourceTurnOn(Resource* resource) { resourceActivate(resource); }
inline void resourceTurnOff(Resource* resource) { resourceDeactivate(resource); }
// Switches off against the captain's will: repair, or the end of the cause, may bring it back.
void resourceShutDown(Resource* resource);

// Switches it on as well, if need be. True when it was engaged already.
bool resourceEngage(Resource* resource);
// The engagement has served its purpose: the next pass releases it.
void resourceUse(Resource* resource, int argument = 0);

// Without scripts, hooks or delay.
void resourceSwitchOn(Resource* resource);
bool resourceSwitchOff(Resource* resource);  // true when its request was an output

// What a system's scripts are told. Only the answer to `ask` counts.
enum class ScriptStage : int { off = 0, ask = 1, on = 2 };
// True when the script accepts, or there is none.
bool resourceScriptAccepts(const ProcRef& script, std::span<const ScriptArg> arguments);
bool resourceRunActivateScript(Resource* resource, ScriptStage stage);
bool resourceRunUseScript(Resource* resource, ScriptStage stage);
// The script handle of what the system is aimed at: the selected hail for Comm, otherwise the
// ship that its own ship targets. 0 without one.
int resourceTargetHandle(const Resource* resource);
void shipRunFailureCallback(Resource* resource, int code);
// Each ends that state and tells the system's script. Nothing when it isn't in it.
void resourceGoOffline(Resource* resource);
void resourceDisengage(Resource* resource);

// An arc switches its weapons on when it comes online, and takes them down with it.
void resourceInstallArcHooks(Resource* arc);
// The onEngagedTick of a tractor group's weapons: releases them when the beam is let go.
void resourceTractorReleaseCheck(Resource* weapon);
