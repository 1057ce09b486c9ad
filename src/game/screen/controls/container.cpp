#include "game/screen/controls/container.h"

#include "base/state.h"
#include "game/frontend/pointer.h"
#include "game/picture/aaf.h"
#include "game/screen/editkeys.h"
#include "game/screen/namedwindows.h"
#include "game/screen/sheet.h"
#include "game/screen/windowimages.h"
#include "game/zrnet/chat.h"
#include "Wbx/keyboard.h"
#include "Wbx/mouse.h"

#include <algorithm>

namespace {

ProgramState<ScreenContainer> container;

constexpr int screenWidth = 640, screenHeight = 480;
constexpr int boxLeft = 133, boxTop = 112, boxWidth = 380, boxBottom = 300;
constexpr std::string_view boxButton = "ws_messagebox";
constexpr size_t mostLines = 16;

Image loadScreenPicture(std::string_view file) {
    const Image loaded = imageLoad(file);
    if (loaded.pixels.empty()) return {};
    Image picture;
    picture.width = screenWidth;
    picture.height = screenHeight;
    picture.pixels.resize(screenWidth * screenHeight);
    imageScale(picture.pixels.data(), screenWidth, screenHeight, loaded.pixels.data(), loaded.width,
               loaded.height);
    return picture;
}

void fillTransparent(Image& picture, const Image& behind) {
    if (!picture) picture = behind;
    for (size_t i = 0; i < behind.pixels.size(); ++i)
        if (picture.pixels[i] == 0) picture.pixels[i] = behind.pixels[i];
}

template <class Control>
Control* find(const std::vector<std::unique_ptr<Control>>& controls, int id) {
    const auto found = std::ranges::find(controls, id, [](const auto& one) { return one->id; });
    return found == controls.end() ? nullptr : found->get();
}

template <class Control, class Operation, class... Arguments>
void tell(Control* control, Operation operation, const Arguments&... arguments) {
    if (control) (control->*operation)(arguments...);
}

// How many characters make the next line: up to a space, if there is one in its second half.
size_t lineLength(std::string_view text, int width) {
    size_t fitting = 0;
    while (fitting < text.size() && aafGetStringWidth(text.substr(0, fitting + 1)) < width)
        ++fitting;
    const size_t space = text.rfind(' ', fitting);
    return space != text.npos && space > fitting / 2 ? space : fitting;
}

// A line feed in the text ends a line too.
ScreenTexts boxLines(std::string_view text) {
    ScreenTexts lines;
    for (const std::string& wrapped :
         ScreenContainer::WrapText(screenControlFont, boxWidth, text)) {
        lines.emplace_back();
        for (const char character : wrapped) {
            if (character == '\n')
                lines.emplace_back();
            else
                lines.back() += character;
        }
    }
    return lines;
}

}  // namespace

ScreenContainer& screenContainer() { return *container; }

// ---- Entering and leaving ----

void ScreenContainer::Begin(std::string_view pressedFile, std::string_view backgroundFile) {
    RemoveAll();
    background_ = loadScreenPicture(backgroundFile);
    pressed_ = loadScreenPicture(pressedFile);
    boxPicture_ = loadScreenPicture("mp/msgbox.gfx");
    fillTransparent(background_, loadScreenPicture("mp/bg.gfx"));
    MarkDirty();
}

// Returns the callback of the message box, if one was open.
std::function<void()> ScreenContainer::empty() {
    DetachAll();
    focus(nullptr);
    if (shipDisplay_) shipDisplay_->Suspend();
    std::function<void()> onClose = takeBoxDown();
    const bool helpMode = helpMode_;
    *this = {};
    helpMode_ = helpMode;
    return onClose;
}

void ScreenContainer::RemoveAll() {
    const std::function<void()> onClose = empty();
    if (!onClose) return;
    onClose();
    empty();
}

void ScreenContainer::RemoveAllFinal() { RemoveAll(); }

void ScreenContainer::forEachControl(void (ScreenControl::*operation)()) {
    const auto each = [&](const auto& controls) {
        for (const auto& control : controls) (*control.*operation)();
    };
    each(buttons_);
    each(images_);
    each(inputs_);
    each(texts_);
    each(lists_);
    each(sliders_);
}

// ---- Adding ----

template <class Control, class... Arguments>
Control& ScreenContainer::add(Controls<Control>& controls, Arguments&&... arguments) {
    controls.push_back(std::make_unique<Control>(std::forward<Arguments>(arguments)...));
    if (!box_) controls.back()->Attach();
    MarkDirty();
    return *controls.back();
}

int ScreenContainer::AddButton(int id, const ScreenArea& area, ScreenButtonKind kind,
                               ScreenButton::Callback callback, bool autoRepeat) {
    add(buttons_, id, area, kind, std::move(callback), autoRepeat);
    return int(buttons_.size());
}

void ScreenContainer::AddImage(int id, const ScreenArea& area, ScreenPoint source) {
    add(images_, id, area, source);
}

void ScreenContainer::AddTextInput(int id, const ScreenArea& area, const ScreenInputSetup& setup) {
    ScreenTextInputControl& input = add(inputs_, id, area, setup);
    if (inputs_.size() == 1 || setup.takeFocus) focus(&input);
}

void ScreenContainer::AddText(int id, const ScreenArea& area, int font, int color,
                              std::string_view text) {
    add(texts_, id, area, text, font, color);
}

void ScreenContainer::AddListBox(int id, const ScreenArea& area, ScreenListSetup setup) {
    add(lists_, id, area, std::move(setup));
}

void ScreenContainer::AddListScrollBar(int listId, const ScreenArea& area, int arrowHeight,
                                       const ScreenArea& thumb) {
    ScreenListBox* const list = FindListBox(listId);
    if (!list) return;
    list->Detach();
    list->SetScrollBar(area, arrowHeight, thumb);
    if (!box_) list->Attach();
    MarkDirty();
}

void ScreenContainer::AddSlider(int id, const ScreenArea& area, const ScreenArea& thumb,
                                ScreenSlider::Callback onChange) {
    add(sliders_, id, area, thumb, std::move(onChange));
}

void ScreenContainer::SetShipDisplay(int id, const ScreenArea& area) {
    if (shipDisplay_) shipDisplay_->Suspend();
    shipDisplay_ = std::make_unique<ScreenShipDisplay>(id, area);
    if (!box_) shipDisplay_->Resume();
}

// ---- By id ----

ScreenButton* ScreenContainer::FindButton(int id) const { return find(buttons_, id); }
ScreenImage* ScreenContainer::FindImage(int id) const { return find(images_, id); }
ScreenTextInputControl* ScreenContainer::FindTextInput(int id) const { return find(inputs_, id); }
ScreenTextControl* ScreenContainer::FindText(int id) const { return find(texts_, id); }
ScreenListBox* ScreenContainer::FindListBox(int id) const { return find(lists_, id); }
ScreenSlider* ScreenContainer::FindSlider(int id) const { return find(sliders_, id); }

void ScreenContainer::SetText(int id, std::string_view text, int color) {
    tell(FindText(id), &ScreenTextControl::SetText, text, color);
}

void ScreenContainer::SetTextAlignLeft(int id) {
    tell(FindText(id), &ScreenTextControl::SetAlignLeft);
}

void ScreenContainer::SetTextAlignRight(int id) {
    tell(FindText(id), &ScreenTextControl::SetAlignRight);
}

void ScreenContainer::SetTextAlignCentre(int id) {
    tell(FindText(id), &ScreenTextControl::SetAlignCentre);
}

void ScreenContainer::SetTextHelp(int id, std::string_view title, std::string_view text) {
    tell(FindText(id), &ScreenControl::SetHelp, title, text);
}

void ScreenContainer::ClearTextInput(int id) {
    tell(FindTextInput(id), &ScreenTextInputControl::Clear);
}

void ScreenContainer::SetTextInputHelp(int id, std::string_view title, std::string_view text) {
    tell(FindTextInput(id), &ScreenControl::SetHelp, title, text);
}

void ScreenContainer::SetButtonLabel(int id, std::string_view text) {
    tell(FindButton(id), &ScreenButton::SetLabel, text);
}

void ScreenContainer::SetButtonPressedImage(int id, ScreenPoint normal, ScreenPoint pressed) {
    tell(FindButton(id), &ScreenButton::SetPressedImage, normal, pressed);
}

void ScreenContainer::SetButtonImage(int id, const ScreenArea& source) {
    tell(FindButton(id), &ScreenButton::SetImage, source);
}

void ScreenContainer::SetButtonPressed(int id, bool pressed) {
    tell(FindButton(id), &ScreenButton::SetPressed, pressed);
}

void ScreenContainer::SetButtonHighlight(int id, bool on) {
    tell(FindButton(id), &ScreenButton::SetHighlight, on);
}

void ScreenContainer::SetButtonHelp(int id, std::string_view title, std::string_view text) {
    tell(FindButton(id), &ScreenControl::SetHelp, title, text);
}

void ScreenContainer::SetImage(int id, ScreenPoint source) {
    tell(FindImage(id), &ScreenImage::SetImage, source);
}

void ScreenContainer::SetListTop(int id, int index) {
    tell(FindListBox(id), &ScreenListBox::SetTop, index);
}

void ScreenContainer::SetListSecondColumn(int id, int x, const ScreenTexts* texts) {
    tell(FindListBox(id), &ScreenListBox::SetSecondColumn, texts, x);
}

void ScreenContainer::SetListHelp(int id, std::string_view title, std::string_view text) {
    tell(FindListBox(id), &ScreenControl::SetHelp, title, text);
}

void ScreenContainer::SetSliderValue(int id, int position) {
    tell(FindSlider(id), &ScreenSlider::SetValue, position);
}

void ScreenContainer::SetTextInputFocus(int id) {
    if (ScreenTextInputControl* const input = FindTextInput(id)) focus(input);
}

void ScreenContainer::SetDisplayShip(int id, Ship* ship) {
    if (shipDisplay_ && shipDisplay_->id == id) shipDisplay_->SetShip(ship);
}

ScreenRange ScreenContainer::GetSliderRange(int id) const {
    const ScreenSlider* const slider = FindSlider(id);
    return slider ? slider->GetRange() : ScreenRange{};
}

ScreenTexts ScreenContainer::WrapListText(int id, std::string_view text) const {
    const ScreenListBox* const list = FindListBox(id);
    return list ? list->WrapText(text) : ScreenTexts{std::string(text)};
}

ScreenTexts ScreenContainer::WrapText(int fontId, int width, std::string_view text) {
    const SelectedFont font(fontId);
    ScreenTexts lines;
    while (lines.size() + 1 < mostLines && aafGetStringWidth(text) >= width) {
        lines.emplace_back(text.substr(0, lineLength(text, width)));
        text.remove_prefix(lines.back().size());
        if (text.starts_with(' ')) text.remove_prefix(1);
    }
    lines.emplace_back(text);
    return lines;
}

// ---- Message box and help ----

void ScreenContainer::MessageBox(std::string_view title, std::string_view text,
                                 std::function<void()> onClose) {
    // Copied first: closing the box before may free both.
    Box box{std::string(title), boxLines(text), std::move(onClose), {}, {}};
    while (box_) CloseMessageBox();
    if (shipDisplay_) shipDisplay_->Suspend();
    DetachAll();
    box_ = std::move(box);
    nwinAddHotButton(boxButton, 0, 0, screenWidth, screenHeight, {});
    const auto close = [this](int, int event) {
        if (event != eventRelease) return;
        int x = 0, y = 0;
        mouseGetPosition(x, y);
        const ScreenArea answer = answerArea();
        const bool onAnswer = x >= answer.x && x < answer.x + answer.width && y >= answer.y &&
                              y < answer.y + answer.height;
        onAnswer ? agree() : CloseMessageBox();
    };
    nwinSetButtonCallback(boxButton, close, 0);
    MarkDirty();
    mouseBeginScreen();
}

void ScreenContainer::Ask(std::string_view title, std::string_view text, std::string_view answer,
                          std::function<void()> onAgree) {
    MessageBox(title, text);
    box_->answer = answer;
    box_->onAgree = std::move(onAgree);
}

ScreenArea ScreenContainer::answerArea() const {
    if (!box_ || box_->answer.empty()) return {};
    const SelectedFont font(screenControlFont);
    const int height = 2 * aafGetLineHeight(), width = aafGetStringWidth(box_->answer) + 24;
    return {boxLeft + (boxWidth - width) / 2, boxBottom - height, width, height};
}

void ScreenContainer::agree() {
    const std::function<void()> onAgree = box_ ? box_->onAgree : nullptr;
    CloseMessageBox();
    if (onAgree) onAgree();
}

// Returns its callback.
std::function<void()> ScreenContainer::takeBoxDown() {
    if (!box_) return {};
    nwinDeleteButton(boxButton);
    return std::exchange(box_, {})->onClose;
}

void ScreenContainer::CloseMessageBox() {
    if (!box_) return;
    const std::function<void()> onClose = takeBoxDown();
    AttachAll();
    if (shipDisplay_) shipDisplay_->Resume();
    MarkDirty();
    mouseBeginScreen();
    if (onClose) onClose();
}

void ScreenContainer::SetHelpMode(bool on) {
    if (std::exchange(helpMode_, on) != on) mouseSetFrame(on ? "nethelp.mdf" : "default.mdf", 0);
}

void ScreenContainer::ShowHelp(const ScreenControl& control) {
    const ScreenHelp& help = control.Help();
    if (help.title.empty() || help.text.empty()) return;
    MessageBox(help.title, help.text, [this] { SetHelpMode(false); });
}

// ---- Drawing ----

void ScreenContainer::DrawFromPressed(ScreenPoint to, const ScreenArea& source) const {
    const uint8_t* const first =
        imageRecPixel(pressed_, source.x, source.y, source.width, source.height);
    if (first)
        nwinBlitTransparent(first, screenWidth, source.height, to.x, to.y, source.width,
                            source.height);
}

void ScreenContainer::DrawMessageBox() const {
    if (boxPicture_)
        nwinBlitTransparent(boxPicture_.pixels.data(), screenWidth, screenHeight, 0, 0, screenWidth,
                            screenHeight);
    const SelectedFont font(screenControlFont);
    const int lineHeight = aafGetLineHeight(), black = screenControlBlack();
    screenControlPrint(box_->title, boxLeft + (boxWidth - aafGetStringWidth(box_->title)) / 2,
                       boxTop + lineHeight, boxWidth, black);
    int y = boxTop + 2 * lineHeight;
    for (const std::string& line : box_->lines)
        screenControlPrint(line, boxLeft, y += lineHeight, boxWidth, black);

    if (box_->answer.empty()) return;
    const ScreenArea face = answerArea();
    for (int row = 0; row < face.height; ++row)
        std::fill_n(nwinGetBuffer() + (face.y + row) * nwinGetWidth() + face.x, face.width,
                    uint8_t(nwinColorIndex(1, 0.71f, 0.28f)));
    screenControlPrint(box_->answer, face.x + 12, face.y + lineHeight / 2, face.width, black);
}

void ScreenContainer::refreshAroundShip() const {
    const ScreenArea& ship = shipDisplay_->area;
    for (const Rect& band : rectDifference(rectOf(0, 0, screenWidth, screenHeight),
                                           rectOf(ship.x, ship.y, ship.width, ship.height)))
        nwinRefreshRect(band.x1, band.y1, band.x2, band.y2);
}

void ScreenContainer::Draw() {
    const bool forShip = !dirty_;
    if (forShip) {
        if (!shipDisplay_ || box_ || !shipDisplay_->FrameDue()) return;
        if (shipFramePending_) return shipDisplay_->Draw();
    }
    dirty_ = false;
    shipFramePending_ = forShip;
    if (background_)
        nwinBlit(background_.pixels.data(), screenWidth, screenHeight, 0, 0, screenWidth,
                 screenHeight);
    if (shipDisplay_) shipDisplay_->CutHole();
    forEachControl(&ScreenControl::Draw);
    if (box_)
        DrawMessageBox();
    else if (shipDisplay_)
        shipDisplay_->Draw();
    if (forShip)
        refreshAroundShip();
    else
        nwinRefresh();
}

// ---- Input ----

void ScreenContainer::ClearPressedButton(const ScreenButton& button) {
    if (pressedButton_.get() == &button) pressedButton_ = {};
}

void ScreenContainer::ClearActiveScrollBar(const ScreenScrollBar& bar) {
    if (activeScrollBar_.get() == &bar) activeScrollBar_ = {};
}

void ScreenContainer::ClearActiveSlider(const ScreenSlider& slider) {
    if (activeSlider_.get() == &slider) activeSlider_ = {};
}

void ScreenContainer::followMouse() {
    int x = 0, y = 0;
    mouseGetPosition(x, y);
    const bool down = mouseGetButtons() & (mouseLeftPress | mouseLeftHeld);
    if (activeScrollBar_) down ? activeScrollBar_->Track(y) : activeScrollBar_->Release(y);
    if (activeSlider_) down ? activeSlider_->Track(x) : activeSlider_->Release(x);
    if (pressedButton_) pressedButton_->Repeat();
}

void ScreenContainer::focus(ScreenTextInputControl* input) {
    if (focused_) focused_->SetFocus(false);
    focused_ = input;
    if (input) input->SetFocus(true);
    kbTypeText(input != nullptr);
}

void ScreenContainer::edit(ScreenTextInputControl& input, int key) {
    switch (key) {
        case editBackspace:
            input.Backspace();
            break;
        case '\t': {
            const auto now =
                std::ranges::find(inputs_, &input, [](auto& one) { return one.get(); });
            focus((now + 1 == inputs_.end() ? inputs_.front() : now[1]).get());
            break;
        }
        case editEnter:
        case editEscape:
            if (!input.KeepsFocus()) focus(nullptr);
            break;
        case editHome:
            input.CursorHome();
            break;
        case editLeft:
            input.CursorLeft();
            break;
        case editRight:
            input.CursorRight();
            break;
        case editEnd:
            input.CursorEnd();
            break;
        case editDelete:
            input.DeleteChar();
            break;
        default:
            if (!chatIsPrintable(key)) return;
            input.InsertChar(char(key));
            input.CursorRight();
    }
    MarkDirty();
}

int ScreenContainer::HandleInput(int key) {
    followMouse();
    if (box_ && (key == editEnter || key == editEscape)) {
        key == editEnter ? agree() : CloseMessageBox();
        return -1;
    }
    if (focused_) edit(*focused_, key);
    return key;
}
