#pragma once

#include <map>
#include <string>
#include <string_view>

#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Tells statistics, at the end of a visit, by which ways the user made contact: each once, however often.
class WorldAmplitudeSender : public WorldFeature {
public:
    void UserSpeaks() { NoteTalk("qw_voice"); }
    void UserChats() { NoteTalk("qw_chat_send"); }
    /// How the camera looks: "self", "drone".
    void CameraShoot(std::string_view view);

    void Init() override;
    void Term() override;

private:
    void NoteTalk(const std::string& event);

    struct Log {
        std::string event;
        QuveloAnalyticsExtensions::Parameters parameters;
    };
    /// By event and way.
    std::map<std::string, Log> sendLogs_;
};

}  // namespace QuveloWorld
