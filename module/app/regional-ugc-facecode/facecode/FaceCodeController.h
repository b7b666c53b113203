#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/ui/Button.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-ugc-facecode/facecode/DovServiceManager.h"

namespace QuveloHesparo {

class FaceCodePager;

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
    /// Of what the library shows.
    std::string CurrentTag;

    /// Once all of it was asked for.
    bool IsLoaded() const { return isLoaded_; }
    /// All of it, after it couldn't be had.
    void LoadAgain();
    /// Else nobody knows which faces the user has, and how many there may be.
    bool HasMyList() const { return hasMyList_; }
    /// No further face can be kept, as far as is known.
    bool IsFull() const { return hasMyList_ && int64_t(MyList.size()) >= RoleSchedule; }
    /// `MyList` and `MyInfoData` anew.
    void RefreshMyRole();
    /// One of `MyList` that was deleted.
    void Forget(int32_t faceId);

    // --- What can be done; each in a popup of its own

    /// The place is told to the statistics. None for a code that was typed, whose face is known.
    void Preview(std::string faceCode, std::optional<FaceCodeData> face = {},
                 const std::string& place = {});
    void ShowMore(FaceMetaData face);
    void Create();
    void EnterCode();
    void OpenCreatorCenter();

    // --- For these popups

    /// Whether the user may keep one more, who is told when not.
    static engine::RoutineOf<bool> PublishFaceCodeCheck();
    /// Creators may only publish what others can buy. Told, too.
    static engine::RoutineOf<bool> CheckCanPublish(std::string itemList);
    /// Others see it after a review. The place is the statistics'.
    static void TellSubmitted(const std::string& place);
    static void ShowNetworkError();
    /// Tells the regional edition's statistics, with what isn't empty.
    static void Tell(const std::string& event, const std::string& faceCode = {},
                     const std::string& place = {});

    engine::Ref<engine::Toggle> roleToggle;
    engine::Ref<engine::Toggle> myRoleToggle;
    engine::Ref<FaceCodePager> pager;

    void OnStart() override;

protected:
    /// The scene, too.
    void OnLeave() override;

private:
    engine::Routine InitializeData();
    engine::Routine LoadMyList();
    engine::Routine OpenCreatePanel();
    void ConnectPages();

    bool isLoaded_ = false;
    bool hasMyList_ = false;
    engine::RoutineHandle loading_;
    engine::RoutineHandle refreshing_;
    engine::RoutineHandle creating_;
};

}  // namespace QuveloHesparo
