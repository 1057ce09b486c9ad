#include "platform/direct3d.h"

#include "base/state.h"
#include "platform/rasteriser.h"
#include "platform/surface.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

struct Devices {
    std::vector<D3DDeviceRow> devices{direct3DStandardDevice()};
    std::vector<DDPIXELFORMAT> textureFormats = direct3DStandardTextureFormats();
};

ProgramState<Devices> devices;

// ---- Execute buffers ----

// Memory for execute buffers. A buffer is made and dropped for every batch, and fresh memory would
// cost as much as filling it, so it is used again once nothing is drawn from it any more.
struct BufferMemory {
    struct alignas(64) Line {  // of the cache: no vertex lies across two
        uint8_t bytes[64];
    };
    std::unique_ptr<Line[]> lines;
    size_t size = 0;
    uint8_t* bytes() const { return lines[0].bytes; }
};

class BufferPool {
public:
    std::shared_ptr<BufferMemory> take(size_t size) {
        for (auto& memory : pool_)
            if (memory.use_count() == 1 && memory->size >= size) return memory;
        std::erase_if(pool_, [](const auto& memory) { return memory.use_count() == 1; });
        using Line = BufferMemory::Line;
        const size_t lines = std::max<size_t>(size + size / 4, 1 << 16) / sizeof(Line) + 1;
        auto memory = std::make_shared<BufferMemory>(
            BufferMemory{std::unique_ptr<Line[]>(new Line[lines]), lines * sizeof(Line)});
        pool_.push_back(memory);
        return memory;
    }

private:
    std::vector<std::shared_ptr<BufferMemory>> pool_;
};

class ExecuteBuffer final : public IDirect3DExecuteBuffer {
public:
    ExecuteBuffer(std::shared_ptr<BufferMemory> memory, uint32_t size)
        : memory_(std::move(memory)), size_(size) {}

    DDResult Lock(D3DEXECUTEBUFFERDESC& desc) override {
        if (const DDResult fault = displayFault("LockExecuteBuffer")) return fault;
        if (locked_) return D3DERR_EXECUTE_LOCKED;
        if (memory_.use_count() > idleOwners) rasterFinish();  // it may still be read
        locked_ = true;
        desc.flags = D3DDEB_BUFSIZE;
        desc.bufferSize = size_;
        desc.data = memory_->bytes();
        return DD_OK;
    }
    DDResult Unlock() override {
        if (const DDResult fault = displayFault("UnlockExecuteBuffer")) return fault;
        if (!locked_) return D3DERR_EXECUTE_NOT_LOCKED;
        locked_ = false;
        return DD_OK;
    }
    DDResult SetExecuteData(const D3DEXECUTEDATA& data) override {
        if (const DDResult fault = displayFault("SetExecuteData")) return fault;
        const uint64_t vertexEnd =
            data.vertexOffset + uint64_t{data.vertexCount} * sizeof(D3DTLVERTEX);
        const uint64_t instructionEnd = uint64_t{data.instructionOffset} + data.instructionLength;
        if (vertexEnd > size_ || instructionEnd > size_ || data.vertexOffset % 4 != 0 ||
            data.instructionOffset % 4 != 0)
            return DDERR_INVALIDPARAMS;
        data_ = data;
        return DD_OK;
    }

    bool locked() const { return locked_; }
    const std::shared_ptr<BufferMemory>& memory() const { return memory_; }
    std::span<const D3DTLVERTEX> vertices() const {
        return {reinterpret_cast<const D3DTLVERTEX*>(memory_->bytes() + data_.vertexOffset),
                data_.vertexCount};
    }
    std::span<const uint8_t> instructions() const {
        return {memory_->bytes() + data_.instructionOffset, data_.instructionLength};
    }

private:
    static constexpr int idleOwners = 2;  // this buffer and the pool

    std::shared_ptr<BufferMemory> memory_;
    uint32_t size_;
    D3DEXECUTEDATA data_;
    bool locked_ = false;
};

// ---- Render states ----

class RenderStates {
public:
    RenderStates() {
        values_[D3DRENDERSTATE_TEXTUREPERSPECTIVE] = 1;
        values_[D3DRENDERSTATE_ZENABLE] = 1;
        values_[D3DRENDERSTATE_FILLMODE] = D3DFILL_SOLID;
        values_[D3DRENDERSTATE_SHADEMODE] = D3DSHADE_GOURAUD;
        values_[D3DRENDERSTATE_ZWRITEENABLE] = 1;
        values_[D3DRENDERSTATE_TEXTUREMAG] = D3DFILTER_NEAREST;
        values_[D3DRENDERSTATE_SRCBLEND] = D3DBLEND_ONE;
        values_[D3DRENDERSTATE_DESTBLEND] = D3DBLEND_ZERO;
        values_[D3DRENDERSTATE_TEXTUREMAPBLEND] = D3DTBLEND_MODULATE;
        values_[D3DRENDERSTATE_ZFUNC] = D3DCMP_LESSEQUAL;
        values_[D3DRENDERSTATE_ALPHAFUNC] = D3DCMP_ALWAYS;
    }

    void set(uint32_t state, uint32_t value) {
        if (state < values_.size()) values_[state] = value;
    }
    uint32_t operator[](D3DRENDERSTATETYPE state) const { return values_[state]; }
    RasterState forDrawing(const DisplayState& display) const;

private:
    std::array<uint32_t, 64> values_{};
};

RasterState RenderStates::forDrawing(const DisplayState& display) const {
    const RenderStates& value = *this;
    RasterState state;
    const uint32_t handle = value[D3DRENDERSTATE_TEXTUREHANDLE];
    if (handle > 0 && handle <= display.textures.size() && display.textures[handle - 1]) {
        SoftwareSurface& texture = *display.textures[handle - 1];
        if (!rasterIsResting()) state.texture = texture.texture();
        state.filter = value[D3DRENDERSTATE_TEXTUREMAG] == D3DFILTER_NEAREST ? RasterFilter::nearest
                                                                             : RasterFilter::linear;
        state.textureAlphaOnly = value[D3DRENDERSTATE_TEXTUREMAPBLEND] == D3DTBLEND_MODULATE &&
                                 texture.hasTextureAlpha();
    }
    const uint32_t source = value[D3DRENDERSTATE_SRCBLEND];
    const bool overInverse =
        source == D3DBLEND_BOTHSRCALPHA ||
        (source == D3DBLEND_SRCALPHA && value[D3DRENDERSTATE_DESTBLEND] == D3DBLEND_INVSRCALPHA);
    state.perspective = value[D3DRENDERSTATE_TEXTUREPERSPECTIVE] != 0;
    state.flat = value[D3DRENDERSTATE_SHADEMODE] == D3DSHADE_FLAT;
    state.blend = value[D3DRENDERSTATE_ALPHABLENDENABLE] != 0 && overInverse;
    state.alphaTest = value[D3DRENDERSTATE_ALPHATESTENABLE] != 0 &&
                      value[D3DRENDERSTATE_ALPHAFUNC] == D3DCMP_NOTEQUAL;
    state.alphaReference = static_cast<uint8_t>(value[D3DRENDERSTATE_ALPHAREF]);
    state.depthTest =
        value[D3DRENDERSTATE_ZENABLE] != 0 && value[D3DRENDERSTATE_ZFUNC] != D3DCMP_ALWAYS;
    state.depthWrite =
        value[D3DRENDERSTATE_ZENABLE] != 0 && value[D3DRENDERSTATE_ZWRITEENABLE] != 0;
    state.fog = value[D3DRENDERSTATE_FOGENABLE] != 0;
    state.fogColour = value[D3DRENDERSTATE_FOGCOLOR];
    state.dither = value[D3DRENDERSTATE_DITHERENABLE] != 0;
    return state;
}

// ---- Device ----

class Viewport;

class Device final : public IDirect3DDevice, public std::enable_shared_from_this<Device> {
public:
    explicit Device(std::shared_ptr<SoftwareSurface> target) : target_(std::move(target)) {}
    ~Device() override {
        if (inScene_) rasterCloseScene();
        rasterFinish();
    }

    DDResult EnumTextureFormats(
        const std::function<bool(const DDSURFACEDESC& format)>& callback) override;
    DDResult AddViewport(std::shared_ptr<IDirect3DViewport> viewport) override;
    DDResult BeginScene() override;
    DDResult EndScene() override;
    DDResult CreateExecuteBuffer(const D3DEXECUTEBUFFERDESC& desc,
                                 std::shared_ptr<IDirect3DExecuteBuffer>& out) override;
    DDResult Execute(IDirect3DExecuteBuffer& buffer, IDirect3DViewport& viewport,
                     uint32_t flags) override;
    DDResult clear(std::span<const D3DRECT> rects, uint32_t flags, uint32_t colour);

private:
    bool targetIsLost() const {
        return target_->isLost() || (target_->depth() && target_->depth()->isLost());
    }
    RasterTarget rasterTarget() const;
    bool translate(std::span<const uint8_t> instructions);

    std::shared_ptr<SoftwareSurface> target_;
    BufferPool buffers_;
    RenderStates states_;
    RasterList list_;
    bool inScene_ = false;
};

class Viewport final : public IDirect3DViewport {
public:
    explicit Viewport(std::shared_ptr<DisplayState> display) : display_(std::move(display)) {}

    DDResult SetViewport(const D3DVIEWPORT& viewport) override {
        if (const DDResult fault = displayFault("SetViewport")) return fault;
        if (viewport.width <= 0 || viewport.height <= 0) return DDERR_INVALIDPARAMS;
        area_ = viewport;
        return DD_OK;
    }
    DDResult SetBackground(D3DMATERIALHANDLE material) override {
        if (const DDResult fault = displayFault("SetBackground")) return fault;
        if (material == 0 || material > display_->materials.size()) return DDERR_INVALIDPARAMS;
        background_ = display_->materials[material - 1];
        return DD_OK;
    }
    DDResult Clear(std::span<const D3DRECT> rects, uint32_t flags) override {
        if (const DDResult fault = displayFault("Clear")) return fault;
        const auto device = device_.lock();
        return device ? device->clear(rects, flags, background_) : DDERR_INVALIDPARAMS;
    }

    void setDevice(std::weak_ptr<Device> device) { device_ = std::move(device); }
    const D3DVIEWPORT& area() const { return area_; }

private:
    std::shared_ptr<DisplayState> display_;
    std::weak_ptr<Device> device_;
    D3DVIEWPORT area_;
    uint32_t background_ = 0;
};

DDResult Device::EnumTextureFormats(
    const std::function<bool(const DDSURFACEDESC& format)>& callback) {
    if (const DDResult fault = displayFault("EnumTextureFormats")) return fault;
    for (const DDPIXELFORMAT& format : devices->textureFormats) {
        DDSURFACEDESC desc;
        desc.flags = DDSD_CAPS | DDSD_PIXELFORMAT;
        desc.caps = DDSCAPS_TEXTURE;
        desc.pixelFormat = format;
        if (!callback(desc)) break;
    }
    return DD_OK;
}

DDResult Device::AddViewport(std::shared_ptr<IDirect3DViewport> viewport) {
    if (const DDResult fault = displayFault("AddViewport")) return fault;
    const auto own = std::dynamic_pointer_cast<Viewport>(std::move(viewport));
    if (!own) return DDERR_INVALIDPARAMS;
    own->setDevice(weak_from_this());
    return DD_OK;
}

DDResult Device::BeginScene() {
    if (const DDResult fault = displayFault("BeginScene")) return fault;
    if (inScene_) return D3DERR_SCENE_IN_SCENE;
    if (targetIsLost()) return DDERR_SURFACELOST;
    inScene_ = true;
    rasterOpenScene();
    return DD_OK;
}

DDResult Device::EndScene() {
    if (const DDResult fault = displayFault("EndScene")) return fault;
    if (!inScene_) return D3DERR_SCENE_NOT_IN_SCENE;
    inScene_ = false;
    rasterCloseScene();
    return DD_OK;
}

DDResult Device::CreateExecuteBuffer(const D3DEXECUTEBUFFERDESC& desc,
                                     std::shared_ptr<IDirect3DExecuteBuffer>& out) {
    out.reset();
    if (const DDResult fault = displayFault("CreateExecuteBuffer")) return fault;
    if (desc.bufferSize == 0) return DDERR_INVALIDPARAMS;
    out = std::make_shared<ExecuteBuffer>(buffers_.take(desc.bufferSize), desc.bufferSize);
    return DD_OK;
}

RasterTarget Device::rasterTarget() const {
    RasterTarget target;
    target.colour = reinterpret_cast<uint16_t*>(target_->pixels());
    if (target_->depth()) target.depth = reinterpret_cast<float*>(target_->depth()->pixels());
    target.pitch = target_->desc().pitch / 2;
    target.right = target_->desc().width;
    target.bottom = target_->desc().height;
    return target;
}

size_t elementSize(uint8_t opcode) {
    switch (opcode) {
        case D3DOP_POINT:
            return sizeof(D3DPOINT);
        case D3DOP_LINE:
            return sizeof(D3DLINE);
        case D3DOP_TRIANGLE:
            return sizeof(D3DTRIANGLE);
        case D3DOP_PROCESSVERTICES:
            return sizeof(D3DPROCESSVERTICES);
        case D3DOP_STATERENDER:
        case D3DOP_STATELIGHT:
        case D3DOP_STATETRANSFORM:
            return sizeof(D3DSTATE);
        default:
            return 0;
    }
}

// Turns instructions into commands for the rasteriser. The stream comes from the game's own lists,
// but a wrong length must not lead outside of it.
bool Device::translate(std::span<const uint8_t> instructions) {
    int state = -1;  // of list_.states, when the last one is still right
    auto add = [&](RasterCommand::Kind kind, const void* elements, int count) {
        if (count == 0) return;
        if (state < 0) {
            state = static_cast<int>(list_.states.size());
            list_.states.push_back(states_.forDrawing(*target_->display()));
        }
        list_.commands.push_back({kind, static_cast<uint8_t>(states_[D3DRENDERSTATE_FILLMODE]),
                                  static_cast<uint32_t>(state), count, elements});
    };
    for (size_t offset = 0; offset + sizeof(D3DINSTRUCTION) <= instructions.size();) {
        D3DINSTRUCTION instruction;
        std::memcpy(&instruction, &instructions[offset], sizeof instruction);
        offset += sizeof instruction;
        const size_t length = size_t{instruction.size} * instruction.count;
        if (length > instructions.size() - offset) return false;
        const uint8_t* elements = instructions.data() + offset;
        offset += length;

        if (instruction.count > 0 && instruction.size != elementSize(instruction.opcode))
            return false;
        switch (instruction.opcode) {
            case D3DOP_POINT:
                add(RasterCommand::points, elements, instruction.count);
                break;
            case D3DOP_LINE:
                add(RasterCommand::lines, elements, instruction.count);
                break;
            case D3DOP_TRIANGLE:
                add(RasterCommand::triangles, elements, instruction.count);
                break;
            case D3DOP_STATERENDER:
                for (size_t at = 0; at < length; at += sizeof(D3DSTATE)) {
                    D3DSTATE change;
                    std::memcpy(&change, elements + at, sizeof change);
                    states_.set(change.type, change.value);
                }
                state = -1;
                break;
            case D3DOP_STATELIGHT:
            case D3DOP_STATETRANSFORM:
            case D3DOP_PROCESSVERTICES:
                break;  // the vertices come lit and transformed
            case D3DOP_EXIT:
                return true;
            default:
                return false;
        }
    }
    return true;
}

DDResult Device::Execute(IDirect3DExecuteBuffer& executeBuffer, IDirect3DViewport& viewport,
                         uint32_t) {
    if (const DDResult fault = displayFault("Execute")) return fault;
    auto& buffer = static_cast<ExecuteBuffer&>(executeBuffer);
    if (!inScene_) return D3DERR_SCENE_NOT_IN_SCENE;
    if (buffer.locked()) return D3DERR_EXECUTE_LOCKED;
    if (targetIsLost()) return DDERR_SURFACELOST;
    list_.target = rasterTarget();
    const D3DVIEWPORT& area = static_cast<Viewport&>(viewport).area();
    list_.target.left = std::clamp(area.x, 0, list_.target.right);
    list_.target.top = std::clamp(area.y, 0, list_.target.bottom);
    list_.target.right = std::clamp(area.x + area.width, list_.target.left, list_.target.right);
    list_.target.bottom = std::clamp(area.y + area.height, list_.target.top, list_.target.bottom);
    list_.vertices = buffer.vertices();
    list_.memory = buffer.memory();
    const bool understood = translate(buffer.instructions());
    rasterDraw(list_);
    return understood ? DD_OK : D3DERR_EXECUTE_FAILED;
}

DDResult Device::clear(std::span<const D3DRECT> rects, uint32_t flags, uint32_t colour) {
    if (targetIsLost()) return DDERR_SURFACELOST;
    list_.target = rasterTarget();
    list_.vertices = {};
    for (const D3DRECT& rect : rects)
        list_.clear.rects.push_back({std::max(rect.x1, 0), std::max(rect.y1, 0),
                                     std::min(rect.x2, list_.target.right),
                                     std::min(rect.y2, list_.target.bottom)});
    list_.clear.clearColour = (flags & D3DCLEAR_TARGET) != 0;
    list_.clear.clearDepth = (flags & D3DCLEAR_ZBUFFER) != 0;
    list_.clear.colour = static_cast<uint16_t>((colour >> 8 & 0xF800) | (colour >> 5 & 0x7E0) |
                                               (colour >> 3 & 0x1F));
    rasterDraw(list_);
    return DD_OK;
}

// ---- The rest ----

class Material final : public IDirect3DMaterial {
public:
    explicit Material(std::shared_ptr<DisplayState> display) : display_(std::move(display)) {}

    DDResult SetMaterial(const D3DMATERIAL& material) override {
        if (const DDResult fault = displayFault("SetMaterial")) return fault;
        auto byte = [](float part) {
            return static_cast<uint32_t>(std::lround(std::clamp(part, 0.0f, 1.0f) * 255));
        };
        colour_ = byte(material.diffuse.red) << 16 | byte(material.diffuse.green) << 8 |
                  byte(material.diffuse.blue);
        return DD_OK;
    }
    DDResult GetHandle(IDirect3DDevice&, D3DMATERIALHANDLE& out) override {
        out = 0;
        if (const DDResult fault = displayFault("GetMaterialHandle")) return fault;
        const auto place =
            std::find(display_->materials.begin(), display_->materials.end(), colour_);
        out = static_cast<D3DMATERIALHANDLE>(place - display_->materials.begin()) + 1;
        if (place == display_->materials.end()) display_->materials.push_back(colour_);
        return DD_OK;
    }

private:
    std::shared_ptr<DisplayState> display_;
    uint32_t colour_ = 0;
};

class Direct3D final : public IDirect3D {
public:
    explicit Direct3D(std::shared_ptr<DisplayState> display) : display_(std::move(display)) {}

    DDResult EnumDevices(const D3DEnumCallback& callback) override {
        if (const DDResult fault = displayFault("EnumDevices")) return fault;
        for (const D3DDeviceRow& row : devices->devices)
            if (!callback(row.id, row.description, row.name, row.hardware, row.emulation)) break;
        return DD_OK;
    }
    DDResult CreateViewport(std::shared_ptr<IDirect3DViewport>& out) override {
        out.reset();
        if (const DDResult fault = displayFault("CreateViewport")) return fault;
        out = std::make_shared<Viewport>(display_);
        return DD_OK;
    }
    DDResult CreateMaterial(std::shared_ptr<IDirect3DMaterial>& out) override {
        out.reset();
        if (const DDResult fault = displayFault("CreateMaterial")) return fault;
        out = std::make_shared<Material>(display_);
        return DD_OK;
    }

private:
    std::shared_ptr<DisplayState> display_;
};

}  // namespace

std::shared_ptr<IDirect3D> direct3DCreate(std::shared_ptr<DisplayState> display) {
    return std::make_shared<Direct3D>(std::move(display));
}

DDResult direct3DCreateDevice(const Guid& id, std::shared_ptr<SoftwareSurface> target,
                              std::shared_ptr<IDirect3DDevice>& out) {
    const bool known = std::any_of(devices->devices.begin(), devices->devices.end(),
                                   [&](const D3DDeviceRow& row) { return row.id == id; });
    if (!known) return DDERR_NOTFOUND;
    if (!(target->desc().caps & DDSCAPS_3DDEVICE) || target->desc().pixelFormat.bitCount != 16)
        return DDERR_INVALIDPIXELFORMAT;
    out = std::make_shared<Device>(std::move(target));
    return DD_OK;
}

D3DDeviceRow direct3DStandardDevice() {
    D3DDEVICEDESC able;
    able.dwFlags = D3DDD_LINECAPS | D3DDD_TRICAPS;
    able.dwColorModel = D3DCOLOR_RGB;
    able.triangles.dwRasterCaps = D3DPRASTERCAPS_DITHER | D3DPRASTERCAPS_FOGVERTEX;
    able.triangles.dwShadeCaps =
        D3DPSHADECAPS_ALPHAFLATBLEND | D3DPSHADECAPS_ALPHAGOURAUDBLEND | D3DPSHADECAPS_FOGGOURAUD;
    able.triangles.dwTextureCaps = D3DPTEXTURECAPS_PERSPECTIVE;
    able.triangles.dwSrcBlendCaps = D3DPBLENDCAPS_SRCALPHA;
    able.triangles.dwDestBlendCaps = D3DPBLENDCAPS_INVSRCALPHA;
    able.triangles.dwAlphaCmpCaps = D3DPCMPCAPS_NOTEQUAL;
    able.dwDeviceZBufferBitDepth = DDBD_16;
    able.dwMaxVertexCount = 65535;  // vertices are numbered with 16 bits
    return {{{1, 0, 0, 0}}, "Software rasteriser", "raster", able, {}};
}

std::vector<DDPIXELFORMAT> direct3DStandardTextureFormats() {
    return {{DDPF_RGB, 16, 0xF800, 0x07E0, 0x001F, 0},
            {DDPF_RGB | DDPF_ALPHAPIXELS, 16, 0x7C00, 0x03E0, 0x001F, 0x8000},
            {DDPF_RGB | DDPF_ALPHAPIXELS, 16, 0x0F00, 0x00F0, 0x000F, 0xF000}};
}

void direct3DSetDevices(std::vector<D3DDeviceRow> rows) { devices->devices = std::move(rows); }
void direct3DSetTextureFormats(std::vector<DDPIXELFORMAT> formats) {
    devices->textureFormats = std::move(formats);
}
