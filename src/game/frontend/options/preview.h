// Something to listen to while the player drags a volume's slider.
#pragma once

#include "game/sound/sfx.h"

void optionsPreviewVolume(SfxSetting volume);  // it has changed; silent unless the mouse is down
void optionsStopPreview();
