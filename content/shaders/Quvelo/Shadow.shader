# What somebody who stands there keeps from the ground: a wide soft shade, and a darker one below each foot. uv are
# metres from the figure's middle.
queue Transparent
color _Color #2A2038
number _Strength 1

pass
blend alpha
depth less off
vertex
void main() {
    PlaceVertex();
    // Before the ground that it lies on.
    gl_Position.z -= 0.0004 * gl_Position.w;
}
fragment
void main() {
    vec2 wide = uv.xy / vec2(0.115, 0.095);
    vec2 foot = vec2(abs(uv.x) - 0.056, uv.y - 0.018) / vec2(0.036, 0.066);
    float light = (1.0 - 0.30 * exp(-dot(wide, wide))) * (1.0 - 0.38 * exp(-dot(foot, foot) * 1.2));
    vec2 edge = smoothstep(0.25, 0.15, abs(uv.xy));
    pixel = vec4(_Color.rgb, (1.0 - light) * edge.x * edge.y * _Strength);
}
