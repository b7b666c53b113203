#include "module/app/minigame/player/MiniGame4RemotePlayer.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(MiniGame::MiniGame4RemotePlayer, "MiniGame.MiniGame4RemotePlayer")

namespace MiniGame {

using engine::Vector3;

namespace {

/// Steps that a running player goes on without news.
constexpr int MaxAnticipate = 10;
/// Pieces of a way that may wait.
constexpr size_t MaxQueueCache = 25;

/// Where a way leads, unless it is as good as where the player looks.
int HeadingOf(Vector3 way, int angle) {
    constexpr float circle = 360;
    float heading = glm::degrees(std::atan2(way.x, way.z));
    if (heading < 0) heading += circle;
    bool looksElsewhere =
        std::abs(heading - float(angle)) > float(MiniGame4PlayerBase::MinAsyncAngle);
    return looksElsewhere ? int(heading) : angle;
}

}  // namespace

void MiniGame4RemotePlayer::OnReceive(const MoveInfo& move) {
    // Whoever is so far behind isn't led along all the old ways.
    if (queue_.size() > MaxQueueCache) queue_.clear();
    if (queue_.empty()) last_ = {Object().Position(), currentAngle(), currentAction()};
    anticipateCount_ = MaxAnticipate;
    float distance = glm::distance(last_.pos, move.pos);
    if (distance > moveSpeed()) {
        queue_.clear();
        return Jump(move);
    }
    AsyncData end{move.pos, move.angle, move.action};
    if (distance > moveSpeed() * MinAsyncTick) return AddWay(end);
    // It may stop before it has begun to go the way.
    if (move.angle == last_.angle && move.action == last_.action) return;
    if (queue_.empty()) return Jump(move);
    queue_.push_back(last_ = end);
}

void MiniGame4RemotePlayer::AddWay(const AsyncData& end) {
    Vector3 way = end.pos - last_.pos;
    float piece = moveSpeed() * MinAsyncTick;
    Vector3 step = glm::normalize(way) * piece;
    int count = std::max(1, int(std::nearbyint(glm::length(way) / piece)));
    // Whoever only falls has no heading.
    bool goes = glm::length(engine::Vector2(way.x, way.z)) > piece;
    last_.action = end.action;
    for (int i = 1; i <= count; ++i) {
        last_.pos += step;
        if (i == count) last_.angle = goes ? HeadingOf(way, end.angle) : end.angle;
        queue_.push_back(last_);
    }
}

void MiniGame4RemotePlayer::OnFixedStep() {
    if (!queue_.empty()) {
        Go(queue_.front());
        queue_.pop_front();
    } else if (currentAction() > 0 && anticipateCount_ < MaxAnticipate) {
        ++anticipateCount_;
        Object().SetPosition(Object().Position() + lastMoveDir_ * moveSpeed() * MinAsyncTick);
    }
}

void MiniGame4RemotePlayer::Go(const AsyncData& to) {
    constexpr float hundredth = 100;
    Vector3 way = to.pos - Object().Position();
    lastMoveDir_ = glm::length(way) > 0 ? glm::normalize(way) : Vector3();
    anticipateCount_ = 0;
    if (to.angle != currentAngle()) Turn(to.angle);
    Object().SetPosition(to.pos);
    if (to.action != currentAction()) UpdateAnimationState(float(to.action) / hundredth);
}

void MiniGame4RemotePlayer::HandleHeartBeat(const MoveInfo& standing) {
    MiniGame4PlayerBase::HandleHeartBeat(standing);
    // That somebody stops may be told only once: without it he would run on the spot.
    bool stops = !queue_.empty() && last_.action == 0 && currentAction() != 0;
    queue_.clear();
    if (stops) queue_.push_back(last_);
}

}  // namespace MiniGame
