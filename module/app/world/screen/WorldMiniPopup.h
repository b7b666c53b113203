#pragma once

#include <functional>
#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// A small question, mostly of somebody else, that may give up waiting for its answer.
class WorldMiniPopup : public WorldBasePopup {
public:
    struct Content {
        /// Shown as they are; a button without a text isn't there.
        std::string text;
        std::string confirm;
        std::string cancel;
        /// Real seconds; 0: it waits for ever.
        float timeout = 0;
        /// Asked before it closes; false keeps it open.
        std::function<bool()> onOverrideConfirm;
        std::function<bool()> onOverrideCancel;
    };

    /// Of who asks; hidden unless it is shown.
    engine::Ref<engine::Graphic> face;
    /// Of an official account.
    engine::Ref<engine::Graphic> badge;
    engine::Ref<engine::Label> message;
    engine::Ref<engine::Label> confirm;
    engine::Ref<engine::Label> cancel;
    /// What is left of the time.
    engine::Ref<engine::Picture> gauge;

    static WorldMiniPopup* Create(Content content, LAYER layer = LAYER::POPUP);
    void ShowFace(const std::string& thumbnail);
    /// Nobody has answered: then it is cancelled, too. Readable in the frame in which it has closed.
    bool isTimeouted() const { return isTimeouted_; }
    /// By the user; whatever else closes a question agrees to nothing. Readable as long.
    bool isConfirmed() const { return isConfirmed_; }

    void OnConfirm() override;
    void OnCancel() override;
    void OnFrame() override;

protected:
    void OnOpened() override;

private:
    Content content_;
    /// By `Time::Real()`; 0: no limit.
    double endsAt_ = 0;
    bool isTimeouted_ = false;
    bool isConfirmed_ = false;
};

}  // namespace QuveloWorld
