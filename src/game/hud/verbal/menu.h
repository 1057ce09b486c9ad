// A menu of verbal orders: up to nine numbered lines, each an order or the way to another menu.
//
// A menu is built from the state of the player's ship, when it is opened and in each frame after:
//
//     return {order("Cease Fire", ceaseFire).marked(isQuiet),
//             submenu("Banks", bankMenu).when(armed).orTell("We have no guns.")};
//
// What an order captures must outlive the ship: it gets the player's ship of that moment.
#pragma once

#include "game/names.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

constexpr size_t verbalMenuSize = 9;

struct VerbalMenuItem;
using VerbalMenu = std::vector<VerbalMenuItem>;
using VerbalClip = std::string_view;  // a literal: the officer's answer, or empty
using VerbalOrder = std::function<VerbalClip(Ship& player)>;
using VerbalBuilder = std::function<VerbalMenu(Ship& player)>;

struct VerbalMenuItem {
    std::string text;
    VerbalOrder order = {};
    VerbalBuilder builder = {};
    bool available = true;
    bool current = false;     // it is the present setting
    VerbalOrder whyNot = {};  // what choosing it does while it is greyed
    bool isNamed = false;

    VerbalMenuItem when(bool possible) &&;
    VerbalMenuItem orTell(VerbalOrder whyNot) &&;
    VerbalMenuItem orTell(const char* reason) &&;  // in the line of orders
    VerbalMenuItem marked(bool isCurrent) &&;
    // It stands where this menu was. Digits that are typed on by heart belong there, and do
    // nothing.
    VerbalMenuItem insteadOf(VerbalBuilder menu) &&;
    VerbalMenuItem named(std::string_view name) &&;  // in place of its text; not translated
};

// The texts are translated.
VerbalMenuItem order(const char* text, VerbalOrder action);
VerbalMenuItem submenu(const char* text, VerbalBuilder builder);
// One order for each value of a setting that counts from 0. The present one is marked.
VerbalMenu choices(std::initializer_list<const char*> texts, int present,
                   VerbalClip (*set)(Ship&, int value));

constexpr const char *verbalNoTarget = "We have no target.",
                     *verbalNoSuchSystem = "They have no such system.";

// No answer: the line of orders shows the reason, and the officer says it when there is a report.
VerbalClip refuse(const char* reason, std::string_view report = {});

// An order without an answer.
template <void (*act)(Ship*)>
VerbalClip silently(Ship& player) {
    act(&player);
    return {};
}

bool verbalIsUsable(const Resource* system);  // it is there, and not destroyed
