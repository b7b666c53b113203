#pragma once

#include <memory>

#include "engine/ui/UiRect.h"
#include "module/app/regional-vlog/film/FilmItem.h"
#include "module/app/regional-vlog/film/VlogBoothRenderer.h"
#include "module/app/regional-vlog/service/VLogContent.h"

namespace QuveloHesparo {

/// Avatars in a booth, for a while. Its motion begins at `time.start` and goes round from there to its end.
class VlogDataInfo : public FilmItem {
public:
    /// The slot that it fills.
    VLogVideoInfo videoInfo;

    const VlogChoice& Choice() const { return choice_; }
    /// Filmed anew only for others, another booth or other clothes. After an error the former ones are still there.
    engine::Answer<> Choose(VlogChoice choice);
    /// Null until it is ready.
    Quvelo::QuveloBooth* Booth() const { return rendering_ ? rendering_->Booth() : nullptr; }

    /// Whether anything has changed since it was first there or last applied, also its place and begin.
    bool isOnEdit() const;
    void ApplyEdit();
    /// What was last applied comes back at once, with its avatars.
    void ResetEdit();

    /// It couldn't be filmed yet, but knows what it is to show.
    bool IsMissing() const { return hasFailed_ && !rendering_; }
    /// One that can't be had holds nobody up.
    bool IsReady() const override { return rendering_ != nullptr || hasFailed_; }
    void OnShow(double inside, bool isPlaying) override;
    void OnHide() override;
    engine::Answer<> ShowAt(double inside) override;
    void OnDraw() override;
    void OnFrame() override;

    /// Where its slot uses a lens, fingers move that.
    Mover MoveFromHere() override;
    Scaler ScaleFromHere() override;

private:
    /// All that an edit can change.
    struct Look {
        VlogChoice choice;
        std::shared_ptr<Quvelo::QuveloRendering> rendering;
        float angle = 0;
        int32_t start = 0;
        engine::RectForm frame;
        float turn = 0;
    };
    Look Now() const;
    engine::RoutineOf<engine::Result<>> Fill(VlogChoice choice);
    void Show();
    void DrawNow();
    /// How often its motion has begun anew.
    int RunAt(double inside) const;

    VlogChoice choice_;
    std::shared_ptr<Quvelo::QuveloRendering> rendering_;
    /// Of the booth's camera, before its lens is set.
    float angle_ = 0;
    Look applied_;
    uint32_t question_ = 0;
    int run_ = 0;
    bool hasFailed_ = false;
};

}  // namespace QuveloHesparo
