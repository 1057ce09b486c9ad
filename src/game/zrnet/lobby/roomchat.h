// The chat of the game room. Every line goes through the host to everybody.
//
// What stands before a colon names the recipients, with commas between them: the number of a slot,
// the beginning of a name, or a team's letter. Each machine decides whether it is meant.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class PacketSockStream;

void lobbySendChat(std::string_view text);
void lobbyPostChat(std::string_view name, std::string_view text);  // a line that has arrived
// On the host: what is said in the running game, to those who are still in the room.
void lobbyTellRoom(std::string_view name, std::string_view text);
void lobbyTellGuest(PacketSockStream& guest, std::string_view text);  // him alone

// Only here. On the screens behind the room it waits, and in the game it goes into its log.
void lobbyAddChatLine(std::string_view text);
void lobbyShowWaitingChat();
void lobbyClearChat();
const std::vector<std::string>& lobbyChatLines();  // a hundred, the oldest first
