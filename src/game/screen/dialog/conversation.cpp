#include "game/screen/dialog/conversation.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/bridge/fullscreen.h"
#include "game/core/events.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/frontend/movie.h"
#include "game/frontend/pointer.h"
#include "game/screen/dialog/media.h"
#include "game/screen/dialog/messages.h"
#include "game/screen/dialog/optionlist.h"
#include "game/screen/history.h"
#include "game/script/calls.h"
#include "game/script/program.h"
#include "game/script/schedule.h"
#include "game/sound/voiceclip.h"
#include "game/sound/voices.h"
#include "Wbx/notices.h"

#include <algorithm>
#include <deque>
#include <optional>
#include <utility>

namespace {

constexpr size_t mostBlocks = 4, longestMediaName = 31;
constexpr int replyTop = 50, stationCloseMs = 50;

struct DialogReply {
    DialogText title, name, text;
    std::string media;
    std::vector<DialogOption> options;
    int listPosition = 0;
    int font = 0, justification = 0;
};

struct DialogBlock {
    ScriptProgram* program = nullptr;  // null once it has died
    std::deque<DialogReply> replies;   // a script may add one while another is shown
    int current = -1;
    bool running = false;
    TimedEvent deferredRun;
    std::optional<int> dueRun;  // its resume value, when the time has come

    int count() const { return static_cast<int>(replies.size()); }
    DialogReply& reply(int index) { return replies[static_cast<size_t>(index)]; }

    int find(const DialogText& name) const {
        const auto found = std::ranges::find_if(replies, [&](const DialogReply& each) {
            return name ? each.name && textEqualNoCase(*each.name, *name) : !each.name;
        });
        return found == replies.end() ? -1 : static_cast<int>(found - replies.begin());
    }
};
using BlockPtr = std::shared_ptr<DialogBlock>;

struct Conversations {
    std::vector<BlockPtr> blocks;
    DialogText title;
    std::function<void(std::string_view, int, int)> choiceHook;
    int runs = 0;
    int listValue = 0, lastReply = 0;
    std::string pendingMedia;  // of the option that was chosen last
};
ProgramState<Conversations> state;

BlockPtr openBlock() { return state->blocks.empty() ? nullptr : state->blocks.back(); }

void dialogFreeBlock(BlockPtr block) {
    if (std::erase(state->blocks, block) == 0) return;
    eventDelete(block->deferredRun);
    state->lastReply = block->current;
    state->title.reset();
}

std::string mediaName(const DialogText& name) {
    return name ? name->substr(0, longestMediaName) : std::string(noMedia);
}

void dialogOnProgramKilled(ScriptProgram* program) {
    for (const BlockPtr& block : std::vector(state->blocks)) {
        if (block->program != program) continue;
        block->program = nullptr;
        if (block->running)
            dialogRequestQuit(true);
        else
            dialogFreeBlock(block);
    }
}

void tellLostOption(const DialogBlock& block, const DialogOption& option) {
    logDataFault(block.program ? block.program->name : "", 0,
                 "option \"" + option.text.value_or("") + '"',
                 "there is no reply \"" + option.targetReply.value_or("") + '"');
}

// --- One reply ----------------------------------------------------------------------------------

void waitForMedia(bool clicksAllowed) {
    while (!dialogIsSkipKey(dialogPoll()) && !dialogQuitRequested() &&
           !dialogMediaDone(clicksAllowed)) {
    }
}

void playWhole(const std::string& media) {
    dialogStartMedia(media);
    waitForMedia(true);
    dialogDrainInput();
    dialogSilenceMedia();
    dialogMediaStop();
}

bool isMovie(std::string_view media) { return dialogFindMedia(media) == MediaKind::movie; }

struct Played {
    bool replyMedia = false, optionMovie = false;
};

int chooseFromList(DialogReply& reply) {
    const std::vector<DialogOption> options = reply.options;
    const int chosen =
        dialogQuitRequested() ? -1 : dialogRunOptionList(options, reply.listPosition);
    dialogMediaStop();
    dialogRequestQuit(false);
    if (movieIsPlaying()) dialogMovieStopKeepFrame();
    dialogDeleteSound();
    state->pendingMedia = chosen == -1 ? "" : options[static_cast<size_t>(chosen)].media;
    dialogDrainInput();
    return chosen;
}

int dialogLoop(DialogReply& reply, Played played) {
    const DialogFont font(reply.font);
    const size_t count = reply.options.size();
    const int onlyOption = count == 0 ? -1 : 0;
    dialogCloseMediaText();
    if (!played.replyMedia) {
        dialogStartMedia(reply.media);
        if (dialogMediaNeedsText() && !played.optionMovie) {
            dialogOpenMediaText(reply.title, reply.text, replyTop, reply.justification);
            mouseRefresh();
            mouseShow();
        }
    } else if (count <= 1) {
        return onlyOption;
    }

    waitForMedia(count <= 1);
    dialogSilenceMedia();
    if (count > 1) return chooseFromList(reply);
    dialogMediaStop();
    dialogRequestQuit(false);
    return onlyOption;
}

// After a choice, the movie of the next reply takes the place of the option's own.
bool playMovieAfterChoice(const DialogReply& reply) {
    if (state->pendingMedia.empty() || !isMovie(reply.media)) return false;
    state->pendingMedia.clear();
    playWhole(reply.media);
    return true;
}

bool leadsStraightOn(const DialogReply& reply) {
    return reply.options.size() == 1 && !reply.options[0].targetProcedure &&
           dialogFindMedia(reply.media) == MediaKind::none;
}

int executeReply(DialogBlock& block) {
    Played played;
    int reached = block.current;
    played.replyMedia = playMovieAfterChoice(block.reply(reached));
    if (!state->pendingMedia.empty() && isMovie(state->pendingMedia)) {
        playWhole(std::exchange(state->pendingMedia, {}));
        played.optionMovie = true;
    }
    // Replies without a choice that lead up to a movie are told by that movie.
    for (int steps = 0; steps < block.count() && leadsStraightOn(block.reply(reached)); ++steps) {
        const DialogOption& onward = block.reply(reached).options[0];
        reached = block.find(onward.targetReply);
        if (reached == -1) {
            tellLostOption(block, onward);
            return -1;
        }
        played.replyMedia = playMovieAfterChoice(block.reply(reached));
    }
    if (played.replyMedia || isMovie(block.reply(reached).media)) block.current = reached;

    // In a network game scripts run meanwhile. They may move this block or open others, but the
    // answer belongs to the reply that was shown.
    const int shown = block.current;
    DialogReply& reply = block.reply(shown);
    const int chosen = dialogLoop(reply, played);
    block.current = shown;
    state->listValue = reply.options.empty() ? -1 : reply.listPosition;
    return chosen;
}

// Whether the conversation goes on.
bool dialogChoose(const BlockPtr& block, int index) {
    const int shown = block->current;
    const DialogOption option = block->reply(shown).options[static_cast<size_t>(index)];
    if (state->choiceHook)
        state->choiceHook(block->reply(shown).name.value_or(""), index, option.score);
    if (!option.targetProcedure) {
        const int next = option.targetReply ? block->find(option.targetReply) : -1;
        if (next != -1) block->current = next;
        // One without a name is meant to be the end.
        if (next == -1 && !option.targetReply.value_or("").empty()) tellLostOption(*block, option);
        return next != -1;
    }
    const size_t open = state->blocks.size();
    interpretCallInterrupt(block->program, *option.targetProcedure);
    while (state->blocks.size() > open) dialogFreeBlock(openBlock());
    return block->current != shown;
}

// --- The run ------------------------------------------------------------------------------------

bool resumeAt(DialogBlock& block, int resume) {
    if (resume == -1) {
        block.current = std::max(block.current, 0);
        return block.count() > 0;
    }
    const int index = static_cast<int>(static_cast<uint32_t>(resume) >> 16);
    const int position = resume & 0xFFFF;
    if (index >= block.count()) return false;
    DialogReply& reply = block.reply(index);
    if (!reply.options.empty() && std::cmp_greater_equal(position, reply.options.size()))
        return false;
    block.current = index;
    reply.listPosition = position;
    return true;
}

DialogEnd converse(const BlockPtr& block) {
    const DialogScope scope;
    dialogDeleteSound();
    const auto alive = [&] { return block->program && !mainQuitRequested(); };
    DialogEnd end = DialogEnd::withoutChoice;
    while (alive()) {
        const int chosen = executeReply(*block);
        if (chosen == -1 || !alive()) break;
        if (dialogChoose(block, chosen)) continue;
        end = DialogEnd::chosen;
        break;
    }
    dialogCloseMediaText();
    return end;
}

DialogEnd run(const BlockPtr& block, int resume) {
    if (block->running) {
        winsysDebugWindowPrint("Error, can't call sayEnd inside of option target procedure");
        return DialogEnd::withoutChoice;
    }
    if (!mmQueueEnabled() || !resumeAt(*block, resume)) {
        dialogFreeBlock(block);
        return DialogEnd::withoutChoice;
    }
    eventDelete(std::exchange(block->deferredRun, {}));
    if (stationIsActive()) {
        stationRequestExit();
        block->deferredRun = eventAdd(
            [waiting = std::weak_ptr(block), resume] {
                if (const BlockPtr still = waiting.lock()) still->dueRun = resume;
            },
            stationCloseMs);
        return DialogEnd::deferred;
    }

    const KeptPointer pointer;
    mouseHide();
    constexpr int bridgeSoundsOn = 2;
    const bool outermost = state->runs++ == 0;
    if (outermost) dialogRequestQuit(false);
    const CrewSilence silence;  // or it would talk over whoever answers
    if (outermost && !netGameActive()) mainSetPaused(bridgeSoundsOn);
    block->running = true;
    const DialogEnd end = converse(block);
    --state->runs;
    if (outermost) mainSetPaused(0);
    dialogFreeBlock(block);
    return end;
}

}  // namespace

void dialogInit() {
    constexpr int linesShown = 3, linesKept = 100;
    historyInit(linesShown, linesKept, -1);
    voiceInit();
    historyEnable(1);
    interpretAddKillCallback(dialogOnProgramKilled);
    dialogDropHeldVoice();
}

void dialogShutdown() {
    dialogSetScrollUp({});
    dialogSetScrollDown({});
    historyShutdown();
    historyEnable(0);
    voiceCancel();
    interpretRemoveKillCallback(dialogOnProgramKilled);
    dialogDropHeldVoice();
}

void dialogMissionEnd() {
    mmQueueClear();
    voiceStop();
}

void dialogSetChoiceHook(std::function<void(std::string_view, int, int)> hook) {
    state->choiceHook = std::move(hook);
}

bool dialogBegin(ScriptProgram* program) {
    if (state->blocks.size() == mostBlocks) return false;
    state->blocks.push_back(std::make_shared<DialogBlock>());
    state->blocks.back()->program = program;
    state->listValue = state->lastReply = 0;
    return true;
}

int dialogDepth() { return static_cast<int>(state->blocks.size()) - 1; }
void dialogSetTitle(DialogText title) { state->title = std::move(title); }

bool dialogAddReply(DialogText name, DialogText text, const DialogText& media) {
    const BlockPtr block = openBlock();
    if (!block) return false;
    if (!name) block->current = block->count();
    block->replies.push_back({.title = state->title,
                              .name = std::move(name),
                              .text = std::move(text),
                              .media = mediaName(media),
                              .options = {},
                              .font = nwinGetFont(),
                              .justification = dialogLook().reply.justification});
    return true;
}

bool dialogAddOption(DialogText text, DialogTarget target, int score, const DialogText& media) {
    const BlockPtr block = openBlock();
    if (!block || block->replies.empty()) return false;
    DialogOption& option = block->replies.back().options.emplace_back();
    option.text = std::move(text);
    option.media = mediaName(media);
    if (const int* const procedure = std::get_if<int>(&target))
        option.targetProcedure = *procedure;
    else
        option.targetReply = std::get<DialogText>(target);
    option.score = score;
    option.font = nwinGetFont();
    option.justification = dialogLook().option.justification;
    return true;
}

bool dialogGoto(const DialogText& name) {
    const BlockPtr block = openBlock();
    const int index = !block ? -1 : name ? block->find(name) : 0;
    if (index != -1) block->current = index;
    return index != -1;
}

bool dialogRestart() { return dialogGoto({}); }

DialogEnd dialogRun(int resume) {
    const BlockPtr block = openBlock();
    return block ? run(block, resume) : DialogEnd::withoutChoice;
}

void dialogRunDeferred() {
    const BlockPtr block = openBlock();
    if (!block || !block->dueRun || !block->program) return;
    const int resume = *std::exchange(block->dueRun, {});
    // The script waits for the end as for an instruction's: if it went on polling, it would take
    // the player's answer.
    ScriptProgram* const program = block->program;
    const ProgramHold hold(program);
    ++program->instructionDepth;
    run(block, resume);
    --program->instructionDepth;
}

bool dialogIsRunning() { return state->runs > 0; }

void dialogQuit() {
    dialogDeleteSound();
    if (dialogIsRunning())
        dialogRequestQuit(true);
    else if (const BlockPtr block = openBlock())
        dialogFreeBlock(block);
}

int dialogGetChoice() { return state->lastReply * 65536 + std::max(state->listValue, 0); }
void dialogClearPendingMedia() { state->pendingMedia.clear(); }
