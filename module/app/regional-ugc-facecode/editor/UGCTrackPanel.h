#pragma once

#include <map>
#include <vector>

#include "module/app/regional-ugc-facecode/editor/UGC.h"
#include "module/app/regional-ugc-facecode/editor/UGCTimelineItem.h"

namespace QuveloHesparo {

/// The film's avatars, texts, stickers or photos: each one's time is a row. The buttons change the selected one.
class UGCTrackPanel : public UGCPanel {
public:
    /// Units for the whole film.
    static constexpr float MaxWidth = 700;

    engine::Ref<engine::Label> title;
    engine::Ref<engine::SceneObject> rows;
    engine::Ref<UGCTimelineItem> mItemTemplate;
    engine::Ref<engine::SceneObject> nothing;
    /// Away while a finger moves a row.
    engine::Ref<engine::SceneObject> tools;
    engine::Ref<engine::Button> confirm;
    engine::Ref<engine::Button> mListBtn;
    engine::Ref<engine::Button> mDeleteBtn;
    engine::Ref<engine::Button> mMemberBtn;
    engine::Ref<engine::Button> mDressBtn;
    engine::Ref<engine::Button> mModifyBtn;
    engine::Ref<engine::Button> mCutBtn;

    // --- Its buttons

    void OnAdd();
    /// Avatars, from the list of all booths.
    void OnOpenBoothPopup();
    void OnRemove();
    void OnChangeMember();
    void OnChangeDress();
    void OnModify();
    void OnCut();
    /// Texts are checked first.
    void OnConfirm();

    void OnCreate() override;
    void OnOpen() override;
    void Refresh() override;

private:
    FilmStage& Film() const { return Editor().Film(); }
    UGCTimelineItem& MakeRow(FilmItem& item);
    void ShowButtons();
    /// A finger moves a row.
    void Hold(bool isHeld);
    /// False, and the user knows it, when nothing more can be added.
    bool HasRoom() const;
    static engine::Routine Check(engine::Ref<UGCTrackPanel> self);

    std::map<engine::Ref<FilmItem>, engine::Ref<UGCTimelineItem>> rows_;
};

}  // namespace QuveloHesparo
