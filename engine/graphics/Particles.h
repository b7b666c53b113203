#pragma once

#include <vector>

#include "engine/base/Curve.h"
#include "engine/graphics/Drawable.h"
#include "engine/scene/Component.h"

namespace engine {

/// Anything from one number to the other, drawn for each particle.
struct Between {
    float least = 0;
    float most = 0;
};

/// Where particles begin, and the way they fly: out of a point in all directions, within a cone along the
/// forward axis, or forward from anywhere in a box.
enum class ParticleSource : uint8_t { Ball, Cone, Box };

/// Small pictures that fly and fade, always facing the camera: sparks, dust, confetti.
class Particles : public Component, public Drawable {
public:
    Shared<Material> material;
    /// Seconds in which the curves of the effect as a whole run once.
    float duration = 5;
    bool loop = true;
    bool playWhenEnabled = true;

    /// Made each second, and at once at the beginning of each round.
    float rate = 10;
    int burst = 0;
    int most = 1000;

    ParticleSource source = ParticleSource::Cone;
    /// The radius of a ball or of a cone's foot; half a box.
    Vector3 extents{0, 0, 0};
    /// Degrees from a cone's axis to its side.
    float angle = 25;

    Between life{5, 5};
    Between speed{5, 5};
    Between size{1, 1};
    /// Degrees at the beginning, and turned each second.
    Between turn{0, 0};
    Between spin{0, 0};
    /// Metres a second, each second downward.
    float gravity = 0;
    Color color{1, 1, 1, 1};
    Color endColor{1, 1, 1, 1};
    /// Size over a particle's life, 0 to 1; stays when there are no keys.
    Curve growth;
    /// Particles stay behind when the object moves.
    bool inWorld = false;

    /// The texture holds so many pictures in columns and rows, the first at the top left.
    int columns = 1;
    int rows = 1;
    /// The picture that is shown; -1: all of them over a particle's life.
    int cell = 0;

    /// Those on the objects below too. Goes on where it was stopped, else from the start.
    void Play();
    /// Makes no more; living ones fly on.
    void Stop();
    /// Living ones vanish and the time starts anew.
    void Clear();
    /// Whether it makes particles.
    bool Playing() const { return playing_; }
    bool Alive() const { return playing_ || !particles_.empty(); }
    /// Seconds into the present round.
    float Time() const { return time_; }

    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;
    void OnGather(const View& view, DrawList& list) override;
    void OnDraw(uint32_t item) override;

private:
    struct Particle {
        Vector3 position;
        Vector3 velocity;
        float age;
        float life;
        float size;
        float turn;
        float spin;
    };
    void Emit(float seconds);
    void Add();
    void Build(const View& view);
    int CellAt(float share) const;

    std::vector<Particle> particles_;
    std::vector<FlatVertex> vertices_;
    std::vector<uint32_t> indices_;
    float time_ = 0;
    float owed_ = 0;
    bool playing_ = false;
};

}  // namespace engine
