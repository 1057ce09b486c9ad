#include "platform/directdraw.h"

#include "testdevice.h"

#include <cstring>

namespace {

struct FakePresenter : ScreenPresenter {
    bool setMode(int width, int height) override {
        modes.push_back({width, height});
        return width <= 640;
    }
    void show(const ScreenPicture& picture) override {
        ++shown;
        if (picture.bitsPerPixel == 8)
            first = picture.palette[picture.pixels[0]];
        else
            first = *reinterpret_cast<const uint16_t*>(picture.pixels);
    }
    void pace() override { ++paced; }

    std::vector<std::pair<int, int>> modes;
    int shown = 0, paced = 0;
    uint32_t first = 0;
};

void fill(IDirectDrawSurface& surface, uint16_t value) {
    DDSURFACEDESC lock;
    ASSERT_EQ(surface.Lock(nullptr, lock, DDLOCK_WAIT), DD_OK);
    for (int y = 0; y < lock.height; ++y)
        for (int x = 0; x < lock.width; ++x)
            reinterpret_cast<uint16_t*>(static_cast<uint8_t*>(lock.surface) + y * lock.pitch)[x] =
                value;
    ASSERT_EQ(surface.Unlock(), DD_OK);
}

TEST(DirectDraw, ShowsWhatIsWrittenInFrontWithoutAFlip) {
    FakePresenter presenter;
    screenSetPresenter(&presenter);
    {
        TestDevice device(100, 80);
        screenShowChanges();
        presenter.shown = 0;
        screenShowChanges();
        EXPECT_EQ(presenter.shown, 0);
        fill(*device.front, 0x1234);
        screenShowChanges();
        EXPECT_EQ(presenter.shown, 1);
        EXPECT_EQ(presenter.first, 0x1234u);
        fill(*device.back, 0x4321);
        screenShowChanges();
        EXPECT_EQ(presenter.shown, 1);

        EXPECT_EQ(device.front->Flip(DDFLIP_WAIT), DD_OK);
        EXPECT_EQ(presenter.shown, 2);
        EXPECT_EQ(presenter.paced, 1);
        EXPECT_EQ(presenter.first, 0x4321u);
        EXPECT_EQ(device.pixel(99, 79), 0x1234);  // the old front is kept
        EXPECT_EQ(device.back->Flip(DDFLIP_WAIT), DDERR_NOTFLIPPABLE);
        EXPECT_EQ(device.draw->SetDisplayMode(800, 600, 16), DDERR_INVALIDMODE);
    }
    EXPECT_EQ(presenter.modes[0], std::pair(100, 80));
    screenSetPresenter(nullptr);
}

TEST(DirectDraw, ANewPaletteShowsAtOnce) {
    FakePresenter presenter;
    screenSetPresenter(&presenter);
    std::shared_ptr<IDirectDraw> draw;
    ASSERT_EQ(DirectDrawCreate(nullptr, draw), DD_OK);
    ASSERT_EQ(draw->SetDisplayMode(320, 200, 8), DD_OK);
    DDSURFACEDESC desc;
    desc.flags = DDSD_CAPS;
    desc.caps = DDSCAPS_PRIMARYSURFACE;
    std::shared_ptr<IDirectDrawSurface> primary, second;
    ASSERT_EQ(draw->CreateSurface(desc, primary), DD_OK);
    EXPECT_EQ(draw->CreateSurface(desc, second), DDERR_PRIMARYSURFACEALREADYEXISTS);
    std::array<PALETTEENTRY, 256> entries{};
    entries[0] = {1, 2, 3, 0};
    std::shared_ptr<IDirectDrawPalette> palette;
    ASSERT_EQ(draw->CreatePalette(DDPCAPS_8BIT, entries, palette), DD_OK);
    ASSERT_EQ(primary->SetPalette(palette), DD_OK);
    screenShowChanges();
    EXPECT_EQ(presenter.first, 0x010203u);
    const PALETTEENTRY red{255, 0, 0, 0};
    ASSERT_EQ(palette->SetEntries(0, {&red, 1}), DD_OK);
    screenShowChanges();
    EXPECT_EQ(presenter.first, 0xFF0000u);
    EXPECT_EQ(palette->SetEntries(256, {&red, 1}), DDERR_INVALIDPARAMS);
    screenSetPresenter(nullptr);
}

TEST(DirectDraw, CopiesLeaveOutWhatLiesOutside) {
    TestDevice device(100, 80);
    fill(*device.front, 0x1111);
    fill(*device.back, 0x2222);
    EXPECT_EQ(device.back->BltFast(-10, 70, *device.front, {-5, 0, 50, 40}, DDBLTFAST_WAIT), DD_OK);
    const auto picture = device.picture();
    for (int y = 0; y < 80; ++y)
        for (int x = 0; x < 100; ++x)
            ASSERT_EQ(picture[static_cast<size_t>(y * 100 + x)],
                      y >= 70 && x < 45 ? 0x1111 : 0x2222)
                << x << ", " << y;
    EXPECT_EQ(device.back->BltFast(0, 0, *device.depth, {0, 0, 5, 5}, 0), DDERR_INVALIDPIXELFORMAT);
}

TEST(DirectDraw, SurfacesGetLostAndMemoryEnds) {
    DisplayMachine machine;
    machine.videoMemory = 100 * 80 * 2 * 3 + 5000;
    displaySetMachine(machine);
    TestDevice device(100, 80);
    DDCAPS driver, emulation;
    ASSERT_EQ(device.draw->GetCaps(driver, emulation), DD_OK);
    EXPECT_EQ(driver.videoMemoryFree, 5000u);
    DDSURFACEDESC desc;
    desc.flags = DDSD_CAPS | DDSD_WIDTH | DDSD_HEIGHT;
    desc.caps = DDSCAPS_OFFSCREENPLAIN | DDSCAPS_VIDEOMEMORY;
    desc.width = desc.height = 64;
    std::shared_ptr<IDirectDrawSurface> surface;
    EXPECT_EQ(device.draw->CreateSurface(desc, surface), DDERR_OUTOFVIDEOMEMORY);
    desc.caps = DDSCAPS_OFFSCREENPLAIN | DDSCAPS_SYSTEMMEMORY;
    EXPECT_EQ(device.draw->CreateSurface(desc, surface), DD_OK);

    displayLoseSurfaces();
    DDSURFACEDESC lock;
    EXPECT_EQ(device.back->Lock(nullptr, lock, 0), DDERR_SURFACELOST);
    EXPECT_EQ(device.device->BeginScene(), DDERR_SURFACELOST);
    EXPECT_EQ(device.front->Flip(0), DDERR_SURFACELOST);
    EXPECT_EQ(surface->Lock(nullptr, lock, 0), DD_OK);
    EXPECT_EQ(device.front->Restore(), DD_OK);
    EXPECT_EQ(device.depth->Restore(), DD_OK);
    EXPECT_EQ(device.run(), DD_OK);

    displayFailCalls("Flip", DDERR_GENERIC, 1, 1);
    EXPECT_EQ(device.front->Flip(0), DD_OK);
    EXPECT_EQ(device.front->Flip(0), DDERR_GENERIC);
    EXPECT_EQ(device.front->Flip(0), DD_OK);
    displayResetMachine();
}

TEST(DirectDraw, SoftwareDrawersTestDepthOnTheirScale) {
    for (int i = 0; i <= 65535; ++i) {
        float depth = 1;
        ASSERT_EQ(depthReplace(&depth, 0, 0, 0, i), i < 65535);
        ASSERT_EQ(depthRead(&depth, 0, 0, 0), i);
        ASSERT_FALSE(depthReplace(&depth, 0, 0, 0, i));
    }
    float near = -12;
    EXPECT_EQ(depthRead(&near, 0, 0, 0), 0);
    EXPECT_FALSE(depthReplace(&near, 0, 0, 0, 0));
}

}  // namespace
