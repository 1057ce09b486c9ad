#include "game/hud/verbal/menu.h"

#include "game/ship/systems/resource.h"
#include "game/text/langstring.h"

VerbalMenuItem VerbalMenuItem::when(bool possible) && {
    available = possible;
    return std::move(*this);
}

VerbalMenuItem VerbalMenuItem::orTell(VerbalOrder reason) && {
    whyNot = std::move(reason);
    return std::move(*this);
}

VerbalMenuItem VerbalMenuItem::orTell(const char* reason) && {
    whyNot = [reason](Ship&) { return refuse(reason); };
    return std::move(*this);
}

VerbalMenuItem VerbalMenuItem::insteadOf(VerbalBuilder menu) && {
    builder = std::move(menu);
    return std::move(*this);
}

VerbalMenuItem VerbalMenuItem::marked(bool isCurrent) && {
    current = isCurrent;
    return std::move(*this);
}

VerbalMenuItem VerbalMenuItem::named(std::string_view name) && {
    constexpr size_t longest = 31;
    text = name.substr(0, longest);
    isNamed = true;
    return std::move(*this);
}

VerbalMenuItem order(const char* text, VerbalOrder action) {
    return {.text = langTranslate(text), .order = std::move(action)};
}

VerbalMenuItem submenu(const char* text, VerbalBuilder builder) {
    return {.text = langTranslate(text), .builder = std::move(builder)};
}

VerbalMenu choices(std::initializer_list<const char*> texts, int present,
                   VerbalClip (*set)(Ship&, int)) {
    VerbalMenu menu;
    for (int value = 0; const char* const text : texts) {
        menu.push_back(
            order(text, [=](Ship& ship) { return set(ship, value); }).marked(value == present));
        ++value;
    }
    return menu;
}

bool verbalIsUsable(const Resource* system) {
    return system && !system->has(ResourceFlag::destroyed);
}
