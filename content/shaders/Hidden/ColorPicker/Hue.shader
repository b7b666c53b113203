# A strip of all hues from left to right.
queue Transparent
keywords PREMULTIPLIED CLIP
vector _Clip 0 0 0 0

pass
blend premultiplied
depth always off
cull none
fragment
void main() {
#ifdef CLIP
    if (Outside(_Clip)) discard;
#endif
    vec3 hue = clamp(abs(mod(uv.x * 6.0 + vec3(0.0, 4.0, 2.0), 6.0) - 3.0) - 1.0, 0.0, 1.0);
    pixel = vec4(hue * tint.a, tint.a);
}
