#include "game/hud/verbal/menu.h"

#include "game/text/langstring.h"

VerbalMenuItem VerbalMenuItem::when(bool possible) && {
    available = possible;
    return std::move(*this);
}

VerbalMenuItem VerbalMenuItem::marked(bool isCurrent) && {
    current = isCurrent;
    return std::move(*this);
}

VerbalMenuItem order(const char* text, VerbalOrder action) {
    return {.text = langTranslate(text), .order = std::move(action)};
}

VerbalMenuItem submenu(const char* text, VerbalBuilder builder) {
    return {.text = langTranslate(text), .builder = std::move(builder)};
}
