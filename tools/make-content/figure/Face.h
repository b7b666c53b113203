#pragma once

#include "engine/graphics/Image.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Surface.h"

/// What fills the openings of the body's surface.
engine::Geometry Eyes();
/// The lids' edges, which reach back to the eyes.
engine::Geometry LidEdges(const Surface& body);
/// How far off the skin beside its eye a point is, as seen from that eye's middle.
float OffTheLid(engine::Vector3 p);
/// The one before or behind it that lies so far off.
engine::Vector3 OnTheLid(engine::Vector3 p, float off);
engine::Geometry Lashes(const Surface& body);
/// The mouth's inside, teeth and tongue, whose colours are patches on the skin's texture.
engine::Geometry MouthInside(const Surface& body);
void AddMouthPatches(engine::Image& skin);
/// For what lies over that texture.
void ClearMouthPatches(engine::Image& over);

/// What a corner of the head belongs to.
enum class Inside { Skin, LidEdge, Mouth, Teeth, Tongue, LipLine, Tear };
/// The skin or the lids' edges.
Inside InsideAt(engine::Vector3 p);
/// The mouth's parts are known by their colours' place in the texture.
Inside MouthPartAt(engine::Vector2 uv);
engine::Vector3 TongueCenter();
/// They hide so deep in the head until a face cries.
constexpr float tearsHide = 0.013F;

engine::Image EyeTexture();
/// With make-up, or only what lies under it.
engine::Color SkinAt(engine::Vector3 p, bool isMadeUp);
