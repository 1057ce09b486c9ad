#include "game/core/debugmemory.h"

#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <list>
#include <memory>
#include <new>
#include <optional>
#include <vector>

namespace {

// --- Pool ---

constexpr int poolClassCount = 8;
constexpr size_t smallestBlock = 16;
constexpr size_t largestBlock = smallestBlock << (poolClassCount - 1);
constexpr size_t blockWord = 4;  // of each block's size belongs to the pool
constexpr size_t chunkSize = 1 << 20;
constexpr int fromHeap = -1;

struct alignas(std::max_align_t) PoolHeader {
    int kind;
    PoolHeader* nextFree;
};

struct PoolClass {
    std::byte* next = nullptr;
    std::byte* end = nullptr;
    PoolHeader* free = nullptr;
};

constexpr size_t capacityOf(int kind) { return (smallestBlock << kind) - blockWord; }

PoolHeader* headerOf(const void* block) {
    return static_cast<PoolHeader*>(const_cast<void*>(block)) - 1;
}

// --- Blocks with a caller ---

constexpr uint32_t liveTag = 0xABCDABCD;

struct alignas(std::max_align_t) BlockHeader {
    BlockHeader* next;  // older
    BlockHeader* previous;
    uint32_t tag;
    size_t size;
    uintptr_t caller;
};

struct Memory {
    std::vector<std::unique_ptr<std::byte[]>> chunks;  // never given back while the program runs
    std::array<PoolClass, poolClassCount> pool;
    BlockHeader* newest = nullptr;
    std::array<std::list<DebugCallerStats>, 256> callers;  // by bits 2 to 9 of the address
    std::vector<DebugOpenFile> files;
};
ProgramState<Memory> memory;

std::list<DebugCallerStats>& bucketOf(uintptr_t caller) {
    return memory->callers[(caller & 0x3FC) / 4];
}

DebugCallerStats* findStats(uintptr_t caller) {
    for (DebugCallerStats& stats : bucketOf(caller))
        if (stats.caller == caller) return &stats;
    return nullptr;
}

DebugCallerStats& statsOf(uintptr_t caller) {
    if (DebugCallerStats* const stats = findStats(caller)) return *stats;
    DebugCallerStats& stats = bucketOf(caller).emplace_front();
    stats.caller = caller;
    return stats;
}

void track(BlockHeader* block) {
    block->previous = nullptr;
    block->next = memory->newest;
    if (block->next) block->next->previous = block;
    memory->newest = block;

    DebugCallerStats& stats = statsOf(block->caller);
    stats.maxBlockSize = std::max(stats.maxBlockSize, block->size);
    ++stats.activeBlocks;
    stats.activeMemory += block->size;
    if (stats.activeMemory > stats.maxActiveMemory) {
        stats.maxActiveMemory = stats.activeMemory;
        stats.blocksAtMaxActiveMemory = stats.activeBlocks;
    }
    if (stats.activeBlocks > stats.maxBlocks) {
        stats.maxBlocks = stats.activeBlocks;
        stats.memoryAtMaxBlocks = stats.activeMemory;
    }
}

void untrack(BlockHeader* block) {
    (block->previous ? block->previous->next : memory->newest) = block->next;
    if (block->next) block->next->previous = block->previous;
    if (DebugCallerStats* const stats = findStats(block->caller)) {
        stats->activeMemory -= block->size;
        --stats->activeBlocks;
    } else {
        debugPrintLevel(1, "Freed memory doesn't correspond to anything in associative array.\n");
    }
    block->tag = 0;
}

void* begin(void* raw, size_t size, uintptr_t caller) {
    if (!raw) return nullptr;
    auto* const block = static_cast<BlockHeader*>(raw);
    *block = {nullptr, nullptr, liveTag, size, caller};
    track(block);
    return block + 1;
}

// --- The report ---

struct Symbol {
    std::string name;
    uintptr_t address;
};

std::optional<std::string> readText(std::string_view name) {
    const auto file = Files::get().open(name, "r");
    if (!file) return {};
    std::string text(static_cast<size_t>(std::max<int64_t>(file->length(), 0)), '\0');
    text.resize(file->read(text.data(), text.size()));
    return text;
}

// A symbol's line reads: section:offset, name, address, a flag, object file.
std::vector<Symbol> readSymbols(std::string_view map) {
    std::vector<Symbol> symbols;
    for (const std::string_view line : textSplit(map, '\n')) {
        const auto words = textTokens(line);
        if (words.size() < 5 || !textEndsNoCase(words[4], "obj")) continue;
        symbols.push_back(
            {std::string(words[1]), std::strtoull(std::string(words[2]).c_str(), nullptr, 16)});
    }
    std::stable_sort(symbols.begin(), symbols.end(),
                     [](const Symbol& a, const Symbol& b) { return a.address < b.address; });
    return symbols;
}

std::string nameOf(uintptr_t address, const std::vector<Symbol>& symbols) {
    if (symbols.empty())
        return textFormat("SYMBOL NOT FOUND FOR %llx", static_cast<unsigned long long>(address));
    const auto above =
        std::upper_bound(symbols.begin(), symbols.end(), address,
                         [](uintptr_t value, const Symbol& one) { return value < one.address; });
    return above == symbols.begin() ? above->name : std::prev(above)->name;
}

void writeText(std::string_view name, const std::string& text) {
    if (!fileWriteWhole(name, bytesOf(text))) debugPrint("Couldn't write a memory report\n");
}

}  // namespace

void* debugPoolAlloc(size_t size) {
    if (size > largestBlock - blockWord) {
        if (size > SIZE_MAX - sizeof(PoolHeader)) return nullptr;
        auto* const header = static_cast<PoolHeader*>(std::malloc(sizeof(PoolHeader) + size));
        if (!header) return nullptr;
        header->kind = fromHeap;
        return header + 1;
    }
    int kind = 0;
    while (capacityOf(kind) < size) ++kind;
    PoolClass& pool = memory->pool[static_cast<size_t>(kind)];
    PoolHeader* header = pool.free;
    if (header) {
        pool.free = header->nextFree;
    } else {
        const size_t cell = sizeof(PoolHeader) + (smallestBlock << kind);
        if (pool.next == pool.end) {
            const size_t bytes = chunkSize / (smallestBlock << kind) * cell;
            std::unique_ptr<std::byte[]> chunk(new (std::nothrow) std::byte[bytes]);
            if (!chunk) return nullptr;
            pool.next = chunk.get();
            pool.end = pool.next + bytes;
            memory->chunks.push_back(std::move(chunk));
        }
        header = reinterpret_cast<PoolHeader*>(pool.next);
        pool.next += cell;
    }
    header->kind = kind;
    return header + 1;
}

void debugPoolFree(void* block) {
    if (!block) return;
    PoolHeader* const header = headerOf(block);
    if (header->kind == fromHeap) {
        std::free(header);
        return;
    }
    PoolClass& pool = memory->pool[static_cast<size_t>(header->kind)];
    header->nextFree = pool.free;
    pool.free = header;
}

size_t debugPoolCapacity(const void* block) {
    const int kind = headerOf(block)->kind;
    return kind == fromHeap ? 0 : capacityOf(kind);
}

void* debugPoolRealloc(void* block, size_t size) {
    if (!block) return debugPoolAlloc(size);
    if (size == 0) {
        debugPoolFree(block);
        return nullptr;
    }
    const size_t capacity = debugPoolCapacity(block);
    if (capacity == 0 && size > largestBlock - blockWord) {
        if (size > SIZE_MAX - sizeof(PoolHeader)) return nullptr;
        auto* const header =
            static_cast<PoolHeader*>(std::realloc(headerOf(block), sizeof(PoolHeader) + size));
        return header ? header + 1 : nullptr;
    }
    if (size <= capacity) return block;
    void* const moved = debugPoolAlloc(size);
    if (!moved) return nullptr;
    std::memcpy(moved, block, capacity == 0 ? size : capacity);
    debugPoolFree(block);
    return moved;
}

void* debugPoolCalloc(size_t count, size_t size) {
    if (size != 0 && count > SIZE_MAX / size) return nullptr;
    void* const block = debugPoolAlloc(count * size);
    if (block) std::memset(block, 0, count * size);
    return block;
}

char* debugPoolStrdup(const char* text) {
    const size_t size = std::strlen(text) + 1;
    void* const copy = debugPoolAlloc(size);
    return copy ? static_cast<char*>(std::memcpy(copy, text, size)) : nullptr;
}

void* debugMalloc(size_t size, uintptr_t caller) {
    if (size > SIZE_MAX - sizeof(BlockHeader)) return nullptr;
    return begin(debugPoolAlloc(size + sizeof(BlockHeader)), size, caller);
}

void* debugCalloc(size_t count, size_t size, uintptr_t caller) {
    if (size != 0 && count > SIZE_MAX / size) return nullptr;
    void* const block = debugMalloc(count * size, caller);
    if (block) std::memset(block, 0, count * size);
    return block;
}

char* debugStrdup(const char* text, uintptr_t caller) {
    const size_t size = std::strlen(text) + 1;
    void* const copy = debugMalloc(size, caller);
    return copy ? static_cast<char*>(std::memcpy(copy, text, size)) : nullptr;
}

void* debugRealloc(void* block, size_t size, uintptr_t caller) {
    if (!block) return debugMalloc(size, caller);
    if (size > SIZE_MAX - sizeof(BlockHeader)) return nullptr;
    BlockHeader* const header = static_cast<BlockHeader*>(block) - 1;
    const size_t oldSize = header->size;
    const uintptr_t oldCaller = header->caller;
    untrack(header);
    if (void* const moved = debugPoolRealloc(header, size + sizeof(BlockHeader)))
        return begin(moved, size, caller);
    begin(header, oldSize, oldCaller);  // there is no memory: the old block stays
    return nullptr;
}

void debugFree(void* block, uintptr_t caller) {
    if (!block) {
        debugPrintLevel(1, "Attempt to free NULL pointer at %x.\n", static_cast<unsigned>(caller));
        return;
    }
    BlockHeader* const header = static_cast<BlockHeader*>(block) - 1;
    if (header->tag != liveTag) {
        debugPrintLevel(1, "***  ERROR - bad tag in memory allocated from %x and freed on %x.\n",
                        static_cast<unsigned>(header->caller), static_cast<unsigned>(caller));
        return;
    }
    untrack(header);
    debugPoolFree(header);
}

const DebugCallerStats* debugCallerStats(uintptr_t caller) { return findStats(caller); }

void debugMemReport() {
    if (!memory->newest) return;
    const auto map = readText("zr.map");
    if (!map) return;
    const std::vector<Symbol> symbols = readSymbols(*map);

    std::string leaks;
    for (const BlockHeader* block = memory->newest; block; block = block->next) {
        leaks += "[" + nameOf(block->caller, symbols) + textFormat("] size %zu.\n", block->size);
        ++statsOf(block->caller).leaks;
    }
    writeText("memleak.txt", leaks);

    std::string profile =
        "\"Symbol\",\"Max Block Size\",\"Max Active Mem\",\"Total Blocks For Max Active\","
        "\"Max Blocks\",\"Total Mem For Max Blocks\",\"Number Of Memory Leaks\"\n";
    for (const auto& bucket : memory->callers)
        for (const DebugCallerStats& stats : bucket)
            profile +=
                "\"" + nameOf(stats.caller, symbols) +
                textFormat("\",\"%zu\",\"%zu\",\"%zu\",\"%zu\",\"%zu\",\"%d\"\n",
                           stats.maxBlockSize, stats.maxActiveMemory, stats.blocksAtMaxActiveMemory,
                           stats.maxBlocks, stats.memoryAtMaxBlocks, stats.leaks);
    writeText("memprof.txt", profile);
}

namespace {

template <class File>
File* remember(File* file, std::string_view name, int a, int b) {
    if (file) memory->files.insert(memory->files.begin(), {file, std::string(name), a, b});
    return file;
}
void forget(const void* file) {
    std::erase_if(memory->files, [file](const DebugOpenFile& one) { return one.file == file; });
}

}  // namespace

FileStream* debugFopen(std::string_view name, std::string_view mode, int a, int b) {
    return remember(Files::get().open(name, mode).release(), name, a, b);
}
bool debugFclose(FileStream* file) {
    forget(file);
    const std::unique_ptr<FileStream> closing(file);
    return closing && closing->close();
}
DbFile* debugDbfOpen(std::string_view name, std::string_view mode, int a, int b) {
    return remember(dbfOpen(name, mode).release(), name, a, b);
}
int debugDbfClose(DbFile* file) {
    forget(file);
    return dbfClose(file);
}
std::span<const DebugOpenFile> debugOpenFiles() { return memory->files; }
