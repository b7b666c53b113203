# A sticker's artwork around the photograph of a figure. In one twice as wide as high the left half lies behind it.
queue Overlay
texture _MainTex clear
texture _AvatarTex clear

pass
depth always off
cull none
fragment
// Between four pixels of the artwork, each multiplied for itself: clear ones would darken the edge beside them.
vec4 ArtworkAt(vec2 at) {
    vec2 place = at * vec2(textureSize(_MainTex, 0)) - 0.5;
    ivec2 first = ivec2(floor(place));
    ivec2 last = textureSize(_MainTex, 0) - 1;
    vec2 share = fract(place);
    vec4 sum = vec4(0.0);
    for (int i = 0; i < 4; ++i) {
        ivec2 step = ivec2(i & 1, i >> 1);
        vec2 near = mix(1.0 - share, share, vec2(step));
        sum += Premultiply(texelFetch(_MainTex, clamp(first + step, ivec2(0), last), 0)) * near.x * near.y;
    }
    return sum;
}

vec4 StickerAt(vec2 at) {
    ivec2 size = textureSize(_MainTex, 0);
    vec4 avatar = Premultiply(texture(_AvatarTex, at));
    if (size.x != 2 * size.y) return Over(ArtworkAt(at), avatar);
    // Half a pixel from the middle, where the other half begins.
    float edge = 0.5 / float(size.x);
    vec2 behind = vec2(clamp(at.x * 0.5, edge, 0.5 - edge), at.y);
    vec4 front = ArtworkAt(behind + vec2(0.5, 0.0));
    return Over(front, Over(avatar, ArtworkAt(behind)));
}

void main() {
    pixel = StickerAt(uv.xy);
    if (pixel.a > 0.0) {
        pixel.rgb /= pixel.a;
        return;
    }
    // Clear pixels take after those beside them: they shine through the edge of what is shown larger or smaller.
    vec2 right = dFdx(uv.xy);
    vec2 up = dFdy(uv.xy);
    vec4 around = vec4(0.0);
    for (int i = 0; i < 9; ++i)
        around += StickerAt(uv.xy + right * float(i % 3 - 1) + up * float(i / 3 - 1));
    if (around.a > 0.0) pixel.rgb = around.rgb / around.a;
}
