#pragma once

#include <string>

#include "engine/base/Event.h"

/// What is around the medium.
struct EditFrame {
    /// Name of a view mode: the shape of the whole picture.
    std::string ratio = "Original";
    /// Percent by which the medium is larger than its place.
    float scale = 0;
    /// "COLOR_rrggbbaa"; "" for nothing.
    std::string colorId;

    friend bool operator==(const EditFrame&, const EditFrame&) = default;
};

class IBorderController {
public:
    virtual ~IBorderController() = default;
    virtual const EditFrame& Frame() const = 0;
    virtual void SetFrame(EditFrame frame) = 0;
};
