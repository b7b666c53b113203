# A rectangle with round corners, a border, a picture and an icon. The vertices' uv hold 0 or 1 and ten times
# the size in whole units; below ten they belong to the icon. _Radius: top left, top right, bottom right,
# bottom left.
queue Transparent
keywords PREMULTIPLIED CLIP PREMULTIPLIED_ON ICON_ON
keywords FILLED_TYPE_ALPHA FILLED_TYPE_CIRCLE FILLED_TYPE_HORIZONTAL FILLED_TYPE_VERTICAL
texture _MainTex white
texture _IconTex clear
number _FillAmount 1
number _PixelWorldScale 1
vector _Radius 0 0 0 0
number _LineWeight 0
color _LineColor #00000000
vector _Clip 0 0 0 0

pass
blend premultiplied
depth always off
cull none
vertex
flat out vec2 size;
out vec2 corner;

void main() {
    PlaceVertex();
    size = floor(vertexUv.xy / 10.0);
    corner = vertexUv.xy - size * 10.0;
}
fragment
flat in vec2 size;
in vec2 corner;

float Filled() {
#if defined(FILLED_TYPE_CIRCLE)
    if (_FillAmount <= 0.0 || _FillAmount >= 1.0) return clamp(_FillAmount, 0.0, 1.0);
    vec2 from = (corner - 0.5) * size;
    float turn = atan(from.x, from.y) / 6.2831853;
    // How far the pixel lies beyond either end, along the circle.
    float middle = _FillAmount * 0.5;
    float beyond = abs(fract(turn - middle + 0.5) - 0.5) - middle;
    return clamp(0.5 - beyond * 6.2831853 * length(from) * _PixelWorldScale, 0.0, 1.0);
#elif defined(FILLED_TYPE_HORIZONTAL)
    return step(corner.x, _FillAmount);
#elif defined(FILLED_TYPE_VERTICAL)
    return step(corner.y, _FillAmount);
#else
    return _FillAmount;
#endif
}

// How far this pixel lies outside of the shape's edge.
float Distance() {
    vec2 inside = size * 0.5 - 0.5 / max(_PixelWorldScale, 0.001);
    vec2 from = (corner - 0.5) * size;
    vec2 sides = from.x < 0.0 ? _Radius.xw : _Radius.yz;
    float radius = min(from.y > 0.0 ? sides.x : sides.y, min(inside.x, inside.y));
    vec2 gap = abs(from) - inside + radius;
    return min(max(gap.x, gap.y), 0.0) + length(max(gap, 0.0)) - radius;
}

void main() {
#ifdef CLIP
    if (Outside(_Clip)) discard;
#endif
    if (size.x < 1.0) {
#ifdef ICON_ON
        pixel = Premultiply(texture(_IconTex, corner) * tint);
#else
        discard;
#endif
        return;
    }
    pixel = texture(_MainTex, (corner - 0.5) * _MainTexWindow.xy + 0.5 + _MainTexWindow.zw);
#if !defined(PREMULTIPLIED) && !defined(PREMULTIPLIED_ON)
    pixel.rgb *= pixel.a;
#endif
    pixel *= Premultiply(tint);
    float away = Distance();
    if (_LineWeight > 0.0) {
        float line = clamp((away + _LineWeight) * _PixelWorldScale + 0.5, 0.0, 1.0);
        pixel = mix(pixel, Over(Premultiply(_LineColor), pixel), line);
    }
    pixel *= clamp(0.5 - away * _PixelWorldScale, 0.0, 1.0) * Filled();
}
