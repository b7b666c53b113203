#pragma once

#include <vector>

#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// A player's size, which items change: large ones are faster and jump higher. What is seen follows within a moment.
class AvatarScale : public engine::Component {
public:
    /// As it is or will be in a moment; 1 while somebody keeps it there.
    float Scale() const;
    void ChangeScale(float value);
    /// As large as all others, as long as the source lives: on seats that are made for one size.
    void KeepUsual(const engine::Tracked& source);

    void OnFrame() override;

private:
    void Apply();

    float scale_ = 1;
    std::vector<engine::Ref<const engine::Tracked>> keepers_;
    /// What is seen goes from one to the other.
    float from_ = 1;
    float to_ = 1;
    /// Seconds that it still takes.
    float left_ = 0;
};

}  // namespace QuveloWorld
