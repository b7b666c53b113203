#pragma once

#include "engine/ui/Button.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/popup/Popup.h"

/// Booths that fit a search, and what it asked for, as people read it.
struct BoothSearch {
    std::vector<ContentsUtils::Booth> booths;
    std::vector<std::string> activeKeywords;

    /// For so many people, seen so far, with one of the keywords.
    static BoothSearch SearchContents(QuveloBoothContents::Filter filter);
    /// "userCount=0|1&cameraType=knee|full&keywords=party|sea"
    static BoothSearch SearchContents(const engine::Url& query);
};

/// Asks what booths the user looks for. Its result is none when it was closed; with `isAll` the user wants all.
class BoothSearchController : public PopupBase<std::optional<BoothSearch>> {
public:
    /// For one to five people.
    std::vector<engine::Ref<engine::Toggle>> userToggles;
    /// From close to far.
    std::vector<engine::Ref<engine::Toggle>> shotToggles;
    engine::Ref<engine::SceneObject> keywordsPanel;
    engine::Ref<engine::SceneObject> keywordsTemplate;
    bool isAll = false;

    // Its buttons.
    void Search();
    void Reset();

    void OnStart() override;

private:
    std::vector<engine::Ref<engine::Toggle>> keywordToggles_;
};
