/*
 * Shows the engine's screen in an SDL window and turns what a person does there into events. Open
 * sets up SDL, the window and a software renderer; Show then copies the screen's pixels into a
 * streaming texture and presents it. TakePicture remakes that texture when the picture's size
 * changes and reshapes the window when the picture turns. The size it stores also serves
 * TakeEvents, which uses it to count heights from the bottom.
 */
#include "engine/graphics/Window.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cstring>
#include <string_view>

#include "engine/device/Clipboard.h"
#include "engine/device/StayOn.h"
#include "engine/graphics/RenderTarget.h"

namespace engine {

// Owns what SDL has given. It is created only after the video subsystem has started, so its
// destructor always has one start to undo.
struct Window::Sdl {
    SDL_Window* window = nullptr;
    SDL_Renderer* renderer = nullptr;
    SDL_Texture* texture = nullptr;
    int width = 0;
    int height = 0;
    std::function<Part()> part;
    Image picture;

    Sdl() = default;
    Sdl(const Sdl&) = delete;
    Sdl& operator=(const Sdl&) = delete;
    // Goes backwards through the order of creation, as the texture belongs to the renderer and the
    // renderer to the window. Members may be null when opening stopped halfway.
    ~Sdl() {
        if (texture) SDL_DestroyTexture(texture);
        if (renderer) SDL_DestroyRenderer(renderer);
        if (window) SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
};

namespace {

/// As large as the picture, if its part of the display has room for that.
SDL_Rect PlaceOf(Window::Part part, int width, int height) {
    // If SDL can't tell the bounds, the room set above remains: one picture's width for each part.
    SDL_Rect room{0, 0, width * part.of, height};
    SDL_GetDisplayUsableBounds(0, &room);
    room.w /= part.of;
    // Never enlarges, and leaves a tenth of the room free for the frame. A picture of 1080 by 1920
    // in a room of 1920 by 1080 gets min(1, 1.6, 0.506) and becomes 546 by 972.
    double scale = std::min({1.0, 0.9 * room.w / width, 0.9 * room.h / height});
    SDL_Rect place{0, 0, int(width * scale), int(height * scale)};
    // Parts count from 1. On a display 1920 wide, part 2 of 3 begins at 640 and the window is
    // centred in the 640 pixels from there.
    place.x = room.x + room.w * (part.number - 1) + (room.w - place.w) / 2;
    place.y = room.y + (room.h - place.h) / 2;
    return place;
}

Vector2 Steering() {
    const Uint8* isDown = SDL_GetKeyboardState(nullptr);
    auto axis = [isDown](SDL_Scancode least, SDL_Scancode otherLeast, SDL_Scancode most,
                         SDL_Scancode otherMost) {
        // Gives -1, 0 or 1; opposite keys held together cancel out.
        return float(isDown[most] || isDown[otherMost]) -
               float(isDown[least] || isDown[otherLeast]);
    };
    return {axis(SDL_SCANCODE_LEFT, SDL_SCANCODE_A, SDL_SCANCODE_RIGHT, SDL_SCANCODE_D),
            axis(SDL_SCANCODE_DOWN, SDL_SCANCODE_S, SDL_SCANCODE_UP, SDL_SCANCODE_W)};
}

}  // namespace

std::unique_ptr<Window> Window::Open(const std::string& title, std::function<Part()> part) {
    // Otherwise SDL would catch SIGINT and SIGTERM itself and turn them into quit events.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    // Else a smaller window leaves pixels out.
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    // SDL's own use of the GPU would take our context away.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    // The first click into another window would only choose that one.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return nullptr;
    // From here on, each early return shuts the video subsystem down again through the destructor.
    auto sdl = std::make_unique<Sdl>();
    // What SDL falls back to when there is nothing to show a window on.
    if (std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen") return nullptr;
    RenderTarget& screen = RenderTarget::Screen();
    sdl->part = std::move(part);
    SDL_Rect place = PlaceOf(sdl->part(), screen.Width(), screen.Height());
    sdl->window =
        SDL_CreateWindow(title.c_str(), place.x, place.y, place.w, place.h, SDL_WINDOW_RESIZABLE);
    if (sdl->window) sdl->renderer = SDL_CreateRenderer(sdl->window, -1, SDL_RENDERER_SOFTWARE);
    // Covers both failures: without a window no renderer was tried, and the pointer is still null.
    if (!sdl->renderer) return nullptr;
    // SDL sends typed text, as opposed to single keys, only while text input is on.
    SDL_StartTextInput();
    Clipboard::Copied().Add(Always(),
                            [](const std::string& text) { SDL_SetClipboardText(text.c_str()); });
    return std::unique_ptr<Window>(new Window(std::move(sdl)));
}

Window::Window(std::unique_ptr<Sdl> sdl) : sdl_(std::move(sdl)) {}
Window::~Window() = default;

void Window::TakePicture(int width, int height) {
    // A texture's size is fixed, so another size needs another texture.
    if (sdl_->texture) SDL_DestroyTexture(sdl_->texture);
    sdl_->texture = SDL_CreateTexture(sdl_->renderer, SDL_PIXELFORMAT_RGBA32,
                                      SDL_TEXTUREACCESS_STREAMING, width, height);
    // SDL scales the picture to the window, keeps its proportions and reports the mouse in picture
    // pixels, however large the window is.
    SDL_RenderSetLogicalSize(sdl_->renderer, width, height);
    // The first picture is no turn, as the stored width is still 0. From 1080 by 1920 to 720 by
    // 1280 the window keeps its size; to 1920 by 1080 it is placed anew.
    bool hasTurned = sdl_->width != 0 && (sdl_->width > sdl_->height) != (width > height);
    sdl_->width = width;
    sdl_->height = height;
    if (!hasTurned) return;
    SDL_Rect place = PlaceOf(sdl_->part(), width, height);
    SDL_SetWindowSize(sdl_->window, place.w, place.h);
    SDL_SetWindowPosition(sdl_->window, place.x, place.y);
}

void Window::Show() {
    // SDL is only told when its state differs from the wish, not in every frame.
    bool mayDarken = SDL_IsScreenSaverEnabled() == SDL_TRUE;
    if (mayDarken && StayOn::Wished()) SDL_DisableScreenSaver();
    if (!mayDarken && !StayOn::Wished()) SDL_EnableScreenSaver();
    RenderTarget::Screen().Read(sdl_->picture);
    const Image& picture = sdl_->picture;
    // Must come before the lock: at the first call there is no texture yet.
    if (sdl_->width != picture.width || sdl_->height != picture.height)
        TakePicture(picture.width, picture.height);
    // Our rows begin at the bottom.
    void* pixels = nullptr;
    int stride = 0;
    if (SDL_LockTexture(sdl_->texture, nullptr, &pixels, &stride) != 0) return;
    // Four bytes a pixel, to match the texture's RGBA32.
    size_t row = size_t(picture.width) * 4;
    // Copied row by row, both to turn the picture over and because the driver's rows may be longer
    // than ours. With three rows, the top one shown is our row 2.
    for (int y = 0; y < picture.height; ++y) {
        memcpy(static_cast<uint8_t*>(pixels) + size_t(y) * stride,
               picture.pixels.data() + (picture.height - 1 - y) * row, row);
    }
    SDL_UnlockTexture(sdl_->texture);
    // The copy doesn't reach the bars beside the picture, so they are cleared to black first.
    SDL_SetRenderDrawColor(sdl_->renderer, 0, 0, 0, 255);
    SDL_RenderClear(sdl_->renderer);
    SDL_RenderCopy(sdl_->renderer, sdl_->texture, nullptr, nullptr);
    SDL_RenderPresent(sdl_->renderer);
}

std::vector<WindowEvent> Window::TakeEvents() {
    using Kind = WindowEvent::Kind;
    std::vector<WindowEvent> events;
    // SDL gives places in the logical size, from the top.
    auto add = [&](Kind kind, int x, int y) {
        // Uses the height of the last picture shown. Events without a place pass zeros, and their
        // place means nothing.
        events.push_back({kind, {float(x), float(sdl_->height - y)}, {}, {}});
    };
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            case SDL_QUIT: add(Kind::Close, 0, 0); break;
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.button == SDL_BUTTON_LEFT)
                    add(Kind::Press, event.button.x, event.button.y);
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT)
                    add(Kind::Release, event.button.x, event.button.y);
                break;
            case SDL_MOUSEMOTION:
                // Moves count only while the left button is held, between a press and its release.
                if (event.motion.state & SDL_BUTTON_LMASK)
                    add(Kind::Move, event.motion.x, event.motion.y);
                break;
            case SDL_MOUSEWHEEL:
                add(Kind::Wheel, event.wheel.mouseX, event.wheel.mouseY);
                events.back().turn = {event.wheel.preciseX, event.wheel.preciseY};
                break;
            case SDL_TEXTINPUT:
                add(Kind::Text, 0, 0);
                events.back().text = event.text.text;
                break;
            case SDL_KEYDOWN:
                if (event.key.keysym.sym == SDLK_ESCAPE) add(Kind::Back, 0, 0);
                if (event.key.keysym.sym == SDLK_BACKSPACE) add(Kind::Erase, 0, 0);
                if (event.key.keysym.sym == SDLK_RETURN) add(Kind::Enter, 0, 0);
                if (event.key.keysym.sym == SDLK_F12) add(Kind::Inspect, 0, 0);
                // Holding the space bar jumps once, whereas the keys above repeat: a held
                // backspace goes on erasing.
                if (event.key.keysym.sym == SDLK_SPACE && event.key.repeat == 0)
                    add(Kind::Jump, 0, 0);
                // Pressing a key can change the steering just as releasing it does, so both add a
                // Steer event. Escape therefore gives Back and then Steer.
                [[fallthrough]];
            case SDL_KEYUP:
                add(Kind::Steer, 0, 0);
                // Reads the keys as they are now, not as they were at this event, so several
                // events of one call can carry the same direction.
                events.back().turn = Steering();
                break;
            default: break;
        }
    }
    return events;
}

}  // namespace engine
