// The surfaces behind directdraw.h, as the 3D device sees them.
#pragma once

#include "platform/direct3d.h"
#include "platform/rastertile.h"

struct DisplayState;

// Rows are padded to whole tiles, and those of a depth surface hold floats.
class SoftwareSurface final : public IDirectDrawSurface,
                              public IDirect3DTexture,
                              public std::enable_shared_from_this<SoftwareSurface> {
public:
    SoftwareSurface(std::shared_ptr<DisplayState> display, const DDSURFACEDESC& desc);
    ~SoftwareSurface() override;

    DDResult Lock(const DDRect* area, DDSURFACEDESC& desc, uint32_t flags) override;
    DDResult Unlock() override;
    DDResult BltFast(int x, int y, IDirectDrawSurface& source, const DDRect& area,
                     uint32_t flags) override;
    DDResult Flip(uint32_t flags) override;
    DDResult Restore() override;
    DDResult GetSurfaceDesc(DDSURFACEDESC& desc) override;
    DDResult GetAttachedSurface(uint32_t caps, std::shared_ptr<IDirectDrawSurface>& out) override;
    DDResult AddAttachedSurface(std::shared_ptr<IDirectDrawSurface> attached) override;
    DDResult SetPalette(std::shared_ptr<IDirectDrawPalette> palette) override;
    DDResult GetDeviceGammaRamp(std::span<uint16_t, 768> ramp) override;
    DDResult SetDeviceGammaRamp(std::span<const uint16_t, 768> ramp) override;
    DDResult QueryDevice(const Guid& device, std::shared_ptr<IDirect3DDevice>& out) override;
    DDResult QueryTexture(std::shared_ptr<IDirect3DTexture>& out) override;

    DDResult GetHandle(IDirect3DDevice& device, D3DTEXTUREHANDLE& out) override;
    DDResult Load(IDirect3DTexture& source) override;
    DDResult Unload() override;

    bool isDepth() const { return (desc_.caps & DDSCAPS_ZBUFFER) != 0; }
    bool isPlainTexture() const { return (desc_.caps & DDSCAPS_TEXTURE) != 0; }
    bool isLost() const { return lost_; }
    void lose() { lost_ = inVideoMemory(); }
    const DDSURFACEDESC& desc() const { return desc_; }
    const std::shared_ptr<SoftwareSurface>& depth() const { return depth_; }
    const std::shared_ptr<DisplayState>& display() const { return display_; }
    uint8_t* pixels() { return pixels_.data(); }
    bool hasTextureAlpha() const { return desc_.pixelFormat.alphaMask != 0; }
    // The picture in the form of the drawing loops, made anew when it changed.
    const RasterTexture& texture();
    void markChanged();
    void show(ScreenPresenter& presenter);

private:
    int pixelSize() const {  // bytes
        return isDepth() ? int{sizeof(float)} : static_cast<int>(desc_.pixelFormat.bitCount / 8);
    }
    uint8_t* pixelAt(int x, int y) {
        return pixels_.data() + static_cast<ptrdiff_t>(y) * desc_.pitch +
               static_cast<ptrdiff_t>(x) * pixelSize();
    }
    bool inVideoMemory() const { return (desc_.caps & DDSCAPS_VIDEOMEMORY) != 0; }
    uint32_t videoMemorySize() const;
    void makeTexture();

    std::shared_ptr<DisplayState> display_;
    DDSURFACEDESC desc_;
    std::vector<uint8_t> pixels_;
    std::shared_ptr<SoftwareSurface> back_, depth_;
    std::shared_ptr<IDirectDrawPalette> palette_;
    int locks_ = 0;
    bool lost_ = false;

    std::vector<uint32_t> texels_;
    RasterTexture texture_;
    bool textureChanged_ = true;
    D3DTEXTUREHANDLE handle_ = 0;
};

// What all objects of one driver share.
struct DisplayState {
    int width = 640, height = 480, bitsPerPixel = 16;
    uint32_t videoMemoryUsed = 0;
    bool has3D = true;
    std::vector<SoftwareSurface*> surfaces;
    std::vector<SoftwareSurface*> textures;  // by handle - 1
    std::array<uint16_t, 768> gamma;
    bool gammaIsLinear = true;
    std::vector<uint32_t> materials;  // colours 0x00RRGGBB by handle - 1

    DisplayState();
};

std::shared_ptr<IDirect3D> direct3DCreate(std::shared_ptr<DisplayState> display);
DDResult direct3DCreateDevice(const Guid& id, std::shared_ptr<SoftwareSurface> target,
                              std::shared_ptr<IDirect3DDevice>& out);

// The failure that a test wants of this operation, or DD_OK.
DDResult displayFault(std::string_view operation);
