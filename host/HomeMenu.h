#pragma once

#include <functional>

#include "engine/base/Json.h"
#include "engine/base/Ref.h"
#include "engine/scene/SceneObject.h"
#include "engine/shell/ShellRecord.h"
#include "host/Player.h"
#include "host/Script.h"

/// The shell's own buttons, as `menu.json` lists them: at home while nothing else is open, and below the face editor,
/// which has no others. Each performs steps of a script, opens another page of the menu, or is a switch of the user's
/// settings. The step "menu" signs the player in and shows them from then on.
class HomeMenu {
public:
    /// `cameHome` is told whenever the user has come back to the home.
    HomeMenu(Script& script, engine::ShellRecord& shell, const Player& player,
             std::function<void()> cameHome);

    /// Once a frame.
    void Update();
    /// Nothing else is open there.
    bool IsShownAtHome() const { return canvas_ && made_ == &menu_["home"]; }

private:
    /// Throws std::invalid_argument when the file is broken.
    static engine::Json Read();
    /// Signs in and opens the home.
    std::string StartOf(const Player& player) const;
    std::string WalkTo(std::string_view sheet) const;
    static bool IsHomeFree();
    /// Null when nothing has any.
    const engine::Json* Wanted() const;
    void Make(const engine::Json& buttons);
    void AddButton(const engine::Json& button, engine::Vector2 place);
    void Press(const engine::Json& button);
    bool IsOn(const engine::Json& button) const;
    void Cover();

    Script& script_;
    engine::ShellRecord& shell_;
    std::function<void()> cameHome_;
    const engine::Json menu_ = Read();
    /// Steps that are still to be done before the first buttons.
    std::string start_;
    bool isInitialized_ = false;
    bool isShown_ = false;
    bool isFaceOpen_ = false;
    /// The face editor closes only to open for another part of the face.
    bool isNextPart_ = false;
    /// A button's steps are being performed.
    bool isOpening_ = false;
    /// Something has opened since the home was seen last.
    bool hasLeft_ = false;
    const engine::Json* made_ = nullptr;
    /// At home.
    std::string page_ = "home";
    /// The last button, unless that was undone.
    const engine::Json* pressed_ = nullptr;
    engine::Ref<engine::SceneObject> canvas_;
    engine::Ref<engine::SceneObject> cover_;
};
