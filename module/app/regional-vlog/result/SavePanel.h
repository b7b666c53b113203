#pragma once

#include <filesystem>

#include "module/app/camera/save/QuveloNativeFeed.h"
#include "module/app/regional-vlog/result/ResultPanel.h"

namespace QuveloHesparo {

/// What becomes of the film: it is watched, saved and handed to others, or posted. As long as nothing is changed, it is
/// recorded once.
class SavePanel : public ResultPanel {
public:
    /// Back to the changes.
    void OnEdit();
    void OnSave() { Do(SaveType::None); }
    void OnPostFeed() { Do(SaveType::Upload); }

    void OnOpen() override;
    engine::RoutineOf<bool> OnCancel() override;
    void OnDestroy() override { Forget(); }

private:
    /// As it is saved: for the phone and other applications, or for the feed.
    enum class SaveType : int32_t { None, Share, Upload };
    void Do(SaveType type);
    static engine::Routine IE_DoSave(engine::Ref<SavePanel> self, SaveType type);
    engine::RoutineOf<engine::Result<>> Record(SaveType type);
    static engine::Routine UploadMedia(engine::Ref<SavePanel> self);
    void AfterSignUp();
    void TellSave(SaveType type) const;
    UploadData Describe() const;
    void Forget();

    std::filesystem::path file_;
    /// Its copy in the album: one is enough, however often it is shared or posted.
    std::filesystem::path album_;
    bool isPosted_ = false;
    bool waitsForSignUp_ = false;
    engine::RoutineHandle saving_;
    /// The phone's screen for that.
    int posting_ = 0;
};

}  // namespace QuveloHesparo
