# The shade of whatever stands in the middle of a camera's picture of a floor.
queue Transparent
color _Color #1C1428
number _Strength 0.42

pass
blend alpha
depth less off
cull none
fragment
void main() {
    vec2 from = (uv.xy - 0.5) * 2.0;
    float away = dot(from, from);
    pixel = vec4(_Color.rgb, _Strength * exp(-away * 5.0) * smoothstep(1.0, 0.6, away));
}
