#pragma once

#include <memory>

#include "engine/scene/Routine.h"
#include "engine/ui/Graphic.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/popup/Popup.h"

/// Tells that a thing is locked; true when the user wants to watch an advert for it.
class ContentLockPopupController : public PopupBase<bool> {
public:
    engine::Ref<engine::Graphic> thumbnailImage;
    std::shared_ptr<const QuveloContent> content;
    /// What it has as its picture is a pose.
    bool renderableThumbnail = false;

    void ShowAds() { Close(true); }

protected:
    void OnOpened() override;
};

/// It was watched before, and the thing hasn't come yet: nobody is asked.
bool IsUnlockEarned(const std::string& id);
/// For who wants that: the thing with that id. False when it stays locked.
engine::RoutineOf<bool> UnlockByAdvert(std::string id);
