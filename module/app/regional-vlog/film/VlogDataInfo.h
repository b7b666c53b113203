#pragma once

#include <memory>
#include <string>
#include <vector>

#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/QUVELO.Renderer/QuveloRenderer.h"
#include "module/app/regional-vlog/film/FilmItem.h"
#include "module/app/regional-vlog/service/VLogContent.h"

namespace QuveloHesparo {

/// What fills a slot for avatars.
struct VlogChoice {
    QuveloBoothContents::Booth booth;
    /// They repeat when the booth has more places. Nobody: the user.
    std::vector<QuveloPhotoBoothCharacter> characters;
    /// The lens of the booth's camera.
    float lensScale = 1;
    engine::Vector2 lensOffset;
};

/// Avatars in a booth, for a while.
class VlogDataInfo : public FilmItem {
public:
    /// The slot that it fills.
    VLogVideoInfo videoInfo;

    const VlogChoice& Choice() const { return choice_; }
    /// After an error the former one is still there.
    engine::Answer<> Choose(VlogChoice choice);
    /// Null until it is ready.
    Quvelo::QuveloBooth* Booth() const { return rendering_ ? rendering_->Booth() : nullptr; }

    /// One that can't be had holds nobody up.
    bool IsReady() const override { return rendering_ != nullptr || hasFailed_; }
    void OnShow(double inside, bool isPlaying) override;
    void OnHide() override;
    engine::Answer<> ShowAt(double inside) override;
    void OnDraw() override;

    /// Where its slot uses a lens, fingers move that.
    Mover MoveFromHere() override;
    Scaler ScaleFromHere() override;

private:
    engine::RoutineOf<engine::Result<>> Fill(VlogChoice choice);
    void Show();

    VlogChoice choice_;
    std::shared_ptr<Quvelo::QuveloRendering> rendering_;
    /// Of the booth's camera, before its lens is set.
    float angle_ = 0;
    uint32_t question_ = 0;
    bool hasFailed_ = false;
};

class VlogBoothRenderer {
public:
    /// In the background.
    static engine::Answer<std::shared_ptr<Quvelo::QuveloRendering>> RenderBooth(VlogChoice choice);
    /// As the shell proposes; the user alone if it says nothing for 10 s.
    static engine::Answer<std::vector<QuveloPhotoBoothCharacter>> DefaultMembers(int count);
};

}  // namespace QuveloHesparo
