#include "game/hud/keys/scriptmenu.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/hud/keys/keycodes.h"
#include "game/hud/keys/keys.h"
#include "game/hud/keys/remap.h"

#include <algorithm>
#include <vector>

namespace {

constexpr size_t mostItems = 10;
constexpr int codeEscape = 27;

struct ScriptMenu {
    ProcRef owner;  // the menu is open while its script lives
    std::string title;
    std::vector<ScriptMenuItem> items;
};
MissionState<ScriptMenu> menu;

}  // namespace

void keyScriptMenuStart(ScriptProgram* program, std::string_view title) {
    if (keyGetLists() && !keyScriptMenuIsOpen()) *menu = {{program, 0}, std::string(title), {}};
}

bool keyAddScriptMenuItem(ScriptMenuItem item) {
    if (!keyScriptMenuIsOpen() || menu->items.size() >= mostItems) return false;
    menu->items.push_back(std::move(item));
    return true;
}

bool keyScriptMenuIsOpen() { return static_cast<bool>(menu->owner); }

bool keyScriptMenuSelect(int code) {
    if (code < 0 || !keyScriptMenuIsOpen()) return false;  // below 0 no key was typed
    const auto found = std::ranges::find(menu->items, keyUpperCase(code),
                                         [](const auto& item) { return keyUpperCase(item.key); });
    if (found == menu->items.end()) {
        if (code == codeEscape) keyMenuClose();
        return code == codeEscape;
    }
    const ScriptMenuItem chosen = std::move(*found);
    keyMenuClose();  // first, because the procedure may open the next one
    if (chosen.procedure)
        interpretCallProcedure(chosen.procedure.program(), chosen.procedure.procedure(),
                               {&chosen.argument, 1});
    return true;
}

void keyMenuClose() { *menu = {}; }

void keyDrawScriptMenu() {
    if (!keyScriptMenuIsOpen()) return;
    constexpr uint32_t white = 0x1F1F1F, cyan = 0x001F1F;
    constexpr int left = 250, top = 130, lineHeight = 14;
    debugTextAdd(left, top, white, 1, "%s", menu->title.c_str());
    for (int row = 1; const ScriptMenuItem& item : menu->items)
        debugTextAdd(left, top + row++ * lineHeight, cyan, 1, "%s: %s",
                     keyAsciiName(item.key).c_str(), item.caption.c_str());
}
