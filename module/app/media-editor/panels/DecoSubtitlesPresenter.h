#pragma once

#include "engine/ui/TextField.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/media-editor/panels/DecoPopupColorTabPresenter.h"

/// Writes a text onto the picture, or changes one that lies there. Gives a content whose title is the text.
class DecoSubtitlesPresenter : public DecoPopupColorTabPresenter {
public:
    /// The chosen colour is that of the letters, or of what is behind them.
    enum class SubtitleType : int32_t { TextOnly, SolidBackground, AlphaBlendedBackground };

    /// Set by whoever opens it; null for a new text.
    engine::Ref<SubtitleInfo> editingInfo;

    // Of the template.

    /// Shows the text as it will be.
    engine::Ref<engine::TextField> subtitlesInputField;
    engine::Ref<engine::Picture> subtitlesInputBG;
    /// One for each type; that of the present one is shown.
    std::vector<engine::Ref<engine::SceneObject>> typeButtons;

    void OnNextType();
    void Save() override;

protected:
    void OnOpened() override;
    engine::RoutineOf<std::vector<Tab>> InitializeTabs() override { co_return {}; }
    void Apply(const Content& /*content*/, const Asset& /*asset*/) override {}
    void OnColor(CellProperty slot, engine::Color color) override;
    std::function<void()> Restorer() override;
    std::string CurrentColorId() const override { return ConvertToBgId(color_); }

private:
    float CoveredByKeyboard() const;
    void Raise(float pixels);
    void TakeLook(const SubtitleInfo& info);
    void ShowLook();
    engine::Color FontColor() const;
    engine::Color BackgroundColor() const;

    /// In pixels, at the lower edge.
    float covered_ = 0;
    SubtitleType type_ = SubtitleType::TextOnly;
    engine::Color color_{1, 1, 1, 1};
};
