/*
 * Simulates small pictures that face the camera and draws them as one batch of triangles. OnFrame
 * moves the living ones, removes those whose life is over and, while playing_ is set, lets Emit
 * turn rate and burst into owed_ particles, which Add places by the source. OnGather builds the
 * vertices for one view and OnDraw draws what the latest build left, so a view must be drawn
 * before the next one is gathered.
 */
#include "engine/graphics/Particles.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"

ENGINE_RECORD(engine::Between, least, most)
ENGINE_ENUM(engine::ParticleSource, Ball, Cone, Box)
ENGINE_COMPONENT(engine::Particles, "Particles", material, duration, loop, playWhenEnabled, rate,
                 burst, most, source, extents, angle, life, speed, size, turn, spin, gravity, color,
                 endColor, growth, inWorld, columns, rows, cell)
ENGINE_CALLS(engine::Particles, Play, Stop, Clear)

namespace engine {

namespace {

float Pick(const Between& range) { return Random::Range(range.least, range.most); }

// Evenly spread over the sphere, because equal slices of height have equal area. The length stays
// 1: up 0.6 gives flat 0.8.
Vector3 AnyDirection() {
    float up = Random::Range(-1.0F, 1.0F);
    float around = Random::Range(0.0F, glm::radians(360.0F));
    float flat = std::sqrt(1 - up * up);
    return {flat * std::cos(around), up, flat * std::sin(around)};
}

}  // namespace

void Particles::Play() {
    for (Particles* particles : Object().GetAllBelow<Particles>()) {
        if (particles->playing_) continue;
        particles->playing_ = true;
        // A round that ran out left time_ at duration and begins anew, with its burst. One stopped
        // halfway keeps its time and what it was owed, without another burst.
        if (particles->time_ >= particles->duration) particles->time_ = 0;
        if (particles->time_ == 0) particles->owed_ = float(particles->burst);
    }
}

void Particles::Stop() {
    for (Particles* particles : Object().GetAllBelow<Particles>(true)) particles->playing_ = false;
}

void Particles::Clear() {
    for (Particles* particles : Object().GetAllBelow<Particles>(true)) {
        particles->particles_.clear();
        particles->time_ = 0;
        particles->owed_ = float(particles->burst);
    }
}

void Particles::OnEnable() {
    Show();
    if (!playWhenEnabled) return;
    playing_ = true;
    time_ = 0;
    owed_ = float(burst);
}

void Particles::OnDisable() {
    Hide();
    particles_.clear();
    playing_ = false;
}

void Particles::OnFrame() {
    float seconds = engine::Time::Delta();
    for (Particle& particle : particles_) {
        particle.age += seconds;
        // Speed changes before place: with gravity 10 and a step of 0.1 s, a resting particle gets
        // 1 m/s and falls 0.1 m in that same step.
        particle.velocity.y -= gravity * seconds;
        particle.position += particle.velocity * seconds;
        particle.turn += particle.spin * seconds;
    }
    std::erase_if(particles_,
                  [](const Particle& particle) { return particle.age >= particle.life; });
    // Comes last, so new particles are first shown at age 0, where they began.
    if (playing_) Emit(seconds);
}

void Particles::Emit(float seconds) {
    // Fractions carry over: a rate of 10 at 60 frames a second adds 1/6 a frame, so about every
    // sixth frame makes one.
    owed_ += rate * seconds;
    time_ += seconds;
    if (time_ >= duration) {
        playing_ = loop;
        // With a duration of 5, a time of 5.2 goes on at 0.2 when looping and otherwise stays at
        // 5, by which Play knows that the round is over. The test for 0 keeps fmod from giving
        // NaN.
        time_ = loop && duration > 0 ? std::fmod(time_, duration) : duration;
        if (loop) owed_ += float(burst);
    }
    float due = std::floor(owed_);
    // Negated, so that NaN returns here too.
    if (!(due > 0)) return;
    owed_ -= due;
    // What finds no room is lost.
    constexpr int atAll = 10'000;
    auto room = size_t(std::clamp(most, 0, atAll));
    // A very large float doesn't change when 1 is taken off, so then it is the room that ends the
    // loop.
    for (; due > 0 && particles_.size() < room; --due) Add();
}

void Particles::Add() {
    Vector3 from;
    Vector3 direction{0, 0, 1};
    if (source == ParticleSource::Ball) {
        direction = AnyDirection();
        from = direction * extents;
    } else if (source == ParticleSource::Cone) {
        Vector2 disc = Random::InDisc();
        from = Vector3(disc, 0) * extents;
        // The same point of the disc gives place and slope: the middle flies straight on, and at
        // length 1 with 45 degrees the direction is (1, 0, 1), normalized. Nearer to 90 degrees
        // the tangent would grow without bound.
        float slope = std::tan(glm::radians(std::clamp(angle, 0.0F, 89.0F)));
        direction = glm::normalize(Vector3(disc * slope, 1));
    } else {
        from = Vector3(Random::Range(-1.0F, 1.0F), Random::Range(-1.0F, 1.0F),
                       Random::Range(-1.0F, 1.0F)) *
               extents;
    }
    Particle particle{from,      direction * Pick(speed), 0, Pick(life), Pick(size), Pick(turn),
                      Pick(spin)};
    // Otherwise place and velocity stay in the object's space and Build applies ToWorld at each
    // drawing. The velocity is only rotated, so the object's scale doesn't change the speed in the
    // world.
    if (inWorld) {
        particle.position = Object().PointToWorld(particle.position);
        particle.velocity = Object().Rotation() * particle.velocity;
    }
    particles_.push_back(particle);
}

int Particles::CellAt(float share) const {
    int count = std::max(columns, 1) * std::max(rows, 1);
    // In a sheet of 2 by 2, a share of 0.6 shows picture 2, and a cell of 7 is held at 3.
    return cell >= 0 ? std::min(cell, count - 1) : std::min(int(share * float(count)), count - 1);
}

void Particles::Build(const View& view) {
    // The camera's own axes: what lies along them faces it.
    Vector3 right(view.toView[0][0], view.toView[1][0], view.toView[2][0]);
    Vector3 up(view.toView[0][1], view.toView[1][1], view.toView[2][1]);
    Matrix4 toWorld = inWorld ? Matrix4(1) : Object().ToWorld();
    Vector2 part(1.0F / float(std::max(columns, 1)), 1.0F / float(std::max(rows, 1)));
    vertices_.clear();
    indices_.clear();
    for (const Particle& particle : particles_) {
        float share = particle.age / particle.life;
        float half = particle.size / 2 * (growth.keys.empty() ? 1 : growth.At(share));
        float turned = glm::radians(particle.turn);
        Vector3 x = (right * std::cos(turned) + up * std::sin(turned)) * half;
        Vector3 y = (up * std::cos(turned) - right * std::sin(turned)) * half;
        // Only the center goes through the matrix: the object's scale spreads the particles but
        // doesn't enlarge them.
        Vector3 center(toWorld * Vector4(particle.position, 1));
        Color32 tint(Blend(color, endColor, share));
        int shown = CellAt(share);
        // Pictures count from the top but v from the bottom: in a sheet of 2 by 2, picture 1 is in
        // column 1 and row 2 - 1 - 0 = 1, so its lower left corner is (0.5, 0.5).
        Vector2 uv = part * Vector2(shown % std::max(columns, 1),
                                    std::max(rows, 1) - 1 - shown / std::max(columns, 1));
        auto first = uint32_t(vertices_.size());
        vertices_.push_back({center - x - y, tint, {uv, 0, 0}});
        vertices_.push_back({center - x + y, tint, {uv.x, uv.y + part.y, 0, 0}});
        vertices_.push_back({center + x + y, tint, {uv + part, 0, 0}});
        vertices_.push_back({center + x - y, tint, {uv.x + part.x, uv.y, 0, 0}});
        for (uint32_t vertex : {0, 1, 2, 0, 2, 3}) indices_.push_back(first + vertex);
    }
}

void Particles::OnGather(const View& view, DrawList& list) {
    if (!material || particles_.empty() || !(view.layers >> Object().Layer() & 1)) return;
    Build(view);
    list.Add(*this, 0, material->Queue(), Object().Position());
}

void Particles::OnDraw(uint32_t) { engine::Draw::Triangles(vertices_, indices_, *material, -1); }

}  // namespace engine
