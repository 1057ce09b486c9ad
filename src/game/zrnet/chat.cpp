#include "game/zrnet/chat.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/config.h"
#include "game/picture/aaf.h"
#include "game/screen/editkeys.h"
#include "game/ship/ship.h"
#include "game/ship/systems/resource.h"
#include "game/ship/systems/scan.h"
#include "game/text/langstring.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/roomchat.h"
#include "Wbx/dialogkeys.h"
#include "Wbx/input.h"
#include "Wbx/keyboard.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr uint32_t lineLifeMs = 10'000;
constexpr size_t longestEntry = 54;
constexpr int macroCount = 4, noMacro = -1;
constexpr int chatFont = 110;
constexpr uint32_t textColor = 0x001F1F;

enum class Mode { all, team, enemies, onePlayer };
struct Audience {
    Mode mode = Mode::all;
    int target = 0;  // the one player's slot
    std::string name = {};
};

struct Line {
    std::string text;
    uint32_t time = 0;
};

struct Macro {
    std::string text;
    Audience audience;
};

struct Chat {
    std::array<Line, 4> log;  // the newest last
    bool entryMode = false;
    std::optional<std::string> entry;  // none until a line is begun
    int programmed = noMacro;
    Audience audience;
    std::array<Macro, macroCount> macros;
};
ProgramState<Chat> chat;

bool isMacro(int macro) { return macro >= 0 && macro < macroCount; }
Macro& macroAt(int macro) { return chat->macros[static_cast<size_t>(macro)]; }

// --- The log

void expireLines() {
    for (Line& line : chat->log)
        if (netSession().now() - line.time >= lineLifeMs) line.text.clear();
}

void addSpoken(int slot, std::string_view text) {
    chatLogAdd(playerSlot(slot).playerName + ": " + std::string(text));
}

// The share of a message's characters that are lost on the way.
float garbleFraction(float efficiency, float distanceSq) {
    constexpr struct {
        float distance, gain;
    } ranges[] = {{3000, 4}, {12'000, 3}, {25'000, 2}, {50'000, 1}};
    const auto range = std::ranges::find_if(
        ranges, [=](const auto& row) { return distanceSq <= row.distance * row.distance; });
    const float gain = range == std::end(ranges) ? 0.5f : range->gain;
    return std::clamp(1.1f - efficiency * gain, 0.f, 1.f);
}

void garble(std::string& text, float fraction) {
    constexpr std::string_view alphabet =
        "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"
        "!@#$%^&*()-+=[];:'\",./\\?<>";
    static_assert(alphabet.size() == 88);
    if (fraction <= 0) return;
    for (char& character : text)
        if (static_cast<float>(randNext()) < fraction * 32768)
            character = alphabet[static_cast<size_t>(randNext()) % alphabet.size()];
}

bool isOtherPlayer(int slot) { return playerSlot(slot).human() && slot != netGetOwnSlot(); }
Audience onePlayer(int slot) { return {Mode::onePlayer, slot, playerSlot(slot).playerName}; }

// Whoever was chosen may have left, and his slot be somebody else's in the next game.
bool isThere(const Audience& audience) {
    return audience.mode != Mode::onePlayer ||
           (isOtherPlayer(audience.target) &&
            playerSlot(audience.target).playerName == audience.name);
}

void send(const Audience& audience, std::string_view text) {
    if (text.empty() || !isThere(audience)) return;
    text = text.substr(0, Packet::longestString);
    const Ship* const ship = shipGetPlayer();
    const Resource* const radio = ship ? ship->communications : nullptr;
    Packet packet(NetMessage::chat);
    packet.WriteInt(netGetOwnSlot()).WriteBool(audience.mode != Mode::all);
    packet.WriteInt(ship ? ship->netId : 0);
    packet.WriteFloat(radio ? resourceGetEffectiveEfficiency(radio) : 1).WriteString(text);
    switch (audience.mode) {
        case Mode::all:
            netSendToAllPlayers(packet);
            lobbyTellRoom(playerSlot(netGetOwnSlot()).playerName, text);
            break;
        case Mode::team:
            netSendToTeam(packet);
            break;
        case Mode::enemies:
            netSendToEnemies(packet);
            break;
        case Mode::onePlayer:
            netSendToSlot(audience.target, packet);
            break;
    }
    addSpoken(netGetOwnSlot(), text);
}

// --- The entry line

enum Answer { notForChat = -1, closed = 0, taken = 1 };

std::string& beginEntry() {
    if (!isThere(chat->audience)) chat->audience = {};
    return chat->entry.emplace();
}

Answer closeEntry() {
    chat->entry.reset();
    chat->programmed = noMacro;
    return closed;
}

// A macro for one player is forgotten when the program ends.
void storeMacro(int macro, const std::string& text) {
    macroAt(macro) = {text, chat->audience};
    const Mode mode = chat->audience.mode;
    if (mode == Mode::onePlayer) return;
    const char letter = mode == Mode::team ? 'T' : mode == Mode::enemies ? 'E' : 'A';
    configWriteValue("options.cfg", textFormat("chat%d = %c%s\n", macro, letter, text.c_str()));
}

Answer enter() {
    if (!chat->entry) {
        beginEntry();
        return taken;
    }
    if (chat->entry->empty()) return closeEntry();
    if (chat->programmed == noMacro)
        send(chat->audience, *chat->entry);
    else
        storeMacro(chat->programmed, *chat->entry);
    return closeEntry();
}

// No key, the mouse, F5 to F8 for the guns, and Shift with F5 to F9: the last two are the chat's.
bool passesThrough(int code) {
    return code == -1 || code == -2 || (code >= 319 && code <= 322) || (code >= 344 && code <= 348);
}

Audience nextPlayerAfter(int slot) {
    while (++slot < slotCount)
        if (isOtherPlayer(slot)) return onePlayer(slot);
    return {};
}

std::string caption() {
    switch (chat->audience.mode) {
        case Mode::all:
            return langTranslate("All");
        case Mode::team:
            return langTranslate("Team");
        case Mode::enemies:
            return langTranslate("Enemies");
        case Mode::onePlayer:
            break;
    }
    return chat->audience.name;
}

std::string entryLine() {
    if (chat->programmed == noMacro)
        return textFormat(langTranslate("[%s]: %s_"), caption().c_str(), chat->entry->c_str());
    return textFormat(langTranslate("[Program Macro %d - %s]: %s_"), chat->programmed + 1,
                      caption().c_str(), chat->entry->c_str());
}

void drawLine(std::string_view text, int y) {
    constexpr int left = 180;
    aafPrintRim(text, left, y);
    aafPrintToSurface(text, left, y, textColor, 1);
}

}  // namespace

void chatLogAdd(std::string_view line) {
    std::shift_left(chat->log.begin(), chat->log.end(), 1);
    chat->log.back() = {std::string(line), netSession().now()};
}

void chatLogNotice(std::string_view line) {
    if (!netGameActive()) chatLogAdd(line);
    lobbyAddChatLine(line);
}

std::vector<std::string> chatLogLines() {
    expireLines();
    std::vector<std::string> lines;
    for (const Line& line : chat->log)
        if (!line.text.empty()) lines.push_back(line.text);
    return lines;
}

void chatLogFree() {
    chat->log = {};
    chatSetEntryMode(0);
    closeEntry();
}

void chatSendAll(std::string_view text) { send({Mode::all}, text); }
void chatSendTeam(std::string_view text) { send({Mode::team}, text); }
void chatSendEnemies(std::string_view text) { send({Mode::enemies}, text); }
void chatSendPrivate(std::string_view text, int slot) {
    if (slotIsValid(slot)) send(onePlayer(slot), text);
}

void chatOnMessage(int fromSlot, Packet& packet) {
    packet.ReadInt();
    const bool byRadio = packet.ReadBool();
    const Ship* const sender = shipFindById(packet.ReadInt());
    const float efficiency = packet.ReadFloat();
    std::string text = packet.ReadString();
    if (!slotIsValid(fromSlot) || packet.ReadFailed() || !std::isfinite(efficiency)) return;
    if (byRadio && sender)
        garble(text, garbleFraction(efficiency, scanSurfaceDistanceSq(shipGetPlayer(), sender)));
    if (!byRadio) lobbyTellRoom(playerSlot(fromSlot).playerName, text);
    addSpoken(fromSlot, text);
}

bool chatIsPrintable(int code) {
    constexpr std::string_view marks = " _()-.,!?;:\"'";
    if (isAccentedLetter(code)) return true;
    if (code <= 0 || code > 127) return false;
    return (code >= 'a' && code <= 'z') || (code >= 'A' && code <= 'Z') ||
           (code >= '0' && code <= '9') || marks.find(char(code)) != marks.npos;
}

bool chatIsEntryMode() { return chat->entryMode; }

void chatSetEntryMode(int on) {
    chat->entryMode = on != 0;
    kbTypeText(chat->entryMode);
    kbResetRepeat();  // a held key that steers writes nothing, and Enter opens no second line
}

int chatHandleKey(int code) {
    constexpr int rubOut = 127;
    if (passesThrough(code)) return notForChat;
    if (!netGameActive()) return closed;
    if (code == keyEscape) {
        while (!inputQuitRequested() && winsysPollInput() != -1) continue;
        return closeEntry();
    }
    if (code == keyEnter) return enter();
    std::string& text = chat->entry ? *chat->entry : beginEntry();
    if ((code == keyBackspace || code == rubOut) && !text.empty())
        text.pop_back();
    else if (chatIsPrintable(code) && text.size() < longestEntry)
        text += static_cast<char>(code);
    return taken;
}

void chatCycleMode() {
    Audience& audience = chat->audience;
    switch (audience.mode) {
        case Mode::all:
            audience = {Mode::team};
            break;
        case Mode::team:
            audience = {Mode::enemies};
            break;
        case Mode::enemies:
            audience = nextPlayerAfter(-1);
            break;
        case Mode::onePlayer:
            audience = nextPlayerAfter(audience.target);
            break;
    }
    if (!chat->entry) chat->entry.emplace();
    chatSetEntryMode(1);
}

void chatDrawEntry() {
    constexpr int logTop = 40, logTopAtTheGuns = 92, entryTop = 460;
    const Ship* const ship = shipGetPlayer();
    const bool atTheGuns = ship && ship->flags2.has(ShipState2::gunnery);
    expireLines();
    const SelectedFont font(chatFont);
    if (chat->entryMode && chat->entry) drawLine(entryLine(), entryTop);
    int y = atTheGuns ? logTopAtTheGuns : logTop;
    for (const Line& line : chat->log) {
        drawLine(line.text, y);
        y += aafGetLineHeight();
    }
}

void chatSetMacro(int macro, std::string_view value) {
    if (!isMacro(macro)) return;
    const Mode mode = value.starts_with('T')   ? Mode::team
                      : value.starts_with('E') ? Mode::enemies
                                               : Mode::all;
    if (!value.empty()) value.remove_prefix(1);
    macroAt(macro) = {std::string(value.substr(0, Packet::longestString)), {mode}};
}

void chatSendMacro(int macro) {
    if (isMacro(macro)) send(macroAt(macro).audience, macroAt(macro).text);
}

void chatProgramMacro(int macro) {
    if (!isMacro(macro)) return;
    chat->programmed = macro;
    beginEntry();
    chatSetEntryMode(1);
}
