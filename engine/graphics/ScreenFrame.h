#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/graphics/Draw.h"
#include "engine/graphics/Gpu.h"

namespace engine::gpu {

/// How something is seen at this moment. The same again gives the same pixels to the same camera.
struct Looks {
    /// Of whose.
    uint32_t id = 0;
    /// Of all that is seen of it but for its place.
    uint64_t kind = 0;
    /// Around it, in the world.
    Bounds box;
    /// Its own place, and what it has around itself there.
    Matrix4 place{1};
    Bounds ownBox;
    /// Metres that its points have gone at most since it was first seen, besides those with its place.
    double way = 0;

    bool IsSame(const Looks& other) const {
        return box == other.box && place == other.place && way == other.way;
    }
};

/// Spares frames what the screen shows already: only where something has moved it is drawn anew, and where nothing has,
/// there is no picture. Whenever that isn't sure the whole screen is drawn. Main thread.
class ScreenFrame {
public:
    static ScreenFrame& Now();

    /// `interface`: the looks of what lies over the cameras' pictures. None: all is drawn.
    void Begin(std::optional<uint64_t> interface);
    /// Before the only camera gathers what it draws into that picture, or where there is none. `camera`: the looks of
    /// all but the things that it sees.
    void Ask(RenderTarget& picture, std::optional<uint64_t> camera);
    /// Whether things should tell their looks.
    bool Asks() const { return asks_; }
    /// For each thing that is gathered.
    void Count() { ++count_; }
    /// For so many of them.
    void Add(const Looks& looks, size_t count);
    /// Bones have moved it.
    void Move(uint32_t id, const Bounds& box, double way);
    /// False: the screen shows it all. Else what is drawn from now on changes only what differs.
    bool Differs(const View& view);
    /// Whether this frame, or else the last one, needed no picture.
    bool IsShown() const { return isShown_; }
    /// All that differs was drawn.
    void End();
    /// The frame is over: who draws now does it without asking here.
    void Close();
    /// The next frame is drawn whole.
    void Forget() { shown_.camera.reset(); }

private:
    struct Picture {
        std::optional<uint64_t> interface;
        std::optional<uint64_t> camera;
        bool areThingsKnown = false;
        std::vector<Looks> things;
        /// Whoever else draws there is noticed.
        Ref<RenderTarget> target;
        uint32_t changes = 0;
        uint32_t screenChanges = 0;
    };
    bool MayWait(const View& view) const;
    std::optional<Window> Part(const View& view) const;

    Picture shown_;
    Picture next_;
    bool asks_ = false;
    size_t count_ = 0;
    size_t known_ = 0;
    bool isShown_ = false;
    bool hasWaited_ = false;
};

}  // namespace engine::gpu
