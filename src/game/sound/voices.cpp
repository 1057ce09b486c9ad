#include "game/sound/voices.h"

#include "base/random.h"
#include "base/state.h"
#include "base/sweeplist.h"
#include "game/core/bridge.h"
#include "game/core/clock.h"
#include "game/script/calls.h"
#include "game/script/schedule.h"
#include "game/sound/sfx.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

struct Role {
    std::string_view name;
    CrewRole role;
};

constexpr Role roles[] = {
    {"CAPTAIN", crewCaptain}, {"FIRSTOFFICER", crewFirstOfficer},
    {"WEAPONS", crewWeapons}, {"SECURITY", crewSecurity},
    {"HELM", crewHelm},       {"COMM", crewComm},
    {"SCIENCE", crewScience}, {"ENGINEER", crewEngineer},
    {"MEDICAL", crewMedical}, {"COMPUTER", crewComputer},
    {"OFFSHIP", crewOffship},
};

struct Request {
    VoiceLine line;
    ProcRef start, end;
    SoundSlot voice;
    bool timed = false, speaking = false, gone = false;
    bool isAsked = false;  // its owner, whose answer may take many frames
    double since = 0;      // when it was queued, then when it began
    std::optional<int> hudMessage;
};

struct Voices {
    SweepList<Request> requests;  // in queue order; those that speak are marked
    char prefix = 'c';
    DecorRandom random{29};
    int silences = 0;
};

ProgramState<Voices> state;

int kindOf(unsigned type) {
    switch (type) {
        case voiceDialogue:
            return sfxDialogue;
        case voiceReport:
            return sfxReport;
        case voiceAcknowledge:
            return sfxAcknowledge;
        default:
            return sfxReply;
    }
}

// Nobody hears it, but it takes its time.
void timeLine(Request& request) {
    request.timed = true;
    if (request.line.duration < 0)
        request.line.duration = 1.5 + static_cast<double>(randFloat(3.0f));
}

void openVoice(Request& request) {
    const VoiceLine& line = request.line;
    if (sfxTablesLoaded() && !line.fileName.empty())
        sfxOpenFile(request.voice, line.fileName, soundStreamed, sound16Bit, kindOf(line.type));
    if (!request.voice.sound) timeLine(request);
}

// Owners' procedures may cancel lines and queue new ones: what is finished is off the list first.
void finish(Request& request, int completed, int value) {
    if (std::exchange(request.gone, true)) return;
    request.speaking = false;
    if (Sound* sound = request.voice.sound.get()) soundDelete(sound);
    if (request.hudMessage) bridge().hudCancelSpokenMessage(*request.hudMessage);
    const ProcRef end = request.end;
    if (completed && end) {
        const ScriptArg arguments[] = {value};
        interpretCallProcedure(end.program(), end.procedure(), arguments);
    }
    state->requests.remove(&request);
}

// The line begins, unless its owner doesn't want it any more.
void start(Request& request) {
    request.since = clockGetRealTime();
    if (const ProcRef ask = request.start) {
        const ScriptArg arguments[] = {request.line.speakers};
        ScriptArg answer;
        request.isAsked = true;
        interpretCallProcedureResult(ask.program(), ask.procedure(), &answer, arguments);
        request.isAsked = false;
        if (request.gone) return;
        if (answer.argType != ScriptArg::integer || answer.number == 0) {
            request.end = {};
            return finish(request, 0, 0);
        }
    }
    request.speaking = true;
    // Sound may have been switched off since the line was queued.
    Sound* sound = request.voice.sound.get();
    if (!request.timed && soundPlay(sound, 0, sfxGetSetting(sfxVoiceVolume)) != 0)
        timeLine(request);
    if (!request.line.hudText.empty() || !request.line.hudName.empty()) {
        const int number = bridge().hudAddSpokenMessage(request.line.hudText, request.line.hudName);
        if (number >= 0) request.hudMessage = number;
    }
}

Request* speaker(unsigned types) {
    Request* found = nullptr;
    state->requests.forEach([&found, types](Request& request) {
        const bool speaks = (request.speaking || request.isAsked) && request.line.speakers != 0;
        if (!found && speaks && !request.gone && request.line.type & types) found = &request;
    });
    return found;
}

bool isOver(const Request& request) {
    if (request.timed) return clockGetRealTime() - request.since > request.line.duration;
    return !soundIsGoingOn(request.voice.sound.get());
}

void replyTo(const Request& request) {
    std::string name = request.line.fileName;
    if (name.size() < 2 || state->random.next() % 2 != 0) return;
    name.replace(name.size() - 2, 2, "R0");
    VoiceLine reply;
    reply.type = voiceReply;
    reply.speakers = crewFirstOfficer;
    reply.fileName = name;
    reply.maxWait = 0;
    reply.priority = 0;
    sfxQueueVoice(reply);
}

void serve(Request& request) {
    // While scripts stand still its owner can't answer, which would count as a no.
    if (request.start && !interpretIsEnabled()) return;
    constexpr unsigned anybody = voiceDialogue | voiceReport | voiceAcknowledge | voiceReply;
    const auto interrupt = [&request](Request* other) {
        finish(*other, 0, 0);
        if (!request.gone) start(request);
    };
    const bool isDialogue = state->silences > 0 || speaker(voiceDialogue);
    const bool somebodySpeaks = isDialogue || speaker(anybody);
    switch (request.line.type) {
        case voiceDialogue:
            if (!somebodySpeaks) return start(request);
            if (isDialogue) return;
            return interrupt(speaker(anybody));
        case voiceReport: {
            if (clockGetRealTime() - request.since > request.line.maxWait)
                return finish(request, 1, 0);
            if (!somebodySpeaks) return start(request);
            if (isDialogue) return;
            Request* report = speaker(voiceReport);
            if (report && request.line.priority > report->line.priority) return interrupt(report);
            Request* answer = speaker(voiceAcknowledge | voiceReply);
            if (answer) interrupt(answer);
            return;
        }
        case voiceAcknowledge: {
            if (!somebodySpeaks) return start(request);
            Request* other = speaker(voiceAcknowledge);
            if (!other) other = speaker(voiceReply);
            if (!other) return finish(request, 1, 0);
            return interrupt(other);
        }
        default:
            if (somebodySpeaks) return finish(request, 1, 0);
            start(request);
    }
}

template <class Test>
void cancel(Test test, int completed, int value) {
    for (const bool speaking : {true, false})
        state->requests.forEach([&](Request& request) {
            if (!request.gone && request.speaking == speaking && test(request))
                finish(request, completed, value);
        });
}

}  // namespace

int sfxCrewRoleFromName(std::string_view word) {
    const auto found = std::ranges::find(roles, word, &Role::name);
    return found == std::end(roles) ? -1 : found->role;
}

int sfxQueueVoice(const VoiceLine& line) {
    // Without sound a script's lines still show their texts and tell when they end.
    if (!sfxTablesLoaded() && line.type != voiceDialogue) return -1;
    if (line.type == voiceReport && !sfxGetSetting(sfxCrewReports)) return -1;
    if (line.type & (voiceAcknowledge | voiceReply) && !sfxGetSetting(sfxVerbals)) return -1;

    Request request;
    request.line = line;
    if (line.type == voiceReport) request.line.fileName.insert(0, 1, state->prefix);
    request.start = procRefOrNone(line.owner, line.startProcedure);
    request.end = procRefOrNone(line.owner, line.endProcedure);
    request.since = clockGetRealTime();
    openVoice(request);
    state->requests.addLast(std::move(request));
    return 0;
}

void sfxVoiceService() {
    state->requests.forEach([](Request& request) {
        if (request.gone || !request.speaking || !isOver(request)) return;
        const bool isAnswered = !request.timed && request.line.type == voiceAcknowledge;
        if (isAnswered) replyTo(request);
        finish(request, 1, 0);
    });
    state->requests.forEach([](Request& request) {
        if (!request.gone && !request.speaking && !request.isAsked) serve(request);
    });
}

void sfxCancelVoicesByOwner(ScriptProgram* owner, int completed, int value) {
    if (!owner) return;
    cancel([owner](const Request& request) { return request.line.owner == owner; }, completed,
           value);
}
void sfxCancelVoicesByType(unsigned types, int completed, int value) {
    cancel([types](const Request& request) { return (request.line.type & types) != 0; }, completed,
           value);
}
void sfxCancelVoicesByName(std::string_view start, int completed, int value) {
    cancel([start](const Request& request) { return request.line.fileName.starts_with(start); },
           completed, value);
}
void sfxCancelVoiceById(int hudMessage, int completed, int value) {
    bool done = false;
    cancel(
        [&done, hudMessage](const Request& request) {
            return request.speaking && request.hudMessage == hudMessage &&
                   !std::exchange(done, true);
        },
        completed, value);
}

void sfxSetGameArea(int area) { state->prefix = area == 0 || area == 1 || area == 5 ? 'q' : 'c'; }

CrewSilence::CrewSilence() {
    ++state->silences;
    // An acknowledgement can't wait: its order would be forgotten by then.
    constexpr unsigned now = voiceAcknowledge | voiceReply;
    cancel([](const Request& request) { return request.speaking || request.line.type & now; }, 1,
           0);
}

CrewSilence::~CrewSilence() {
    if (--state->silences > 0) return;
    // The game may have stood still, so the others' wait begins anew.
    state->requests.forEach([](Request& request) {
        if (!request.speaking) request.since = clockGetRealTime();
    });
}
