#include "game/script/arrays.h"

#include "base/state.h"
#include "game/core/debug.h"
#include "game/text/strmgr.h"

#include <utility>
#include <vector>

namespace {

constexpr int noText = -1;

using Array = std::vector<int>;  // numbers of shared texts

struct Arrays {
    std::vector<std::optional<Array>> slots;
    // Handles are never below this: those of an earlier table stay without an array.
    int firstHandle = 0;

    bool isHandle(int handle) const {
        return handle >= 0 && handle < firstHandle + static_cast<int>(slots.size());
    }
    Array* find(int handle) {
        if (handle < firstHandle || !isHandle(handle)) return nullptr;
        auto& slot = slots[static_cast<size_t>(handle - firstHandle)];
        return slot ? &*slot : nullptr;
    }
};

ProgramState<Arrays> arrays;

int keepText(std::optional<std::string_view> text) {
    return text ? strmgrAddString(*text) : noText;
}

void releaseText(int text) {
    if (text != noText) strmgrRelease(text);
}

bool hasElement(const Array* array, int index) {
    return array && index >= 0 && index < static_cast<int>(array->size());
}

}  // namespace

int arrayNew() {
    auto& slots = arrays->slots;
    size_t slot = 0;
    while (slot < slots.size() && slots[slot]) ++slot;
    if (slot == slots.size()) slots.emplace_back();
    slots[slot].emplace();
    return arrays->firstHandle + static_cast<int>(slot);
}

int arrayAdd(int handle, std::optional<std::string_view> text) {
    if (!arrays->isHandle(handle)) {
        debugPrint("arrayAdd: Error handle greater than total handles.\n");
        return -1;
    }
    Array* array = arrays->find(handle);
    if (!array) {
        debugPrint("addSubArray: umm should have already been alloced.\n");
        return -1;
    }
    array->push_back(keepText(text));
    return static_cast<int>(array->size()) - 1;
}

void arraySetElement(int handle, int index, std::optional<std::string_view> text) {
    if (!arrays->isHandle(handle)) {
        debugPrint("arraySetElement: Error handle greater than total handles.\n");
        return;
    }
    Array* array = arrays->find(handle);
    if (!hasElement(array, index)) {
        debugPrint("setSubArray: error subindex %d doesn't exist at handle %d.\n", index, handle);
        return;
    }
    // The new text may be the old one, seen through its number.
    const int before = std::exchange((*array)[static_cast<size_t>(index)], keepText(text));
    releaseText(before);
}

const char* queryElement(int handle, int index) {
    if (!arrays->isHandle(handle)) {
        debugPrint("arraySetElement: Error handle greater than total handles.\n");
        return nullptr;
    }
    const Array* array = arrays->find(handle);
    if (!hasElement(array, index)) {
        debugPrint("queryElement: error subindex %d doesn't exist at handle %d.\n", index, handle);
        return nullptr;
    }
    const int text = (*array)[static_cast<size_t>(index)];
    return text == noText ? nullptr : strmgrGetString(text);
}

int arrayGetNumElements(int handle) {
    const Array* array = arrays->find(handle);
    if (array) return static_cast<int>(array->size());
    debugPrint("arrayGetNumElements: Error handle greater than total handles.\n");
    return -1;
}

void arrayClear(int handle) {
    if (!arrays->isHandle(handle)) {
        debugPrint("arrayClear: Error handle greater than total handles.\n");
        return;
    }
    Array* array = arrays->find(handle);
    if (!array) return;
    for (const int text : *array) releaseText(text);
    array->clear();
}

void arrayFree(int handle) {
    if (!arrays->isHandle(handle)) {
        debugPrint("arrayFree: Error handle greater than total handles.\n");
        return;
    }
    arrayClear(handle);
    if (arrays->find(handle))
        arrays->slots[static_cast<size_t>(handle - arrays->firstHandle)].reset();
}

void arrayFreeAll() {
    const int count = arrays->firstHandle + static_cast<int>(arrays->slots.size());
    for (int handle = arrays->firstHandle; handle < count; ++handle) arrayFree(handle);
    arrays->slots.clear();
    arrays->firstHandle = count;
}
