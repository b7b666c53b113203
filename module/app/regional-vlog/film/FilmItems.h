#pragma once

#include <string>

#include "engine/base/Math.h"
#include "engine/graphics/Texture.h"
#include "engine/video/VideoPlayer.h"
#include "module/app/regional-vlog/film/FilmStage.h"

class SubtitleInfo;

namespace QuveloHesparo {

/// A video, upright. Without a time of its own it lasts as long as it is.
class FilmVideo : public FilmItem {
public:
    /// A file or an address.
    std::string url;
    /// Why it can't be shown; "" otherwise.
    std::string error;

    /// Milliseconds of all of it; 0 until it is ready.
    int32_t Length() const;

    bool IsReady() const override { return isReady_; }
    bool IsComplete() const override { return isReady_ && player_->SoundKnown(); }
    void OnShow(double inside, bool isPlaying) override;
    void OnHide() override { player_->Pause(); }
    engine::Answer<> ShowAt(double inside) override;
    std::optional<double> Clock() const override;
    std::vector<engine::SoundTrack> Sounds() const override;
    void OnCreate() override;

private:
    void Prepared(const std::string& fault);
    void Seek(double inside);

    engine::Ref<engine::VideoPlayer> player_;
    std::optional<engine::Promise<>> showing_;
    /// Where it will be in a moment; until then the player tells where it was.
    std::optional<double> sought_;
    bool isReady_ = false;
};

/// A picture or a colour.
class FilmPicture : public FilmItem {
public:
    engine::Shared<engine::Texture> texture;
    engine::Color color{1, 1, 1, 1};

    void OnCreate() override;
};

/// A text, which the popup for texts can change.
class FilmText : public FilmItem {
public:
    SubtitleInfo& Info() const;
    /// Shows the user which one was chosen.
    void Pop();

    /// Its letters.
    Scaler ScaleFromHere() override;
    void OnCreate() override;

private:
    engine::Ref<SubtitleInfo> info_;
    bool isPopping_ = false;
};

/// Another film, as often as `grid` times `grid`. Without a time of its own it lasts as long as that one.
class FilmCopy : public FilmItem {
public:
    engine::Ref<FilmStage> film;
    int32_t grid = 1;

    bool IsReady() const override { return time.off > 0; }
    bool IsComplete() const override { return IsReady() && film->IsComplete(); }
    void OnShow(double inside, bool isPlaying) override;
    void OnHide() override { film->Pause(); }
    engine::Answer<> ShowAt(double inside) override { return film->ShowAt(inside); }
    std::optional<double> Clock() const override;
    void OnDraw() override { film->Draw(); }
    std::vector<engine::SoundTrack> Sounds() const override;
    void OnCreate() override;
};

}  // namespace QuveloHesparo
