#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/HttpUtility.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-vlog/service/VLogContent.h"
#include "module/app/widgets/KeywordCollectionView.h"

class RoundedRectangleButton;

namespace QuveloHesparo {

class VlogTemplatePager;

/// The maker of films: templates by tag, above them banners. What it opens are popups over it.
class VLogController : public PopupBase<bool> {
public:
    /// Null outside of the maker.
    static VLogController* Instance();

    engine::Ref<engine::SceneObject> bannerPanel;
    engine::Ref<RoundedRectangleButton> bannerItem;
    engine::Ref<KeywordCollectionView> tagBar;
    engine::Ref<VlogTemplatePager> templateView;
    /// Only creators see it.
    engine::Ref<engine::SceneObject> ugcBtn;

    using Template = std::shared_ptr<const VLogContentBase>;
    /// Asked once for each tag, "Pelk" is one of them. A failed one is asked again.
    engine::Answer<std::vector<Template>> GetTemplates(const std::string& tag);
    /// The same for those who made them.
    engine::Answer<QuveloUserInfo> GetCreator(const std::string& userId);
    engine::Answer<> Follow(std::string userId);

    const std::vector<VLogTagInfo>& Tags() const { return tags_; }
    void OnSelectTag(int index);
    /// Over the list, with its neighbours. An unknown template opens nothing.
    void ShowPreviewUI(const std::string& tag, const std::string& templateId);

    /// Fills it with those whom the shell proposes, and shows the film.
    void MakeTemplate(VLogContent content);
    /// The user has gone back before there was a film.
    void CancelMaking() { making_.Stop(); }
    /// The same for one of Pelk, which makes the film itself.
    static void ShowPelkImportUI(const PelkContent& content);

    /// The editor in which creators build their own.
    void OpenUGC();

    /// Once at a time; its button opens the maker anew.
    static void ShowErrorMsgBox();
    /// Tells the user when it isn't.
    static bool InternetReachable();
    /// Of links that services give: web pages and the application's own ones, no others.
    static void OpenLink(const std::string& url);
    static std::string GetVideoURL(const std::string& fileName, bool isPreview);

    void OnCreate() override;
    void OnStart() override;

protected:
    /// The scene, too.
    void OnLeave() override;

private:
    /// The service, for all that the list shows.
    void Ask();
    engine::Routine Load();
    static engine::Routine CheckUGC(engine::Ref<VLogController> self);
    void ShowBanners(const std::vector<VLogBannerInfo>& banners);
    /// Of the tag that it names; -1 for none.
    int TagOf(const HttpUtility::QueryStrings& link) const;
    void OnBanner(const VLogBannerInfo& banner);
    /// A tag and, if one is named, its template.
    void OpenTarget(const HttpUtility::QueryStrings& link);
    static engine::Routine ShowingErrorMsgBox();
    engine::Routine Making(VLogContent content);
    engine::RoutineOf<engine::Result<>> AddFollow(std::string userId);

    std::vector<VLogTagInfo> tags_;
    int tag_ = -1;
    engine::RoutineHandle making_;
    std::map<std::string, engine::Answer<std::vector<Template>>> templates_;
    std::map<std::string, engine::Answer<QuveloUserInfo>> creators_;
};

}  // namespace QuveloHesparo
