// The object viewer with a cruiser. The mouse drags it, + and - zoom, a click marks the system
// under the pointer; 1, 2 and 3 show it shaded, in wires and as it flies; Esc ends. With --run or
// --shot it plays itself.

#include "game/bridge/viewer.h"

#include "engine3d/scene.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "game/ship/ship.h"
#include "tools/stage/look.h"
#include "Wbx/input.h"

namespace {

constexpr const char* cues = R"(
    1 point 320 200
    1.1 left 0.6
    1.2 move 0 40
    1.3 move 0 40
    1.4 move 0 40
    1.5 move 0 40
    2 key =
    2.2 key =
    2.5 click 320 250
    3.5 key 2
    4.5 key 3
    5.5 key Esc
)";

// One set for each damage area.
class Systems {
public:
    explicit Systems(const Ship& ship) : ship_(ship), sets_(ship.damageAreas.size()) {
        for (HighlightSet& set : sets_) {
            set.key = std::ssize(list_);
            list_.push_back(&set);
        }
        for (Object3D* const part : ship.scenes.front().scene->objects) addPart(part);
    }

    HighlightSets list() const { return list_; }

    std::string namesOf(const HighlightSet* set) const {
        std::string names;
        if (!set) return names;
        for (const Resource* const system : ship_.damageAreas[size_t(set->key)].resources)
            if (system) names += (names.empty() ? "" : ", ") + system->name;
        return names;
    }

private:
    void addPart(Object3D* part) {
        for (HighlightSet& set : sets_) set.entries.push_back({part, {}});
        for (int polygon = 0; polygon < part->polygons.size(); ++polygon) {
            const auto area = static_cast<size_t>(objectGetPolygonArea(part, polygon));
            if (area >= 1 && area <= sets_.size())
                sets_[area - 1].entries.back().polygons.push_back(polygon);
        }
    }

    const Ship& ship_;
    std::vector<HighlightSet> sets_;
    std::vector<HighlightSet*> list_;
};

void open(const Systems& systems, int look) {
    const int steel = nwinColorIndex(0.5f, 0.65f, 0.85f), amber = nwinColorIndex(1, 0.7f, 0.28f);
    const auto color = [=](const HighlightSet&, bool isCurrent) {
        return isCurrent ? amber : steel;
    };
    viewerClose(systems.list());
    viewerResetPolygonColours();
    if (look == '1') viewerSetPolygonColours(0, kindSmooth);
    if (look == '3') viewerSetPolygonColours(-1, -1);
    viewerSetActive(true);
    if (look == '3')
        viewerCreate(shipGetPlayer(), {}, rectOf(16, 32, 608, 432), 0);
    else
        viewerCreate(shipGetPlayer(), systems.list(), rectOf(16, 32, 608, 432), steel, {color});
    viewerSetRotation(4, 1);
}

void showViewer() {
    const Systems systems(*shipGetPlayer());
    open(systems, '1');
    int pick = -1;
    for (int key; (key = stageFrame()) != keyEscape;) {
        if (key >= '1' && key <= '3') open(systems, key);
        if (key == '+' || key == '=') viewerZoomBy(0.1f);
        if (key == '-') viewerZoomBy(-0.1f);
        nwinFillRect(16, 8, 608, 20, 0, 0, 0);
        nwinDrawString(systems.namesOf(viewerGetCurrentSet()), 592, 24, 12,
                       nwinColorIndex(1, 0.7f, 0.28f) | textNoBackground);
        nwinRefreshRect(16, 8, 623, 27);
        viewerDraw(systems.list(), pick);
    }
    viewerClose(systems.list());
}

}  // namespace

int main(int count, char** arguments) {
    return lookAtScreen("viewer", {loneCruiser, cues}, showViewer,
                        {arguments + 1, arguments + count});
}
