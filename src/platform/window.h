// The game's one window, and the picture in it.
//
// The screen's picture is scaled to the window, or to the whole display, with its own aspect.
// Alt+Enter changes between the two, and the choice is remembered. What the system reports comes
// to the window procedure, during pump() only.
//
// The game makes 60 frames a second: a flip waits for the next one to be due, and loops that wait
// for the player without drawing call frameWait() once a pass. pump() never waits.
#pragma once

#include "platform/device.h"
#include "platform/directdraw.h"

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

enum class WindowMessage {
    destroy,      // the player closed the window
    activateApp,  // the program has got or lost the focus: `active`
};

struct WindowEvent {
    WindowMessage message;
    bool active = false;
};

using WindowProcedure = std::function<void(const WindowEvent&)>;

class Window : public MachineDevice<Window>, public ScreenPresenter {
public:
    static Window& real();

    virtual bool open(std::string_view title) = 0;  // true when it was open
    virtual void close() = 0;
    virtual bool isOpen() = 0;
    virtual void setTitle(std::string_view title) = 0;
    // A square picture, 0xAARRGGBB a pixel.
    virtual void setIcon(std::span<const uint32_t> pixels) = 0;

    // Hands what has happened to the procedure, and changes of the front surface to the player.
    virtual void pump() = 0;
    // Sleeps until something happens, at most so many milliseconds. The next pump reports it.
    virtual void waitMessage(uint32_t milliseconds) = 0;
    // Waits for the next frame, unless a flip has done so since the last call.
    virtual void frameWait() = 0;

    void setProcedure(WindowProcedure procedure) { procedure_ = std::move(procedure); }

protected:
    void send(const WindowEvent& event) {
        if (procedure_) procedure_(event);
    }

private:
    WindowProcedure procedure_;
};

// For every loop that waits for the player: main loop, menus, dialogs, stations.
inline void frameWait() { Window::get().frameWait(); }
