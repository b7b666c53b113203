#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Graphic.h"
#include "module/QUVELO/description/QuveloMetadata.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/OverHeads.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/area/npc/WorldAnimatedNPCObjectSetting.h"

namespace QuveloWorld {

/// Where somebody's avatar stands who isn't here: it moves, talks and can be tapped. Scripts know it by its object's name.
class WorldAnimatedNPCObjectArea : public engine::Component {
public:
    engine::Shared<WorldAnimatedNPCObjectSetting> npcObjectSetting;
    bool npcToGround = true;

    /// Null for an unknown one.
    static WorldAnimatedNPCObjectArea* Get(std::string_view name);
    /// Who stands for that account.
    static WorldAnimatedNPCObjectArea* GetByProfileId(std::string_view user);

    /// The object with the avatar; null until the service has described it.
    engine::SceneObject* npc() const { return figure_ ? &figure_->Object() : nullptr; }
    engine::SceneObject* GetBoneTransform(engine::HumanBone bone) const;
    /// For routines: `co_await area.WaitForLoading()`; also ends when there will be nobody.
    struct Loading {
        engine::Ref<WorldAnimatedNPCObjectArea> area;
        bool Waiting() const { return area && area->isComing_ && !area->HasAvatar(); }
    };
    Loading WaitForLoading() { return {*this}; }
    bool HasAvatar() const { return figure_ && figure_->IsLoaded(); }

    // --- What it does

    /// A content of the catalogue; "": its own action, from the beginning, or none. One without a motion is a pose, which
    /// it holds.
    void ChangeAnimation(const std::string& contentId);
    void SetAnimationRepeat(bool repeat);

    static constexpr float DEFAULT_CHAT_DURATION = 7;
    /// Keys of texts; none: its own. Seconds for each. In place of what it says now.
    void PlayChatBubbles(std::vector<std::string> messages = {},
                         float duration = DEFAULT_CHAT_DURATION, bool repeat = true);
    void CancelChatBubbles();

    /// Somebody taps it: its name, and the account for which it stands.
    engine::Event<const std::string&, const std::string&> onClick;
    void OnClick();

    /// Shows its owner's picture, or one of itself. Nothing happens while there is neither.
    engine::Routine LoadThumbnail(engine::Ref<engine::Graphic> image);

    void OnCreate() override;
    void OnEnable() override;
    void OnDestroy() override;

private:
    engine::Routine Load();
    engine::Routine RequestUserProfilePic(std::string user);
    void Appear(const Quvelo::QuveloMetadata& description);
    engine::Routine ShowIdleAnimation();
    engine::Routine StrikePose(std::string contentId);
    engine::Routine Talk(std::vector<std::string> messages, float duration, bool repeat);
    engine::RoutineOf<engine::Shared<engine::Texture>> Photograph();
    /// Under which its picture can be asked for like others.
    std::string PictureKey() const { return "NPC:" + std::to_string(engine::Ref(this).Id()); }

    engine::Ref<VezeZurozu::Net::AvatarContainer> figure_;
    engine::Ref<VezeZurozu::Net::ChatBubble> bubble_;
    engine::RoutineHandle talk_;
    engine::RoutineHandle pose_;
    bool isComing_ = true;
    std::string profilePic_;
};

/// Something that the figure beside it holds or wears.
class WorldAnimatedNPCObjectAttach : public engine::Component {
public:
    /// Of the common pool.
    std::string attach;
    bool useBoneTransform = true;
    engine::HumanBone container = engine::HumanBone::Spine;

    void OnEnable() override;

private:
    engine::Routine Attach();
    VezeZurozu::Net::PoolSlot thing_;
};

}  // namespace QuveloWorld
