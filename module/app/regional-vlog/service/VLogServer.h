#pragma once

#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/scene/Routine.h"
#include "module/app/regional-vlog/service/VLogContent.h"

namespace QuveloHesparo {

/// Film templates: of the service, of creators, of the film application Pelk. Asks for the signed-in user, without
/// being told who that is.
class VLogServer {
public:
    /// With a last "/", but for Pelk's.
    static std::string ServerAPI();
    static std::string UGCServerAPI();
    /// Where pictures and videos lie.
    static std::string ResourcesPath();
    static std::string ServerAPI_Pelk();
    /// "CN" "ID" "JP" "KR" "RU" "EN"
    static std::string GetLanguageCode();

    template <typename T>
    using List = engine::Answer<std::vector<T>>;

    /// None, unasked, outside of China.
    static List<VLogBannerInfo> LoadBannerList();
    static List<VLogTagInfo> LoadTagList();
    /// In the order in which two columns show them.
    static List<VLogContent> LoadTemplateList(std::string tag);
    static engine::Answer<VLogContentDetail> LoadContentData(VLogContent content);
    static void AddUseAmountById(std::string templateId);

    /// Whether the user is a creator. False when nobody answers.
    static engine::RoutineOf<bool> CheckIsUGC();
    /// Whether this may be said.
    static engine::RoutineOf<engine::Result<bool>> TextCheck(std::string text);

    struct Link {
        std::string link;
        bool show = false;
    };
    /// The page for those who would like to be creators.
    static engine::Answer<Link> GetCreatorURL();

    struct Stored {
        std::string bgVideoUrl;
        UGCData data;
    };
    static engine::Answer<Stored> LoadUGCData(std::string templateId);
    static engine::Answer<Stored> LoadUGCDraftData(std::string templateId);
    static List<UGCContent> LoadUGCList();
    static engine::Answer<> DeleteUGCTemplate(std::string templateId);
    static engine::Answer<> DeleteUGCDraftTemplate(std::string templateId);

    static List<PelkContent> LoadTemplateListPelk();
    /// Where Pelk's pictures and videos lie; its list tells it.
    static std::string& CdnPrefix();
};

}  // namespace QuveloHesparo
