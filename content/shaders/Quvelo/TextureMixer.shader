# Lays make-up over a face's texture. _BlendMode 0 blends with what is drawn into and 3 multiplies it: these have
# passes of their own, which are much quicker. The others combine with _BackgroundTex: 1 add, 2 darken, 4 colour burn,
# 5 linear burn, 6 screen, 7 colour dodge, 8 linear dodge, 9 overlay, 10 soft light, 11 hard light, 12 vivid light,
# 13 linear light, 14 pin light, 15 difference, 16 exclusion.
queue Transparent
color _Color #FFFFFF
texture _MainTex white
texture _BackgroundTex white
number _BlendMode 0
number _Alpha 1

pass
blend alpha
depth always off
cull none
fragment
void main() {
    pixel = texture(_MainTex, Window(uv.xy, _MainTexWindow)) * vec4(_Color.rgb, _Alpha);
}

pass Multiply
blend multiply
depth always off
cull none
fragment
void main() {
    vec4 layer = texture(_MainTex, Window(uv.xy, _MainTexWindow)) * vec4(_Color.rgb, _Alpha);
    pixel = vec4(mix(vec3(1.0), layer.rgb, layer.a), 1.0);
}

pass Combine
blend none
depth always off
cull none
vertex
out vec2 behind;

void main() {
    PlaceVertex();
    behind = gl_Position.xy / gl_Position.w * 0.5 + 0.5;
}
fragment
in vec2 behind;

vec3 Burn(vec3 a, vec3 b) { return 1.0 - min((1.0 - a) / max(b, 0.001), 1.0); }
vec3 Dodge(vec3 a, vec3 b) { return min(a / max(1.0 - b, 0.001), 1.0); }
vec3 Screen(vec3 a, vec3 b) { return 1.0 - (1.0 - a) * (1.0 - b); }
vec3 HardLight(vec3 a, vec3 b) { return mix(2.0 * a * b, Screen(a, 2.0 * b - 1.0), step(0.5, b)); }
vec3 SoftLight(vec3 a, vec3 b) { return mix(a - (1.0 - 2.0 * b) * a * (1.0 - a),
                                            a + (2.0 * b - 1.0) * (sqrt(a) - a), step(0.5, b)); }

vec3 Combine(int mode, vec3 a, vec3 b) {
    switch (mode) {
        case 1: case 8: return min(a + b, 1.0);
        case 2: return min(a, b);
        case 4: return Burn(a, b);
        case 5: return max(a + b - 1.0, 0.0);
        case 6: return Screen(a, b);
        case 7: return Dodge(a, b);
        case 9: return HardLight(b, a);
        case 10: return SoftLight(a, b);
        case 11: return HardLight(a, b);
        case 12: return mix(Burn(a, 2.0 * b), Dodge(a, 2.0 * b - 1.0), step(0.5, b));
        case 13: return clamp(a + 2.0 * b - 1.0, 0.0, 1.0);
        case 14: return mix(min(a, 2.0 * b), max(a, 2.0 * b - 1.0), step(0.5, b));
        case 15: return abs(a - b);
        case 16: return a + b - 2.0 * a * b;
    }
    return b;
}

void main() {
    vec4 layer = texture(_MainTex, Window(uv.xy, _MainTexWindow)) * vec4(_Color.rgb, _Alpha);
    vec3 below = texture(_BackgroundTex, behind).rgb;
    pixel = vec4(mix(below, Combine(int(_BlendMode + 0.5), below, layer.rgb), layer.a), 1.0);
}
