#pragma once

#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "module/QUVELO.Common/Localization.h"

/// The mode, region, hosts and switches that the module runs with. The active ones come with the content;
/// the shell may overwrite their values.
class QuveloRuntimeSettings : public engine::DataAsset {
public:
    enum class RuntimeServiceMode : uint8_t { REAL, RC, INHOUSE, REAL_DEBUG };
    enum class ServiceRegion : uint8_t { Global, China };

    RuntimeServiceMode runtimeMode = RuntimeServiceMode::INHOUSE;
    ServiceRegion region = ServiceRegion::Global;
    bool debugMode = false;
    /// A second scheme of deep links, without "://"; may be empty.
    std::string urlScheme;
    /// The log-collection service: the project's key and the address.
    std::string logServiceKey;
    std::string logServiceHost;
    SystemLanguage DefaultLanguage = SystemLanguage::English;

    static QuveloRuntimeSettings& Active();
};
