# First pass: a picture as it is. Second: over _BackgroundTex.
queue Overlay
texture _MainTex white
texture _BackgroundTex clear
number _UOffset 1
number _VOffset 1
number _UseAlpha 1

pass
depth always off
cull none
fragment
void main() {
    pixel = texture(_MainTex, uv.xy);
}

pass
depth always off
cull none
fragment
void main() {
    vec4 image = texture(_MainTex, uv.xy);
    if (_UseAlpha < 0.5) image.a = 1.0;
    vec4 ground = texture(_BackgroundTex, uv.xy + vec2(_UOffset, _VOffset) - 1.0);
    pixel = Over(image, Premultiply(ground));
}
