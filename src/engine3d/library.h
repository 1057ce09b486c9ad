// The 3D library as a whole: its start and end, the hooks through which it reaches the game,
// and the big-endian readers of model and scene files.
//
// The library knows no files, pictures, clocks or star systems of its own. The game installs
// the hooks before it calls objectLibInit, and they stay for the program's life. A call
// through a hook that nobody installed does nothing and gives 0 or nothing.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct Vector;

// --- Start and end ---------------------------------------------------------------------

enum ObjectLibFailure : int {
    objectLibColourFailed = 1,
    objectLibLightsFailed = 2,
    objectLibTexturesFailed = 4,
    objectLibPolygonsFailed = 8,
    objectLibObjectsFailed = 16,
    objectLibSpritesFailed = 32,
};

// Starts every module and returns the bits of those that could not start, 0 when all run.
[[nodiscard]] int objectLibInit();
void objectLibShutdown();
std::string objectLibErrorText(int failures);

// --- Files -----------------------------------------------------------------------------

using ObjectFile = void*;  // whatever the installed open hook returns; null: no file

enum ObjectFileMode : int {  // else reading
    objectFileForWriting = 1,
    objectFileForUpdate = 2,
    objectFileBinary = 0x8000,
};
enum class ObjectSeek { start = 0, current = 1, end = 2 };

struct ObjectFileHooks {
    std::function<ObjectFile(std::string_view name, int mode)> open;
    std::function<void(ObjectFile)> close;
    std::function<int(ObjectFile, void* buffer, int count)> read;  // bytes read
    std::function<int(ObjectFile, long offset, ObjectSeek)> seek;
    std::function<int(ObjectFile, const void* buffer, int count)> write;  // bytes written
    std::function<long(ObjectFile)> tell;
};

void objectSetFileHooks(ObjectFileHooks);
ObjectFile objectFileOpen(std::string_view name, int mode);
void objectFileClose(ObjectFile);
int objectFileRead(ObjectFile, void* buffer, int count);
int objectFileSeek(ObjectFile, long offset, ObjectSeek origin);
int objectFileWrite(ObjectFile, const void* buffer, int count);
long objectFileTell(ObjectFile);

// The whole file at once, for readers that check every length against its end.
// False when there is no such file.
[[nodiscard]] bool objectFileReadWhole(std::string_view name, std::vector<uint8_t>& bytes);

uint8_t objectReadU8(ObjectFile);
uint16_t objectReadU16BE(ObjectFile);
uint32_t objectReadU32BE(ObjectFile);
float objectReadFloatBE(ObjectFile);
void objectWriteU8(ObjectFile, int value);
void objectWriteU16BE(ObjectFile, int value);
void objectWriteU32BE(ObjectFile, uint32_t value);
void objectWriteFloatBE(ObjectFile, float value);

// --- Pictures --------------------------------------------------------------------------

// A picture as the game's loaders hand it over: palette indexes, or texels that are already
// packed in one of the renderer's texture formats. Rows lie top to bottom without gaps.
struct ObjectImage {
    int width = 0, height = 0;
    int formatIndex = 0;           // of the texels: 0 opaque, else with alpha
    std::vector<uint8_t> pixels;   // palette indexes, 0 transparent
    std::vector<uint16_t> texels;  // 16-bit texture pixels

    explicit operator bool() const { return !pixels.empty() || !texels.empty(); }
};

using ObjectImageLoader = std::function<ObjectImage(std::string_view name)>;
// alphaName is empty when the texture has none. forceAlpha: the texture is drawn in the
// colour of what lies under it, so its format has to have alpha.
using ObjectAlphaImageLoader = std::function<ObjectImage(
    std::string_view colourName, std::string_view alphaName, bool forceAlpha)>;

void objectSetImageLoader(ObjectImageLoader);
void objectSetRawImageLoader(ObjectImageLoader);
void objectSetAlphaImageLoader(ObjectAlphaImageLoader);
ObjectImage objectLoadImage(std::string_view name);
ObjectImage objectLoadRawImage(std::string_view name);
ObjectImage objectLoadImagePair(std::string_view colourName, std::string_view alphaName,
                                bool forceAlpha);

// --- Messages and time -----------------------------------------------------------------

void objectSetMessageSink(std::function<void(std::string_view)>);
// Formats and hands the text to the sink; returns its length, 0 without a sink.
[[gnu::format(printf, 1, 2)]] int objectLibPrintf(const char* format, ...);

// The clock of sprite animations and of object creation times.
void objectSetTickSource(std::function<int32_t()>);
void objectSetTickRate(int ticksPerSecond);
int32_t objectGetTicks();
int objectGetTickRate();

int64_t objectGetTime();  // calendar time in seconds

// --- What the library asks of the game while it draws ------------------------------------

// Until the game installs its own, they describe an empty world: time stands still, no fog.
struct ObjectLibServices {
    // Game time in seconds when the frame began, and the frame's length.
    std::function<double()> frameStartTime = [] { return 0.0; };
    std::function<int()> frameTimeMs = [] { return 0; };
    std::function<double()> gameTime = [] { return 0.0; };  // now, in seconds
    // Prepares the fog of a position, and tells how much shows through it: 255 is clear.
    std::function<void(const Vector&)> atmosphereFogAt = [](const Vector&) {};
    std::function<int()> atmosphereGetFogAlpha = [] { return 255; };
    std::function<void()> cloakDrawEffect = [] {};  // may queue further translucent polygons
    // 640 pixels a row; empty without a movie.
    std::function<std::span<const uint16_t>()> movieFrameBuffer = [] {
        return std::span<const uint16_t>();
    };
};
ObjectLibServices& objectLibServices();
