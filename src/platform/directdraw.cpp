#include "platform/directdraw.h"

#include "base/state.h"
#include "platform/rasteriser.h"
#include "platform/surface.h"

#include <algorithm>
#include <cstring>

namespace {

struct Fault {
    std::string operation;
    DDResult result;
    int times, skip;
};

struct Screen {
    ScreenPresenter* presenter = nullptr;
    DisplayMachine machine;
    std::vector<Fault> faults;
    std::weak_ptr<DisplayState> display;  // the one whose mode was set last
    SoftwareSurface* primary = nullptr;
    bool changed = false;
    std::vector<uint8_t> corrected;  // the picture with the display's gamma
};

ProgramState<Screen> screen;

constexpr DDPIXELFORMAT format565{DDPF_RGB, 16, 0xF800, 0x07E0, 0x001F, 0};
constexpr DDPIXELFORMAT format8{DDPF_RGB | DDPF_PALETTEINDEXED8, 8, 0, 0, 0, 0};
constexpr int largestSide = 8192;

class SoftwarePalette final : public IDirectDrawPalette {
public:
    explicit SoftwarePalette(std::span<const PALETTEENTRY> entries) {
        std::copy_n(entries.begin(), std::min(entries.size(), entries_.size()), entries_.begin());
    }
    DDResult GetEntries(int first, std::span<PALETTEENTRY> entries) override {
        if (const DDResult fault = displayFault("GetEntries")) return fault;
        if (!fits(first, entries.size())) return DDERR_INVALIDPARAMS;
        std::copy_n(entries_.begin() + first, entries.size(), entries.begin());
        return DD_OK;
    }
    DDResult SetEntries(int first, std::span<const PALETTEENTRY> entries) override {
        if (const DDResult fault = displayFault("SetEntries")) return fault;
        if (!fits(first, entries.size())) return DDERR_INVALIDPARAMS;
        std::copy(entries.begin(), entries.end(), entries_.begin() + first);
        screen->changed = true;
        return DD_OK;
    }

private:
    bool fits(int first, size_t count) const {
        return first >= 0 && static_cast<size_t>(first) + count <= entries_.size();
    }
    std::array<PALETTEENTRY, 256> entries_{};
};

std::array<PALETTEENTRY, 256> paletteEntries(IDirectDrawPalette* palette) {
    std::array<PALETTEENTRY, 256> entries{};
    if (palette) static_cast<void>(palette->GetEntries(0, entries));
    return entries;
}

class SoftwareDisplay final : public IDirectDraw {
public:
    explicit SoftwareDisplay(const DisplayDriver& driver)
        : display_(std::make_shared<DisplayState>()) {
        display_->has3D = driver.has3D;
    }
    ~SoftwareDisplay() override { static_cast<void>(RestoreDisplayMode()); }

    DDResult GetCaps(DDCAPS& driver, DDCAPS& emulation) override;
    DDResult SetCooperativeLevel(uint32_t) override { return displayFault("SetCooperativeLevel"); }
    DDResult SetDisplayMode(int width, int height, int bitsPerPixel) override;
    DDResult RestoreDisplayMode() override;
    DDResult CreateSurface(const DDSURFACEDESC& desc,
                           std::shared_ptr<IDirectDrawSurface>& out) override;
    DDResult CreatePalette(uint32_t caps, std::span<const PALETTEENTRY> entries,
                           std::shared_ptr<IDirectDrawPalette>& out) override;
    DDResult QueryDirect3D(std::shared_ptr<IDirect3D>& out) override;

private:
    std::shared_ptr<DisplayState> display_;
};

DDResult SoftwareDisplay::GetCaps(DDCAPS& driver, DDCAPS& emulation) {
    if (const DDResult fault = displayFault("GetCaps")) return fault;
    const uint32_t total = screen->machine.videoMemory;
    driver = {display_->has3D ? uint32_t{DDCAPS_3D} : 0, total,
              total - std::min(total, display_->videoMemoryUsed)};
    emulation = {};
    return DD_OK;
}

DDResult SoftwareDisplay::SetDisplayMode(int width, int height, int bitsPerPixel) {
    if (const DDResult fault = displayFault("SetDisplayMode")) return fault;
    if (width <= 0 || height <= 0 || width > largestSide || height > largestSide ||
        (bitsPerPixel != 8 && bitsPerPixel != 16))
        return DDERR_INVALIDMODE;
    if (screen->presenter && !screen->presenter->setMode(width, height)) return DDERR_INVALIDMODE;
    display_->width = width;
    display_->height = height;
    display_->bitsPerPixel = bitsPerPixel;
    screen->display = display_;
    return DD_OK;
}

DDResult SoftwareDisplay::RestoreDisplayMode() { return displayFault("RestoreDisplayMode"); }

DDResult SoftwareDisplay::CreateSurface(const DDSURFACEDESC& wanted,
                                        std::shared_ptr<IDirectDrawSurface>& out) {
    out.reset();
    if (const DDResult fault = displayFault("CreateSurface")) return fault;
    DDSURFACEDESC desc = wanted;
    const bool primary = (desc.caps & DDSCAPS_PRIMARYSURFACE) != 0;
    if (primary) {
        if (screen->primary) return DDERR_PRIMARYSURFACEALREADYEXISTS;
        desc.width = display_->width;
        desc.height = display_->height;
        desc.caps |= DDSCAPS_VIDEOMEMORY;
    }
    if (desc.width <= 0 || desc.height <= 0 || desc.width > largestSide ||
        desc.height > largestSide)
        return DDERR_INVALIDPARAMS;
    if (!(desc.flags & DDSD_BACKBUFFERCOUNT)) desc.backBufferCount = 0;
    if (desc.caps & DDSCAPS_ZBUFFER) {
        desc.pixelFormat = {DDPF_ZBUFFER, desc.zBufferBitDepth, 0, 0, 0, 0};
    } else if (primary || !(desc.flags & DDSD_PIXELFORMAT)) {
        desc.pixelFormat = display_->bitsPerPixel == 8 ? format8 : format565;
    }
    const uint32_t bits = desc.pixelFormat.bitCount;
    if (bits != 8 && bits != 16 && bits != 24 && bits != 32) return DDERR_INVALIDPIXELFORMAT;
    if (desc.caps & DDSCAPS_VIDEOMEMORY) {
        const uint64_t bytes = static_cast<uint64_t>(desc.width) *
                               static_cast<uint64_t>(desc.height) * (bits / 8) *
                               (1 + desc.backBufferCount);
        if (bytes + display_->videoMemoryUsed > screen->machine.videoMemory)
            return DDERR_OUTOFVIDEOMEMORY;
    }
    auto surface = std::make_shared<SoftwareSurface>(display_, desc);
    if (primary) {
        screen->primary = surface.get();
        screen->changed = true;
    }
    out = std::move(surface);
    return DD_OK;
}

DDResult SoftwareDisplay::CreatePalette(uint32_t, std::span<const PALETTEENTRY> entries,
                                        std::shared_ptr<IDirectDrawPalette>& out) {
    out.reset();
    if (const DDResult fault = displayFault("CreatePalette")) return fault;
    out = std::make_shared<SoftwarePalette>(entries);
    return DD_OK;
}

DDResult SoftwareDisplay::QueryDirect3D(std::shared_ptr<IDirect3D>& out) {
    out.reset();
    if (const DDResult fault = displayFault("QueryDirect3D")) return fault;
    if (!display_->has3D) return DDERR_NO3D;
    out = direct3DCreate(display_);
    return DD_OK;
}

std::vector<DisplayDriver> displayDrivers() {
    if (!screen->machine.drivers.empty()) return screen->machine.drivers;
    return {{{}, "Primary display", "display", true}};
}

// A level of the display's gamma for an 8-bit component.
uint8_t gammaLevel(const DisplayState& display, size_t channel, uint32_t value) {
    return static_cast<uint8_t>(display.gamma[channel * 256 + value] >> 8);
}

void applyGamma(const DisplayState& display, ScreenPicture& picture) {
    std::array<uint16_t, 64> channels[3];
    for (uint32_t i = 0; i < 64; ++i) {
        const uint32_t five = (i & 31) * 255 / 31, six = i * 255 / 63;
        channels[0][i] = static_cast<uint16_t>(gammaLevel(display, 0, five) >> 3 << 11);
        channels[1][i] = static_cast<uint16_t>(gammaLevel(display, 1, six) >> 2 << 5);
        channels[2][i] = static_cast<uint16_t>(gammaLevel(display, 2, five) >> 3);
    }
    const size_t size = static_cast<size_t>(picture.pitch) * static_cast<size_t>(picture.height);
    screen->corrected.assign(picture.pixels, picture.pixels + size);
    for (size_t i = 0; i + 1 < size; i += 2) {
        uint16_t pixel;
        std::memcpy(&pixel, &screen->corrected[i], 2);
        pixel = channels[0][pixel >> 11] | channels[1][pixel >> 5 & 63] | channels[2][pixel & 31];
        std::memcpy(&screen->corrected[i], &pixel, 2);
    }
    picture.pixels = screen->corrected.data();
}

}  // namespace

// ---- Surfaces ----

SoftwareSurface::SoftwareSurface(std::shared_ptr<DisplayState> display, const DDSURFACEDESC& desc)
    : display_(std::move(display)), desc_(desc) {
    desc_.flags = DDSD_CAPS | DDSD_HEIGHT | DDSD_WIDTH | DDSD_PITCH | DDSD_PIXELFORMAT;
    desc_.surface = nullptr;
    const int padded = (desc_.width + rasterTileSize - 1) / rasterTileSize * rasterTileSize;
    desc_.pitch = padded * pixelSize();
    pixels_.resize(static_cast<size_t>(desc_.pitch) * static_cast<size_t>(desc_.height));
    if (inVideoMemory()) display_->videoMemoryUsed += videoMemorySize();
    display_->surfaces.push_back(this);

    if (desc.backBufferCount > 0) {
        DDSURFACEDESC back = desc;
        back.backBufferCount = 0;
        back.caps = (back.caps & ~DDSCAPS_PRIMARYSURFACE) | DDSCAPS_BACKBUFFER;
        back_ = std::make_shared<SoftwareSurface>(display_, back);
    }
}

SoftwareSurface::~SoftwareSurface() {
    if (!isPlainTexture() || !texels_.empty()) rasterFinish();
    if (inVideoMemory()) display_->videoMemoryUsed -= videoMemorySize();
    std::erase(display_->surfaces, this);
    if (handle_ != 0) display_->textures[handle_ - 1] = nullptr;
    if (screen->primary == this) screen->primary = nullptr;
}

uint32_t SoftwareSurface::videoMemorySize() const {
    return static_cast<uint32_t>(desc_.width) * static_cast<uint32_t>(desc_.height) *
           (desc_.pixelFormat.bitCount / 8);
}

void SoftwareSurface::markChanged() {
    textureChanged_ = true;
    if (screen->primary == this) screen->changed = true;
}

DDResult SoftwareSurface::Lock(const DDRect* area, DDSURFACEDESC& desc, uint32_t) {
    if (const DDResult fault = displayFault(isDepth() ? "LockDepth" : "Lock")) return fault;
    if (lost_) return DDERR_SURFACELOST;
    if (area &&
        (area->left < 0 || area->top < 0 || area->right > desc_.width ||
         area->bottom > desc_.height || area->left >= area->right || area->top >= area->bottom))
        return DDERR_INVALIDRECT;
    if (!isPlainTexture()) rasterFinish();
    ++locks_;
    desc = desc_;
    desc.surface = area ? pixelAt(area->left, area->top) : pixels_.data();
    return DD_OK;
}

DDResult SoftwareSurface::Unlock() {
    if (const DDResult fault = displayFault("Unlock")) return fault;
    if (locks_ == 0) return DDERR_NOTLOCKED;
    --locks_;
    markChanged();
    return DD_OK;
}

DDResult SoftwareSurface::BltFast(int x, int y, IDirectDrawSurface& sourceSurface,
                                  const DDRect& wanted, uint32_t) {
    if (const DDResult fault = displayFault("BltFast")) return fault;
    auto& source = static_cast<SoftwareSurface&>(sourceSurface);
    if (lost_ || source.lost_) return DDERR_SURFACELOST;
    if (source.desc_.pixelFormat.bitCount != desc_.pixelFormat.bitCount ||
        source.isDepth() != isDepth())
        return DDERR_INVALIDPIXELFORMAT;
    rasterFinish();
    // What lies outside either surface is left out.
    DDRect area = wanted;
    const int left = std::max({0, -area.left, -x}), top = std::max({0, -area.top, -y});
    area.left += left, x += left;
    area.top += top, y += top;
    const int width =
        std::min({area.right, source.desc_.width, area.left + desc_.width - x}) - area.left;
    const int height =
        std::min({area.bottom, source.desc_.height, area.top + desc_.height - y}) - area.top;
    if (width <= 0 || height <= 0) return DD_OK;
    // Within one surface, rows that are still to be read must not be written.
    const bool upwards = &source == this && y > area.top;
    for (int i = 0; i < height; ++i) {
        const int row = upwards ? height - 1 - i : i;
        std::memmove(pixelAt(x, y + row), source.pixelAt(area.left, area.top + row),
                     static_cast<size_t>(width * pixelSize()));
    }
    markChanged();
    return DD_OK;
}

DDResult SoftwareSurface::Flip(uint32_t) {
    if (const DDResult fault = displayFault("Flip")) return fault;
    if (!back_) return DDERR_NOTFLIPPABLE;
    if (lost_ || back_->lost_) return DDERR_SURFACELOST;
    if (locks_ > 0 || back_->locks_ > 0) return DDERR_SURFACEBUSY;
    rasterFinish();
    std::swap(pixels_, back_->pixels_);
    markChanged();
    screenShowChanges();
    if (screen->presenter) screen->presenter->pace();
    return DD_OK;
}

DDResult SoftwareSurface::Restore() {
    if (const DDResult fault = displayFault("Restore")) return fault;
    lost_ = false;
    if (back_) back_->lost_ = false;
    return DD_OK;
}

DDResult SoftwareSurface::GetSurfaceDesc(DDSURFACEDESC& desc) {
    if (const DDResult fault = displayFault("GetSurfaceDesc")) return fault;
    desc = desc_;
    return DD_OK;
}

DDResult SoftwareSurface::GetAttachedSurface(uint32_t caps,
                                             std::shared_ptr<IDirectDrawSurface>& out) {
    out.reset();
    if (const DDResult fault = displayFault("GetAttachedSurface")) return fault;
    if (caps & DDSCAPS_BACKBUFFER) out = back_;
    if (caps & DDSCAPS_ZBUFFER) out = depth_;
    return out ? DD_OK : DDERR_NOTFOUND;
}

DDResult SoftwareSurface::AddAttachedSurface(std::shared_ptr<IDirectDrawSurface> attached) {
    if (const DDResult fault = displayFault("AddAttachedSurface")) return fault;
    auto depth = std::dynamic_pointer_cast<SoftwareSurface>(std::move(attached));
    if (!depth || !depth->isDepth() || depth->desc_.width != desc_.width ||
        depth->desc_.height != desc_.height)
        return DDERR_CANNOTATTACHSURFACE;
    rasterFinish();
    depth_ = std::move(depth);
    return DD_OK;
}

DDResult SoftwareSurface::SetPalette(std::shared_ptr<IDirectDrawPalette> palette) {
    if (const DDResult fault = displayFault("SetPalette")) return fault;
    palette_ = std::move(palette);
    markChanged();
    return DD_OK;
}

DDResult SoftwareSurface::GetDeviceGammaRamp(std::span<uint16_t, 768> ramp) {
    if (const DDResult fault = displayFault("GetDeviceGammaRamp")) return fault;
    std::copy(display_->gamma.begin(), display_->gamma.end(), ramp.begin());
    return DD_OK;
}

DDResult SoftwareSurface::SetDeviceGammaRamp(std::span<const uint16_t, 768> ramp) {
    if (const DDResult fault = displayFault("SetDeviceGammaRamp")) return fault;
    std::copy(ramp.begin(), ramp.end(), display_->gamma.begin());
    display_->gammaIsLinear = false;
    screen->changed = true;
    return DD_OK;
}

DDResult SoftwareSurface::QueryDevice(const Guid& id, std::shared_ptr<IDirect3DDevice>& out) {
    out.reset();
    if (const DDResult fault = displayFault("QueryDevice")) return fault;
    return direct3DCreateDevice(id, shared_from_this(), out);
}

DDResult SoftwareSurface::QueryTexture(std::shared_ptr<IDirect3DTexture>& out) {
    out.reset();
    if (const DDResult fault = displayFault("QueryTexture")) return fault;
    if (!(desc_.caps & DDSCAPS_TEXTURE)) return DDERR_INVALIDPARAMS;
    out = shared_from_this();
    return DD_OK;
}

void SoftwareSurface::show(ScreenPresenter& presenter) {
    ScreenPicture picture;
    picture.pixels = pixels_.data();
    picture.pitch = desc_.pitch;
    picture.width = desc_.width;
    picture.height = desc_.height;
    picture.bitsPerPixel = static_cast<int>(desc_.pixelFormat.bitCount);
    std::array<uint32_t, 256> colours{};
    if (picture.bitsPerPixel == 8) {
        const auto entries = paletteEntries(palette_.get());
        for (size_t i = 0; i < colours.size(); ++i)
            colours[i] = static_cast<uint32_t>(gammaLevel(*display_, 0, entries[i].red)) << 16 |
                         static_cast<uint32_t>(gammaLevel(*display_, 1, entries[i].green)) << 8 |
                         gammaLevel(*display_, 2, entries[i].blue);
        picture.palette = colours;
    } else if (!display_->gammaIsLinear) {
        applyGamma(*display_, picture);
    }
    presenter.show(picture);
}

// ---- Textures ----

DDResult SoftwareSurface::GetHandle(IDirect3DDevice&, D3DTEXTUREHANDLE& out) {
    out = 0;
    if (const DDResult fault = displayFault("GetHandle")) return fault;
    auto powerOfTwo = [](int side) { return (side & (side - 1)) == 0; };
    if (!powerOfTwo(desc_.width) || !powerOfTwo(desc_.height)) return D3DERR_TEXTURE_NO_SUPPORT;
    if (handle_ == 0) {
        auto& textures = display_->textures;
        const auto place = std::find(textures.begin(), textures.end(), nullptr);
        handle_ = static_cast<D3DTEXTUREHANDLE>(place - textures.begin()) + 1;
        if (place == textures.end())
            textures.push_back(this);
        else
            *place = this;
    }
    out = handle_;
    return DD_OK;
}

DDResult SoftwareSurface::Load(IDirect3DTexture& sourceTexture) {
    if (const DDResult fault = displayFault("Load")) return fault;
    auto& source = static_cast<SoftwareSurface&>(sourceTexture);
    if (source.desc_.width != desc_.width || source.desc_.height != desc_.height ||
        source.desc_.pixelFormat.bitCount != desc_.pixelFormat.bitCount)
        return D3DERR_TEXTURE_LOAD_FAILED;
    if (lost_) return DDERR_SURFACELOST;
    pixels_ = source.pixels_;
    if (source.palette_) palette_ = source.palette_;
    markChanged();
    return DD_OK;
}

DDResult SoftwareSurface::Unload() { return displayFault("Unload"); }

namespace {

// A channel of a pixel as a byte; one that doesn't exist is full.
uint32_t channelByte(uint32_t pixel, uint32_t mask) {
    if (mask == 0) return 255;
    const uint32_t most = mask / (mask & -mask), value = (pixel & mask) / (mask & -mask);
    return (value * 255 + most / 2) / most;
}

}  // namespace

void SoftwareSurface::makeTexture() {
    // Lists on their way still draw with the old texels.
    if (!texels_.empty()) rasterFinish();
    const size_t width = static_cast<size_t>(desc_.width);
    const size_t height = static_cast<size_t>(desc_.height);
    const size_t stride = width + 1, pixelSize = desc_.pixelFormat.bitCount / 8;
    texels_.resize(stride * (height + 1));
    const DDPIXELFORMAT& format = desc_.pixelFormat;

    // Small formats have few different pixels, which are translated once.
    std::vector<uint32_t> colours;
    auto translate = [&format](uint32_t pixel) {
        return (channelByte(pixel, format.alphaMask) << 24 |
                channelByte(pixel, format.redMask) << 16 |
                channelByte(pixel, format.greenMask) << 8 | channelByte(pixel, format.blueMask)) ^
               0x80808080;
    };
    if (pixelSize == 1)
        for (const PALETTEENTRY& entry : paletteEntries(palette_.get()))
            colours.push_back((0xFF000000 | static_cast<uint32_t>(entry.red) << 16 |
                               static_cast<uint32_t>(entry.green) << 8 | entry.blue) ^
                              0x80808080);
    for (size_t y = 0; y < height; ++y) {
        const uint8_t* row = pixels_.data() + y * static_cast<size_t>(desc_.pitch);
        uint32_t* texels = texels_.data() + y * stride;
        for (size_t x = 0; x < width; ++x) {
            uint32_t pixel = 0;
            std::memcpy(&pixel, row + x * pixelSize, pixelSize);
            texels[x] = colours.empty() ? translate(pixel) : colours[pixel];
        }
        texels[width] = texels[0];
    }
    std::copy_n(texels_.begin(), stride, texels_.begin() + static_cast<ptrdiff_t>(stride * height));
    texture_ = {texels_.data(), desc_.width, desc_.height, static_cast<int>(stride)};
    textureChanged_ = false;
}

const RasterTexture& SoftwareSurface::texture() {
    if (textureChanged_) makeTexture();
    return texture_;
}

DisplayState::DisplayState() {
    for (size_t i = 0; i < gamma.size(); ++i) gamma[i] = static_cast<uint16_t>((i & 255) * 257);
}

// ---- Drivers, presenter, tests ----

DDResult DirectDrawEnumerateA(const DDEnumCallback& callback) {
    if (const DDResult fault = displayFault("DirectDrawEnumerateA")) return fault;
    for (const DisplayDriver& driver : displayDrivers()) {
        const bool primary = driver.id == Guid{};
        if (!callback(primary ? nullptr : &driver.id, driver.description, driver.name)) break;
    }
    return DD_OK;
}

DDResult DirectDrawCreate(const Guid* id, std::shared_ptr<IDirectDraw>& out) {
    out.reset();
    if (const DDResult fault = displayFault("DirectDrawCreate")) return fault;
    for (const DisplayDriver& driver : displayDrivers())
        if (driver.id == (id ? *id : Guid{})) {
            out = std::make_shared<SoftwareDisplay>(driver);
            return DD_OK;
        }
    return DDERR_NOTFOUND;
}

void screenSetPresenter(ScreenPresenter* presenter) {
    screen->presenter = presenter;
    screen->changed = true;
    const auto display = screen->display.lock();
    if (presenter && display) presenter->setMode(display->width, display->height);
}

void screenShowChanges(bool always) {
    if (!screen->presenter || !screen->primary || !(screen->changed || always)) return;
    screen->changed = false;
    screen->primary->show(*screen->presenter);
}

void displaySetMachine(const DisplayMachine& machine) {
    rasterSetThreads(machine.threads);
    screen->machine = machine;
}

void displayLoseSurfaces() {
    if (const auto display = screen->display.lock())
        for (SoftwareSurface* surface : display->surfaces) surface->lose();
}

void displayFailCalls(std::string_view operation, DDResult result, int times, int skip) {
    screen->faults.push_back({std::string(operation), result, times, skip});
}

void displayResetMachine() {
    displaySetMachine({});
    screen->faults.clear();
    direct3DSetDevices({direct3DStandardDevice()});
    direct3DSetTextureFormats(direct3DStandardTextureFormats());
}

DDResult displayFault(std::string_view operation) {
    for (Fault& fault : screen->faults) {
        if (fault.operation != operation || fault.times <= 0) continue;
        if (fault.skip > 0) {
            --fault.skip;
            continue;
        }
        --fault.times;
        return fault.result;
    }
    return DD_OK;
}
