/*
 * Lists the fields and value names of the motion graph types for the engine's records. It holds no
 * behaviour: MotionPlayer reads the graph and keeps what changes during play, such as current
 * parameter values and layer weights, in its own state.
 */
#include "engine/animation/MotionGraph.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_ENUM(engine::MotionParameter::Kind, Float, Int, Bool, Trigger)
ENGINE_ENUM(engine::MotionCondition::Test, If, IfNot, Greater, Less, Equals, NotEqual)
ENGINE_RECORD(engine::MotionParameter, name, kind, value)
ENGINE_RECORD(engine::MotionCondition, parameter, test, value)
ENGINE_RECORD(engine::MotionTransition, to, conditions, duration, exitTime)
ENGINE_RECORD(engine::MotionBlend, clip, at)
ENGINE_RECORD(engine::MotionState, name, clip, blends, blendParameter, speed, transitions,
              listeners)
ENGINE_RECORD(engine::MotionLayer, name, states, fromAny, weight, additive, only)
ENGINE_COMPONENT(engine::MotionGraph, "engine.MotionGraph", parameters, layers)
