// A player of a network game: the whole game in a process of its own, on the real clock and on real
// sockets, with a loopback address and without a display.
//
//     LivePlayer ann("Ann");
//     ann.click(lobbyLayout::room::start);
//     EXPECT_TRUE(ann.waitFor([] { return netGameActive(); }));
//     const int slot = ann.ask([] { return netGetOwnSlot(); });
//
// The process is a fork, so it can be handed code, which it runs between two frames. Such code may
// capture only plain values, and returns nothing, a plain value or a string. Make the players
// before this process starts a thread.
#pragma once

#include "game/screen/controls/control.h"
#include "tools/stage/stage.h"

#include <array>
#include <bit>
#include <cstring>

class LivePlayer {
public:
    // One who is walled in has no connection to anybody but the first address that he calls.
    enum class Reach { anybody, walledIn };
    explicit LivePlayer(std::string name, Reach reach = Reach::anybody, std::string switches = {});
    ~LivePlayer() { kill(); }
    LivePlayer(const LivePlayer&) = delete;

    static std::string nextAddress();  // one that no other player on this machine has
    static Stage::Source wholeGame(std::string_view playerName, std::string switches = {});

    const std::string& name() const { return name_; }
    const std::string& address() const { return address_; }
    bool alive() const { return process_ > 0; }
    void kill();
    void freeze();              // as if his machine hung
    void looksAway(bool away);  // to another window
    void closesWindow();
    [[nodiscard]] bool quits();  // his program ends by itself, as it should
    std::string fault();         // what would have failed a scene, or that the process has died

    // The answer of a dead process is zero.
    template <class Code, class Result = std::invoke_result_t<Code>>
    Result ask(Code code) {
        static_assert(std::is_trivially_copyable_v<Code>);
        const std::string answer = call(
            [](const char* bytes) {
                std::array<char, sizeof(Code)> copy;
                std::memcpy(copy.data(), bytes, copy.size());
                return encode(std::bit_cast<Code>(copy));
            },
            {reinterpret_cast<const char*>(&code), sizeof code});
        if constexpr (std::is_same_v<Result, std::string>) {
            return answer;
        } else if constexpr (!std::is_void_v<Result>) {
            Result result{};
            if (answer.size() == sizeof result) std::memcpy(&result, answer.data(), sizeof result);
            return result;
        }
    }
    template <class Code>
    [[nodiscard]] bool waitFor(Code holds) {
        return eventually([&] { return !alive() || ask(holds); }) && alive();
    }
    // The patience is for a busy machine.
    [[nodiscard]] static bool eventually(const std::function<bool()>& holds, int seconds = 60);

    // Runs these statements of a script, and gives what they return as a text.
    std::string run(std::string_view statements);

    void click(const ScreenArea& area);
    void press(std::string_view key);  // by its name in docs/scenes.md
    void hold(std::string_view key, bool down);
    void type(std::string_view text);  // small letters, digits, blanks and full stops
    void shoot(const std::string& pngFile);

    // The ways through the lobby, by mouse and keys. False when a screen doesn't come.
    [[nodiscard]] bool openGameList();
    [[nodiscard]] bool createGame(std::string_view password = "");  // as far as its settings
    [[nodiscard]] bool confirmSettings();
    [[nodiscard]] bool callHost(const LivePlayer& host);  // by his address
    [[nodiscard]] bool pickGame(const LivePlayer& host);  // from the list
    [[nodiscard]] bool join(const LivePlayer& host);      // as far as the room
    [[nodiscard]] bool startWhenAllHaveLocked();
    [[nodiscard]] bool leaveDebriefing();  // for the title
    void leaveForGood();                   // by QUIT

private:
    using Function = std::string (*)(const char* argument);

    template <class Code>
    static std::string encode(const Code& code) {
        using Result = std::invoke_result_t<Code>;
        if constexpr (std::is_void_v<Result>) {
            return code(), "";
        } else if constexpr (std::is_same_v<Result, std::string>) {
            return code();
        } else {
            static_assert(std::is_trivially_copyable_v<Result>);
            const Result result = code();
            return {reinterpret_cast<const char*>(&result), sizeof result};
        }
    }
    std::string call(Function function, std::string_view argument);
    [[noreturn]] void play(int line, Reach reach);
    void serve(int line);

    std::string name_, address_ = nextAddress();
    Stage stage_;
    int process_ = 0, line_ = -1;
    bool died_ = false;
};
