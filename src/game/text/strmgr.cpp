#include "game/text/strmgr.h"

#include "base/state.h"
#include "game/core/debug.h"

#include <memory>
#include <string>
#include <vector>

namespace {

struct SharedText {
    std::string text;
    int users = 1;
};

struct StringHeap {
    std::vector<std::unique_ptr<SharedText>> texts;  // null: the number is free
};
ProgramState<StringHeap> heap;

std::unique_ptr<SharedText>* find(int index) {
    const auto place = static_cast<size_t>(index);
    return index >= 0 && place < heap->texts.size() && heap->texts[place] ? &heap->texts[place]
                                                                          : nullptr;
}

}  // namespace

void strmgrInit() {}

int strmgrAddString(std::string_view text) {
    size_t free = heap->texts.size();
    for (size_t i = heap->texts.size(); i-- > 0;) {
        SharedText* const shared = heap->texts[i].get();
        if (!shared) {
            free = i;
        } else if (shared->text == text) {
            ++shared->users;
            return static_cast<int>(i);
        }
    }
    if (free == heap->texts.size()) heap->texts.emplace_back();
    heap->texts[free] = std::make_unique<SharedText>(SharedText{std::string(text)});
    return static_cast<int>(free);
}

void strmgrRelease(int index) {
    const auto shared = find(index);
    if (shared && --(*shared)->users == 0) shared->reset();
}

const char* strmgrGetString(int index) {
    if (const auto shared = find(index)) return (*shared)->text.c_str();
    debugPrint(heap->texts.empty() ? "strmgrGetString: No string array !!\n"
                                   : "strmgrGetString: invalid string index\n");
    return nullptr;
}

void strmgrFree() { heap->texts.clear(); }
