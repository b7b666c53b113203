# Turns, flips and crops a picture: shows what lies at _UVTransform times uv, plus the offsets.
queue Overlay
texture _MainTex white
vector _UVTransform 1 0 0 1
number _UOffset 0
number _VOffset 0
number _ScaleX 1
number _ScaleY 1
number _XOffset 0
number _YOffset 0
number _FitScreen 0

pass
depth always off
cull none
fragment
void main() {
    vec2 at = vec2(dot(_UVTransform.xy, uv.xy), dot(_UVTransform.zw, uv.xy)) + vec2(_UOffset, _VOffset);
    pixel = texture(_MainTex, at);
}
