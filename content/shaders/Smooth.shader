# Softens the steps of slanted edges: who stands at a corner of one takes in its neighbours. Straight edges stay sharp.
queue Overlay
texture _MainTex white

pass
depth always off
cull none
fragment
float Brightness(vec4 color) {
    return dot(color.rgb, vec3(0.3, 0.59, 0.11));
}
void main() {
    ivec2 last = textureSize(_MainTex, 0) - 1;
    ivec2 place = ivec2(gl_FragCoord.xy);
    vec4 own = texelFetch(_MainTex, place, 0);
    vec4 left = texelFetch(_MainTex, ivec2(max(place.x - 1, 0), place.y), 0);
    vec4 right = texelFetch(_MainTex, ivec2(min(place.x + 1, last.x), place.y), 0);
    vec4 below = texelFetch(_MainTex, ivec2(place.x, max(place.y - 1, 0)), 0);
    vec4 above = texelFetch(_MainTex, ivec2(place.x, min(place.y + 1, last.y)), 0);
    vec4 around = (left + right + below + above) * 0.25;
    vec4 sides = vec4(Brightness(left), Brightness(right), Brightness(below), Brightness(above));
    float most = max(max(sides.x, sides.y), max(sides.z, sides.w));
    float least = min(min(sides.x, sides.y), min(sides.z, sides.w));
    float share = abs(dot(sides, vec4(0.25)) - Brightness(own)) / max(most - least, 0.06) * 2.0 - 0.25;
    pixel = mix(own, around, clamp(share, 0.0, 0.7));
}
