#include "game/station/frame/macropanel.h"

#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/hud/spoken.h"
#include "game/screen/editkeys.h"
#include "game/screen/textentry.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/sound/voices.h"
#include "game/text/langstring.h"
#include "Wbx/font.h"

#include <utility>

using namespace stationLayout;

namespace {

constexpr int titleLength = 31, titleRole = 18, editRole = 19;
constexpr double noticeSeconds = 3;
constexpr float blinkingLevel = 0.25f;
constexpr const char* failure = "Could not save the settings.";

}  // namespace

MacroPanel::MacroPanel(StationScreen& screen, const MacroControls& place, Store store)
    : screen_(screen), place_(place), store_(std::move(store)), list_(listDevNew()) {
    for (int number = 0; number < place.count; ++number) {
        const Button button = place.first.moved(0, number * place.rowHeight);
        screen.addButton(buttonName(number), button, [this, number](bool down) {
            if (down) choose(number);
        });
        screen.setLabel(buttonName(number), button, std::to_string(number + 1), stationFont10);
        const std::string title = store_.title(screen.ship(), number);
        titles_.push_back(title.empty() ? langTranslate("<Undefined>") : title);
    }
    screen.addButton(place.save, [this](bool down) {
        saveMode_ = down;
        if (down) showChosen(-1);
    });
    screen.setLabel(place.save.name, place.save, langTranslate("Save"), stationFont10);

    // Each title stays beside its button, however high the font is.
    const SelectedFont font(readoutFont);
    const int spacing = place.rowHeight - fontCurrent().lineHeight();
    const int color = screen.textColor(titleRole);
    const Box box = place.titles;
    listDevSetRect(list_, box.x, box.y, box.width, box.height);
    listDevSetItems(list_, titles_, readoutFont, spacing, color, color);
    listDevSetCallbacks(list_, [this](int number) { beginEdit(number); }, {}, {});
    listDevSetDrawDoneCb(list_, [this] { commitEdit(); });
    listDevSetTop(list_, 0);
}

MacroPanel::~MacroPanel() {
    if (edited_) widgetEditEnd();
    // The message line goes with the station, so the bridge has to tell of a failure.
    if (renamed_ && screen_.ship() && !store_.saveTitles(screen_.ship(), titles_))
        hudAddSpokenMessage("", langTranslate(failure), noticeSeconds, voiceReport);
}

std::string MacroPanel::buttonName(int number) const {
    return 'F' + std::to_string(place_.firstKey + number);
}

void MacroPanel::showChosen(int number) {
    for (int i = 0; i < place_.count; ++i) screen_.setDown(buttonName(i), i == number);
}

void MacroPanel::choose(int number) {
    showChosen(number);
    if (!std::exchange(saveMode_, false)) return store_.apply(screen_.ship(), number);
    debugPrint("Saving current settings into macro number %d\n", number);
    commitEdit();
    const bool saved = store_.save(screen_.ship(), number, titles_[size_t(number)]);
    screen_.setDown(place_.save.name, false);
    notice_ = saved ? "Current settings saved." : failure;
    noticeUntil_ = clockGetRealTime() + noticeSeconds;
}

void MacroPanel::release() {
    showChosen(-1);
    if (std::exchange(saveMode_, false)) screen_.setDown(place_.save.name, false);
}

void MacroPanel::beginEdit(int number) {
    commitEdit();
    listDevSelect(list_, number);  // a second click on it then leaves the edit alone
    const TextBoxStyle style{.font = readoutFont,
                             .textFlags = screen_.textColor(titleRole),
                             .fillColor = screen_.color(editRole)};
    const int box = nwinAddTextBox(place_.titles.x, place_.titles.y + number * place_.rowHeight,
                                   place_.titles.width, style);
    edited_ = size_t(number);
    editText_ = titles_[*edited_].substr(0, titleLength);
    widgetEditBegin(box, &editText_, titleLength);
}

void MacroPanel::commitEdit() {
    if (!edited_) return;
    widgetEditEnd();
    renamed_ = renamed_ || titles_[*edited_] != editText_;
    titles_[*edited_] = editText_;
    edited_.reset();
    listDevClearSelection(list_);
}

void MacroPanel::hear() {
    listDevMouse(list_);
    if (edited_) screen_.key() == editEnter ? commitEdit() : widgetEditKey(screen_.key());
}

void MacroPanel::drawMessage() {
    screen_.clear(place_.message);
    if (saveMode_) {
        noticeUntil_ = 0;
        const auto [red, green, blue] = damageLevelColor(blinkingLevel);
        nwinSetTextColor(red, green, blue);
        screen_.print(place_.message, langTranslate("Select the macro to save to."),
                      {readoutFont, 0, justifyCenter});
        nwinResetTextColor();
    } else if (clockGetRealTime() < noticeUntil_) {
        screen_.print(place_.message, langTranslate(notice_), {readoutFont, 1, justifyCenter});
    }
    screen_.refresh(place_.message);
}
