// Conversations and messages.
#include "base/state.h"
#include "base/text.h"
#include "game/builtin/table.h"
#include "game/screen/dialog/conversation.h"
#include "game/screen/dialog/media.h"
#include "game/screen/dialog/messages.h"

namespace {

struct Settings {
    int startChoice = 0, messageSeconds = 0;
};
ProgramState<Settings> settings;

void check(bool done, const char* complaint) {
    if (!done) interpretError("%s", complaint);
}

// --- Building and running -----------------------------------------------------------------------

void start(const Arguments& arguments) {
    settings->startChoice = arguments.count() == 0 ? 0 : arguments.wholeNumber(1);
    check(dialogBegin(arguments.program()), "Error starting dialog.");
}

void setTitle(const Arguments& arguments) { dialogSetTitle(arguments.textOrNone(1)); }

void addReply(const Arguments& arguments) {
    const DialogText media = arguments.count() == 3 ? arguments.textOrNone(3) : DialogText();
    check(dialogAddReply(arguments.textOrNone(1), arguments.textOrNone(2), media),
          "Error setting option.");
}

// The text and the target, then the score, then the media.
template <bool scored, bool withMedia>
void addOption(const Arguments& arguments) {
    const char* const name = arguments.builtin();
    const int score =
        scored ? arguments.integer(3, textFormat("Error in %s: non-integer score.", name).c_str())
               : 0;
    const DialogTarget target =
        arguments[2].isString()
            ? DialogTarget(arguments.textOrNone(2))
            : arguments.integer(2, textFormat("Invalid arg 2 to %s", name).c_str());
    const DialogText media = withMedia ? arguments.textOrNone(arguments.count()) : DialogText();
    check(dialogAddOption(arguments.textOrNone(1), target, score, media),
          !scored     ? "Error setting option."
          : withMedia ? "Error setting option (mmsayOptScored)."
                      : "Error setting option (in sayOptScored).");
}

void goTo(const Arguments& arguments) {
    if (!dialogGoto(arguments.textOrNone(1)))
        interpretError("Error during goto, couldn't find reply target %s\n",
                       arguments.name(1).c_str());
}

void restart(const Arguments&) { check(dialogRestart(), "Error restarting option"); }

int dialogWaitPredicate(ScriptProgram& program) {
    program.flags.set(ProgramFlag::yield);
    return dialogDepth() != -1;
}

void end(const Arguments& arguments) {
    if (dialogRun(settings->startChoice) == DialogEnd::deferred)
        interpretBlock(arguments.program(), dialogWaitPredicate);
}

void quit(const Arguments&) { dialogQuit(); }
void getChoice(const Arguments& arguments) { arguments.give(dialogGetChoice()); }

// --- Messages -----------------------------------------------------------------------------------

void sayMessage(const Arguments& arguments) {
    dialogSayTimed(arguments.textOrNone(1), arguments.textOrNone(2), settings->messageSeconds);
}

void sayWithMedia(const Arguments& arguments) {
    mmSayMessage(arguments.textOrNone(1), arguments.textOrNone(2),
                 arguments.textOrNone(3).value_or(std::string(noMedia)), settings->messageSeconds);
}

void setTimeout(const Arguments& arguments) { settings->messageSeconds = arguments.wholeNumber(1); }

void queueMessage(const Arguments& arguments) {
    const std::string text = arguments.text(3, "Invalid arg 3 passed to mmqmessage.");
    const std::string speaker = arguments.text(2, "Invalid arg 2 passed to mmqmessage.");
    mmQueueMessage(speaker, text, arguments.text(1, "Invalid arg 1 passed to mmqmessage."));
}

void clearQueue(const Arguments&) { mmQueueClear(); }

void setMediaCallback(const Arguments& arguments) {
    dialogSetMediaCallback(arguments.procedure(1, "Invalid arg1 to setDiaMediaCallback"));
}

// --- The look -----------------------------------------------------------------------------------

bool isZero(const ScriptValue& value) { return value.isInt() && value.number() == 0; }

template <void (*set)(int, int, int, int, std::string_view)>
void setWindow(const Arguments& arguments) {
    const std::string frame = isZero(arguments[5]) ? "" : arguments.text(5);
    set(arguments.uncheckedPlace(1), arguments.uncheckedPlace(2), arguments.uncheckedPlace(3),
        arguments.uncheckedPlace(4), frame);
}

void setBorder(const Arguments& arguments) {
    const int y = arguments.integer(2);
    dialogSetBorder(arguments.integer(1), y);
}

template <void (*set)(DialogArrow)>
void setArrow(const Arguments& arguments) {
    DialogArrow arrow;
    arrow.x = arguments.uncheckedPlace(1);
    arrow.y = arguments.uncheckedPlace(2);
    arrow.flag = arguments[6].isInt() && arguments.payload(6) == -1;
    if (!arrow.flag && !isZero(arguments[6]))
        arrow.pictures[3] = arguments.text(6, "Invalid arg 4 given to sayscrollup");
    for (int picture = 3; picture >= 1; --picture) {
        const ScriptValue& value = arguments[picture + 2];
        if (value.isInt() && !isZero(value))
            return interpretError("Invalid arg %d given to %s", picture, arguments.builtin());
        arrow.pictures[static_cast<size_t>(picture - 1)] = arguments.name(picture + 2);
    }
    set(std::move(arrow));
}

void setSpacing(const Arguments& arguments) { dialogSetSpacing(arguments.place(1)); }

template <void (*set)(float, float, float)>
void setColor(const Arguments& arguments) {
    for (int number = 3; number >= 1; --number)
        if (!arguments[number].isFloat() && !isZero(arguments[number]))
            return interpretError("Invalid type given to %s", arguments.builtin());
    set(arguments[1].fraction(), arguments[2].fraction(), arguments[3].fraction());
}

template <void (*set)(int)>
void setJustification(const Arguments& arguments) {
    set(static_cast<int16_t>(arguments.integer(1)));
}

void setOneOptionPause(const Arguments& arguments) {
    dialogSetFlag(dialogOneOptionPause,
                  arguments.integer(1, "SetOneOptPause: invalid arg passed (non-integer).") != 0);
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x804C, "sayQuit", 0, none, quit, "() breaks the conversation off"},
    {0x804D, "sayEnd", 0, none, end, "() holds the conversation, and returns when it is over"},
    {0x804E, "sayStart", 0, none, start, "() begins to build a conversation"},
    {0x804F, "sayStartAt", 1, none, start,
     "(choice) the same; it will open where sayGetChoice left off, or with -1 at the current "
     "reply"},
    {0x8050, "sayTitle", 1, none, setTitle, "(text or 0) who speaks the replies that follow"},
    {0x8051, "sayGoto", 1, none, goTo, "(reply) the conversation goes on there"},
    {0x8052, "sayReply", 2, none, addReply, "(name or 0, text) adds what the other party says"},
    {0x8053, "sayOption", 2, none, addOption<false, false>,
     "(text, reply or procedure) adds an answer to the last reply"},
    {0x8054, "sayMsg", 2, none, sayMessage, "(title, text) shows them until a key or a click"},
    {0x8055, "sayreplywindow", 5, none, setWindow<dialogSetReplyWindow>,
     "(x, y, width, height, frame or 0) the window of replies; a 0 is worked out"},
    {0x8056, "sayoptionwindow", 5, none, setWindow<dialogSetOptionWindow>,
     "(x, y, width, height, frame or 0) the window of answers"},
    {0x8057, "sayborder", 2, none, setBorder,
     "(x, y) sets the border to 24 and 14, whatever they are"},
    {0x8058, "sayscrollup", 6, none, setArrow<dialogSetScrollUp>,
     "(x, y, up, pressed, hovered, disabled) the pictures of the arrow that scrolls answers up"},
    {0x8059, "sayscrolldown", 6, none, setArrow<dialogSetScrollDown>,
     "(x, y, up, pressed, hovered, disabled) those of the arrow that scrolls down"},
    {0x805A, "saysetspacing", 1, none, setSpacing, "(pixels) the room between answers"},
    {0x805B, "sayoptioncolor", 3, none, setColor<dialogSetOptionColor>,
     "(red, green, blue) fills a window of answers that has no frame"},
    {0x805C, "sayreplycolor", 3, none, setColor<dialogSetReplyColor>,
     "(red, green, blue) fills a window of replies that has no frame"},
    {0x805D, "sayRestart", 0, none, restart, "() the conversation goes on at its first reply"},
    {0x805E, "sayGetChoice", 0, result, getChoice,
     "() where the last conversation ended: reply x 65536 + position of its list"},
    {0x805F, "sayreplyflags", 1, none, setJustification<dialogSetReplyFlags>,
     "(0 left, 1 right, 2 centred) how replies are set"},
    {0x8060, "sayoptionflags", 1, none, setJustification<dialogSetOptionFlags>,
     "(0 left, 1 right, 2 centred) how answers are set"},
    {0x8061, "sayMsgTimeout", 1, none, setTimeout, "(seconds or 0) when a message goes by itself"},
    {0x809E, "SetOneOptPause", 1, none, setOneOptionPause, "(on) sets a switch that nothing reads"},
    {0x80C0, "sayOptScored", 3, none, addOption<true, false>,
     "(text, reply or procedure, score) an answer that adds to the mission's score"},
    {0x80DC, "mmSayMessage", 3, none, sayWithMedia,
     "(speaker, text, media) a message; it waits only for a movie, or while the history is off. "
     "Only the bridge screen's list of messages shows its words: scriptAddHudDialog puts them into "
     "the view"},
    {0x80DD, "mmsayReply", 3, none, addReply,
     "(name or 0, text, media) a reply with a voice, a picture or a movie"},
    {0x80DE, "mmsayOption", 3, none, addOption<false, true>,
     "(text, reply or procedure, media) an answer with a voice or a movie"},
    {0x80DF, "mmsayOptScored", 4, none, addOption<true, true>,
     "(text, reply or procedure, score, media) the same with a score"},
    {0x8163, "setDiaMediaCallback", 1, none, setMediaCallback,
     "(procedure) it gets the name of each voice, picture or movie that is over"},
    {0x8169, "mmqmessage", 3, none, queueMessage,
     "(media, speaker, text) queues such a message, which plays while the game goes on"},
    {0x816B, "mmqclear", 0, none, clearQueue, "() drops the queued messages"},
};

}  // namespace

std::span<const BuiltinRow> dialogBuiltins() { return rows; }
