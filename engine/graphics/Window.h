#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

/// What a person does to the window, with the place in screen pixels from the bottom left.
struct WindowEvent {
    enum class Kind : uint8_t {
        Press,
        Move,
        Release,
        Wheel,
        Steer,
        Jump,
        Text,
        Enter,
        Erase,
        Back,
        Inspect,
        Close,
    };
    Kind kind;
    Vector2 place;
    /// The way that the wheel turned, or that the arrow keys and WASD point from now on.
    Vector2 turn;
    std::string text;
};

/// Shows the screen on a display. The window takes the picture's shape, also when that turns; while a person gives it
/// another one, bars fill the rest.
class Window {
public:
    /// Of the display's width, from the left: 2 of 3 is the middle.
    struct Part {
        int number = 1;
        int of = 1;
    };
    /// Stands in the middle of its part, which is asked for again whenever the picture turns. Null when there is no
    /// display.
    static std::unique_ptr<Window> Open(const std::string& title, std::function<Part()> part);
    ~Window();

    /// Shows the screen as it is now.
    void Show();
    /// What happened since the last call.
    std::vector<WindowEvent> TakeEvents();

private:
    struct Sdl;
    explicit Window(std::unique_ptr<Sdl> sdl);
    void TakePicture(int width, int height);

    std::unique_ptr<Sdl> sdl_;
};

}  // namespace engine
