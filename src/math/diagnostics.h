// What the game's calculations write about themselves, and what becomes of their errors.
#pragma once

// Appends a line of a dump to a text file. Returns the number of characters written, 0 when the
// file can't be opened.
[[gnu::format(printf, 2, 3)]] int AppendPrintf(const char* fileName, const char* format, ...);

// After a calculation outside a function's domain: its default result stands, and nothing is
// reported.
int mathErrorHook();

// Why a numerical routine has failed. Like the game's debugPrint it prints nothing.
[[gnu::format(printf, 1, 2)]] inline void mathDiagnostic(const char*, ...) {}
