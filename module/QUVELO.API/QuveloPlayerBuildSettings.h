#pragma once

#include <string>

#include "engine/graphics/Texture.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

/// What an application is built with: its names, its icon and its first settings.
class QuveloPlayerBuildSettings : public engine::DataAsset {
public:
    struct iOSSettings {
        std::string appleDeveloperTeamID;
    };

    std::string BundleIdentifier;
    std::string Environment;
    std::string CompanyName;
    std::string ProductName;
    std::string DisplayName;
    engine::Shared<engine::Texture> Icon;
    iOSSettings iOS;
    engine::Shared<QuveloRuntimeSettings> Settings;
    std::string guid;

    /// The first one among the settings of the content; none when there is none.
    static engine::Shared<QuveloPlayerBuildSettings> Active();
};
