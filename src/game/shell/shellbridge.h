// The real Bridge: it hands what the simulation says to the screens, stations and keys.
#pragma once

void shellInstallBridge();
