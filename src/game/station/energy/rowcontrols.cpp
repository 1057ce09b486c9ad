#include "game/station/energy/rowcontrols.h"

#include "base/ref.h"
#include "base/state.h"
#include "game/ship/flight/commands.h"
#include "game/ship/record.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/power.h"
#include "game/ship/systems/resource.h"
#include "game/station/frame/power.h"
#include "game/station/layout/engineering.h"
#include "game/weapon/effects/warpdrive.h"
#include "Wbx/windowdraw.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

namespace layout = stationLayout::engineering;
using stationLayout::Box;

constexpr int steps = PowerSlider::steps;
constexpr int scaleRole = 11, barRole = 12, barEdgeRole = 13;
constexpr int lowestPriority = 9;  // at position 0 of a box
constexpr int whiteRole = 9;

double topPowerOf(const Ship* ship, bool warp) {
    return warp ? 10 * shipWarpPowerFor(ship, 1)
                : shipImpulsePowerForSpeed(ship, 1.5 * double{ship->MaxVelocity});
}

int shownPriority(const Resource* system) {
    return std::min(resourceGetAbovePowerLowPriority(system), lowestPriority);
}

// Of what a system needs to work at all. At the top nothing comes earlier, so it is remembered for
// the way back, which may be at the player's next visit.
struct EarlierTurn {
    Ref<Resource> system;
    int turn = lowestPowerPriority;
};
MissionState<std::vector<EarlierTurn>> earlierTurns;

int& earlierTurnOf(Resource* system) {
    const auto known = std::ranges::find(*earlierTurns, system, &EarlierTurn::system);
    return known != earlierTurns->end() ? known->turn
                                        : earlierTurns->emplace_back(EarlierTurn{system}).turn;
}

// What it needs to work at all keeps the earlier turn that a power macro has given it.
void rank(Resource* system, int priority) {
    int& earlierTurn = earlierTurnOf(system);
    const int least = resourceGetPowerLowPriority(system);
    if (least < resourceGetAbovePowerLowPriority(system))
        earlierTurn = least;
    else if (least > earlierTurn)  // somebody else has set it
        earlierTurn = lowestPowerPriority;
    resourceSetPriorities(system, priority);
    resourceSetPowerLowPriority(system, std::min(earlierTurn, priority));
}

}  // namespace

// --- Drives

DriveSlider::DriveSlider(StationScreen& screen, Resource* drive, std::function<void()> changed)
    : screen_(screen),
      drive_(drive),
      isWarp_(drive == drive->ship->warp),
      place_(isWarp_ ? layout::warp : layout::impulse),
      top_(topPowerOf(drive->ship, isWarp_)),
      changed_(std::move(changed)),
      device_(screen.makeSlider(place_)) {
    scrollDevSetFlags(device_, scrollTransparent | scrollToEnds);  // which say OFF and FULL
    scrollDevSetRange(device_, steps, steps / 10);
    scrollDevSetCallbacks(
        device_, [this](int position) { request(position); },
        [this](int, int, int, int) { drawTrack(); }, {});
    const double most = resourceOutputForPower(drive, resourceGetPowerHigh(drive));
    const int limit = scaled(resourcePowerForOutput(drive, most), steps);
    if (top_ <= 0 || (isWarp_ && limit > 0)) scrollDevSetLimits(device_, -1, limit);
}

int DriveSlider::scaled(double power, int whole) const {
    return top_ > 0 ? int(std::clamp(power * whole / top_, 0.0, double(whole))) : 0;
}

void DriveSlider::request(int position) {
    if (!screen_.ship()) return;
    stationSetDrivePower(drive_.get(), top_ * position / steps);
    shownRequest_ = stationAskedPower(drive_.get());
    changed_();
}

void DriveSlider::drawTrack() const {
    const Box track = place_.track;
    const auto line = [&](int role, int x1, int y1, int x2, int y2) {
        winsysWindowDrawLine(nwinGetWbxId(), track.x + x1, track.y + y1, track.x + x2, track.y + y2,
                             screen_.color(role));
    };
    screen_.clear(track);
    using Ticks = std::span<const int>;
    for (const int x : isWarp_ ? Ticks(layout::warpTicks) : Ticks(layout::impulseTicks))
        line(scaleRole, x, 0, x, track.height - 1);
    line(scaleRole, 2, 3, track.width - 2, 3);
    const int end = 2 + scaled(resourceGetReceivedPower(drive_.get()), track.width - 4);
    line(barRole, 2, 3, end, 3);
    for (const int y : {2, 4}) line(barEdgeRole, 2, y, end, y);
}

void DriveSlider::update() {
    scrollDevMouse(device_);
    const float asked = stationAskedPower(drive_.get());
    if (std::exchange(shownRequest_, asked) == asked)
        scrollDevDraw(device_);
    else
        scrollDevShowPos(device_, scaled(asked, steps));
}

// --- Priorities

PriorityBox::PriorityBox(StationScreen& screen, const stationLayout::ScrollBar& place,
                         Resource* system, std::function<void()> changed)
    : screen_(screen),
      system_(system),
      changed_(std::move(changed)),
      device_(screen.makeScrollBar(place)) {
    const auto draw = [this, box = place.track](int, int, int, int) {
        const int priority = lowestPriority - scrollDevGetPos(device_);
        screen_.printField(box, std::to_string(priority),
                           {stationFont10, priority == 0 ? whiteRole : 6, justifyCenter});
    };
    scrollDevSetRange(device_, lowestPriority, 0);
    scrollDevSetCallbacks(device_, [this](int position) { set(position); }, draw, {});
    redraw();
}

int PriorityBox::wantedPosition() const {
    if (system_ && system_ == system_->ship->priorityResource) return lowestPriority;
    return std::max(lowestPriority - resourceGetAbovePowerLowPriority(system_.get()), 0);
}

void PriorityBox::set(int position) {
    if (!system_ || !screen_.ship()) return;
    if (system_ == system_->ship->priorityResource) shipSetPriorityResource(system_->ship, nullptr);
    const int priority = lowestPriority - position;
    for (size_t part = 0; part < leads_.size(); ++part)
        rank(system_->children[part].get(), std::clamp(priority - leads_[part], 1, lowestPriority));
    rank(system_.get(), priority);
    changed_();
}

// Whether the parts still follow the system as they did when it was last looked at: a power macro
// may have changed one of them alone.
bool PriorityBox::keepsOrder() const {
    if (!system_) return true;
    const int priority = shownPriority(system_.get());
    for (size_t part = 0; part < leads_.size(); ++part)
        if (std::max(shownPriority(system_->children[part].get()), 1) !=
            std::clamp(priority - leads_[part], 1, lowestPriority))
            return false;
    return true;
}

void PriorityBox::redraw() {
    leads_.clear();
    if (system_)
        for (const auto& part : system_->children)
            leads_.push_back(shownPriority(system_.get()) - shownPriority(part.get()));
    // The 0 can be shown, but not chosen.
    scrollDevSetLimits(device_, -1, -1);
    scrollDevShowPos(device_, wantedPosition());
    scrollDevSetLimits(device_, -1, lowestPriority - 1);
    scrollDevDrawArrows(device_, false, false);
}

void PriorityBox::update() {
    scrollDevMouse(device_);
    if (scrollDevGetPos(device_) != wantedPosition() || !keepsOrder()) redraw();
}
