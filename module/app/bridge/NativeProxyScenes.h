#pragma once

#include <functional>
#include <string>

// Modules through which the shell opens a whole scene, and hears when it has loaded and when the user has
// left it.

class NativeProxyParty {
public:
    static void Open();
    static void SceneLoaded();
    static void ReturnFromParty(bool showRegistration);
};

class NativeProxyZombie {
public:
    /// The number chooses the game.
    static void Open(int port);
    static void SceneLoaded();
    static void ReturnFromZombie();
};

class NativeProxySchemeScene {
public:
    static void Open(const std::string& url);
    static void SceneLoaded();
    static void SceneClose();
};

class NativeProxyTemplate {
public:
    static void Open(const std::string& query);
    static void SceneLoaded();
    static void ReturnFromTemplate();
    /// Answers with JSON. The last caller hears every answer.
    static void GetDefaultSelectedMembers(int memberCount,
                                          std::function<void(std::string)> callback);
};
