#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/graphics/Texture.h"

namespace engine {

/// A camera of the phone. Its pictures lie on their side while the screen stands upright, as the sensor is turned with
/// it: `Turn` tells how to hold them. Here they come from whatever the host puts before it.
class DeviceCamera {
public:
    struct Info {
        std::string name;
        bool front = false;
    };
    static std::vector<Info> All();

    /// The size is a wish; the real one is known right after `Start`.
    explicit DeviceCamera(std::string name, int width = 1280, int height = 720, int rate = 30);
    ~DeviceCamera();

    void Start();
    void Stop();
    bool Running() const { return running_; }
    int Width() const { return picture_ ? picture_->Width() : 0; }
    int Height() const { return picture_ ? picture_->Height() : 0; }
    /// Degrees clockwise, in quarters.
    int Turn() const;
    /// Whether the picture is another than in the last frame.
    bool HasNewPicture();
    const Shared<Texture>& Picture() const { return picture_; }

    /// For whoever plays the device: what the cameras see, upright.
    static void Show(const Image& scene);

private:
    void Take();

    int width_;
    int height_;
    int rate_;
    bool front_;
    bool running_ = false;
    Shared<Texture> picture_;
    double nextAt_ = 0;
    uint64_t newIn_ = 0;
    uint64_t askedIn_ = 0;
    /// Which state of the scene the picture shows, and how it is turned.
    std::pair<int, int> seen_{-1, 0};
};

}  // namespace engine
