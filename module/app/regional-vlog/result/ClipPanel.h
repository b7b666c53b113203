#pragma once

#include "engine/ui/Button.h"
#include "module/app/regional-vlog/film/VlogDataInfo.h"
#include "module/app/regional-vlog/result/ItemPanel.h"

namespace QuveloHesparo {

/// The slots of avatars: who is in them, in which booth and clothes, from where their motion goes; and the colours of
/// the whole film. Until it is confirmed, everything can be taken back.
class ClipPanel : public ItemPanel {
public:
    engine::Ref<engine::Button> cutBtn;
    engine::Ref<engine::Button> dressBtn;
    engine::Ref<engine::Button> resetBtn;
    engine::Ref<engine::SceneObject> firstTip;
    /// Where one changes the texts.
    engine::Ref<engine::SceneObject> textTip;

    ClipPanel() : ItemPanel(FilmStage::Layer::Clips) {}

    // --- Its buttons

    void OnChangeMember();
    void OnChangeBooth();
    void OnChangeCoordi();
    void OnCut();
    void OnRetake();
    void OnOpenFilter();

    void OnFilm() override;
    void OnOpen() override;
    bool HasEdits() const override;
    engine::RoutineOf<bool> OnConfirm() override;
    engine::RoutineOf<bool> OnCancel() override;
    void Fill(ItemCell& cell, FilmItem& item) override;

protected:
    void OnSelected() override { ShowTools(); }
    void OnEdited() override { ShowTools(); }

private:
    VlogDataInfo* Clip() const { return static_cast<VlogDataInfo*>(Selected()); }
    std::vector<VlogDataInfo*> Clips() const;
    void Change(VlogChoice choice, const char* button);
    static engine::Routine Changing(engine::Ref<ClipPanel> self, engine::Ref<VlogDataInfo> clip,
                                    VlogChoice choice);
    void ShowTools();
    /// From then on it can't be taken back.
    void Keep(VlogDataInfo& clip) const;
    /// From the film's beginning, so that the user sees what has changed.
    void Restart();
};

}  // namespace QuveloHesparo
