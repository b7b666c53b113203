#pragma once

#include "engine/scene/SceneObject.h"
#include "module/app/party/avatar/QuveloLoadingContainer.h"

namespace QuveloParty {

/// An avatar that is an empty object and there at once.
class PlainContainer : public QuveloLoadingContainer {
protected:
    void Load(VezeZurozu::Net::DETAIL /*detail*/, Complete complete) override {
        OnLoaded(&engine::SceneObject::Create("Avatar"), complete);
    }
};

}  // namespace QuveloParty
