#pragma once

#include <vector>

#include "engine/ui/TextField.h"
#include "module/app/regional-ugc-facecode/editor/UGC.h"

namespace QuveloHesparo {

/// The last step: a cover, which is the film at the moment that is seen or a photo, a name, and tags.
class UGCUploader : public UGCPanel {
public:
    engine::Ref<engine::Label> mInfoTxt;
    engine::Ref<engine::Picture> mThumbnailTex;
    engine::Ref<engine::TextField> mTemplateName;
    engine::Ref<engine::Label> mInputTipTex;
    engine::Ref<engine::Toggle> tagTemplate;
    engine::Ref<engine::Button> mConfirmBtn;

    // --- Its buttons

    void OpenPhoto();
    void DoUpload();

    void OnStart() override;
    void OnOpen() override;
    void Refresh() override;

private:
    static engine::Routine Uploading(engine::Ref<UGCUploader> self);
    std::string Name() const;

    /// Named by their tags' codes.
    std::vector<engine::Ref<engine::Toggle>> tagToggleList;
    /// Nothing: the film as it is seen.
    engine::Shared<engine::Texture> photo_;
};

}  // namespace QuveloHesparo
