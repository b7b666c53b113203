#pragma once

#include <optional>

#include "engine/graphics/Camera.h"
#include "module/QUVELO.Common/base/DependencyActivator.h"

namespace Quvelo {
class QuveloContext;
class QuveloRoomRenderer;
}  // namespace Quvelo
class QuveloCamera;
namespace engine {
class Clip;
}

/// The user's own avatar, which begins and ends with him, and the camera that shows it. In `shell/MainAvatar.cpp`.
class MainAvatar {
public:
    /// The user's avatar; null before its step.
    static Quvelo::QuveloContext* MainContext();
    /// Puts on what the signed-in user's account says, when that is news.
    static void FollowAccount();
    /// The account has what it wears: the next news of that don't dress it anew.
    static void OnSaved();
    /// For the scene in which it stands; at other times it is hidden there. Gives what was wanted before.
    static bool ShowMainContext(bool isShown);
    /// Who holds it needs the avatar alive and seen by its own camera. Null before its step.
    static DependencyActivator::Dependency* MainContextDependency();
    /// Shows the avatar alone, in its room, to the shell and to pictures. It draws only while somebody holds
    /// it. Null before its step, as the next two.
    static engine::Camera* MainCamera();
    static QuveloCamera* MainQuveloCamera();
    static Quvelo::QuveloRoomRenderer* MainRoomRenderer();
    /// A camera below the parent that shows the avatar alone, in its room, in a square texture of its own. The
    /// shell may be given that texture.
    static engine::SceneObject& InitializeQuveloCamera(Quvelo::QuveloContext& context,
                                                       engine::SceneObject* parent,
                                                       bool nativeRenderCreate);

    /// Keeps the avatar alive, seen or not: asleep it never finishes dressing.
    class MainContextHold {
    public:
        MainContextHold();
        ~MainContextHold();
        MainContextHold(const MainContextHold&) = delete;

    private:
        std::optional<DependencyActivator::Dependency> avatar_;
    };

    /// Borrows the avatar and its camera for the owner, with or without its room.
    class MainContextScope {
    public:
        MainContextScope(engine::Ref<engine::Tracked> owner, bool room);
        ~MainContextScope();
        MainContextScope(const MainContextScope&) = delete;

    private:
        engine::Ref<engine::Tracked> owner_;
        float oldRoomFill_ = 1;
    };

    /// One of the ways to stand there.
    static engine::Shared<engine::Clip> GetRandomIdleAnimation();
    /// Without an avatar the user's.
    static void PlayRandomAnimation(Quvelo::QuveloContext* context = nullptr);
    /// For a control that lies over the avatar.
    static void OnCharacterClick();
};
