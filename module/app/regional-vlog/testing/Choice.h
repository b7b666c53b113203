#pragma once

#include "module/app/regional-vlog/film/VlogBoothRenderer.h"

namespace QuveloHesparo {

/// One avatar in a booth of the content.
inline VlogChoice Choice(const std::string& id = "VIDEOBOOTH_DANCE") {
    auto booth = std::make_shared<QuveloBoothContent>();
    booth->id = booth->title = id;
    booth->type = "video";
    booth->maxUserCount = 1;
    booth->content.emplace();
    booth->content->id = id;
    booth->content->path = "booths/" + id;
    return {.booth = booth};
}

}  // namespace QuveloHesparo
