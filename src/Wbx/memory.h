// The window library's replaceable memory functions, with a guarded set as the default.
//
// The guarded set brackets each block with a size and two guards, checks them when the block is
// resized or freed, and counts blocks and bytes. A damaged header is reported and the block
// left alone, since its size can't be trusted any more. The game installs the runtime's plain
// functions before the window system starts.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <span>

struct MemFunctions {
    void* (*allocate)(size_t size) = std::malloc;
    void* (*reallocate)(void* block, size_t size) = std::realloc;
    void (*free)(void* block) = std::free;

    // The runtime's own when one is missing: a block has to reach the free of its own set.
    MemFunctions orPlain() const { return allocate && reallocate && free ? *this : MemFunctions{}; }
};

[[nodiscard]] void* memAlloc(size_t size);
[[nodiscard]] void* memRealloc(void* block, size_t size);
void memFree(void* block);
[[nodiscard]] char* memStrdup(const char* text);

// Does nothing once the window system runs: one set's blocks must not reach the other's free.
void memSetAllocators(const MemFunctions&);
// Prints the counts while the guarded set is installed.
void memPrintStats();

[[nodiscard]] void* memDebugAlloc(size_t size);
[[nodiscard]] void* memDebugRealloc(void* block, size_t size);
void memDebugFree(void* block);

// A block of bytes whose size comes from outside: without memory for it, it is empty, and its
// owner can refuse the file instead of ending the game.
class MemBlock {
public:
    MemBlock() = default;
    MemBlock(const MemFunctions&, size_t size);
    MemBlock(MemBlock&&) noexcept;
    MemBlock& operator=(MemBlock&&) noexcept;
    ~MemBlock();

    explicit operator bool() const { return bytes; }
    uint8_t* data() const { return bytes; }
    size_t size() const { return length; }
    operator std::span<uint8_t>() const { return {bytes, length}; }

private:
    uint8_t* bytes = nullptr;
    size_t length = 0;
    void (*release)(void*) = nullptr;
};
