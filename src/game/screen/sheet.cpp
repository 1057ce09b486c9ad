#include "game/screen/sheet.h"

#include "game/bridge/screens.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"

namespace {

struct Column {
    int x, y;
    ButtonLayout layout;
    NamedButtonCallback callback;
    ButtonFlags flags;

    void add(std::string_view name, int place, int value) const;
};

void Column::add(std::string_view name, int place, int value) const {
    const int width = layout.width, height = layout.height;
    ScreenArea area{x + place % 2 * (width + layout.gap), y + place / 2 * height, width, height};
    if (flags.hasAny(buttonsInOneColumn))
        area = {x, y + place * (height + screenAreaScaled({0, 2}).y), width, height};
    area = screenAreaScaled(area);
    nwinAddButton(name, area.x, area.y, area.width, area.height, flags.without(buttonsInOneColumn));
    const auto cut = [&](ButtonLayout::Place at) {
        return imageRecPixel(*layout.sheet, at.x, at.y, width, height);
    };
    nwinSetButtonImages(name, cut(layout.down), cut(layout.up), cut(layout.hover), width, height,
                        layout.sheet->width);
    nwinSetButtonCallback(name, callback, value);
}

struct LabelShift {
    int x, y;
};

std::vector<int> build(std::span<const std::string> names, const Column& column, int labelDrop,
                       std::optional<LabelShift> back) {
    std::vector<int> ids;
    if (names.empty()) return ids;
    nwinSetTextFlags(textNoBackground);
    nwinSetTextColor(0, 0, 0);
    for (const std::string& name : names) {
        column.add(name, int(ids.size()), int(ids.size()));
        nwinSetButtonTextEx(name, name, 0, labelDrop, 0, labelDrop);
        ids.push_back(nwinFindButton(name));
    }
    winsysButtonRadioGroup(ids);
    if (back) {
        column.add("Back", int(ids.size()), backButtonValue);
        nwinSetButtonTextEx("Back", "Main", back->x, back->y, back->x, back->y);
    }
    nwinResetTextColor();
    return ids;
}

ButtonLayout usualLayout(const ImageRec& sheet) {
    return {&sheet, {0, 18}, {0, 0}, {}, 113, 14, 4};
}

}  // namespace

const uint8_t* imageRecPixel(const ImageRec& sheet, int x, int y, int width, int height) {
    const bool inside = x >= 0 && y >= 0 && width <= sheet.width - x && height <= sheet.height - y;
    return sheet && inside ? sheet.pixels.data() + y * sheet.width + x : nullptr;
}

std::vector<int> stationButtonColumn(std::span<const std::string> names, int x, int y,
                                     const ButtonLayout& layout,
                                     const NamedButtonCallback& callback, ButtonFlags flags) {
    return build(names, {x, y, layout, callback, flags}, 2, std::nullopt);
}

std::vector<int> stationButtonColumnStd(std::span<const std::string> names, int x, int y,
                                        const ImageRec& sheet, const NamedButtonCallback& callback,
                                        ButtonFlags flags) {
    return stationButtonColumn(names, x, y, usualLayout(sheet), callback, flags);
}

std::vector<int> stationButtonColumnBack(std::span<const std::string> names, int x, int y,
                                         const ButtonLayout& layout,
                                         const NamedButtonCallback& callback, ButtonFlags flags) {
    return build(names, {x, y, layout, callback, flags}, 2, LabelShift{0, 2});
}

std::vector<int> stationButtonColumnFixed(std::span<const std::string> names, int x, int y,
                                          const ImageRec& sheet,
                                          const NamedButtonCallback& callback, ButtonFlags flags) {
    return build(names, {x, y, usualLayout(sheet), callback, flags}, 1, LabelShift{2, 2});
}

void stationDeleteButtons(std::span<const std::string> names) {
    for (const std::string& name : names) nwinDeleteButton(name);
}

void stationDeleteButtonsBack(std::span<const std::string> names) {
    stationDeleteButtons(names);
    nwinDeleteButton("Back");
}
