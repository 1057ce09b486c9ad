// Writes a good file of each kind for libFuzzer to begin with: seeds FOLDER
#include "base/reader.h"
#include "game/world/galaxy/sysfile.h"
#include "tools/formats/archive.h"
#include "tools/formats/files.h"
#include "tools/formats/flic.h"
#include "tools/formats/fonts.h"
#include "tools/formats/forces.h"
#include "tools/formats/picture.h"
#include "tools/formats/sound.h"
#include "tools/formats/strings.h"

#include <filesystem>

// 6 x 4 pixels, in runs or plain.
static Bytes fillTexture(bool packed) {
    ByteWriter file;
    file.text("FORM");
    file.u32be(0);
    file.text("ILBMBMHD");
    file.u32be(20);
    file.u16be(6);
    file.u16be(4);
    file.zeros(6);
    file.u8(packed);
    file.zeros(9);
    file.text("CMAP");
    file.u32be(768);
    for (int i = 0; i < 768; ++i) file.u8(uint8_t(i / 3));
    const Bytes runs{3, 10, 20, 30, 40, 241, 50, 3, 60, 70, 80, 90};
    file.text("BODY");
    file.u32be(packed ? uint32_t(runs.size()) : 24u);
    packed ? file.bytes(runs) : file.zeros(24);
    return file.data;
}

// One point, with a mount that bears on it and a system that can be hit from there.
static Bytes attackPoints() {
    ByteWriter file;
    const auto numbers = [&](std::initializer_list<int> values) {
        for (const int value : values) file.u16be(uint16_t(value));
    };
    numbers({114, 1});
    for (const float coordinate : {0.0f, 0.0f, 3400.0f}) file.f32be(coordinate);
    numbers({0, 0, -1, -1, 0, 3, 1, 1});
    file.zeros(18);
    numbers({1, 0, 0, -1, -1, 0, 0, 3, -1});
    return file.data;
}

// A text and a number, as a script's exported variables.
static Bytes savegame() {
    ByteWriter file;
    const auto text = [&](std::string_view value) {
        file.u32le(uint32_t(value.size()) + 1);
        file.text(value);
        file.u8(0);
    };
    file.u32le(2);
    for (const uint16_t tag : {uint16_t{0x9801}, uint16_t{0xC001}}) {
        file.u32le(7);
        file.u16le(tag);
        tag == 0x9801 ? text("Ames") : file.u32le(5);
        text(tag == 0x9801 ? "captain" : "visits");
        text("main.int");
    }
    return file.data;
}

static Bytes words(std::initializer_list<uint32_t> values) {
    ByteWriter file;
    for (const uint32_t value : values) file.u32be(value);
    return file.data;
}

int main(int count, char** arguments) {
    if (count != 2) return 1;
    bool complete = true;
    const auto put = [&](const char* name, const Bytes& bytes) {
        complete &= make::writeFile(std::filesystem::path(arguments[1]) / name, bytes);
    };

    Bytes text(700, 'a');
    for (size_t i = 0; i < text.size(); i += 9) text[i] = i % 2 ? '\n' : uint8_t(i);
    make::Archive archive;
    using make::Storage;
    for (const auto& [name, storage] : {std::pair("a.txt", Storage::lzss),
                                        {"b.txt", Storage::stored},
                                        {"f/c.txt", Storage::blocks}})
        complete &= archive.add(name, text, storage);
    put("archive/good", archive.pack());
    put("lzss/good", make::lzssEncode(text));

    make::Samples samples(600);
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = int16_t(i * i);
    for (const int bits : {4, 8, 16})
        put(("sound/good" + std::to_string(bits)).c_str(), make::packCompressed(samples, 1, bits));

    make::FontSource font;
    font.ascent = 3;
    for (int code = 0; code < 40; ++code)
        font.glyphs.push_back({code % 4, 3, Bytes(size_t(code % 4 * 3), 6)});
    put("bitmapfont/good", make::packBitmapFont(font));
    put("aaf/good", make::packAntialiasedFont(font));

    const Bytes palette = make::packSharedColours();
    put("palette/good", palette);
    put("palette/short", {palette.begin(), palette.begin() + 768});

    make::Picture picture(9, 6), other(9, 6, 3);
    for (size_t i = 0; i < picture.pixels.size(); ++i) picture.pixels[i] = uint8_t(i / 5 * 30);
    put("pcx/good", make::packPcx(picture));
    put("bmp/good", make::packBmp({4, 1, {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}, {10, 11, 12}}}));
    put("flic/good", make::packFlic({picture, other, picture}, 10));
    put("pointer/good", make::toBytes("anim\n2 0.5\na.mou 0 0\nb.mou 3 4\n"));
    put("bridgescreen/good",
        make::toBytes("3d 0,0,64,48\nregion a 1,2,3,4 Helm\ninterface c 0 1,2,3,4\nradar c 0 "
                      "a,b\nanim 1,2,3,4 a\nbridgeanim g,1,2,m\n"));
    put("hudlayout/good",
        make::toBytes("hudBlendColor = 0 0 9\nhudEntryColor = 7 1 2 3 1\npipLeft = 0 1 2\n"
                      "pipLeftTexture = 0 a b\n"));
    put("optionsscreen/good", make::toBytes("Slider \"A\" 1 2 3 4 VTCF # b\nComment \"C\" 5 6\n"));
    put("optionvalues/good", make::toBytes("DetailDistScale = 99\r\nvtcf=-5\nTextureLevel = 7\n"));
    put("saveindex/good", make::toBytes("0:First: won\n47:Last\r\n"));
    put("beamtypes/good", make::toBytes("red: a.col a.opa b.col b.opa c.col c.opa\n\nthin d e\n"));
    put("tractorsounds/good", make::toBytes("# sets\nWEAPONS_TRACTOR: A B NO_ALTERNATE D\nE\n"));
    put("attackpoints/good", attackPoints());
    put("macros/good",
        make::toBytes("Title\n# a\nWarp:2:120.5:3\nCloak: 5: 0: 9\r\nWarp:0.25:1\n"));
    put("memory/good", {0, 101, 'a', 0, 'b', 0, 0, 1, 'c', 0, 0, 1, 0x3F, 0x80, 0, 0, 0, 0});
    put("conditions/good", make::toBytes("begin\nHull < 0.5\nHull >= 1\nor\nend\n"));
    const make::NamedForce forces[] = {{"a", {.kind = ForceKind::sine, .fadeTime = 1}},
                                       {"b", {.kind = ForceKind::spring}}};
    put("forces/good", make::packForces(forces));
    put("keys/good", make::toBytes("Comment \"A\" 1 2\nFunction \"B\" 1 2 3 4 VB84\n1 27 40\n"));
    put("strings/good", make::packStrings({"one", "two", ""}));
    const std::string table = make::packTranslations({{"%d Kills", "%d Siege"}, {"a", "b"}});
    put("language/good", {table.begin(), table.end()});
    put("starsystem/good",
        make::toBytes(
            "raid:a:A:E:W\nSystemSect: 1:1:1\nSystemSys: 4:5:6\nRandomEncounters: 1: raid\n"
            "BodyName: A\nBodyType: Sun\nBodyName: B\nBodyType: Planet\nBodyMajor: 9\n"
            "BodyMinor: 8\nBodyPeriod: 7\nExtra:x\nTerrainEffectsFailure: a:1:2\n"
            "BeltNumberOfTracks: 2\nBeltTracks: a: b\nCluster: a:1:2:3\n"));
    SysFile system{"Twin", {}, std::vector<SysBody>(3)};
    system.bodies[1].type = ObjectType::belt;
    system.bodies[2].type = ObjectType::moon;
    put("sysfile/good", sysFileFormat(system));
    put("objectdefinition/good",
        make::toBytes("name: A\ntype: sun\nrange: far: 9\nanimation: a.sco: -a.lws: a.sco\n"));
    Bytes list = words({2, 2, 1, 0});
    for (const char byte : std::string_view("\1a9\5a (b)8")) list.push_back(uint8_t(byte));
    put("associations/good", list);
    put("savegame/good", savegame());
    put("configuration/good",
        make::toBytes("; own\njoystick = 0 1 2 3 4 5 6 7 8 9\ngamma = 1.5\ndatapath = data\n"
                      "language = e\nchat0 = AYes\ndifficulty = 2\ntexture_off = 0\n"));
    put("settings/good", make::toBytes("xRes = 1024\nyRes = 768\nfullScreen = 1\naddress = ::1\n"
                                       "drives = D:/mnt/disc; E:/media/player/*\n"));
    put("missionnumber/good", {0, 0, 0, 5, 'a', '.', 'a', 'c', 'm', 0, 'b', '.', 'a', 'c', 'm', 0});
    put("colorscheme/good", make::toBytes("a.lbm\n10 20 30\n40 50 60\n"));
    put("recording/good", words({1, 0, 0, 9, 9, 0, 3, 5, 1, 2, 3, 1, 3, 20, 9, 2, 3, 0}));
    put("nebula/good", make::toBytes("# a\nLineOfSight\nJamming 0.5\nMovement Shift 1 2 3 4\n"
                                     "Interference Warp 2 3\nEnd\n"));
    put("nebula/geometry", make::toBytes("1\nSphere\na.lwo 1 2 3 400\n"));
    put("soundtables/sounds", make::toBytes("BRIDGE_ENGINE_RUMBLE:1:1:1:DETAIL_LOW:NO_ALTERNATE:"
                                            "NOMEMSTREAM:1000:30000:1:1.0:1.0:rumblev:45:b:5\n"));
    put("soundtables/rules",
        make::toBytes("ResourceBegin:Shields\nEfficiency:50:WEAPONS:shld50:30:4:60\n"
                      "Destroyed:WEAPONS:shldno:-1:6:90:ENGINEER:aye:5:3:2\nResourceEnd\n"));
    put("lists/good", make::toBytes("1 VID0 VID1\npractice.int:Practice\na b\n"));
    put("filltexture/packed", fillTexture(true));
    put("filltexture/plain", fillTexture(false));
    // A row each of: left out and copied, blended with padding, and several runs.
    put("spritemask/good", {0x80, 5,  0x40, 8,  0, 13, 1, 2, 3,    4,    5, 6,    7,  8,    9,
                            10,   11, 12,   13, 0, 0,  2, 9, 0xFF, 0x40, 1, 0x80, 10, 0x40, 13});
    return complete ? 0 : 1;
}
