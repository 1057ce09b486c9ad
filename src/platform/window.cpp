#include "platform/window.h"

#include "base/log.h"
#include "platform/clock.h"
#include "platform/sdlinput.h"
#include "platform/settings.h"

#include <algorithm>
#include <cmath>
#include <SDL.h>
#include <string>

namespace {

constexpr uint64_t frameMicroseconds = 1'000'000 / 60;

// The moments at which frames are due. Who comes late starts a new row of them.
class FramePacer {
public:
    void wait() {
        const uint64_t now = Clock::get().microseconds();
        if (now < due_) Clock::get().sleepMicroseconds(due_ - now);
        due_ = (now > due_ + frameMicroseconds ? now : due_) + frameMicroseconds;
    }

private:
    uint64_t due_ = 0;
};

class SdlWindow : public Window {
public:
    bool open(std::string_view title) override {
        if (window_) return true;
        fullScreen_ = settingsNumber("fullScreen").value_or(0) != 0;
        // SDL puts the pointer back whenever the window enters or leaves full screen. Wayland can't
        // do that, and a hidden pointer would be caught in the window instead.
        SDL_SetHint(SDL_HINT_VIDEO_WAYLAND_EMULATE_MOUSE_WARP, "0");
        const SDL_Rect first = fittingPlace();
        const Uint32 flags = SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
        // Only the picture goes through the system's renderer; a mode of the display is never
        // changed, so a crash leaves nothing behind.
        window_ =
            SDL_CreateWindow(std::string(title).c_str(), first.x, first.y, first.w, first.h, flags);
        if (window_) renderer_ = SDL_CreateRenderer(window_, -1, 0);
        if (!renderer_) {
            logLine("The window can't be opened: %s", SDL_GetError());
            close();
            return false;
        }
        SDL_SetWindowMinimumSize(window_, 320, 240);
        SDL_PumpEvents();
        fitted_ = {first.w, first.h};
        // A tiling window manager has given the window another size by now, and keeps to it. SDL
        // would take ours for the real one, and the picture would be cut off.
        const bool mayFit = !isPlayersSize();
        beganFull_ = fullScreen_ && mayFit;
        if (fullScreen_)
            fillDisplay();
        else if (mayFit)
            fitWindow();
        SDL_ShowCursor(SDL_DISABLE);
        SDL_StopTextInput();
        screenSetPresenter(this);
        // On a bare display nobody gives the focus to a new window.
        SDL_RaiseWindow(window_);
        return true;
    }

    void close() override {
        screenSetPresenter(nullptr);
        dropTextures();
        if (renderer_) SDL_DestroyRenderer(std::exchange(renderer_, nullptr));
        if (window_) SDL_DestroyWindow(std::exchange(window_, nullptr));
    }

    bool isOpen() override { return window_ != nullptr; }
    void setTitle(std::string_view title) override {
        if (window_) SDL_SetWindowTitle(window_, std::string(title).c_str());
    }
    void setIcon(std::span<const uint32_t> pixels) override {
        const auto side = static_cast<int>(std::sqrt(pixels.size()));
        SDL_Surface* const icon =
            SDL_CreateRGBSurfaceWithFormat(0, side, side, 32, SDL_PIXELFORMAT_ARGB8888);
        if (!icon) return;
        std::ranges::copy(pixels, static_cast<uint32_t*>(icon->pixels));
        if (window_) SDL_SetWindowIcon(window_, icon);
        SDL_FreeSurface(icon);
    }

    // What the player has done until now; everything else waits for the pump.
    void collectInput() {
        if (!window_) return;
        SDL_PumpEvents();
        SDL_Event event;
        while (SDL_PeepEvents(&event, 1, SDL_GETEVENT, SDL_KEYDOWN, SDL_MOUSEWHEEL) > 0)
            handle(event);
    }

    void pump() override {
        SDL_Event event;
        while (SDL_PollEvent(&event)) handle(event);
        screenShowChanges();
    }

    void waitMessage(uint32_t milliseconds) override {
        screenShowChanges();
        SDL_WaitEventTimeout(nullptr, static_cast<int>(milliseconds));
    }

    void frameWait() override {
        if (std::exchange(flipped_, false)) return;
        screenShowChanges();
        pacer_.wait();
    }

    bool setMode(int width, int height) override {
        if (width == pictureWidth_ && height == pictureHeight_) return true;
        pictureWidth_ = width;
        pictureHeight_ = height;
        dropTextures();
        if (window_ && !fullScreen_ && !isPlayersSize()) fitWindow();
        return true;
    }

    void show(const ScreenPicture& picture) override {
        if (!renderer_) return;
        pictureWidth_ = picture.width;
        pictureHeight_ = picture.height;
        if (!fillTexture(picture)) return;
        present();
    }

    void pace() override {
        pacer_.wait();
        flipped_ = true;
    }

private:
    // What the desktop has for the picture, without its bars and the window's own.
    SDL_Rect room() const {
        SDL_Rect area{0, 0, pictureWidth_, pictureHeight_};
        SDL_GetDisplayUsableBounds(display(), &area);
        int top = 0, left = 0, bottom = 0, right = 0;
        if (window_) SDL_GetWindowBordersSize(window_, &top, &left, &bottom, &right);
        return {area.x + left, area.y + top, area.w - left - right, area.h - top - bottom};
    }

    // As large as that lets it be with something left around it, in halves of the picture. Only a
    // picture that is larger than the desktop gets smaller.
    SDL_Rect fittingPlace() const {
        const SDL_Rect desktop = room();
        const double fit = std::min(static_cast<double>(desktop.w) / pictureWidth_,
                                    static_cast<double>(desktop.h) / pictureHeight_);
        const double scale = fit < 1 ? fit : std::max(1.0, std::floor(0.9 * fit * 2) / 2);
        const int width = static_cast<int>(pictureWidth_ * scale);
        const int height = static_cast<int>(pictureHeight_ * scale);
        return {desktop.x + (desktop.w - width) / 2, desktop.y + (desktop.h - height) / 2, width,
                height};
    }

    int display() const { return window_ ? std::max(SDL_GetWindowDisplayIndex(window_), 0) : 0; }

    void fitWindow() {
        SDL_PumpEvents();  // or the title bar isn't known yet
        const SDL_Rect fitting = fittingPlace();
        place(fitting);
        fitted_ = {fitting.w, fitting.h};
    }

    bool isPlayersSize() const {
        int width, height;
        SDL_GetWindowSize(window_, &width, &height);
        return std::pair(width, height) != fitted_;
    }

    // A window manager keeps the window's size and place for the way back, but not always that it
    // was maximised. On a bare display nobody does, nor gives the window its new size.
    void fillDisplay() {
        maximized_ = (SDL_GetWindowFlags(window_) & SDL_WINDOW_MAXIMIZED) != 0;
        int titleBar = 0;
        SDL_GetWindowBordersSize(window_, &titleBar, nullptr, nullptr, nullptr);
        managed_ = titleBar > 0 || std::string_view(SDL_GetCurrentVideoDriver()) == "wayland";
        SDL_Rect display;
        if (!managed_ && SDL_GetDisplayBounds(this->display(), &display) == 0) {
            SDL_GetWindowPosition(window_, &windowed_.x, &windowed_.y);
            SDL_GetWindowSize(window_, &windowed_.w, &windowed_.h);
            place(display);
        }
        SDL_SetWindowFullscreen(window_, SDL_WINDOW_FULLSCREEN_DESKTOP);
    }

    void leaveDisplay() {
        SDL_SetWindowFullscreen(window_, 0);
        if (std::exchange(beganFull_, false))
            fitWindow();
        else if (!managed_)
            place(windowed_);
        if (maximized_) SDL_MaximizeWindow(window_);
    }

    void place(const SDL_Rect& area) {
        SDL_SetWindowPosition(window_, area.x, area.y);
        SDL_SetWindowSize(window_, area.w, area.h);
    }

    void handle(const SDL_Event& event) {
        switch (event.type) {
            case SDL_QUIT:
                send({WindowMessage::destroy});
                break;
            case SDL_WINDOWEVENT:
                handleWindow(event.window.event);
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                if (!takesEnter(event.key)) sdlInputEvent(event);
                break;
            case SDL_RENDER_TARGETS_RESET:
            case SDL_RENDER_DEVICE_RESET:
                dropTextures();
                screenShowChanges(true);
                break;
            default:
                sdlInputEvent(event);
        }
    }

    void handleWindow(Uint8 event) {
        switch (event) {
            case SDL_WINDOWEVENT_FOCUS_GAINED:
                SDL_ShowCursor(SDL_DISABLE);
                send({WindowMessage::activateApp, true});
                break;
            case SDL_WINDOWEVENT_FOCUS_LOST:
                SDL_ShowCursor(SDL_ENABLE);  // the way to other windows leads over this one
                send({WindowMessage::activateApp, false});
                break;
            case SDL_WINDOWEVENT_EXPOSED:
            case SDL_WINDOWEVENT_SIZE_CHANGED:
                // The front surface keeps what was drawn, so nothing has to be drawn anew.
                screenShowChanges(true);
                break;
            default:
                break;
        }
    }

    // Alt+Enter belongs to the window. The game would open its chat line on that Enter.
    bool takesEnter(const SDL_KeyboardEvent& key) {
        if (key.keysym.scancode != SDL_SCANCODE_RETURN) return false;
        if (key.type == SDL_KEYUP) return std::exchange(enterTaken_, false);
        if (key.repeat) return enterTaken_;
        if (!(key.keysym.mod & KMOD_ALT)) return false;
        enterTaken_ = true;
        fullScreen_ = !fullScreen_;
        if (fullScreen_)
            fillDisplay();
        else
            leaveDisplay();
        if (!settingsWrite("fullScreen", fullScreen_ ? "1" : "0"))
            logLine("The display settings can't be written.");
        return true;
    }

    bool fillTexture(const ScreenPicture& picture) {
        const Uint32 format =
            picture.bitsPerPixel == 16 ? SDL_PIXELFORMAT_RGB565 : SDL_PIXELFORMAT_RGB888;
        if (texture_ && (format != format_ || picture.width != textureWidth_ ||
                         picture.height != textureHeight_))
            dropTextures();
        if (!texture_) {
            SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "nearest");
            texture_ = SDL_CreateTexture(renderer_, format, SDL_TEXTUREACCESS_STREAMING,
                                         picture.width, picture.height);
            format_ = format;
            textureWidth_ = picture.width;
            textureHeight_ = picture.height;
        }
        if (!texture_) return false;
        if (picture.bitsPerPixel == 16)
            return SDL_UpdateTexture(texture_, nullptr, picture.pixels, picture.pitch) == 0;

        void* pixels;
        int pitch;
        if (SDL_LockTexture(texture_, nullptr, &pixels, &pitch) != 0) return false;
        for (int y = 0; y < picture.height; ++y) {
            const uint8_t* from = picture.pixels + static_cast<ptrdiff_t>(y) * picture.pitch;
            auto* to = reinterpret_cast<uint32_t*>(static_cast<uint8_t*>(pixels) +
                                                   static_cast<ptrdiff_t>(y) * pitch);
            for (int x = 0; x < picture.width; ++x) to[x] = picture.palette[from[x]];
        }
        SDL_UnlockTexture(texture_);
        return true;
    }

    void present() {
        int width = 0, height = 0;
        SDL_GetRendererOutputSize(renderer_, &width, &height);
        const double scale = std::min(static_cast<double>(width) / pictureWidth_,
                                      static_cast<double>(height) / pictureHeight_);
        const int shownWidth = static_cast<int>(std::lround(pictureWidth_ * scale));
        const int shownHeight = static_cast<int>(std::lround(pictureHeight_ * scale));
        const SDL_Rect place{(width - shownWidth) / 2, (height - shownHeight) / 2, shownWidth,
                             shownHeight};
        int points = width;
        SDL_GetWindowSize(window_, &points, nullptr);
        const float unit = static_cast<float>(points) / static_cast<float>(std::max(width, 1));
        sdlInputSetPicture({static_cast<float>(place.x) * unit, static_cast<float>(place.y) * unit,
                            static_cast<float>(place.w) * unit,
                            static_cast<float>(place.h) * unit});

        // In a smaller window letters would lose their thin strokes.
        SDL_SetTextureScaleMode(texture_, scale < 1 ? SDL_ScaleModeLinear : SDL_ScaleModeNearest);
        SDL_Texture* source = scale == std::floor(scale) ? texture_ : enlarge(scale);
        SDL_SetRenderDrawColor(renderer_, 0, 0, 0, 255);
        SDL_RenderClear(renderer_);
        SDL_RenderCopy(renderer_, source, nullptr, &place);
        SDL_RenderPresent(renderer_);
    }

    // At sizes between whole multiples the picture is first enlarged to the next one and then made
    // smaller smoothly: every pixel looks equally large and stays sharp.
    SDL_Texture* enlarge(double scale) {
        SDL_RendererInfo info{};
        SDL_GetRendererInfo(renderer_, &info);
        if (scale < 1 || !(info.flags & SDL_RENDERER_TARGETTEXTURE) ||
            (info.flags & SDL_RENDERER_SOFTWARE))
            return texture_;
        const int factor = static_cast<int>(std::ceil(scale));
        if (enlarged_ && factor != enlargedBy_)
            SDL_DestroyTexture(std::exchange(enlarged_, nullptr));
        if (!enlarged_) {
            enlarged_ =
                SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET,
                                  textureWidth_ * factor, textureHeight_ * factor);
            if (!enlarged_) return texture_;
            SDL_SetTextureScaleMode(enlarged_, SDL_ScaleModeLinear);
            enlargedBy_ = factor;
        }
        SDL_SetRenderTarget(renderer_, enlarged_);
        SDL_RenderCopy(renderer_, texture_, nullptr, nullptr);
        SDL_SetRenderTarget(renderer_, nullptr);
        return enlarged_;
    }

    void dropTextures() {
        if (texture_) SDL_DestroyTexture(std::exchange(texture_, nullptr));
        if (enlarged_) SDL_DestroyTexture(std::exchange(enlarged_, nullptr));
    }

    SDL_Window* window_ = nullptr;
    SDL_Renderer* renderer_ = nullptr;
    SDL_Texture* texture_ = nullptr;
    SDL_Texture* enlarged_ = nullptr;
    Uint32 format_ = 0;
    int textureWidth_ = 0, textureHeight_ = 0, enlargedBy_ = 0;
    int pictureWidth_ = 640, pictureHeight_ = 480;
    std::pair<int, int> fitted_;
    SDL_Rect windowed_{0, 0, 0, 0};
    bool managed_ = false, maximized_ = false, beganFull_ = false;
    bool fullScreen_ = false, enterTaken_ = false, flipped_ = false;
    FramePacer pacer_;
};

SdlWindow& sdlWindow() {
    static SdlWindow& window = *new SdlWindow;
    return window;
}

}  // namespace

Window& Window::real() { return sdlWindow(); }
void sdlCollectInput() { sdlWindow().collectInput(); }
