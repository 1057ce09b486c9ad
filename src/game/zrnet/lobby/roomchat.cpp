#include "game/zrnet/lobby/roomchat.h"

#include "base/state.h"
#include "base/text.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/screens/layout.h"
#include "game/zrnet/lobby/screens/screens.h"

#include <algorithm>

namespace {

constexpr size_t lineCount = 100;

struct Chat {
    ScreenTexts lines = ScreenTexts(lineCount);
    std::deque<std::string> waiting;
};
ProgramState<Chat> chat;

Packet chatPacket(std::string_view name, std::string_view text) {
    return Packet(NetMessage::lobbyChat).WriteString(name).WriteString(text);
}

// A colon in it names no recipients.
Packet asItIs(std::string_view name, std::string_view text) {
    return chatPacket(name, ":" + std::string(text));
}

bool namesUs(std::string_view recipient) {
    const int slot = netGetOwnSlot();
    const std::string& name = lobbyPlayerName();
    return textLeadingInt(recipient) == slot + 1 ||
           (!name.empty() && textStartsNoCase(name, recipient)) ||
           (recipient.size() == 1 && textLower(recipient[0]) == 'a' + playerSlot(slot).team);
}

void show(std::string_view text) {
    ScreenTexts& lines = chat->lines;
    const int width = lobbyLayout::room::chat.area.width;
    for (std::string& line : ScreenContainer::WrapText(screenControlFont, width, text))
        lines.push_back(std::move(line));
    lines.erase(lines.begin(), lines.end() - lineCount);
    screenContainer().MarkDirty();
}

}  // namespace

void lobbySendChat(std::string_view text) {
    if (text.empty()) return;
    if (netIsHost())
        lobbyPostChat(lobbyPlayerName(), text);
    else
        netSendToHost(chatPacket(lobbyPlayerName(), text));
}

void lobbyPostChat(std::string_view name, std::string_view text) {
    if (netIsHost()) netSendToAuthorized(chatPacket(name, text));
    if (const size_t colon = text.find(':'); colon != text.npos) {
        const auto recipients = textSplit(text.substr(0, colon), ',');
        if (colon > 0 && std::ranges::none_of(recipients, namesUs)) return;
        text.remove_prefix(colon + 1);
    }
    lobbyAddChatLine(std::string(name).append(": ").append(text));
}

void lobbyTellRoom(std::string_view name, std::string_view text) {
    if (!netIsHost()) return;
    const NetSession& session = netSession();
    const Packet line = asItIs(name, text);
    for (PacketSockStream* stream : session.AuthSocketGroup.Live())
        if (!session.PlayerSocketGroup.Contains(*stream)) netSendOn(*stream, line);
}

void lobbyTellGuest(PacketSockStream& guest, std::string_view text) {
    netSendOn(guest, asItIs(lobbyPlayerName(), text));
}

void lobbyAddChatLine(std::string_view text) {
    if (lobbyScreen() == LobbyScreen::room) return show(text);
    if (netGameActive()) return chatLogAdd(text);
    if (!lobbyIsBehindRoom(lobbyScreen())) return;
    chat->waiting.emplace_back(text);
    if (chat->waiting.size() > lineCount) chat->waiting.pop_front();
}

void lobbyShowWaitingChat() {
    for (const std::string& text : std::exchange(chat->waiting, {})) show(text);
}

void lobbyClearChat() { *chat = {}; }
const std::vector<std::string>& lobbyChatLines() { return chat->lines; }
