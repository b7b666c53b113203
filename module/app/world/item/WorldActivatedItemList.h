#pragma once

#include <string>
#include <vector>

#include "engine/ui/Picture.h"

namespace QuveloWorld {

/// An item that is at work, with the time that is left.
class WorldActivatedItemView : public engine::Component {
public:
    engine::Ref<engine::Picture> icon;
    engine::Ref<engine::Picture> gauge;

    void SetData(const std::string& item);
    void UpdateGauge(float left) const { gauge->filled = left; }
    /// Asks whether to end it.
    void OnClick();

private:
    std::string item_;
};

/// The items that are at work on the user, the earliest first, as many as there are views.
class WorldActivatedItemList : public engine::Component {
public:
    std::vector<engine::Ref<WorldActivatedItemView>> itemView;

    void OnStart() override;

private:
    void UpdateItemList() const;
};

}  // namespace QuveloWorld
