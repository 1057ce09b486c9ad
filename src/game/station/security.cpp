// The security station: away teams are assembled, given an objective, and beamed over and back.
#include "game/station/layout/security.h"

#include "base/text.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/target.h"
#include "game/ship/flight/targetchoice.h"
#include "game/ship/ship.h"
#include "game/ship/systems/sensors.h"
#include "game/station/frame/interval.h"
#include "game/station/frame/power.h"
#include "game/station/securitypanels.h"
#include "game/station/stations.h"
#include "game/text/langstring.h"

namespace {

namespace layout = stationLayout::security;
using stationLayout::Button;

constexpr const char* teamLabels[] = {"Team #1", "Team #2", "Team #3", "Team #4"};

enum class Beam { idle, over, back };

std::string objectiveButton(int objective) {
    return objective == securityCapture ? layout::capture.name : "btn" + std::to_string(objective);
}

class SecurityStation {
public:
    explicit SecurityStation(Ship* ship)
        : screen_(ship, Station::security),
          teams_(securityTeams(ship)),
          pictures_{imageLoad(screen_.file("secul.gfx")), imageLoad(screen_.file("secud.gfx"))},
          slider_(screen_.makeSlider(layout::marines)) {}
    void run();

private:
    Ship* ship() const { return screen_.ship(); }

    void drawLabels();
    void addTeamButtons();
    void addObjectiveButtons();
    void addBeamButtons();
    void addTargetButtons();
    void addSlider();
    void emptyAssembledTeams();

    void showObjective(std::optional<int> objective);
    void select(SecurityTeam* team);
    void chooseObjective(int objective);
    void assemble(int marines);
    int assembledMarines() const;

    void setBeam(Beam beam);
    Beam beamUnderWay() const;
    bool canBeam() const;
    void transport(bool down);
    void retrieve(bool down);
    void updateSlider();
    void update();

    StationScreen screen_;
    SecurityTeams& teams_;
    TeamPictures pictures_;
    ScrollDevicePtr slider_;
    std::optional<PowerBox> securityPower_, transporterPower_;
    Beam beam_ = Beam::idle;
    SecurityTeam* selected_ = nullptr;
    int nextObjective_ = securityCapture;  // of a team that is assembled
    Interval redraw_{0.03};
};

// --- Building

void SecurityStation::drawLabels() {
    constexpr StationText heading{stationFont12, 5, justifyCenter};
    screen_.print(layout::securityHeading, langTranslate("SECURITY"), heading);
    screen_.print(layout::transporterHeading, langTranslate("TRANSPORTERS"), heading);
    screen_.print(layout::sliderLabels, langTranslate("Marines"), {});
    screen_.print(layout::sliderLabels, langTranslate("Team"), {.justify = justifyRight});
    screen_.print(layout::teamSizeLabel, langTranslate("Marines"), {stationFont14, 7});
}

void SecurityStation::addTeamButtons() {
    screen_.addRadioGroup(layout::teams, -1, [this](int index) {
        SecurityTeam& team = teams_[size_t(index)];
        select(&team);
        if (shipIsValid(team.ship.get())) shipSetTargetObject(ship(), team.ship.get());
    });
    for (size_t i = 0; const Button& button : layout::teams)
        screen_.setLabel(button.name, button, langTranslate(teamLabels[i++]), stationFont14);
}

void SecurityStation::addObjectiveButtons() {
    for (int objective = securityCapture; objective < securitySystemCount; ++objective) {
        const bool captures = objective == securityCapture;
        const Button button = captures ? layout::capture : layout::objective(objective);
        screen_.addButton(objectiveButton(objective), button, [this, objective](bool down) {
            if (down) chooseObjective(objective);
        });
        screen_.setLabel(
            objectiveButton(objective), button,
            captures ? langTranslate("Capture Ship") : textUpper(securityGetLabel(objective)),
            stationFont12);
    }
}

void SecurityStation::addBeamButtons() {
    screen_.addButton(layout::transport, [this](bool down) { transport(down); });
    screen_.addButton(layout::retrieve, [this](bool down) { retrieve(down); });
    for (const Button& button : {layout::transport, layout::retrieve})
        screen_.setLabel(button.name, button, langTranslate(button.name), stationFont12);
}

void SecurityStation::addTargetButtons() {
    screen_.addClick(layout::rangeDown, [this] { shipScanModeDown(ship()); });
    screen_.addClick(layout::rangeUp, [this] { shipScanModeUp(ship()); });
    screen_.addClick(layout::previous, [this] { shipTargetPrev(ship()); });
    screen_.addClick(layout::next, [this] { shipTargetNext(ship()); });
}

void SecurityStation::addSlider() {
    scrollDevSetRange(slider_, securityMarinesAtHome(ship()), 1);
    scrollDevSetCallbacks(slider_, [this](int marines) { assemble(marines); }, {}, {});
    scrollDevSetPos(slider_, assembledMarines());
}

void SecurityStation::emptyAssembledTeams() {
    for (SecurityTeam& team : teams_)
        if (team.state == TeamState::assembled) team = {.state = team.state, .ship = {}};
}

// --- Teams

void SecurityStation::showObjective(std::optional<int> objective) {
    for (int other = securityCapture; other < securitySystemCount; ++other)
        screen_.setDown(objectiveButton(other), other == objective);
}

void SecurityStation::select(SecurityTeam* team) {
    selected_ = team;
    for (size_t i = 0; const Button& button : layout::teams)
        screen_.setDown(button.name, team == &teams_[i++]);
    const bool hasObjective = team && team->state != TeamState::free;
    showObjective(hasObjective ? std::optional(team->objective) : std::nullopt);
}

void SecurityStation::chooseObjective(int objective) {
    showObjective(objective);
    if (selected_ && selected_->state == TeamState::aboard)
        return securityChangeObjective(ship(), *selected_, objective);

    SecurityTeam* const next = securityGetActiveTeam(ship());
    SecurityTeam* const team = selected_ ? selected_ : next;
    if (!team) return;
    const bool waits = team == selected_ && team->state == TeamState::assembled;
    const bool comesNext = team == next && team->state == TeamState::free;
    if (waits || comesNext)
        team->objective = nextObjective_ = objective;
    else if (selected_)
        select(selected_);  // whoever is on his way keeps his objective
}

void SecurityStation::assemble(int marines) {
    SecurityTeam* const team = securityGetActiveTeam(ship());
    if (!team) return;
    if (marines == 0) {
        *team = {.objective = securityCapture, .ship = {}};
        select(nullptr);
    } else {
        *team = {TeamState::assembled, marines, nextObjective_, {}};
        select(team);
    }
}

int SecurityStation::assembledMarines() const {
    const auto team = securityFindTeam(ship(), TeamState::assembled);
    return team ? team->marines : 0;
}

// --- The transporter

void SecurityStation::setBeam(Beam beam) {
    beam_ = beam;
    screen_.setDown(layout::transport.name, beam == Beam::over);
    screen_.setDown(layout::retrieve.name, beam == Beam::back);
    (beam == Beam::idle ? scrollDevEnable : scrollDevDisable)(slider_);
}

Beam SecurityStation::beamUnderWay() const {
    if (securityIsBoarding(ship())) return Beam::over;
    return securityTeamAboard(ship()) ? Beam::back : Beam::idle;
}

bool SecurityStation::canBeam() const {
    Ship* const target = shipTargetShip(ship());
    if (!target || !shipGetMarinesParty(ship())) return false;
    const Transportable result = IsTransportable(target, ship()).result;
    return result == Transportable::yes || result == Transportable::ownShieldUp;
}

void SecurityStation::transport(bool down) {
    setBeam(down ? Beam::over : Beam::idle);
    if (!down) {
        securityCancelTransport(ship());
        return scrollDevSetPos(slider_, 0);
    }
    securityCancelRetrieval(ship());
    if (assembledMarines() < 1 || !canBeam()) return;
    SecurityTeam& team = *securityGetActiveTeam(ship());
    securitySendTeam(ship(), team, team.marines, team.objective);
    select(&team);
}

void SecurityStation::retrieve(bool down) {
    setBeam(down ? Beam::back : Beam::idle);
    if (!down) {
        securityCancelRetrieval(ship());
        return scrollDevSetPos(slider_, 0);
    }
    securityCancelTransport(ship());
    if (canBeam() && securityFindTeam(ship(), shipTargetShip(ship())))
        select(securityRetrieveTeam(ship()));
}

// --- Each pass

// While the transporter works, the slider only shows how many are still to be moved.
void SecurityStation::updateSlider() {
    const int available = securityMarinesAtHome(ship());
    scrollDevSetRange(slider_, available, 1);
    if (beam_ != Beam::idle && beam_ != beamUnderWay()) {
        setBeam(Beam::idle);
        scrollDevShowPos(slider_, assembledMarines());
    }
    if (beam_ == Beam::idle) {
        scrollDevSetPos(slider_, std::min(scrollDevGetPos(slider_), available));
        return scrollDevDraw(slider_);
    }
    int moving = MarinesGetTransitCount(shipGetMarinesParty(ship()));
    if (beam_ == Beam::back)
        for (const SecurityTeam& team : teams_) moving += securityMarinesAboard(ship(), team);
    scrollDevShowPos(slider_, std::min(moving, available));
}

void SecurityStation::update() {
    if (securityPower_) securityPower_->update();
    if (transporterPower_) transporterPower_->update();
    scrollDevMouse(slider_);

    if (!redraw_.isDue()) return;
    securityDrawObjectives(screen_);
    securityDrawInternal(screen_);
    securityDrawTarget(screen_);
    securityDrawLock(screen_);
    securityUpdateTeams(ship());
    updateSlider();
    securityDrawTeamSize(screen_, scrollDevGetPos(slider_));
    for (int i = 0; const SecurityTeam& team : teams_)
        securityDrawTeam(screen_, layout::teamPanel(i++), team, pictures_);
}

void SecurityStation::run() {
    drawLabels();
    addTeamButtons();
    addObjectiveButtons();
    addBeamButtons();
    addTargetButtons();
    if (ship()->security) securityPower_.emplace(screen_, layout::securityPower, ship()->security);
    if (ship()->transporter)
        transporterPower_.emplace(screen_, layout::transporterPower, ship()->transporter);
    addSlider();
    emptyAssembledTeams();
    scrollDevShowPos(slider_, 0);
    setBeam(beamUnderWay());
    update();
    screen_.show();
    while (screen_.poll()) update();
    // The teams go with the mission, and so does the ship.
    if (ship()) emptyAssembledTeams();
}

}  // namespace

void stationSecurity(Ship* ship) { SecurityStation(ship).run(); }
