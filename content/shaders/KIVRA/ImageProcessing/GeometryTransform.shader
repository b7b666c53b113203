# Turns, mirrors and cuts a picture: shows what lies at _UVTransform times uv, plus the offsets. Around it is nothing.
queue Overlay
texture _MainTex white
vector _UVTransform 1 0 0 1
number _UOffset 0
number _VOffset 0

pass
depth always off
cull none
fragment
void main() {
    vec2 at = vec2(dot(_UVTransform.xy, uv.xy), dot(_UVTransform.zw, uv.xy)) + vec2(_UOffset, _VOffset);
    bool isInside = all(greaterThanEqual(at, vec2(0.0))) && all(lessThanEqual(at, vec2(1.0)));
    pixel = isInside ? texture(_MainTex, at) : vec4(0.0);
}
