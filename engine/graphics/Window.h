#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

/// What a person does to the window, with the place in screen pixels from the bottom left.
struct WindowEvent {
    enum class Kind : uint8_t { Press, Move, Release, Wheel, Text, Enter, Erase, Back, Close };
    Kind kind;
    Vector2 place;
    /// Wheel only: the way it turned.
    Vector2 turn;
    std::string text;
};

/// Shows the screen on a display. The picture fits the window, bars fill the rest.
class Window {
public:
    /// Null when there is no display.
    static std::unique_ptr<Window> Open(const std::string& title);
    ~Window();

    /// Shows the screen as it is now.
    void Show();
    /// What happened since the last call.
    std::vector<WindowEvent> TakeEvents();

private:
    struct Sdl;
    explicit Window(std::unique_ptr<Sdl> sdl);

    std::unique_ptr<Sdl> sdl_;
};

}  // namespace engine
