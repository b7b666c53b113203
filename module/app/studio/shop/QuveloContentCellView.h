#pragma once

#include <memory>
#include <optional>

#include "engine/ui/Label.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/avatar/AvatarThumbnail.h"
#include "module/app/widgets/ContentBadge.h"

/// A thing of the catalogue in a list.
class QuveloContentCellView
    : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<const QuveloContent>> {
public:
    // All optional.
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Label> priceText;
    engine::Ref<engine::Graphic> thumbnail;
    engine::Ref<ContentBadge> badge;
    /// In place of a missing picture.
    engine::Ref<engine::SceneObject> noneThumbnail;
    engine::Ref<engine::SceneObject> priceGroup;
    engine::Ref<engine::SceneObject> lockIcon;
    engine::Ref<engine::SceneObject> hasItemIcon;

    void RefreshCellView() override;
    void OnCreate() override;

protected:
    /// What is drawn in place of the picture at its address; none: that picture.
    virtual std::optional<AvatarThumbnail> Rendered() const { return {}; }
    /// A picture is there, or there is none.
    virtual void OnRendered() {}

private:
    void LoadThumbnail();
    void ShowThumbnail(const AvatarThumbnail::Texture& picture);
    void ShowLock(bool isLocked);

    engine::RoutineHandle loading_;
    QuveloAssetRequest::RequestResult loaded_;
    engine::Latest<AvatarThumbnail::Texture> rendered_;
};

/// An expression on the user's avatar, unless it has a picture.
class QuveloRenderedContentCellView : public QuveloContentCellView {
protected:
    std::optional<AvatarThumbnail> Rendered() const override;
};

/// A pose of the user's avatar.
class QuveloPoseContentCellView : public QuveloRenderedContentCellView {
protected:
    std::optional<AvatarThumbnail> Rendered() const override;
};

/// Beside a toggle: what is listed while it is on.
class QuveloContentCategory : public engine::Component {
public:
    std::string rawCategory;
};

/// What a placed object stands for.
class QuveloContentBehaviour : public engine::Component {
public:
    std::shared_ptr<const QuveloContent> content;
};
