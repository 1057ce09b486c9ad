// Spoken and timed messages.
#include "game/builtin/table.h"
#include "game/frontend/debrief.h"
#include "game/hud/letterbox.h"
#include "game/sound/voices.h"

namespace {

void queueLine(const Arguments& arguments) {
    constexpr const char* complaint = "Invalid arg to scriptAddHudDialog";
    VoiceLine line;
    line.type = voiceDialogue;
    line.owner = arguments.program();
    line.duration = arguments.fraction(4);
    line.endProcedure = arguments.integer(7, complaint);
    line.startProcedure = arguments.integer(6, complaint);
    line.speakers = arguments.integer(5, complaint);
    line.fileName = arguments.text(3, complaint);
    line.hudName = arguments.text(2, complaint);
    line.hudText = arguments.text(1, complaint);
    sfxQueueVoice(line);
}

void addDialog(const Arguments& arguments) {
    constexpr const char* complaint = "Invalid arg to addlbxdialog";
    const float seconds = arguments.fraction(3);
    const ProcRef ended = arguments.procedure(4, complaint);
    const std::string voice = arguments.text(2, complaint);
    hudAddDialogMessage(arguments.text(1, complaint), voice, seconds, ended);
}

template <void (*add)(std::string_view, double, ProcRef)>
void addMessage(const Arguments& arguments) {
    const std::string complaint = std::string("Invalid arg to ") + arguments.builtin();
    const float seconds = arguments.fraction(2);
    const ProcRef ended = arguments.procedure(3, complaint.c_str());
    add(arguments.text(1, complaint.c_str()), seconds, ended);
}

template <void (*operation)()>
void just(const Arguments&) {
    operation();
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x81F3, "scriptAddHudDialog", 7, none, queueLine,
     "(speaker, text, voice, seconds, roles, mayStart, ended) queues a spoken line, which lasts so "
     "many seconds when its voice can't be heard; with the roles 0, others may speak at the same "
     "time. mayStart gets the roles, and a 0 as its result drops the line; ended gets a 0"},
    {0x8215, "addlbxdialog", 4, none, addDialog,
     "(text, voice, seconds, ended) a line in a scene's lower bar; ended gets 0, or 1 or 2 when "
     "the "
     "player breaks the scene off"},
    {0x8216, "op_addLBXTitle", 3, none, addMessage<hudAddTitleMessage>,
     "(text, seconds, ended) a title in a scene's upper bar"},
    {0x8217, "op_addLBXStardate", 3, none, addMessage<hudAddStardateMessage>,
     "(text, seconds, ended) a date that is typed into a scene"},
    {0x8218, "hudmessagesstart", 0, none, just<hudMessagesStart>,
     "() begins a scene between two black bars"},
    {0x8219, "hudcleartimedmessages", 0, none, just<hudClearTimedMessages>, "() ends the scene"},
    {0x8227, "clearDebriefBlocks", 0, none, just<debriefClearBlocks>,
     "() takes the debriefing's texts away"},
    {0x8229, "clearDebriefNames", 0, none, just<debriefClearNames>,
     "() resets the debriefing's seven figures"},
    {0x822B, "clearObjectiveBlocks", 0, none, just<objectivesClearBlocks>,
     "() takes the debriefing's objectives away"},
};

}  // namespace

std::span<const BuiltinRow> messageBuiltins() { return rows; }
