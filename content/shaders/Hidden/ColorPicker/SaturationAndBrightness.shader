# All shades of the vertices' colour: saturation from left to right, brightness from bottom to top.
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
    pixel = vec4(mix(vec3(1.0), tint.rgb, uv.x) * uv.y * tint.a, tint.a);
}
