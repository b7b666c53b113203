#pragma once

#include <span>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/app/room-common/People.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// What is wrong with somebody's words, or with a map. It stays open until both services have the report.
class WorldUserReportPopup : public WorldBasePopup {
public:
    using Sent = std::function<void(bool blocks)>;

    engine::Ref<engine::Label> suspectNameText, categoryText, reportBodyText;
    engine::Ref<engine::Button> reportButton, blockButton;

    void Show(VezeZurozu::Net::UserReportData report, bool isParty, Sent sent);

    void OnClickOpenCategory() { Start(PickCategory()); }
    /// Only what is said of a map.
    void OnClickTextEdit();
    void OnClickReport() { Start(Send(false)); }
    void OnClickReportAndBlock() { Start(Send(true)); }

private:
    struct Category {
        const char* textKey;
        /// What the services read.
        const char* reason;
    };
    std::span<const Category> Categories() const;
    bool IsMap() const { return report_.kind == VezeZurozu::Net::UserReportData::Kind::Map; }
    void Refresh();
    engine::Routine PickCategory();
    engine::Routine EditText();
    engine::Routine Send(bool blocks);
    engine::RoutineOf<bool> TellService();
    engine::RoutineOf<bool> TellWorlds();

    VezeZurozu::Net::UserReportData report_;
    bool isParty_ = false;
    Sent sent_;
    int32_t category_ = 0;
    std::string id_;
    bool isSending_ = false;
    /// After a failure only what is missing goes out again.
    bool serviceKnows_ = false;
    bool worldsKnow_ = false;
};

}  // namespace QuveloWorld
