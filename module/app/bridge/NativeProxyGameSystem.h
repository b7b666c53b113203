#pragma once

#include <functional>
#include <string>

#include "engine/base/Event.h"

/// The shell and the scene of user-made worlds. While that scene exists it answers what the shell asks.
class NativeProxyGameSystem {
public:
    struct Scene {
        std::function<std::string()> getRoomMember;
        std::function<int()> getRoomMaxMemberCount;
        std::function<std::string()> getCurrentMapCode;
        std::function<void()> onHomeOpened;
        std::function<void()> onHomeClosed;
        std::function<void()> onExit;
        std::function<void()> onConnect;
        std::function<void()> onDisconnect;
    };
    /// The present one; empty without a scene.
    static Scene& Current();

    static void LoadingStarted();
    static void LoadingFinished();
    static void WillDestroy();
    static void Destroyed();
    static void MemberChanged(const std::string& json);
    static void OpenToast(const std::string& message);
    static void OpenPopup(const std::string& message, const std::string& confirm,
                          const std::string& cancel);
    static void OpenProfile(const std::string& userId);
};
