#pragma once

#include "engine/scene/Template.h"
#include "engine/ui/Label.h"
#include "module/app/media-editor/decoration/DecoItem.h"

/// On the button of a popup: a mark when the catalogue has something new for it since it was last opened.
class NotifyNewContents : public engine::Component {
public:
    engine::Shared<engine::Template> newIcon;
    DecoModel::DecoType decoType = DecoModel::DecoType::None;
    engine::Vector2 iconOffset{12, 12};

    /// The popup for that type is open: its marks go, on all screens.
    static void WriteCurrentTime(DecoModel::DecoType type);
    /// What its popup lists of the catalogue; "" for what comes from elsewhere.
    static std::string KeywordOf(DecoModel::DecoType type);

    void OnCreate() override;

private:
    static engine::Routine Check(engine::Ref<NotifyNewContents> self);
    void Show(int count);
};

/// A mark with a number.
class NewContentsCountIcon : public engine::Component {
public:
    engine::Ref<engine::Label> count;

    void SetCount(int value);
};
