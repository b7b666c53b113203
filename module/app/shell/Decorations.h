#pragma once

#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

// What screens show by region, version and user. Each decides once, when it is made.

class QuveloApplicationLogo : public engine::Picture {
public:
    engine::Shared<engine::Texture> globalLogo;
    engine::Shared<engine::Texture> chinaLogo;
    void OnCreate() override;
};

/// Moves its object to one of two places.
class QuveloApplicationLogoPosition : public engine::Component {
public:
    engine::Ref<engine::SceneObject> quveloPosition;
    engine::Ref<engine::SceneObject> dovdovPosition;
    void OnStart() override;
};

/// Shown from a version of the application on; without one, never.
class VersionShow : public engine::Component {
public:
    std::string minVersion;
    void OnCreate() override;
};

/// The user's public id, else the code that stands for it, with an icon then.
class QuveloWatermark : public engine::Component {
public:
    engine::Ref<engine::Label> codeText;
    engine::Ref<engine::Picture> icon;
    void OnCreate() override;
};
class HashCodeWatermark : public engine::Component {
public:
    engine::Ref<engine::Label> hashCodeText;
    void OnCreate() override;
};

class LoginUserOnly : public engine::Component {
public:
    void OnCreate() override;
};
class GuestUserOnly : public engine::Component {
public:
    void OnCreate() override;
};
