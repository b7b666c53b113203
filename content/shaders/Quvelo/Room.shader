# The room behind a figure, from pictures that each fill a rectangle of it: a texture's offset is where it
# begins, from the top left, its scale how large it is.
queue Background
color _Color #FFFFFF
number _Fill 1
texture _WallpaperTex clear
number _WallpaperAlpha 0
texture _FloorTex clear
number _FloorAlpha 0
texture _TopLeftTex clear
number _TopLeftAlpha 0
texture _TopRightTex clear
number _TopRightAlpha 0
texture _MiddleLeftTex clear
number _MiddleLeftAlpha 0
texture _MiddleRightTex clear
number _MiddleRightAlpha 0
texture _PlaceholderTex clear
number _PlaceholderAlpha 0

pass
depth always off
cull none
fragment
vec4 room;

void Lay(sampler2D picture, vec4 window, float alpha) {
    if (alpha <= 0.0 || window.x <= 0.0 || window.y <= 0.0) return;
    vec2 at = (vec2(uv.x, 1.0 - uv.y) - window.zw) / window.xy;
    if (any(lessThan(at, vec2(0.0))) || any(greaterThan(at, vec2(1.0)))) return;
    room = Over(Premultiply(texture(picture, vec2(at.x, 1.0 - at.y))) * alpha * _Fill, room);
}

void main() {
    room = Premultiply(_Color);
    Lay(_WallpaperTex, _WallpaperTexWindow, _WallpaperAlpha);
    Lay(_FloorTex, _FloorTexWindow, _FloorAlpha);
    Lay(_TopLeftTex, _TopLeftTexWindow, _TopLeftAlpha);
    Lay(_TopRightTex, _TopRightTexWindow, _TopRightAlpha);
    Lay(_MiddleLeftTex, _MiddleLeftTexWindow, _MiddleLeftAlpha);
    Lay(_MiddleRightTex, _MiddleRightTexWindow, _MiddleRightAlpha);
    Lay(_PlaceholderTex, _PlaceholderTexWindow, _PlaceholderAlpha);
    pixel = room;
}
