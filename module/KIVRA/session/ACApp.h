#pragma once

#include <map>
#include <string>

#include "module/KIVRA/session/Sessions.h"
#include "module/KIVRA/session/StickerManager.h"

namespace KIVRA {

/// The camera framework, while a screen needs it: it has one session at a time, a light of its own and the frame
/// rate of cameras.
class ACApp : public engine::Component {
public:
    using Wish = KIVRA::Wish;

    /// Null when there is none.
    static ACApp* Instance();

    /// Answers once the session can be seen. Null for a wish without a session: then the former one goes on. Null also
    /// when another one was loaded meanwhile.
    engine::RoutineOf<StickerManager*> LoadSticker(Wish wish);
    /// Everything is as before when it returns.
    void CloseKivra() { engine::DestroyNow(Object()); }

    void OnCreate() override;
    void OnDestroy() override;

private:
    void TakeLight();
    void TurnLight(bool toRear);
    engine::SceneObject* Prepare(const std::string& name);
    void Leave(bool resetContents);

    /// Kept with their contents, by name.
    std::map<std::string, engine::Ref<engine::SceneObject>> sessions_;
    engine::Ref<StickerManager> current_;
    engine::Ref<engine::SceneObject> defaultLight_;
    engine::Ref<engine::SceneObject> arLight_;
    /// Booths bring one of their own.
    engine::Color formerAmbient_;
};

}  // namespace KIVRA
