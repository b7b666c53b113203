#pragma once

#include "engine/script/ScriptClass.h"

// What scripts set in motion: `cabin.TweenMoveY(2, 1.5).SetEase(QuveloTweenEase.OutBounce).OnComplete(() => …)`.

namespace QUVELO::Script {

void AddTransformTweens(engine::ScriptClass& type);
void AddMaterialTweens(engine::ScriptClass& type);
void AddLightTweens(engine::ScriptClass& type);
/// What a tween can be told, and `QuveloTween`, which ends those with an id.
extern const engine::ScriptClass tweener;
extern const engine::ScriptClass tweens;
/// `TweenAnchorPosY` with its target as the first argument.
extern const engine::ScriptClass tweensOfCanvases;
/// The names of the curves.
extern const engine::ScriptClass tweenEase;
/// The names of the ways to turn.
extern const engine::ScriptClass rotateMode;

}  // namespace QUVELO::Script
