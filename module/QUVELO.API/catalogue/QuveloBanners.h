#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/MessageBoxContent.h"

class QuveloBanner : public FilterableContent {
public:
    struct Size {
        int32_t width = 0;
        int32_t height = 0;
    };

    std::string title;
    std::string image;
    /// Only its aspect counts.
    Size imageSize;
    /// A deep link.
    std::string link;
    /// Of a banner for worlds: the memory that they need, in megabytes.
    int32_t height = 0;
    std::optional<MessageBoxContent> popup;

    bool needLogin = false;
};

/// The banners of each part of the screens.
class QuveloBanners {
public:
    std::vector<QuveloBanner> BoothRecommended;
    std::vector<QuveloBanner> Play;
    std::vector<QuveloBanner> VezeZurozuTop;
    std::vector<QuveloBanner> VezeZurozuBottom;
    std::vector<QuveloBanner> Home;
    std::vector<QuveloBanner> Discover;
    std::vector<QuveloBanner> SettingsTop;
    std::vector<QuveloBanner> SettingsBottom;
    std::vector<QuveloBanner> IAP;

    static QuveloBanners& Instance();
    static bool IsInitialized();
    static engine::Routine Initialize();

    /// Takes away the banners of worlds that are too large for this device.
    void CheckWorldBannerCondition();
};
