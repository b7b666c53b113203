# A ring on the floor, where the next thing will stand. It breathes.
queue Transparent
color _Color #FFFFFF
color _Glow #8C6BFF

pass
blend alpha
depth less off
cull none
fragment
void main() {
    float away = length(uv.xy - 0.5) * 2.0;
    float soft = fwidth(away);
    float radius = 0.62 + 0.03 * sin(time.x * 3.0);
    float ring = 1.0 - smoothstep(0.035, 0.035 + soft * 1.5, abs(away - radius));
    float dot = 1.0 - smoothstep(0.07, 0.07 + soft * 1.5, away);
    float glow = exp(-pow((away - radius) * 7.0, 2.0)) * 0.55 + 0.16 * (1.0 - smoothstep(0.0, radius, away));
    float line = max(ring, dot);
    pixel = vec4(mix(_Glow.rgb, _Color.rgb, line), max(line * _Color.a, glow * smoothstep(1.0, 0.85, away)));
}
