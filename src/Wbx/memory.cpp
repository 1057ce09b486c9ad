#include "Wbx/memory.h"

#include "base/state.h"
#include "Wbx/debug.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace {

constexpr uint32_t headerGuard = 0xFEEDFACE, footerGuard = 0xBEEFCAFE;
constexpr size_t headerSize = 8, overhead = 12;
constexpr size_t largestRequest = UINT32_MAX - overhead;  // sizes are kept in 32 bits
constexpr uint8_t fillByte = 0xCC;

struct MemState {
    MemFunctions functions{memDebugAlloc, memDebugRealloc, memDebugFree};
    int32_t blocks = 0, maxBlocks = 0;
    uint32_t bytes = 0, maxBytes = 0;

    void count(int moreBlocks, uint32_t moreBytes) {
        maxBlocks = std::max(maxBlocks, blocks += moreBlocks);
        maxBytes = std::max(maxBytes, bytes += moreBytes);
    }
};
ProgramState<MemState> state;

uint32_t wordAt(const uint8_t* place) {
    uint32_t word;
    std::memcpy(&word, place, sizeof word);
    return word;
}
void setWord(uint8_t* place, uint32_t word) { std::memcpy(place, &word, sizeof word); }

void* guard(uint8_t* block, uint32_t total) {
    setWord(block, total);
    setWord(block + 4, headerGuard);
    setWord(block + total - 4, footerGuard);
    return block + headerSize;
}

// The size of a block, or 0 when its header, and so perhaps the size, is damaged.
uint32_t checkedSize(const uint8_t* block) {
    if (wordAt(block + 4) != headerGuard) {
        debugPrintf("Memory header stomped.\n");
        return 0;
    }
    const uint32_t total = wordAt(block);
    if (wordAt(block + total - 4) != footerGuard) debugPrintf("Memory footer stomped.\n");
    return total;
}

}  // namespace

void* memAlloc(size_t size) { return state->functions.allocate(size); }
void* memRealloc(void* block, size_t size) { return state->functions.reallocate(block, size); }
void memFree(void* block) { state->functions.free(block); }

void memSetAllocators(const MemFunctions& functions) {
    if (!winsysIsRunning()) state->functions = functions;
}

void memPrintStats() {
    if (state->functions.allocate != memDebugAlloc) return;
    debugPrintf("Current memory allocated: %6d blocks, %9u bytes total\n", state->blocks,
                state->bytes);
    debugPrintf("Max memory allocated:     %6d blocks, %9u bytes total\n", state->maxBlocks,
                state->maxBytes);
}

char* memStrdup(const char* text) {
    if (!text) return nullptr;
    const size_t length = std::strlen(text);
    auto* copy = static_cast<char*>(memAlloc(std::max<size_t>(length + 1, 2)));
    if (copy) std::memcpy(copy, text, length + 1);
    return copy;
}

void* memDebugAlloc(size_t size) {
    if (size == 0 || size > largestRequest) return nullptr;
    const auto total = uint32_t(size + overhead);
    auto* block = static_cast<uint8_t*>(std::malloc(total));
    if (!block) return nullptr;
    std::memset(block, fillByte, total);
    state->count(1, total);
    return guard(block, total);
}

void* memDebugRealloc(void* old, size_t size) {
    if (!old) return memDebugAlloc(size);
    uint8_t* block = static_cast<uint8_t*>(old) - headerSize;
    const uint32_t oldTotal = checkedSize(block);
    if (oldTotal == 0) return nullptr;
    if (size == 0) {
        std::free(block);
        state->count(-1, 0 - oldTotal);
        return nullptr;
    }
    const auto total = uint32_t(size + overhead);
    auto* resized =
        size > largestRequest ? nullptr : static_cast<uint8_t*>(std::realloc(block, total));
    if (!resized) {
        debugPrintf("(%s,%u): ", __FILE__, unsigned(__LINE__));
        debugPrintf("Realloc failure.\n");
        return nullptr;
    }
    state->count(0, total - oldTotal);
    return guard(resized, total);
}

void memDebugFree(void* old) {
    if (!old) return;
    uint8_t* block = static_cast<uint8_t*>(old) - headerSize;
    const uint32_t total = checkedSize(block);
    if (total == 0) return;
    std::memset(block, fillByte, total);
    std::free(block);
    state->count(-1, 0 - total);
}

// It is freed by the allocator that made it, even if another one has been set since.
MemBlock::MemBlock(const MemFunctions& functions, size_t size)
    : bytes(static_cast<uint8_t*>(functions.allocate(size))),
      length(bytes ? size : 0),
      release(functions.free == memFree ? state->functions.free : functions.free) {}

MemBlock::MemBlock(MemBlock&& other) noexcept
    : bytes(std::exchange(other.bytes, nullptr)),
      length(std::exchange(other.length, 0)),
      release(other.release) {}

MemBlock& MemBlock::operator=(MemBlock&& other) noexcept {
    std::swap(bytes, other.bytes);
    std::swap(length, other.length);
    std::swap(release, other.release);
    return *this;
}

MemBlock::~MemBlock() {
    if (bytes) release(bytes);
}
