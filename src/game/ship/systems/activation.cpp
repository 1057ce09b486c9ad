#include "game/ship/systems/activation.h"

#include "base/notyet.h"

void resourceActivate(Resource*) { NOT_YET(); }

void resourceDeactivate(Resource*) { NOT_YET(); }

void resourceShutDown(Resource*) { NOT_YET(); }

bool resourceEngage(Resource*) {
    NOT_YET();
    return {};
}

void resourceUse(Resource*, int) { NOT_YET(); }

void resourceSwitchOn(Resource*) { NOT_YET(); }

bool resourceSwitchOff(Resource*) {
    NOT_YET();
    return {};
}

bool resourceRunActivateScript(Resource*, ScriptStage) {
    NOT_YET();
    return {};
}

bool resourceRunUseScript(Resource*, ScriptStage) {
    NOT_YET();
    return {};
}

int resourceTargetHandle(const Resource*) {
    NOT_YET();
    return {};
}

void shipRunFailureCallback(Resource*, int) { NOT_YET(); }

void resourceGoOffline(Resource*) { NOT_YET(); }

void resourceInstallArcHooks(Resource*) { NOT_YET(); }

void resourceTractorReleaseCheck(Resource*) { NOT_YET(); }
