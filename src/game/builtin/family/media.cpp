// Movies, lists of files and words of a text.
#include "game/builtin/table.h"
#include "game/core/files.h"
#include "game/frontend/movie.h"
#include "game/hud/keys/controllers.h"
#include "game/screen/dialog/conversation.h"
#include "game/screen/windowimages.h"
#include "Wbx/color.h"
#include "Wbx/dialogs.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"

namespace {

int movieWaitPredicate(ScriptProgram&) { return dialogDepth() > 0 || movieIsPlaying(); }

void playMovie(const Arguments& arguments) {
    std::string name = arguments.text(1, "Invalid arg given to playmovie");
    if (name.find('.') == name.npos) name += ".rlv";
    const std::string path = interpretMapPath(name);
    selectOwnWindow(arguments.program());
    const bool started =
        arguments.count() == 1
            ? nwinPlayMovie(path)
            : nwinPlayMovieAt(path, arguments.uncheckedPlace(2), arguments.uncheckedPlace(3),
                              arguments.uncheckedPlace(4), arguments.uncheckedPlace(5));
    if (!started) return interpretError("Error playing movie");
    interpretBlock(arguments.program(), movieWaitPredicate);
}

void setFlags(const Arguments& arguments) { nwinSetMovieFlags(arguments.payload(1)); }

void stopMovie(const Arguments& arguments) {
    nwinStopMovie();
    keyfuncEndHolds();
    arguments.program()->flags.set(ProgramFlag::yield);
}

void selectFile(const Arguments& arguments) {
    const std::string pattern = arguments.text(2, "Error, invalid arg 2 given to selectfilelist");
    const std::string title = arguments.text(1, "Error, invalid arg 1 given to selectfilelist");
    const std::vector<std::string> names = fileListSorted(interpretMapPath(pattern));
    if (names.empty()) return;
    const int picked =
        winsysListDialog(title, names, {}, 310 - fontCurrent().stringWidth(title) / 2, 200,
                         textShadow | colorRgb15ToIndex(0x7FFF));
    if (picked >= 0) arguments.give(names[static_cast<size_t>(picked)]);
}

// What follows the key, where that is one or more whole fields and not the last.
std::optional<std::string_view> afterKey(std::string_view text, std::string_view key,
                                         char separator) {
    if (key.empty()) return {};
    for (size_t at = text.find(key); at != text.npos; at = text.find(key, at + key.size())) {
        const size_t end = at + key.size();
        if (at > 0 && text[at - 1] != separator) continue;
        if (end == text.size()) return {};
        if (text[end] == separator) return text.substr(end + 1);
    }
    return {};
}

void tokenize(const Arguments& arguments) {
    const auto separator =
        static_cast<char>(arguments.integer(3, "Error, invalid arg 3 to tokenize."));
    if (arguments[2].isInt() && arguments.payload(2) != 0)
        return interpretError("Error, invalid arg 2 to tokenize. (only accept 0 for int value)");
    const bool hasKey = !arguments[2].isInt();
    const std::string key =
        hasKey ? arguments.text(2, "Error, invalid arg 2 to tokenize. (string)") : "";
    const std::string text = arguments.text(1, "Error, invalid arg 1 to tokenize.");
    const auto rest = hasKey ? afterKey(text, key, separator) : std::string_view(text);
    if (rest) arguments.give(rest->substr(0, rest->find(separator)));
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8079, "stopmovie", 0, none, stopMovie, "() ends the movie"},
    {0x807A, "playmovie", 1, none, playMovie,
     "(movie) plays it in the window, and waits for it; in flight the view covers \"fullscreen\", "
     "so let a conversation show it"},
    {0x807B, "setmovieflags", 1, none, setFlags,
     "(flags) 1 widens a movie that has 3/4 of the width, 2 straight to the screen, 4 that and "
     "centred, 8 subtitles, 16 keeps the palette"},
    {0x807C, "playmovieat", 5, none, playMovie,
     "(movie, x, y, width, height) the same in a part of the window"},
    {0x809F, "selectfilelist", 2, result, selectFile,
     "(title, pattern) the file that the player picks, or 0"},
    {0x80A0, "tokenize", 3, result, tokenize,
     "(text, key or 0, separator's code) the field after the key, or the first; 0 without one"},
};

}  // namespace

std::span<const BuiltinRow> mediaBuiltins() { return rows; }
