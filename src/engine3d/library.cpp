#include "engine3d/library.h"

#include "base/state.h"
#include "engine3d/light.h"
#include "engine3d/object.h"
#include "engine3d/poly.h"
#include "engine3d/sprite.h"
#include "engine3d/texture.h"
#include "Wbx/color.h"

#include <bit>
#include <cstdarg>
#include <cstdio>
#include <ctime>
#include <utility>

namespace {

struct Library {
    ObjectFileHooks files;
    ObjectImageLoader image, rawImage;
    ObjectAlphaImageLoader alphaImage;
    std::function<void(std::string_view)> sink;
    std::function<int32_t()> ticks;
    int tickRate = 1000;
    ObjectLibServices services;
};

ProgramState<Library> library;

uint32_t readBigEndian(ObjectFile file, int bytes) {
    uint32_t value = 0;
    while (bytes-- > 0) value = value << 8 | objectReadU8(file);
    return value;
}

void writeBigEndian(ObjectFile file, uint32_t value, int bytes) {
    while (bytes-- > 0) objectWriteU8(file, static_cast<int>(value >> (8 * bytes)));
}

}  // namespace

int objectLibInit() {
    int failures = 0;
    const auto start = [&failures](int result, ObjectLibFailure bit) {
        if (result == 0) failures |= bit;
    };
    start(colorInit(), objectLibColourFailed);
    start(lightModuleInit(), objectLibLightsFailed);
    start(textureInit(), objectLibTexturesFailed);
    start(polyInit(), objectLibPolygonsFailed);
    start(objectModuleInit(), objectLibObjectsFailed);
    start(spriteModuleCheck(), objectLibSpritesFailed);
    return failures;
}

void objectLibShutdown() {
    spriteModuleShutdown();
    objectModuleShutdown();
    polyShutdown();
    textureProfileReset();
    colorFreeShadeTables();
    lightModuleShutdown();
}

std::string objectLibErrorText(int failures) {
    std::string text;
    if (failures & objectLibColourFailed) text += colorGetErrorText();
    if (failures & objectLibLightsFailed) text += lightModuleErrorText();
    if (failures & objectLibTexturesFailed) text += textureErrorText();
    if (failures & objectLibPolygonsFailed) text += polyGetErrorText();
    if (failures & objectLibObjectsFailed) text += objectModuleErrorText();
    return text.empty() ? "No errors\n" : text;
}

void objectSetFileHooks(ObjectFileHooks hooks) { library->files = std::move(hooks); }

ObjectFile objectFileOpen(std::string_view name, int mode) {
    const auto& open = library->files.open;
    return open ? open(name, mode) : nullptr;
}

void objectFileClose(ObjectFile file) {
    if (library->files.close) library->files.close(file);
}

int objectFileRead(ObjectFile file, void* buffer, int count) {
    const auto& read = library->files.read;
    return read ? read(file, buffer, count) : 0;
}

int objectFileSeek(ObjectFile file, long offset, ObjectSeek origin) {
    const auto& seek = library->files.seek;
    return seek ? seek(file, offset, origin) : 0;
}

int objectFileWrite(ObjectFile file, const void* buffer, int count) {
    const auto& write = library->files.write;
    return write ? write(file, buffer, count) : 0;
}

long objectFileTell(ObjectFile file) { return library->files.tell ? library->files.tell(file) : 0; }

bool objectFileReadWhole(std::string_view name, std::vector<uint8_t>& bytes) {
    bytes.clear();
    const ObjectFile file = objectFileOpen(name, objectFileBinary);
    if (!file) return false;
    uint8_t block[16384];
    for (int got; (got = objectFileRead(file, block, sizeof block)) > 0;)
        bytes.insert(bytes.end(), block, block + got);
    objectFileClose(file);
    return true;
}

uint8_t objectReadU8(ObjectFile file) {
    uint8_t value = 0;
    objectFileRead(file, &value, 1);
    return value;
}

uint16_t objectReadU16BE(ObjectFile file) { return static_cast<uint16_t>(readBigEndian(file, 2)); }

uint32_t objectReadU32BE(ObjectFile file) { return readBigEndian(file, 4); }

float objectReadFloatBE(ObjectFile file) { return std::bit_cast<float>(readBigEndian(file, 4)); }

void objectWriteU8(ObjectFile file, int value) {
    const auto byte = static_cast<uint8_t>(value);
    objectFileWrite(file, &byte, 1);
}

void objectWriteU16BE(ObjectFile file, int value) {
    writeBigEndian(file, static_cast<uint32_t>(value), 2);
}

void objectWriteU32BE(ObjectFile file, uint32_t value) { writeBigEndian(file, value, 4); }

void objectWriteFloatBE(ObjectFile file, float value) {
    writeBigEndian(file, std::bit_cast<uint32_t>(value), 4);
}

void objectSetImageLoader(ObjectImageLoader loader) { library->image = std::move(loader); }
void objectSetRawImageLoader(ObjectImageLoader loader) { library->rawImage = std::move(loader); }
void objectSetAlphaImageLoader(ObjectAlphaImageLoader loader) {
    library->alphaImage = std::move(loader);
}

ObjectImage objectLoadImage(std::string_view name) {
    return library->image ? library->image(name) : ObjectImage{};
}

ObjectImage objectLoadRawImage(std::string_view name) {
    return library->rawImage ? library->rawImage(name) : ObjectImage{};
}

ObjectImage objectLoadImagePair(std::string_view colourName, std::string_view alphaName,
                                bool forceAlpha) {
    const auto& load = library->alphaImage;
    return load ? load(colourName, alphaName, forceAlpha) : ObjectImage{};
}

void objectSetMessageSink(std::function<void(std::string_view)> sink) {
    library->sink = std::move(sink);
}

int objectLibPrintf(const char* format, ...) {
    if (!library->sink) return 0;
    char text[256];
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    if (length < 0) return 0;
    library->sink(text);
    return length;
}

void objectSetTickSource(std::function<int32_t()> source) { library->ticks = std::move(source); }
void objectSetTickRate(int ticksPerSecond) { library->tickRate = ticksPerSecond; }
int32_t objectGetTicks() { return library->ticks ? library->ticks() : 0; }
int objectGetTickRate() { return library->tickRate; }

int64_t objectGetTime() { return std::time(nullptr); }

ObjectLibServices& objectLibServices() { return library->services; }
