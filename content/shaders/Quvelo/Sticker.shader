# A sticker's artwork around the photograph of a figure. In one twice as wide as high the left half lies behind it.
queue Overlay
texture _MainTex clear
texture _AvatarTex clear

pass
depth always off
cull none
fragment
void main() {
    ivec2 size = textureSize(_MainTex, 0);
    vec4 avatar = Premultiply(texture(_AvatarTex, uv.xy));
    if (size.x == 2 * size.y) {
        // Half a pixel from the middle, where the other half begins.
        float edge = 0.5 / float(size.x);
        vec2 behind = vec2(clamp(uv.x * 0.5, edge, 0.5 - edge), uv.y);
        vec4 front = Premultiply(texture(_MainTex, behind + vec2(0.5, 0.0)));
        pixel = Over(front, Over(avatar, Premultiply(texture(_MainTex, behind))));
    } else {
        pixel = Over(Premultiply(texture(_MainTex, uv.xy)), avatar);
    }
    if (pixel.a > 0.0) pixel.rgb /= pixel.a;
}
