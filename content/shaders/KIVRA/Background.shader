# A picture behind everything; squares show where it is transparent.
queue Background
keywords PREMULTIPLIED
texture _MainTex white
color _Light #00000000
color _Dark #00000000

pass
depth always off
cull none
fragment
void main() {
    vec4 shown = texture(_MainTex, uv.xy);
#ifndef PREMULTIPLIED
    shown.rgb *= shown.a;
#endif
    vec2 square = floor(gl_FragCoord.xy / 24.0);
    pixel = Over(shown, Premultiply(mod(square.x + square.y, 2.0) < 0.5 ? _Light : _Dark));
}
