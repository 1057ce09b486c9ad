// The game with its movies and voices left on the discs: which disc holds what, and the prompts
// that ask for one. Nothing here is needed when all data is on the hard disk.
//
// "cdlist.lst" names for each disc the beginnings, three characters long, of its files' names. A
// disc is known by its label.
#pragma once

#include <functional>
#include <string_view>

void cdReadList();  // "cdlist.lst", at start-up
void cdFreeList();
void cdListAdd(int disc, std::string_view name);
int cdFindDiscForFile(std::string_view fileName);  // or -1

bool cdCheckVolume(int disc);  // the disc is in the drive

// Asks for a disc until `wait` is content, and gives what it gave. A request to quit ends the
// prompt with 0, and so does Esc unless the disc is mandatory.
int cdInsertPrompt(int disc, bool mandatory,
                   const std::function<int(int disc, bool mandatory)>& wait);
int cdWaitVolume(int disc, bool mandatory);
int cdWaitMovie(bool mandatory, std::string_view movie);

void cdEnsureMissionSounds(int mission);
bool cdEnsureMovie(std::string_view movie);  // false when the player gave up
bool movieIsOnDisk(std::string_view movie);
bool mmfExists(std::string_view movie);

// Asks for the disc of a movie until its file can be reached; false when the player gave up.
bool cdShowSwapScreen(std::string_view movie);
void cdSetSwapDisc(int disc);  // the one that the swap screen's picture shows
