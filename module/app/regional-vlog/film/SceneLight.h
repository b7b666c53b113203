#pragma once

#include <optional>
#include <vector>

#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/app/regional-vlog/film/FilmStage.h"

namespace engine {
class Camera;
}

namespace QuveloHesparo {

/// Of several booths in a film's view, the one that came first lights them all: its own lights shine, with the ambient
/// light that its content asks for. Without one everything is as before. On the film's object.
class SceneLight : public engine::Component {
public:
    static SceneLight& Of(FilmStage& film) { return film.Object().GetOrAdd<SceneLight>(); }

    /// `stage` holds the booth's lights.
    void Add(engine::SceneObject& stage, const QuveloBoothContent& booth);
    void Remove(const engine::SceneObject& stage);
    /// By the light of one that is in view, as if it were there alone.
    void DrawAlone(const engine::SceneObject& stage, engine::Camera& camera);

    void OnFrame() override;
    void OnDestroy() override;

private:
    struct Booth {
        engine::Ref<engine::SceneObject> stage;
        std::optional<engine::Color> ambient;
    };
    void Update();

    std::vector<Booth> shown_;
    /// Before the first one came.
    std::optional<engine::Color> before_;
};

}  // namespace QuveloHesparo
