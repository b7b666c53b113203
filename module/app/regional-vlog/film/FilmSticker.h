#pragma once

#include <string>

#include "engine/scene/SceneObject.h"
#include "module/app/regional-vlog/film/FilmItem.h"

namespace QuveloHesparo {

/// A sticker of the catalogue; its frames follow the film. One that can't be had is nothing, and holds nobody up.
class FilmSticker : public FilmItem {
public:
    /// Set while it is added.
    std::string stickerId;
    /// Of a new one: its picture decides which side gets shorter. Stored ones have their size.
    bool takesShape = false;

    bool IsReady() const override { return isOver_; }
    /// Null: not yet, or never.
    engine::SceneObject* Shown() const { return shown_.Get(); }
    void OnShow(double inside, bool isPlaying) override;
    void OnCreate() override;

private:
    static engine::Routine Load(engine::Ref<FilmSticker> self);
    void TakeShape(engine::Vector2 picture);

    engine::Ref<engine::SceneObject> shown_;
    bool isOver_ = false;
};

}  // namespace QuveloHesparo
