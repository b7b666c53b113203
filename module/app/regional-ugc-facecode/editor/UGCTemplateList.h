#pragma once

#include <memory>
#include <vector>

#include "module/app/regional-ugc-facecode/editor/UGC.h"
#include "module/app/regional-vlog/maker/VlogCollectionView.h"
#include "module/app/widgets/KeywordCollectionView.h"
#include "module/app/widgets/WhyEmpty.h"

namespace QuveloHesparo {

using OwnTemplate = std::shared_ptr<const UGCContent>;

/// Of one's own: its cover, its name and how its review stands. A tap opens it again.
class UGCTemplateItem : public Quvelo::UI::CollectionViewCellOf<OwnTemplate> {
public:
    enum class UGCTemplateStatus : int32_t { None, UnCheck, Access, Fail, Drafts };

    engine::Ref<RoundedRectangle> mThumbnail;
    /// Until there is a picture.
    engine::Ref<engine::SceneObject> icon;
    engine::Ref<engine::Label> title;
    /// "In review", "Refused", "Draft"; hidden for what is approved.
    engine::Ref<engine::Label> state;
    engine::Ref<engine::Label> mFailInfo;

    void OnMoreBtnClick();

    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;
};

class UGCTemplateGrid : public VlogCollectionViewBase<OwnTemplate> {
protected:
    float GetCellRatio(const OwnTemplate& item) override;
};

/// The user's own templates, by state, and the way to a new one.
class UGCTemplateList : public UGCPanel {
public:
    engine::Ref<UGCTemplateGrid> grid;
    engine::Ref<KeywordCollectionView> tabs;
    /// In place of templates.
    engine::Ref<WhyEmpty> nothing;
    /// Leads to the page for creators, where the service has one.
    engine::Ref<engine::Button> mProfileBtn;

    /// A new one begins with its background: first of all with a video, if the user has one.
    void OpenEditPanel();
    void Modify(const UGCContent& content);
    void ShowDeletePanel(const UGCContent& content);

    void OnStart() override;
    void OnOpen() override;
    void OnClose() override { Editor().Close(); }

private:
    static engine::Routine RefreshTemplateListPanel(engine::Ref<UGCTemplateList> self);
    static engine::Routine Opening(engine::Ref<UGC> editor, UGCContent content);
    static engine::Routine DeleteData(engine::Ref<UGCTemplateList> self, UGCContent content);
    void ShowTagList();

    std::vector<OwnTemplate> contentList;
    Arrival arrival_ = Arrival::Waits;
};

}  // namespace QuveloHesparo
