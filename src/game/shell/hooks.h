// What the shell installs in the libraries and the named windows: files, names of movies, the
// reactions of the 3D view's window, and the display that the player chose.
#pragma once

#include "engine3d/library.h"
#include "game/screen/namedwindows.h"

#include <string>
#include <string_view>

// The flags are those of FileMode (game/core/files.h).
ObjectFile objFileOpen(std::string_view name, int flags);
void objFileClose(ObjectFile file);
int objFileRead(ObjectFile file, void* buffer, int count);
int objFileWrite(ObjectFile file, const void* buffer, int count);
int objFileSeek(ObjectFile file, long offset, ObjectSeek origin);
long objFileTell(ObjectFile file);

// The subtitles' file for the player's language: the extension begins with its letter.
std::string movieLocaliseName(std::string_view name);

void mainWindowFlagsHook(std::string_view name, WindowFlags& flags);
void mainWindowCloseHook(std::string_view name);
void mainWindowDrawHook(std::string_view name);
NamedWindowHooks mainWindowHooks();

// What the 3D library and the scenes of models ask of the game while they load and draw.
void installSceneServices();

// What everything else asks of the game: where files lie, what a change of focus or colours means,
// where messages go. Before the first file is opened.
void installHooks();

bool displayReadSettings();  // false when one of them is missing
