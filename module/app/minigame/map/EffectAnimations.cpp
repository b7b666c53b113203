/*
 * Animates pictures, rectangles, child objects and rotations. Most classes here add up frame time
 * in a timer and act once it passes a limit; MsEffectMoveTo counts fixed steps instead. Where a
 * timer drives repeated changes, the interval is subtracted rather than the timer set to zero, so
 * the surplus carries over and the rhythm doesn't drift with the frame rate. At most one such
 * change happens per frame.
 */
#include "module/app/minigame/map/EffectAnimations.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"

ENGINE_ENUM(MsEffectType, None, Once, Loop, PingPong)
ENGINE_COMPONENT(MsEffectTween, "MsEffectTween", mIsFlicker, mFlickerGap, mIsSequence, mPingPong,
                 mSeqSprites, mSeqGap, mSeqSleep, mHideInSleep)
ENGINE_COMPONENT(MsEffectMoveTo, "MsEffectMoveTo", mType, mFrom, mTo, mDuration, mFPS)
ENGINE_COMPONENT(MsEfectTurboLight, "MsEfectTurboLight", mCD)
ENGINE_COMPONENT(MsEffectRotate, "MsEffectRotate", mDuration, mSpeed, mAxis)
ENGINE_COMPONENT(MiniGame::EffectRotate, "MiniGame.EffectRotate", rotateSpeed)

using engine::Time;
using engine::Vector3;

// --- Pictures --------------------------------------------------------------------------------------

void MsEffectTween::OnCreate() {
    mImg_ = Object().Get<engine::Picture>();
    if (!mImg_) throw std::logic_error("there is no picture to animate");
    mDefaultSprite_ = mImg_->texture;
    mDefaultEnable_ = mImg_->Enabled();
}

// Blinking may stop while the picture is hidden, so the state it had at creation is put back.
void MsEffectTween::SetIsFlicker(bool active) {
    mIsFlicker = active;
    if (!active) mImg_->SetEnabled(mDefaultEnable_);
}

// Puts back the texture from creation. Index and timer stay, so a sequence switched on again goes
// on where it stopped.
void MsEffectTween::SetIsSequence(bool active) {
    mIsSequence = active;
    if (!active) mImg_->texture = mDefaultSprite_;
}

void MsEffectTween::OnFrame() {
    if (mIsFlicker) Flicker();
    // ShowNext needs at least one picture, as it takes the size minus one.
    if (!mIsSequence || mSeqSprites.empty()) return;
    mSeqTimer_ += Time::Delta();
    if (mSeqTimer_ > mSeqGap) ShowNext();
}

void MsEffectTween::Flicker() {
    mFlickerTimer_ += Time::Delta();
    if (mFlickerTimer_ <= mFlickerGap) return;
    mFlickerTimer_ -= mFlickerGap;
    mImg_->SetEnabled(!mImg_->Enabled());
}

// Shows the picture at mSeqIndex_, then chooses the next. A pause is taken off the timer, which
// may fall below zero and then needs that much longer to reach the gap. Four pictures run 0 1 2 3
// 0 1, or with mPingPong 0 1 2 3 2 1 0.
void MsEffectTween::ShowNext() {
    mSeqTimer_ -= mSeqGap;
    const size_t last = mSeqSprites.size() - 1;
    // The list is public and may have become shorter since the index was chosen.
    const size_t shown = std::min(mSeqIndex_, last);
    mImg_->texture = mSeqSprites[shown];
    mImg_->SetEnabled(true);
    if (shown == 0) {
        if (mPingPong) mSeqTimer_ -= mSeqSleep;
        mSeqUp_ = true;
    }
    if (shown == last) {
        mSeqTimer_ -= mSeqSleep;
        // Hides only if some of the pause is really left; the next picture switches it on again.
        if (mSeqTimer_ < 0 && mHideInSleep) mImg_->SetEnabled(false);
        if (mPingPong) mSeqUp_ = false;
    }
    // A single picture is first and last at once. With mPingPong, shown - 1 would wrap around
    // below zero, so it goes back to 0 here.
    if (shown == last && (!mPingPong || last == 0)) {
        mSeqIndex_ = 0;
    } else {
        mSeqIndex_ = mSeqUp_ ? shown + 1 : shown - 1;
    }
}

// --- Places ----------------------------------------------------------------------------------------

void MsEffectMoveTo::OnEnable() {
    mTimer_ = 0;
    mIsForward_ = true;
    Place(mFrom);
    double step = 1.0 / std::max(mFPS, 1);
    steps_ = engine::Every(*this, step, [this](float) { UpdateAnim(); }, 0);
}

void MsEffectMoveTo::OnDisable() {
    // The steps end first, so that none moves the rectangle after it is back at mFrom.
    steps_.End();
    Place(mFrom);
}

void MsEffectMoveTo::UpdateAnim() {
    mTimer_ += 1 / float(std::max(mFPS, 1));
    if (mTimer_ >= mDuration) {
        mTimer_ = 0;
        // The timer is 0 now, so after the turn 1 - share is 1 and the rectangle stands exactly at
        // mTo. Without the turn it jumps to mFrom.
        if (mType == MsEffectType::PingPong) mIsForward_ = !mIsForward_;
    }
    float share = mDuration > 0 ? std::clamp(mTimer_ / mDuration, 0.F, 1.F) : 0;
    Place(glm::mix(mFrom, mTo, mIsForward_ ? share : 1 - share));
}

void MsEffectMoveTo::Place(Vector3 at) const {
    engine::UiRect::Of(Object()).SetPosition({at.x, at.y});
}

// --- Lights and turns ------------------------------------------------------------------------------

void MsEfectTurboLight::OnEnable() {
    mIndex_ = 0;
    Light(true);
}

void MsEfectTurboLight::OnFrame() {
    mTimer_ += Time::Delta();
    if (mTimer_ <= mCD) return;
    mTimer_ -= mCD;
    // Light works on the child at mIndex_, so the old one must go dark before the index moves on.
    // The lower bound of 1 avoids a modulo by zero when there are no children.
    Light(false);
    mIndex_ = (mIndex_ + 1) % std::max<size_t>(Object().Children().size(), 1);
    Light(true);
}

void MsEfectTurboLight::Light(bool isLit) const {
    auto children = Object().Children();
    if (mIndex_ < children.size()) children[mIndex_]->SetActive(isLit);
}

void MsEffectRotate::OnFrame() {
    mTimer_ += Time::Delta();
    // The object still turns in the frame that hides it. OnEnable resets the timer, so it can be
    // shown again for the full time.
    if (mTimer_ > mDuration) Object().SetActive(false);
    Vector3 turn = mAxis * Time::Delta() * mSpeed;
    // Multiplied on the right, the turn goes around the object's own axes as they stand now.
    Object().SetLocalRotation(Object().LocalRotation() * engine::FromAngles(turn));
}

void MiniGame::EffectRotate::OnFrame() {
    float turn = rotateSpeed * Time::Delta();
    Object().SetLocalRotation(Object().LocalRotation() * engine::AngleAxis(turn, {0, 0, 1}));
}
