# Puts the camera's picture, moved and recoloured, over a background and under a watermark.
queue Overlay
keywords USE_BACKGROUND_IMAGE USE_WATERMARK
texture _MainTex white
vector _MainTexOffset 0 0 0 0
number _MainTexScale 1
number _MainTexAlpha 1
number _MainTexRotate 0
texture _LUTTex clear
number _Intensity 0
texture _WatermarkTex clear
vector _WatermarkRect 0 0 0 0
texture _BackgroundTex clear
vector _BackgroundOffset 0 0 0 0
number _BackgroundScale 1
color _BackgroundColor #00000000

pass
depth always off
cull none
fragment
bool Within(vec2 at) {
    return all(greaterThanEqual(at, vec2(0.0))) && all(lessThanEqual(at, vec2(1.0)));
}

void main() {
    float turn = radians(_MainTexRotate);
    vec2 from = (uv.xy - 0.5 - _MainTexOffset.xy) / max(_MainTexScale, 0.0001);
    vec2 at = vec2(cos(turn) * from.x + sin(turn) * from.y, cos(turn) * from.y - sin(turn) * from.x) + 0.5;
    vec4 image = Within(at) ? texture(_MainTex, at) : vec4(0.0);
    image.rgb = mix(image.rgb, LookUp(_LUTTex, image.rgb), _Intensity);
    pixel = image * _MainTexAlpha;
#ifdef USE_BACKGROUND_IMAGE
    vec2 behind = (uv.xy - 0.5 - _BackgroundOffset.xy) / max(_BackgroundScale, 0.0001) + 0.5;
    vec4 ground = Within(behind) ? Premultiply(texture(_BackgroundTex, behind)) : vec4(0.0);
    pixel = Over(pixel, Over(ground, Premultiply(_BackgroundColor)));
#endif
#ifdef USE_WATERMARK
    vec2 mark = (uv.xy - _WatermarkRect.xy) / max(_WatermarkRect.zw - _WatermarkRect.xy, vec2(0.0001));
    if (Within(mark)) pixel = Over(Premultiply(texture(_WatermarkTex, mark)), pixel);
#endif
}
