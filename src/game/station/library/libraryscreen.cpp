// The library station: the list of topics, an entry's text, and the topics that it refers to.
#include "game/screen/editkeys.h"
#include "game/station/frame/scrolledlist.h"
#include "game/station/layout/library.h"
#include "game/station/library.h"
#include "game/station/library/exhibit.h"
#include "game/station/stations.h"
#include "game/text/langstring.h"
#include "Wbx/font.h"

namespace {

namespace layout = stationLayout::library;

constexpr int normalRole = 1, brightRole = 2, typedRole = 3;
constexpr int sliderSteps = 20, textMargin = 6, listSpacing = 2;
constexpr float nearestZoom = 0.5f;

class LibraryStation {
public:
    explicit LibraryStation(Ship* ship);
    void run();

private:
    void addControls();
    void connectLists();
    void drawHeading(std::string_view text, int role);
    void showText(std::string_view text);
    void listReferences(const std::string& topic);
    void showEntry(const std::string& topic);

    void onTopic(int item);
    void onReference(int item);
    void goToReference();
    void step(int key);

    StationScreen screen_;
    LibraryExhibit exhibit_;
    ScrolledList topics_, references_, text_;
    ScrollDevicePtr zoom_, light_;
    int shownTopic_ = -1, shownReference_ = -1;  // at most one of them
    bool failed_ = false;                        // to show it
};

LibraryStation::LibraryStation(Ship* ship)
    : screen_(ship, Station::library),
      exhibit_(screen_),
      topics_(screen_, layout::topics, layout::topicBar, readoutFont, listSpacing),
      references_(screen_, layout::references, {}, readoutFont, listSpacing),
      text_(screen_, layout::text, layout::textBar, readoutFont, 0),
      zoom_(screen_.makeSlider(layout::zoom)),
      light_(screen_.makeSlider(layout::light)) {}

void LibraryStation::addControls() {
    for (int direction = 0; const stationLayout::Button& arrow : layout::arrows) {
        screen_.addHeldButton(arrow.name, arrow,
                              [=, this](bool down) { exhibit_.turn(direction, down); });
        ++direction;
    }
    scrollDevSetRange(zoom_, sliderSteps, 0);
    scrollDevSetRange(light_, sliderSteps, 0);
    scrollDevSetCallbacks(
        zoom_, [this](int at) { exhibit_.zoom(nearestZoom * float(at) / sliderSteps); }, {}, {});
    scrollDevSetCallbacks(light_, [this](int at) { exhibit_.setLight(float(at) / sliderSteps); },
                          {}, {});
    scrollDevShowPos(zoom_, 0);
    scrollDevShowPos(light_, sliderSteps / 2);
}

void LibraryStation::connectLists() {
    for (const ScrolledList* list : {&topics_, &references_, &text_})
        listDevSetFlags(list->list(), 0);
    const auto topic = [this](int item) { onTopic(item); };
    listDevSetCallbacks(topics_.list(), topic, {}, {});
    listDevSetActivateCb(topics_.list(), topic);
    listDevSetCallbacks(references_.list(), [this](int item) { onReference(item); }, {}, {});
    listDevSetCursorCb(references_.list(), [this](int) { goToReference(); });
    topics_.setItems(libraryGetTopics(mainLibrary), screen_.textColor(normalRole),
                     screen_.textColor(brightRole));
}

// --- An entry

void LibraryStation::drawHeading(std::string_view text, int role) {
    screen_.clear(layout::heading);
    screen_.printInColor(layout::heading, text, readoutFont, role, justifyLeft);
    screen_.refresh(layout::heading);
}

void LibraryStation::showText(std::string_view text) {
    const SelectedFont selected(readoutFont);
    const FontFunctions& font = fontCurrent();
    const auto widthOf = [&font](char c) { return font.charWidth(uint8_t(c)) + font.spacing(); };
    const int color = screen_.textColor(normalRole);
    text_.setItems(libraryLayOutText(text, layout::text.width - textMargin, widthOf), color, color);
}

void LibraryStation::listReferences(const std::string& topic) {
    references_.setItems(libraryGetCrossRefs(mainLibrary, topic), screen_.textColor(normalRole),
                         screen_.textColor(brightRole));
}

void LibraryStation::showEntry(const std::string& topic) {
    exhibit_.clear();
    scrollDevShowPos(zoom_, 0);
    scrollDevShowPos(light_, sliderSteps / 2);
    screen_.clear(layout::view);
    drawHeading(topic, brightRole);

    const std::optional<LibraryEntry> entry = libraryGetEntry(mainLibrary, topic);
    showText(entry ? entry->text : "");  // to be read while a model loads
    const char* const error = entry ? exhibit_.show(*entry) : "Error - Loading library entry.";
    failed_ = error != nullptr;
    if (error) showText(error);
    screen_.refresh(layout::view);
}

// --- The choice

void LibraryStation::onTopic(int item) {
    ListDevice* const list = topics_.list();
    listDevSetKeyNotify(list, false);
    if (listDevIsBrowsing(list)) {
        if (!listDevTypedPart(list).empty()) drawHeading(listDevTypedPart(list), typedRole);
        return;
    }
    const std::string& topic = topics_.item(item);
    if (item == shownTopic_ && !failed_)
        return drawHeading(topic, brightRole);  // over what was typed
    showEntry(topic);
    listReferences(topic);
    shownTopic_ = item;
    shownReference_ = -1;
    listDevSetKeyNotify(list, failed_);  // a click tries again
}

void LibraryStation::onReference(int item) {
    listDevSetKeyNotify(topics_.list(), true);
    if (item == shownReference_) return;
    showEntry(references_.item(item));
    shownReference_ = item;
    shownTopic_ = -1;
}

// The entry that was shown as a reference becomes the topic.
void LibraryStation::goToReference() {
    const int selected = listDevGetSelected(references_.list());
    if (selected == -1 || shownReference_ == -1) return;
    const int item = topics_.find(references_.item(selected));
    if (!listDevSelect(topics_.list(), item)) return;
    listReferences(topics_.item(item));
    shownTopic_ = item;
    shownReference_ = -1;
    listDevSetKeyNotify(topics_.list(), failed_);
}

void LibraryStation::step(int key) {
    exhibit_.draw();
    scrollDevMouse(topics_.bar());
    listDevMouse(topics_.list());
    scrollDevMouse(text_.bar());
    listDevMouse(references_.list());
    scrollDevMouse(zoom_);
    scrollDevMouse(light_);
    scrollDevKey(topics_.bar(), key, devicePageKeys | deviceHomeEnd);
    listDevKey(topics_.list(), key, deviceArrowKeys | deviceSearch);

    const auto referenceSelected = [this] { return listDevGetSelected(references_.list()) != -1; };
    if (listDevIsBrowsing(topics_.list()) && referenceSelected())
        listDevClearSelection(references_.list());
    if (key != editEnter) return;
    goToReference();
    if (!referenceSelected()) listDevFlushClick(topics_.list());
}

void LibraryStation::run() {
    addControls();
    connectLists();
    showText("");
    drawHeading(langTranslate("Please select a topic."), normalRole);
    screen_.show();
    while (screen_.poll()) step(screen_.key());
}

}  // namespace

void stationLibrary(Ship* ship) { LibraryStation(ship).run(); }
