# What the phone knows of the floor: dots in a grid, strongest around the middle of the plane. uv are metres from there.
queue Transparent
color _Color #FFFFFF

pass
blend alpha
depth less off
cull none
fragment
void main() {
    vec2 cell = uv.xy * 6.0;
    float away = length(fract(cell) - 0.5);
    float soft = min(fwidth(cell.x) + fwidth(cell.y), 0.6);
    float dot = 1.0 - smoothstep(0.11, 0.11 + soft, away);
    float edge = 1.0 - smoothstep(0.6, 2.2, length(uv.xy));
    pixel = vec4(_Color.rgb, _Color.a * edge * (0.1 + 0.75 * dot));
}
