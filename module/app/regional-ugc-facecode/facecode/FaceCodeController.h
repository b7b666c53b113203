#pragma once

#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/ui/Button.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-ugc-facecode/facecode/DovServiceManager.h"

namespace QuveloHesparo {

/// Faces of others, and the user's own. What the user has and may stands here; the pages show it.
class FaceCodeController : public PopupBase<bool> {
public:
    /// Null outside of this screen.
    static FaceCodeController* Instance();

    bool IsCreator = false;
    /// How many faces the user may keep.
    int32_t RoleSchedule = 0;
    FaceMyInfoData MyInfoData;
    std::vector<FaceTagData> TagList;
    std::vector<FaceMetaData> MyList;
    /// Titles of the booths in which faces may pose.
    std::vector<std::string> PostureList;
    /// Something of it.
    engine::Event<> changed;

    /// `MyList` anew.
    engine::Answer<> RefreshMyRole();
    /// Tells the regional edition's statistics, with what isn't empty.
    static void Tell(const std::string& event, const std::string& faceCode = {},
                     const std::string& place = {});

    engine::Ref<engine::Toggle> roleToggle;
    engine::Ref<engine::Toggle> myRoleToggle;
    engine::Ref<engine::SceneObject> rolePage;
    engine::Ref<engine::SceneObject> myRolePage;

    /// Leaves the scene.
    using PopupBase::Close;
    void Close() override;
    void OnStart() override;

private:
    engine::Routine InitializeData();
    void ShowPage(bool isMine);
    engine::RoutineOf<engine::Result<>> LoadMyList();
    bool isLoaded_ = false;
};

}  // namespace QuveloHesparo
