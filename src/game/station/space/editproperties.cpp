#include "game/station/space/editproperties.h"

#include "base/text.h"
#include "engine3d/object.h"
#include "game/core/debug.h"
#include "game/screen/namedwindows.h"
#include "game/screen/racecolors.h"
#include "game/screen/windowtext.h"
#include "game/station/space/editbodies.h"
#include "game/station/space/planetattr.h"
#include "game/world/galaxy/bodyclass.h"
#include "game/world/galaxy/sysfile.h"
#include "game/world/objects.h"
#include "Wbx/color.h"
#include "Wbx/dialogs.h"
#include "Wbx/font.h"
#include "Wbx/input.h"

namespace {

constexpr std::string_view windowName = "obj edit win";
constexpr std::string_view keepLabel = "Keep Changes", dropLabel = "Don't Do It!";
constexpr int windowWidth = 3 * syseditButtonWidth, margin = 2 * syseditGap;
constexpr int firstRowY = syseditRowHeight + margin;
constexpr int longestText = 38;
constexpr int titleRole = 2, valueRole = 15;
constexpr int lastStarClass = 6, firstPlanetClass = 8, lastPlanetClass = 14;

struct Draft {
    ObjectType type;
    std::string name;
    Vector position;
    BodyClass kind;  // but for a star, its color is the planet's attributes
    SysOrbit orbit;
    bool classChanged = false;

    int classCode() const { return bodyClassPack(kind.color, kind.number, kind.texture); }
};

// --- Questions. A cancelled one leaves the value as it was.

bool askNumber(int& value, int least, int most, std::string_view prompt) {
    int answer = value;
    if (winsysNumberDialog(answer, least, most, 0, prompt, syseditBoxX, syseditBoxY) != 0)
        return false;
    value = answer;
    return true;
}

bool askText(std::string& text, std::string_view prompt) {
    std::string answer = text;
    if (winsysStringDialog(answer, longestText, prompt, syseditBoxX, syseditBoxY) != 0)
        return false;
    text = answer;
    return true;
}

void askFloat(float& value, std::string_view prompt) {
    std::string text = textFormat("%f", value);
    if (askText(text, prompt)) value = textToNumber<float>(text).value_or(value);
}

void askSize(Draft& draft) {
    if (draft.type == ObjectType::sun) {
        for (int number = 0; number <= lastStarClass; ++number)
            debugPrint("[%d] %s\n", number,
                       std::string(starClassOf(bodyClassPack(0, number, 0)).name).c_str());
        askNumber(draft.kind.number, 0, lastStarClass, "Enter Sun Size Factor");
        return;
    }
    if (draft.type == ObjectType::planet) syseditPrintPlanetCodes();
    draft.classChanged |=
        askNumber(draft.kind.number, firstPlanetClass, lastPlanetClass, "Enter Size Type");
}

void askTexture(Draft& draft) {
    const bool isSun = draft.type == ObjectType::sun;
    const char* const prompt = isSun                              ? "Enter Sun Texture Num"
                               : draft.type == ObjectType::planet ? "Enter Planet Texture Num"
                                                                  : "Enter Body Texture Num";
    syseditPrintTextureNames(draft.classCode());
    const int count = isSun ? sunTextureCount : bodyTextureCount;
    draft.classChanged |= askNumber(draft.kind.texture, 0, count - 1, prompt);
}

void askColor(Draft& draft) {
    const int before = colorIndexToRgb15(static_cast<uint8_t>(draft.kind.color));
    int red = before >> 10 & 31, green = before >> 5 & 31, blue = before & 31;
    if (askNumber(red, 0, 31, "Enter Sun's RED Component ") &&
        askNumber(green, 0, 31, "Enter Sun's GREEN Component ") &&
        askNumber(blue, 0, 31, "Enter Sun's BLUE Component "))
        draft.kind.color = colorRgb15ToIndex(red << 10 | green << 5 | blue);
}

// --- Rows

struct Row {
    std::string_view label;  // its first letter is its key
    std::function<std::string()> value;
    std::function<void()> edit;
};

Row floatRow(std::string_view label, float& value, int digits, const char* unit,
             std::string_view prompt) {
    return {label, [&value, digits, unit] { return textFormat("%.*f %s", digits, value, unit); },
            [&value, prompt] { askFloat(value, prompt); }};
}

Row classRow(std::string_view label, Draft& draft, int BodyClass::*field, void (*ask)(Draft&)) {
    return {label, [&draft, field] { return std::to_string(draft.kind.*field); },
            [&draft, ask] { ask(draft); }};
}

Row attributeRow(std::string_view label, int& code, int PlanetAttributes::*field,
                 std::string (*nameOf)(int), std::string_view prompt) {
    const auto value = [&code, field, nameOf] {
        const int number = planetAttrUnpack(code).*field;
        return textFormat("%d: %s", number, nameOf(number).c_str());
    };
    const auto edit = [&code, field, prompt] {
        PlanetAttributes all = planetAttrUnpack(code);
        if (askNumber(all.*field, 0, 15, prompt))
            code = planetAttrPack(all.allegiance, all.technology, all.lifeforms);
    };
    return {label, value, edit};
}

std::vector<Row> rowsOf(Draft& draft) {
    const bool isSun = draft.type == ObjectType::sun;
    std::vector<Row> rows = {
        {"Name", [&draft] { return draft.name; }, [&draft] { askText(draft.name, "New Name?"); }},
        floatRow("X", draft.position.x, 1, "m", "Enter new X pos"),
        floatRow("Y", draft.position.y, 1, "m", "Enter new Y pos"),
        floatRow("Z", draft.position.z, 1, "m", "Enter new Z pos"),
    };
    if (isSun) rows.push_back(classRow("Color", draft, &BodyClass::color, askColor));
    rows.push_back(classRow("Size", draft, &BodyClass::number, askSize));
    rows.push_back(classRow("Texture", draft, &BodyClass::texture, askTexture));
    if (isSun) return rows;

    int& code = draft.kind.color;
    SysOrbit& orbit = draft.orbit;
    rows.insert(rows.end(),
                {attributeRow("Civilization", code, &PlanetAttributes::technology,
                              planetTechnologyName, "Technology Level"),
                 attributeRow("Alliegiance", code, &PlanetAttributes::allegiance,
                              planetAllegianceName, "Alliegiance Type"),
                 attributeRow("Lifeforms", code, &PlanetAttributes::lifeforms, planetLifeName,
                              "Lifeforms Type"),
                 floatRow("Minor Radius", orbit.b, 1, "m", "New Minor Radius?"),
                 floatRow("Radius Major", orbit.a, 1, "m", "Major Radius?"),
                 floatRow("Focal Point", orbit.focusOffset, 1, "m", "Focal Distance?"),
                 floatRow("Vtheta (minor)", orbit.secondAngle, 6, "rad", "New Minor Angle?"),
                 floatRow("Epsilon (major)", orbit.firstAngle, 6, "rad", "Major Angle?"),
                 floatRow("Period", orbit.period, 1, "s", "Adjust Period.")});
    return rows;
}

// --- The window

int rowY(size_t row) { return firstRowY + static_cast<int>(row) * syseditRowHeight; }

void postKey(int key, int event) {
    if (event == eventRelease) inputPostEvent(key);
}

bool openWindow(std::string_view title, std::span<const Row> rows) {
    const int width = syseditScaleX(windowWidth);
    const int height = syseditScaleY((static_cast<int>(rows.size()) + 4) * syseditRowHeight);
    const int x = (nwinScreenWidth() - width) / 2, y = (nwinScreenHeight() - height) / 2;
    const int index = nwinCreate(windowName, x, y, width, height, colorFill, WindowFlag::modal);
    if (index == -1) return false;
    nwinSelect(index);
    winsysWindowDrawBorder(nwinGetWbxId());
    syseditDrawTitle(title, margin, margin, windowWidth - 2 * margin);
    for (size_t row = 0; row < rows.size(); ++row)
        syseditAddButton(rows[row].label, margin, rowY(row), postKey);
    syseditAddButton(keepLabel, margin, rowY(rows.size() + 1), postKey);
    syseditAddButton(dropLabel, windowWidth - margin - syseditButtonWidth, rowY(rows.size() + 1),
                     postKey);
    return true;
}

void syseditDrawRow(const Row& row, int y) {
    const int x = syseditScaleX(2 * margin + syseditButtonWidth), inset = syseditScaleX(syseditGap);
    const int width = syseditScaleX(windowWidth - margin) - x;
    const int height = syseditScaleY(syseditButtonHeight);
    nwinFillRect(x, y, width, height, 0, 0, 0);
    nwinDrawString(row.value(), width - 2 * inset, x + inset,
                   y + (height - fontCurrent().lineHeight()) / 2,
                   stationPlayerColorIndex(valueRole) | textNoBackground | textClip);
}

void syseditDrawProperties(std::span<const Row> rows) {
    if (!nwinPushSelect(windowName)) return;
    for (size_t row = 0; row < rows.size(); ++row)
        syseditDrawRow(rows[row], syseditScaleY(rowY(row)));
    nwinRefresh();
    nwinPopSelect();
}

// True when the changes shall be kept.
bool runWindow(std::span<const Row> rows) {
    const int window = nwinGetWbxId();
    syseditDrawProperties(rows);
    for (;;) {
        const int code = winsysDialogEvent(window);
        if (code < 0 || code > 255) continue;
        const char key = textUpper(static_cast<char>(code));
        if (key == keepLabel.front()) return true;
        if (key == dropLabel.front() || code == keyEscape) return false;
        const auto row = std::ranges::find(rows, key, [](const Row& one) { return one.label[0]; });
        if (row == rows.end()) continue;
        row->edit();
        syseditDrawProperties(rows);
    }
}

void keep(const Draft& draft, WorldObject& body) {
    objmgrSetName(&body, draft.name);
    objectSetPositionVector(body.object, draft.position);
    if (!body.userData) body.userData = std::make_shared<BodyRecord>();
    body.userData->classCode = draft.classCode();
    body.userData->orbit = draft.orbit;
    if (draft.classChanged && draft.type == ObjectType::planet)
        syseditTextureNames(&body, draft.classCode());
}

}  // namespace

bool syseditRunProperties(std::string_view title, WorldObject* body) {
    const Ref<WorldObject> edited = body;
    const BodyRecord record = body->userData ? *body->userData : BodyRecord();
    Draft draft{body->type, body->name, body->object->position, bodyClassUnpack(record.classCode),
                record.orbit};
    const std::vector<Row> rows = rowsOf(draft);
    const int before = nwinGetCurrent();
    if (!openWindow(title, rows)) return false;
    const bool kept = runWindow(rows) && edited;
    nwinDelete(windowName);
    nwinSelect(before);
    if (kept) keep(draft, *edited);
    return kept;
}

int syseditScaleX(int x) { return (x * nwinScreenWidth() + 639) / 640; }
int syseditScaleY(int y) { return (y * nwinScreenHeight() + 479) / 480; }

void syseditDrawTitle(std::string_view title, int x, int y, int width) {
    nwinDrawString(title, syseditScaleX(width), syseditScaleX(x), syseditScaleY(y),
                   stationPlayerColorIndex(titleRole) | textNoBackground);
}

void syseditAddButton(std::string_view label, int x, int y, void (*callback)(int, int)) {
    nwinAddButton(label, syseditScaleX(x), syseditScaleY(y), syseditScaleX(syseditButtonWidth),
                  syseditScaleY(syseditButtonHeight), {});
    nwinSetButtonCallback(label, callback, label.front());
    const int flags = nwinGetTextFlags();
    nwinSetTextFlags(textNoBackground);
    nwinSetTextColor(0.04f, 0.04f, 0.1f);
    nwinSetButtonText(label, label);
    nwinResetTextColor();
    nwinSetTextFlags(flags);
}
