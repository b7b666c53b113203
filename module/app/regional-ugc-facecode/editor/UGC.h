#pragma once

#include <array>
#include <filesystem>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "module/app/popup/Popup.h"
#include "module/app/regional-vlog/film/FilmGestures.h"
#include "module/app/regional-vlog/film/FilmSlider.h"
#include "module/app/regional-vlog/service/VLogServer.h"

namespace engine {
class Label;
class Picture;
}  // namespace engine

namespace QuveloHesparo {

class UGCPanel;

/// Creators build film templates here. First a background, whose parts follow each other: it becomes a video. Then
/// avatars, texts, stickers and photos lie on it, each for a while: that becomes the preview, which is published with
/// what lies in it.
class UGC : public PopupBase<bool> {
public:
    /// Seconds of a background.
    static constexpr int MaxDuration = 30;
    enum class Panel : uint8_t { List, Background, Home, Track, Upload };
    using Layer = FilmStage::Layer;

    /// Null while the editor isn't open.
    static UGC* Instance();

    // Of the template

    /// Shows the film; hidden for the list.
    engine::Ref<engine::SceneObject> stage;
    engine::Ref<engine::Picture> picture;
    engine::Ref<engine::SceneObject> playIcon;
    engine::Ref<engine::SceneObject> pauseIcon;
    engine::Ref<engine::Label> timeText;
    engine::Ref<FilmSlider> progress;
    /// The background along the slider.
    engine::Ref<engine::Picture> mBoothIcon;
    /// While there is no background.
    engine::Ref<engine::SceneObject> addTip;
    /// One for each `Panel`.
    std::vector<engine::Ref<UGCPanel>> panels;

    /// The parts of the background.
    FilmStage& Background() const { return *background_; }
    /// What is made of them, with all that lies on it.
    FilmStage& Film() const { return *film_; }
    /// The one that the present panel works on.
    FilmStage& Shown() const { return panel_ == Panel::Background ? *background_ : *film_; }

    void OpenPanel(Panel panel, Layer track = Layer::Clips);
    Layer Track() const { return track_; }

    /// What fingers on the film move, and the buttons below it change.
    FilmItem* Selected() const { return selected_.Get(); }
    void Select(FilmItem* item);
    void Remove(FilmItem& item);
    /// Selection, items, recorded files: panels refresh.
    engine::Event<> changed;
    /// The shown film isn't the recorded one any more.
    void OnEdited();
    /// The background steps back while fingers move something to another time.
    void BoothIconByLongPressChange(bool isPressed);

    /// Both are empty until recorded, and again when what they show was changed.
    std::filesystem::path BgVideoFilePath;
    std::filesystem::path PreviewPath;
    /// False, and the user knows it, when there is no such file in the end.
    engine::RoutineOf<bool> RecordBackground();
    engine::RoutineOf<bool> RecordPreview();

    bool IsPortrait() const { return isPortrait_; }
    /// The first part decides.
    void SetPortrait(bool isPortrait);

    /// What the next upload replaces; "0": nothing.
    std::string mIsModifyId = "0";
    std::string mIsModifyDraftId = "0";
    /// What was sent without an answer, since the last `Reset`: some of it may be there.
    std::vector<std::string> unanswered;
    /// The user's templates when they were first heard of since then: none of them was sent from here.
    std::optional<std::set<std::string>> former;
    std::string templateName;
    /// To the record and back.
    UGCData Write() const;
    bool HasUnsavedWork() const override;
    /// From now on what was made so far isn't lost.
    void OnSaved() { saved_ = Made(); }
    engine::RoutineOf<bool> Read(VLogServer::Stored stored);

    /// Nothing is there, and the list shows.
    void Reset();

    // --- Its buttons

    void OnPlay();

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

protected:
    /// One step back; from the list, out.
    void OnBackKeyDown() override;

private:
    void ShowMoment();
    /// The parts aren't those any more that its film shows.
    void DropBackground();
    std::string Made() const;
    engine::RoutineOf<std::filesystem::path> Record(engine::Ref<FilmStage> film);
    engine::RoutineOf<bool> ShowBackground();
    void ReadItems(const UGCData& data);
    static engine::RoutineOf<bool> ReadClips(engine::Ref<UGC> self,
                                             std::vector<VLogVideoInfo> clips);

    engine::Ref<FilmStage> background_;
    engine::Ref<FilmStage> film_;
    Panel panel_ = Panel::List;
    Layer track_ = Layer::Clips;
    engine::Ref<FilmItem> selected_;
    /// Of each layer: who comes back to it goes on with that.
    std::array<engine::Ref<FilmItem>, FilmStage::LayerCount> chosen_;
    bool isPortrait_ = true;
    std::string saved_;
    /// All that were recorded; they go with the editor.
    std::vector<std::filesystem::path> CacheFiles;
};

/// A part of the editor's screen. It is switched on while it is open.
class UGCPanel : public engine::Component {
public:
    virtual void OnOpen() {}
    /// Something has changed.
    virtual void Refresh() {}
    /// Its way back.
    virtual void OnClose() { Editor().OpenPanel(UGC::Panel::Home); }

protected:
    UGC& Editor() const { return *Object().GetAbove<UGC>(); }
    static void Enable(engine::Button& button, bool isUsable);
};

}  // namespace QuveloHesparo
