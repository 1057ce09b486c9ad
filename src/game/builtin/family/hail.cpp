// Hails, message tables and the captain's log.
#include "base/text.h"
#include "game/builtin/captainslog.h"
#include "game/builtin/table.h"
#include "game/core/bridge.h"
#include "game/hud/spoken.h"
#include "game/screen/dialog/messages.h"
#include "game/screen/history.h"
#include "game/ship/handles.h"
#include "game/ship/life/commlist.h"
#include "game/ship/life/states.h"
#include "game/ship/ship.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/messages.h"
#include "game/text/stringsfile.h"

namespace {

// --- Whom a ship can hail -----------------------------------------------------------------------

template <bool add>
void changeHails(const Arguments& arguments) {
    const char* const name = arguments.builtin();
    const uint32_t from = arguments.handle(1, textFormat("Invalid arg 1 to %s", name).c_str());
    const uint32_t to = arguments.handle(2, textFormat("Invalid arg 2 to %s", name).c_str());
    Ship* const ship = interpretGetEntryObject(from);
    if (!ship) return interpretError("Can't find ship pointer in %s.", name);
    const auto change = [ship](auto* target) {
        add ? addCommEntry(ship, target) : shipRemoveCommEntry(ship, target);
    };
    if (Ship* const other = interpretGetShip(to)) return change(other);
    if (WorldObject* const object = interpretFindObj(to)) return change(object);
    interpretError("Couldn't make out what targ was in %s.", name);
}

void hailCamera(const Arguments&) {
    Ship *const player = shipGetPlayer(), *const camera = shipGetCameraShip();
    if (!player) return interpretError("Can't find player ship pointer in addheliowardhail.");
    if (!camera) return interpretError("Couldn't make out what targ was in addheliowardhail.");
    addCommEntry(player, camera);
}

// --- What ships say -----------------------------------------------------------------------------

template <void (*set)(Ship*, const ShipLastWords&)>
void setLastWords(const Arguments& arguments) {
    const auto complaint = [&](const char* what, int number) {
        return textFormat("Error: invalid %-7s (arg %d) passed to %s", what, number,
                          arguments.builtin());
    };
    ShipLastWords words;
    words.voice = arguments.text(4, complaint("file", 4).c_str());
    words.text = arguments.text(3, complaint("message", 3).c_str());
    words.speaker = arguments.text(2, complaint("actor", 2).c_str());
    Ship* const ship = arguments.ship(1, complaint("ship", 1).c_str());
    if (!ship) return interpretError("Error: ship not valid (%s)", arguments.builtin());
    set(ship, words);
}

void setExtraWords(const Arguments& arguments) {
    const auto from = [&](int first) {
        return ShipLastWords{arguments.name(first), arguments.name(first + 1),
                             arguments.name(first + 2)};
    };
    if (Ship* const player = shipGetPlayer()) shipSetExtraMessage(player, from(1), from(4));
}

// The seventh argument makes the text the name of a strings file, and the sixth its entry.
void addMessage(const Arguments& arguments) {
    const bool indexed = arguments.count() == 7;
    const std::string voice = arguments.text(arguments.count());
    const int index = indexed ? arguments.integer(6) : -1;
    const std::string text = arguments.text(5), speaker = arguments.text(4);
    const int row = arguments.integer(3);
    const std::string system = arguments.text(2);
    Ship* const ship = arguments.ship(1);
    if (!ship && arguments.payload(1) != 0) return;  // it is gone, and is not "all enemies"
    if (!shipGetMessageTable(ship, system)) return;
    if (shipSetMessageIndexed(ship, system, row, speaker, text, index, voice)) return;

    if (ship)
        return interpretError("%s: Couldn't set messages on resource %s ship %s\n",
                              indexed ? "shipSetDbaseIndexMsg" : "shipSetDefaultMessage",
                              system.c_str(), ship->name.c_str());
    interpretError("%s: Couldn't set messages on resource %s for enemy ships\n",
                   indexed ? "shipSetDbaseindexMsg" : "shipSetDefaultMessage", system.c_str());
}

void flushMessages(const Arguments& arguments) {
    if (arguments.integer(1) == 0) return;
    Ship* const ship =
        arguments.ship(1, nullptr, "shipSetDefaultMessage: Couldn't find ship pointer");
    if (!shipFlushMessages(ship))
        interpretError("shipSetDefaultMessage: Couldn't flush messages %s\n", ship->name.c_str());
}

void readLog(const Arguments& arguments) {
    const auto complaint = [](int number) {
        return textFormat("docaptainslog: invalid arg %d", number);
    };
    CaptainsLog log;
    log.gap = arguments.fraction(7);
    log.reference = arguments.ship(6, complaint(6).c_str());
    log.seconds = arguments.integer(5, complaint(5).c_str());
    log.voice = arguments.text(4, complaint(4).c_str());
    log.text = arguments.text(3, complaint(3).c_str());
    log.name = arguments.text(2, complaint(2).c_str());
    log.ship = arguments.ship(1, complaint(1).c_str(), "docaptainslog: couldn't find player ship");
    captainsLogRun(log);
}

// --- Texts --------------------------------------------------------------------------------------

void numberedText(const Arguments& arguments) {
    const int entry = arguments.integer(2, "Invalid arg 2 to stringsGet.  Must be an integer.");
    const std::string table = arguments.text(1, "Invalid arg 1 to stringsGet.  Must be a string.");
    if (const char* const text = stringsGet(table, entry)) arguments.give(text);
}

void switchHistory(const Arguments& arguments) {
    historyEnable(arguments.integer(1, "Invalid arg given to op_history."));
}
void clearHistory(const Arguments&) { historyClear(); }
void forgetVoices(const Arguments&) { hudFreeVoiceQueue(); }
void clearVoices(const Arguments&) { bridge().hudClearVoiceQueue(0, 0); }

void debugLine(const Arguments& arguments) {
    arguments.text(1, "Non string passed to debug (use a sentence!).");
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80D7, "addhail", 2, none, changeHails<true>, "(ship, other) the ship can hail it"},
    {0x80D8, "removehail", 2, none, changeHails<false>, "(ship, other) it can't any more"},
    {0x80E4, "debug", 1, none, debugLine, "(text) does nothing"},
    {0x80EF, "addheliowardhail", 0, none, hailCamera, "() the player can hail his fleet's command"},
    {0x80F6, "shipsetdefaultmessage", 6, none, addMessage,
     "(ship or 0 for enemies, system, row, speaker, text, voice) what the system says at an event; "
     "data/scripts/shared/reports.script has the rows"},
    {0x80F7, "shipflushdefaultmessage", 1, none, flushMessages,
     "(ship) its systems say nothing any more"},
    {0x80FE, "op_history", 1, none, switchHistory,
     "(switch) -1 drops all messages from now on, anything else shows them"},
    {0x80FF, "op_historyclear", 0, none, clearHistory, "() forgets the messages so far"},
    {0x8144, "shipsetdeathmsg", 4, none, setLastWords<shipSetDeathMessage>,
     "(ship, speaker, text, voice) what it says when it becomes a wreck; the words are shown as "
     "mmSayMessage's are"},
    {0x8145, "shipsetdisabledmsg", 4, none, setLastWords<shipSetDisabledMessage>,
     "(ship, speaker, text, voice) the same for when it is disabled: nobody of its crew is "
     "healthy"},
    {0x8154, "docaptainslog", 7, none, readLog,
     "(ship, name, text, voice, seconds, other ship or 0, gap) it flies by while its log is read"},
    {0x816A, "stringsGet", 2, result, numberedText, "(strings file, entry) a numbered text, or 0"},
    {0x816D, "shipSetDbaseIndexMsg", 7, none, addMessage,
     "(ship or 0, system, row, speaker, strings file, entry, voice) the same with a numbered text"},
    {0x8184, "shipsetextramsg", 6, none, setExtraWords,
     "(speaker, text, voice, and three more) two further messages of the player's ship"},
    {0x81F1, "hudfreevoicequeue", 0, none, forgetVoices,
     "() forgets the texts of all spoken lines"},
    {0x81F2, "hudclearvoicequeue", 0, none, clearVoices, "() stops and forgets all spoken lines"},
};

}  // namespace

std::span<const BuiltinRow> hailBuiltins() { return rows; }
