// The main menu, as far as the shell knows of it.
#pragma once

void feLoadMainButtons();
bool feMainMenuActive();
void feShutdown();
