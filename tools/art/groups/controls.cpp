// What all network screens share: the sky behind them, and the message box.
#include "tools/art/group.h"
#include "tools/art/scenery.h"

namespace make {
namespace {

Canvas paintSky() {
    Canvas canvas(640, 480, {0, 0, 0, 1});
    paintSpace(canvas, 17);
    paintGlobe(canvas, World::blueGas, 9, 520, 720, 380, {-0.5f, 0.75f, -0.45f}, 0.5f);
    return canvas;
}

// Its text is black, in a column of 380 from 133, 112 on: a title, a gap and up to 16 lines.
Canvas paintMessageBox(const FontSource& font) {
    constexpr Area frame{113, 100, 420, 232}, sheet = frame.inset(8);
    Canvas canvas(640, 480);
    paintPanel(canvas, frame);
    canvas.fill(sheet, ink(Ramp::blue, 13));
    canvas.fill({sheet.x, sheet.y, sheet.width, 28}, ink(Ramp::amber, 10));
    canvas.bevel(sheet, ink(Ramp::blue, 0), ink(Ramp::blue, 4));
    constexpr std::string_view hint = "Click to go on";
    canvas.write(font, sheet.right() - 8 - widthOf(font, hint), sheet.y + 12, hint,
                 ink(Ramp::amber, 2));
    return canvas;
}

}  // namespace

Made makeGroup(const fs::path&) {
    const auto faces = findFaces();
    const auto font = faces ? drawFont(faces->plain, 11, FontKind::antialiased) : std::nullopt;
    if (!font) return std::nullopt;
    Files files;
    addPictures(files, {{"gfx/mp/bg", toPicture(paintSky())},
                        {"gfx/mp/msgbox", toPicture(paintMessageBox(*font))}});
    return files;
}

}  // namespace make
