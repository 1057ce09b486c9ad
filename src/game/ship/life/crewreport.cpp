#include "game/ship/life/crewreport.h"

#include "game/ship/load/soundset.h"
#include "game/ship/ship.h"
#include "game/text/langstring.h"

bool crewVoiceAllowed() { return shipGetPlayer() && !shipHasSilentName(shipGetPlayer()); }

void crewReport(int role, std::string_view line, const CrewCaption& caption) {
    if (line.empty() || !crewVoiceAllowed()) return;
    VoiceLine spoken;
    spoken.speakers = role;
    spoken.fileName = line;
    spoken.hudText = langTranslate(caption.officer);
    spoken.hudName = langTranslate(caption.words);
    spoken.priority = line == crewLine::coreBreach ? 6 : 5;
    sfxQueueVoice(spoken);
}
