// Memory for hunting leaks: each block knows who asked for it, and a report names them at the end.
//
// Nothing allocates here unless a build wires it in, and then nothing is written when every block
// was freed. Callers are told by their code address; the linker's map "zr.map" gives the names.
#pragma once

#include "platform/files.h"
#include "Wbx/database.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// --- Blocks with a memory of their caller ----------------------------------------------------

void* debugMalloc(size_t size, uintptr_t caller);
void* debugCalloc(size_t count, size_t size, uintptr_t caller);
void* debugRealloc(void* block, size_t size, uintptr_t caller);
char* debugStrdup(const char* text, uintptr_t caller);
void debugFree(void* block, uintptr_t caller);

struct DebugCallerStats {
    uintptr_t caller = 0;
    size_t maxBlockSize = 0;
    size_t activeMemory = 0, activeBlocks = 0;
    size_t maxActiveMemory = 0, blocksAtMaxActiveMemory = 0;
    size_t maxBlocks = 0, memoryAtMaxBlocks = 0;
    int leaks = 0;
};
const DebugCallerStats* debugCallerStats(uintptr_t caller);  // null for a stranger

// Writes "memleak.txt" and "memprof.txt" when blocks are still there and the map can be read.
void debugMemReport();

// --- The pool under them: eight sizes of blocks, from 16 to 2048 bytes ---------------------------

void* debugPoolAlloc(size_t size);
void debugPoolFree(void* block);
void* debugPoolRealloc(void* block, size_t size);
void* debugPoolCalloc(size_t count, size_t size);
char* debugPoolStrdup(const char* text);
size_t debugPoolCapacity(const void* block);  // 0: the block is from the general heap

// --- Files that remember who opened them ---------------------------------------------------------

struct DebugOpenFile {
    const void* file;
    std::string name;
    int a, b;  // what the caller said of itself
};
FileStream* debugFopen(std::string_view name, std::string_view mode, int a, int b);
bool debugFclose(FileStream* file);
DbFile* debugDbfOpen(std::string_view name, std::string_view mode, int a, int b);
int debugDbfClose(DbFile* file);
std::span<const DebugOpenFile> debugOpenFiles();  // newest first
