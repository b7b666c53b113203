#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/app/room-common/AvatarContainer.h"

namespace VezeZurozu::Net {

/// How a player moves: keeps all of it, and shows it on every avatar that stands there. Stands before the other parts.
class AvatarMotions : public engine::Component, public AvatarPart {
public:
    /// Null: the room's own.
    void UseGraph(engine::Shared<engine::MotionGraph> graph,
                  std::vector<engine::ClipOverride> overrides = {});
    /// In each layer that shows and has the state, else in the first that has it.
    void PlayAnimation(std::string_view state, float normalizedTime = 0);
    void SetNumber(std::string_view parameter, float value);
    float Number(std::string_view parameter) const;

    /// Plays a gesture, in step with the leader's if there is one. The latest counts; an unknown one changes nothing.
    void ChangeAnimation(const std::string& contentId, const std::string& leadPlayer = {});
    void CancelAnimation();
    /// Its content; "" for none.
    const std::string& PlayingGesture() const { return gesture_.contentId; }
    /// It begins, and ends.
    engine::Event<bool>& OnGesture() { return onGesture_; }

    /// A way to move: a layer that shows, and clips in place of the graph's. Of several for one clip the latest counts.
    struct Mode {
        std::string layer;
        std::vector<engine::ClipOverride> clips;
    };
    /// In place of the source's former one. It ends with the source.
    void AddMode(const engine::Tracked& source, Mode mode);
    void RemoveMode(const engine::Tracked& source);

    bool HasAvatar() const { return bool(player_); }

    void OnAvatarBound(AvatarContainer& container) override;
    void OnAvatarUnbound(AvatarContainer& container) override;

private:
    struct Gesture {
        std::string contentId;
        /// Which of the two states for gestures plays it, so that one blends into the next.
        size_t slot = 1;
        /// When it was, or would have been, at its beginning.
        double began = 0;
    };
    struct Source {
        engine::Ref<const engine::Tracked> object;
        Mode mode;
    };

    engine::Routine Load(std::string contentId, std::string leadPlayer);
    void Begin(const std::string& contentId, float normalizedTime);
    bool HasEnded() const;
    void EndGesture();
    /// How far it is within the gesture, or whatever it does; 0 to 1.
    float NormalizedTime() const;
    static float TimeOf(std::string_view player);

    void ShowAll();
    void ShowClips();
    void ShowLayers();
    void Play(std::string_view state, float normalizedTime);

    engine::Ref<engine::MotionPlayer> player_;
    engine::Shared<engine::MotionGraph> roomGraph_;
    engine::Shared<engine::MotionGraph> graph_;
    std::vector<engine::ClipOverride> overrides_;
    std::map<std::string, float, std::less<>> numbers_;
    /// Where each layer stood when the avatar went.
    std::vector<std::pair<std::string, float>> states_;
    /// Asked for while there was no avatar.
    std::pair<std::string, float> asked_;

    std::vector<Source> modes_;
    engine::Connection sourcesEnd_;

    Gesture gesture_;
    /// The clips of the two states. One lasts until the next but one, since it may still be blended out.
    std::array<QuveloAssetRequest::RequestResult, 2> gestureClips_;
    engine::RoutineHandle loading_;
    engine::Connection gestureEnd_;
    engine::Event<bool> onGesture_;
};

}  // namespace VezeZurozu::Net
