// Calls of builtins in a living world, each by a script of its own, beside one that has to go on.
//
//     const auto outcomes = callBuiltins({builtinCall(row, {{0, "dead"}}), "getPos(ship, 7)"});
//
// What a call has destroyed is there again for the next one. A builtin that waits for the player
// gets his keys and clicks, and one that takes its time gets a clock that runs ever faster.
#pragma once

#include "base/log.h"
#include "base/text.h"
#include "game/builtin/table.h"
#include "game/script/schedule.h"
#include "platform/fakes.h"
#include "tools/script/assembler.h"
#include "tools/stage/stage.h"
#include "Wbx/input.h"

#include <algorithm>
#include <map>

// What no author would pass, as a script writes it.
inline constexpr const char* hostileArguments[] = {
    "0",      "-1",       "70000",    "0x7FFFFFFF", "0x7FFFFFFF + 1", "-0.5",
    "huge",   "endless",  "noNumber", R"("")",      R"("%s%n%s")",    "longText",
    "upward", "absolute", "dead",     "planet",     "camera",         "0xC0FFFFFF",
};

// What an author would pass, by the word with which the builtin's line in the manual names it.
inline std::string plausibleArgument(std::string_view word) {
    constexpr struct {
        std::string_view value, words;
    } kinds[] = {
        {"ship", "ship,ship or 0,ship or 0 for all,ship or object,what,handle,a,centre"},
        {"other", "other,other ship or 0,target,reference,home,sender,commander,b,1 argument"},
        {"planet", "object"},
        {"handler", "procedure,ended,mayStart,enter,leave,press,release,five procedures"},
        {"0.5", "red,green,blue"},
        {R"("Hull")", "system"},
        {R"("Orrowen")", "star system"},
        {R"("Dask Cruiser")", "class"},
        {R"("off")", "word,order"},
        {R"("own")", "name,name or 0"},
        {R"("test")", "movie"},
        {R"("dlg3x3.gfx")",
         "picture,full picture,empty picture,up,down,hover,pressed,hovered,"
         "disabled,frame or 0"},
        {R"("something")",
         "text,text or 0,text or number,unused text,title,caption,speaker,voice,"
         "media,file,strings file,pattern,prefix,prompt,question,library,topic,"
         "data,reply,reply or procedure,event,definition,screen"},
    };
    for (const auto& kind : kinds)
        for (const std::string_view known : textSplit(kind.words, ','))
            if (known == word) return std::string(kind.value);
    return "1";
}

inline std::vector<std::string> plausibleArguments(const BuiltinRow& row) {
    // Where a word of the manual means something else than everywhere else.
    static const std::map<std::string_view, std::vector<std::string>> own = {
        {"addregion", {R"("corner")", "0", "0", "99", "0", "0", "99"}},
        {"getShipRate", {"ship", R"("MaxVelocity")"}},
        {"getTeamByIndex", {R"("own")"}},
        {"loadobject", {R"("Ice Moon")"}},
        {"mainmenubutton", {"handler", "handler", "handler", "handler", "0", "1", "0"}},
        {"moveInFrontOf", {"ship", "other", R"("Hull")", "1"}},
        {"moveto", {"other", R"("Orrowen")", "1"}},
        {"SetDefaultWarpLocation", {R"("Orrowen")", R"("Tally")", "1", "1", "1"}},
        {"setShipRate", {"ship", R"("MaxVelocity")", "900"}},
        {"shipphotoncolor", {R"("red")", "ship"}},
        {"shipSetIndex", {"ship", R"("own")"}},
        {"tallyDamage", {R"("own")", R"("all")", "-1"}},
        {"warp", {"other", R"("Kelmarr")", "1", R"("")"}},
        {"warpto", {"other", R"("Kelmarr")", "1"}},
    };
    if (const auto found = own.find(row.name); found != own.end()) return found->second;
    std::vector<std::string> values;
    const std::string_view list = row.about.substr(0, row.about.find(')'));
    for (const std::string_view word : textSplit(list.substr(list.find('(') + 1), ','))
        values.push_back(plausibleArgument(word.substr(word.starts_with(' '))));
    values.resize(static_cast<size_t>(std::max(row.arguments, 0)), "1");
    return values;
}

// What has to be there for it: a conversation that is being built, or a window with things in it.
inline const char* builtinPrelude(const BuiltinRow& row) {
    constexpr unsigned firstOfTheGame = 0x80A1;
    if (row.name.starts_with("say") || row.name.starts_with("mmsay"))
        return R"(sayQuit() sayStart() sayReply("something", "words") )";
    if (row.opcode >= firstOfTheGame) return "";
    return R"(createwindow("own", 9, 9, 200, 200) select("own") addbutton("own", 0, 0, 9, 9) )"
           R"(addregion("own", 0, 0, 99, 0, 0, 99) )";
}

// With plausible arguments, but for those at the given places.
inline std::string builtinCall(const BuiltinRow& row,
                               const std::map<size_t, std::string>& others = {}) {
    std::string call = builtinPrelude(row);
    call += std::string(row.name) + '(';
    for (size_t i = 0; const std::string& value : plausibleArguments(row)) {
        call += (i > 0 ? ", " : "") + (others.contains(i) ? others.at(i) : value);
        ++i;
    }
    return call + ')';
}

// Whether it can be called by name and leaves a game to go on with.
inline bool builtinIsCallable(const BuiltinRow& row) {
    return !row.name.empty() && row.name != "quitgame";
}

struct CallOutcomes {
    std::vector<std::string> errors;  // for each call: the message that ended its script, if any
    std::string failure;              // what must not happen, whatever a script does
};

class BuiltinCaller {
public:
    explicit BuiltinCaller(Stage& stage)
        : outside_(stage.userFolder().parent_path().string() + ".outside") {
        stage.everyFrame([this] { step(); });
    }

    void begin(std::vector<std::string> calls) {
        calls_ = std::move(calls);
        outcomes_ = {};
        done_ = false;
    }
    bool done() const { return done_; }
    const CallOutcomes& outcomes() {
        if (std::filesystem::remove(outside_)) fail("a file outside the game's folders was made");
        return outcomes_;
    }
    void fail(const std::string& what) {
        if (outcomes_.failure.empty()) outcomes_.failure = what;
    }

    // The scene that it needs, and its end.
    static constexpr const char* bystander = R"(
        include "shared/verdict.script"
        export var ship  export var other  export var dead  export var planet  export var over
        while not over { wait 1 }
        finish()
    )";
    void endScene() { start("import var over  over = 1"); }

private:
    // The call stands between two values on the stack, which tell whether it is in balance.
    static constexpr const char* caller = R"(
        import var ship  import var other  import var dead  import var planet
        const camera = 0xC0000001
        var huge  var endless  var noNumber
        var longText = "long"  var upward = "../../%s"  var absolute = "%s"
        var answer
        proc handler { }
        critical proc cruiser(class, team, z) {
            var made = loadshipat(class, 0, 0, z)
            shipSetJamTeam(made, team)
            return made
        }
        critical proc mend {
            pausegame(0)  setGameSpeed(1)
            beginmission()
            SetExitMissionCallback(handler)
            if not validShipHandle(ship) {
                createwindow("fullscreen", 0, 0, 640, 480)
                select("fullscreen")
                ship = cruiser("Varkesh Cruiser", 1, 0)
                showview(ship)
                moveto(ship, "Orrowen", 1)
                dead = cruiser("Dask Cruiser", 1, -9000)
                deleteobject(dead)
            }
            if not validShipHandle(other) {
                other = cruiser("Dask Cruiser", 2, 4000)
                moveto(other, "Orrowen", -1)
            }
            if not validHandle(planet) {
                planet = loadobject("Ice Moon")
                moveobject(planet, 90000, 0, 0)
            }
            huge = 1000000000.0 * 1000000000.0 * 1000000000.0
            endless = huge * huge
            noNumber = endless - endless
            for i = 1 to 10 { longText = longText + longText }
        }
        critical proc attempt(before) {
            var after_ = 1
            %s
            return before + after_
        }
        mend()
        answer = attempt(12344)
        while 1 { wait 1 }
    )";
    static constexpr int answerSlot = 6, rightAnswer = 12345, patience = 600;

    void start(const std::string& source) {
        const make::AssembledScript script = make::assembleScript(source, "call.script");
        if (!script.error.empty()) return fail(script.error), inputRequestQuit();
        program_ = interpretMakeProgram("call.int", script.code);
        interpretListProgram(program_.get());
    }

    void step() {
        if (done_) return;
        if (!std::exchange(listening_, true)) listen();
        if (program_ && !hasEnded()) return urge();
        done_ = outcomes_.errors.size() == calls_.size();
        if (done_) return;
        const std::string& call = calls_[outcomes_.errors.size()];
        outcomes_.errors.emplace_back();
        frames_ = 0;
        logLine("%s", call.c_str());  // for whoever has to find out what has crashed
        start(textFormat(caller, outside_.filename().c_str(), outside_.c_str(), call.c_str()));
    }

    const std::string& lastCall() const { return calls_[outcomes_.errors.size() - 1]; }

    void listen() {
        logSetListener([this](Complaint kind, std::string_view text) {
            if (kind != Complaint::scriptError) return;
            if (text.starts_with("call.int::attempt: "))
                outcomes_.errors.back() = text.substr(text.find(' ') + 1);
            else if (text.starts_with("call.int::mend: "))
                fail("before " + lastCall() + ", " + std::string(text));
        });
    }

    bool hasEnded() {
        if (program_->flags.has(ProgramFlag::exited)) return true;
        const auto place = static_cast<uint32_t>(program_->globalBase);
        const int answer =
            program_->data.read(place + answerSlot * ScriptStack::valueSize).number();
        if (answer == 0) return false;
        if (answer != rightAnswer) fail(lastCall() + " leaves the stack out of balance");
        interpretProgramKilled(program_.get());
        return true;
    }

    void urge() {
        constexpr uint8_t keys[] = {0x1C, 0x39, 0x01, 0x2E,
                                    0x01, 0x01, 0x01};  // Enter, Space, Esc, C
        if (++frames_ < 8) return;
        auto& input = static_cast<FakeInput&>(DirectInput::get());
        const int round = frames_ / 4;
        if (frames_ % 4 == 0) input.type(keys[round % 7]);
        input.buttons(frames_ % 100 == 50, false);
        if (frames_ % 4 == 2) Clock::get().sleepMicroseconds(uint64_t{1000} << std::min(round, 32));
        if (frames_ < patience) return;
        fail(lastCall() + " doesn't return");
        inputRequestQuit();
    }

    std::vector<std::string> calls_;
    CallOutcomes outcomes_;
    std::filesystem::path outside_;
    Ref<ScriptProgram> program_;
    int frames_ = 0;
    bool listening_ = false, done_ = true;
};

inline CallOutcomes callBuiltins(std::vector<std::string> calls) {
    Stage stage(Stage::Source{BuiltinCaller::bystander, "limit 1e12"});
    BuiltinCaller caller(stage);
    caller.begin(std::move(calls));
    stage.everyFrame([&caller, ending = false]() mutable {
        if (caller.done() && !std::exchange(ending, true)) caller.endScene();
    });
    const std::string failure = stage.run().failure;
    if (!caller.done()) caller.fail("the game has ended: " + failure);
    if (!failure.empty()) caller.fail(failure);
    return caller.outcomes();
}
