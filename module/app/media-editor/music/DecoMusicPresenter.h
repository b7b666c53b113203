#pragma once

#include "module/app/media-editor/music/BGMProperties.h"
#include "module/app/media-editor/music/MusicCellView.h"
#include "module/app/media-editor/music/MyMusic.h"
#include "module/app/media-editor/panels/DecoPopupPresenter.h"
#include "module/app/widgets/ToolTipManager.h"

/// Music for what is edited: the catalogue's, and in the second tab the user's own. A tap lets a track be heard, meanwhile
/// everything else is silent; its button takes it.
class DecoMusicPresenter : public DecoPopupTabPresenter<QuveloContent>,
                           public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    static constexpr int MyMusicTabIndex = 1;

    // Of the template.

    engine::Ref<engine::SoundSource> audioSource;
    /// Takes the sound of a video; above the first two lists.
    engine::Ref<engine::SceneObject> extractButton;
    engine::Ref<engine::SceneObject> collectionViewParent;
    /// The user has no music yet.
    engine::Ref<engine::SceneObject> emptyGuide;
    /// How a track is taken, and where the user's own are.
    engine::Ref<ToolTipManager> guideBoxManager;

    DecoMusicPresenter() { assetType = QuveloAssetRequest::AssetType::Bytes; }

    void OnApplyBGM();
    void OpenBgmExtractor();
    void OpenOption(const QuveloContent& track);
    void StopAudio();

    void OnSelectContent(Quvelo::UI::CollectionViewCell* cell) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& scroller, int dataIndex) override;

protected:
    void OnOpened() override;
    void OnClosing() override;
    engine::RoutineOf<std::vector<Tab>> InitializeTabs() override;
    void OnTabs() override;
    void Apply(const Content& content, const Asset& asset) override;

private:
    /// What is edited is silent as long as it lives.
    class Silence {
    public:
        Silence();
        ~Silence();
        Silence(const Silence&) = delete;

    private:
        float volume_ = 0;
        engine::Ref<engine::SoundSource> music_;
    };

    static engine::Routine Extract(engine::Ref<DecoMusicPresenter> self, std::string video);
    static engine::Routine Tell(engine::Ref<DecoMusicPresenter> self, std::string key,
                                bool chooseAgain);
    static engine::Routine ChooseOption(engine::Ref<DecoMusicPresenter> self, std::string name);
    static engine::Routine Delete(engine::Ref<DecoMusicPresenter> self, std::string name);
    void Rename(const std::string& name);
    void ShowTab();
    void ListMyMusic();
    std::string TitleOf(const QuveloContent& track) const;

    BGMProperties properties_;
    /// The one that is heard, or will be.
    Content heard_;
    engine::Latest<engine::Shared<engine::SoundClip>> clip_;
    std::optional<Silence> silence_;
};
