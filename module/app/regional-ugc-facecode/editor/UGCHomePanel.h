#pragma once

#include "module/app/regional-ugc-facecode/editor/UGC.h"

namespace QuveloHesparo {

/// The whole template, and the ways to its parts.
class UGCHomePanel : public UGCPanel {
public:
    engine::Ref<engine::Label> mBoothInfoText;
    engine::Ref<engine::Button> background;
    engine::Ref<engine::Button> clips;
    engine::Ref<engine::Button> texts;
    engine::Ref<engine::Button> stickers;
    engine::Ref<engine::Button> photos;
    engine::Ref<engine::Button> draft;
    engine::Ref<engine::Button> mConfirmEditBtn;

    /// Records the preview; then it can be published.
    void ConfirmEdit();
    void DoUploadDraft();

    void OnCreate() override;
    void Refresh() override;
    /// Asks first: what isn't kept is lost.
    void OnClose() override;

private:
    static engine::Routine Leave(engine::Ref<UGC> editor);
    static engine::Routine Confirm(engine::Ref<UGC> editor);
    static engine::Routine UploadingDraft(engine::Ref<UGC> editor);
};

}  // namespace QuveloHesparo
