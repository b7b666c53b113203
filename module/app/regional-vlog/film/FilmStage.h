#pragma once

#include <array>
#include <filesystem>
#include <functional>
#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"
#include "module/KIVRA/session/IReplay.h"
#include "module/app/regional-vlog/film/FilmItem.h"

namespace QuveloHesparo {

/// A film: a background, and on it avatars, photos, stickers and texts, each for a while. Far away from everything
/// stands its canvas with a camera of its own.
class FilmStage : public engine::Component, public KIVRA::IReplay {
public:
    /// After the players.
    static constexpr int Order = 50;
    /// The last lies on top.
    enum class Layer : uint8_t { Background, Clips, Photos, Stickers, Texts };
    static constexpr size_t LayerCount = 5;

    /// Ends with its owner.
    static FilmStage& Create(engine::SceneObject& owner);

    /// 632 by 1124, else 748 by 420. A unit is a pixel.
    void SetUpright(bool isUpright);
    engine::Vector2 Size() const;
    const engine::Shared<engine::RenderTarget>& Picture() const { return eye->target; }

    template <typename T>
    T& Add(Layer layer, const std::function<void(T&)>& setup = {}) {
        T& item = NewObject(layer).Add<T>(setup);
        Take(layer, item);
        return item;
    }
    /// In the order added; without those that have ended.
    std::vector<FilmItem*> Items(Layer layer) const;
    std::vector<FilmItem*> Items() const;

    /// Milliseconds, to where its background ends.
    int32_t Length() const;
    /// Plays on if it plays.
    void Seek(double seconds);
    /// At its end it stands at 0, or goes on from there.
    bool loops = false;
    /// Another moment; it plays, waits or stops.
    engine::Event<> moved;
    /// It plays, but stands still until all that is in view is ready.
    bool IsWaiting() const { return isPlaying_ && isWaiting_; }

    double Duration() const override { return Length() / 1000.0; }
    double Time() const override { return time_; }
    bool IsPlaying() const override { return isPlaying_; }
    bool HasSound() const override;
    /// Nothing of it is still being loaded.
    bool IsComplete() const;

    /// Now, with all that is seen.
    engine::RenderTarget* Draw();

    struct Recording {
        std::filesystem::path file;
        std::function<void(float)> progress;
    };
    /// A whole file, or an error and none. It begins when all of it is there, within 30 s.
    engine::RoutineOf<engine::Result<std::filesystem::path>> Record(Recording recording);

    engine::Ref<engine::Camera> eye;
    engine::Ref<engine::SceneObject> canvas;

    void OnCreate() override;
    void OnFrame() override;

protected:
    void SetPlaying(bool isPlaying) override;
    /// From then on it isn't drawn but by `Draw`, until it is sought, plays or stops.
    engine::Answer<> GoTo(double seconds) override;

private:
    engine::SceneObject& NewObject(Layer layer);
    void Take(Layer layer, FilmItem& item);
    double Next() const;
    /// `isNews`: also those that are in view already are told.
    void Show(bool isNews);
    bool IsReady() const;
    void Wait(bool isWaiting);
    engine::RoutineOf<engine::Result<>> ShowAll(std::vector<engine::Answer<>> answers);

    std::array<std::vector<engine::Ref<FilmItem>>, LayerCount> items_;
    double time_ = 0;
    bool isPlaying_ = false;
    bool isWaiting_ = false;
};

}  // namespace QuveloHesparo
