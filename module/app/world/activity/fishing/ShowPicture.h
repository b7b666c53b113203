#pragma once

#include <functional>
#include <string>

#include "engine/scene/Routine.h"
#include "module/app/room-common/Extensions.h"

namespace QuveloWorld {

/// A picture of the content that `colour` gives its tone, before anybody sees it.
inline void ShowPicture(const engine::Component& owner, engine::Picture& picture,
                        const std::string& path, std::function<void()> colour) {
    auto show = [](engine::Answer<> loaded, std::function<void()> colour) -> engine::Routine {
        if (co_await loaded) colour();
    };
    engine::Dispatcher::Start(
        show(VezeZurozu::Net::Extensions::LoadTexture(picture, path), std::move(colour)), owner);
}

}  // namespace QuveloWorld
