#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// What the room is about, and the notice of its owner, who can change it here.
class WorldRoomNoticeController : public WorldBasePopup {
public:
    engine::Ref<engine::Label> roomTitleText;
    engine::Ref<engine::Label> roomTagsText;
    engine::Ref<engine::Label> noticeText;
    engine::Ref<engine::Label> writerNameText;
    engine::Ref<engine::SceneObject> reportButton;
    engine::Ref<engine::SceneObject> editButton;
    /// Around the notice, which scrolls when it is long.
    engine::Ref<engine::LayoutElement> body;

    void OnClickEdit() { Start(Edit()); }
    void OnClickReport();
    void OnStart() override;

private:
    void Refresh();
    engine::Routine Edit();
};

}  // namespace QuveloWorld
