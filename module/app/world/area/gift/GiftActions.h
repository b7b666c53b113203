#pragma once

#include <vector>

#include "module/app/world/area/gift/HeldObjects.h"
#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

/// Gives the user one of several things to hold, by chance.
class ActionAttachObject : public ActionBase {
public:
    std::vector<HeldObjects::Setting> settings;

    void Initialize(const ActionRun& run) override;
    void Do(const ActionRun& run) override;
};

/// Sells one.
class ActionPaidAttachObject : public ActionAttachObject {
public:
    /// In the catalogue.
    StringValue contentId;

    void Do(const ActionRun& run) override;
    bool showIconEffect() override { return true; }

private:
    engine::Routine Buy();
};

/// Takes what the user holds.
class ActionDetachCurrentObject : public ActionBase {
public:
    void Do(const ActionRun& run) override;
};

}  // namespace QuveloWorld
