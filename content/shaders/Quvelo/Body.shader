# Skin, left out where the mask is black: under clothes. _SkinTex and _DetailTex are what the make-up begins
# with; they are mixed into _MainTex and not drawn here.
queue Opaque
color _Color #FFFFFF
texture _MainTex white
texture _MaskTex white
texture _SkinTex white
texture _DetailTex clear
# Where very dark skin is lighter, so that brows and lashes show.
texture _GlowTex clear
number _Wrap 0.7
number _Rim 0.22
# Skin grows warmer in the shade.
color _Shade #FFB09C
# What _MainTex was mixed on.
color _Skin #F5C4A6

pass
fragment
void main() {
    if (texture(_MaskTex, uv.xy).r < 0.5) discard;
    // Teeth and tongue keep their own colours: their corners have no alpha.
    float skin = tint.a;
    vec3 base = texture(_MainTex, Window(uv.xy, _MainTexWindow)).rgb * mix(vec3(1.0), _Color.rgb, skin);
    // On dark skin shades are next to nothing, and what is warm would be dark: there it is told by light.
    float lightness = dot(_Skin.rgb * _Color.rgb, vec3(0.3, 0.6, 0.1));
    float dark = skin * smoothstep(0.62, 0.14, lightness);
    float glow = skin * smoothstep(0.34, 0.15, lightness) * texture(_GlowTex, uv.xy).r;
    float own = dot(base, vec3(0.3, 0.6, 0.1));
    base += glow * own * smoothstep(0.50, 0.25, own) * vec3(0.95, 0.80, 0.72);
    vec3 marks = mix(vec3(1.0), texture(_SkinTex, uv.xy).rgb, dark);
    float warm = max(marks.r - 0.5 * (marks.g + marks.b), 0.0);
    base += warm * vec3(0.80, 0.28, 0.23);
    // Light skin lets light through.
    float pale = dot(base, vec3(0.3, 0.6, 0.1));
    base += 0.08 * skin * pale * pale * (1.0 - base);
    vec3 facing = normalize(normal);
    vec3 toEye = normalize(eye.xyz - position);
    float turned = 1.0 - max(dot(facing, toEye), 0.0);
    vec3 light = LightOn(facing, _Wrap);
    light *= mix(vec3(1.0), light, 0.35);
    // A face that turns from the sun is still seen.
    light += 0.45 * skin * (1.0 - turned) * max(1.0 - light, vec3(0.0));
    vec3 rim = vec3(1.0, 0.75, 0.65) * (_Rim * skin * turned * turned * turned);
    float lit = clamp(max(light.r, max(light.g, light.b)), 0.0, 1.0);
    vec3 color = base * tint.rgb * (light + rim) * mix(mix(vec3(1.0), _Shade.rgb, skin), vec3(1.0), lit);
    // A wide sheen from above, which folds and creases don't catch.
    float sheen = max(dot(facing, normalize(toEye + vec3(0.0, 0.9, 0.0))), 0.0);
    sheen *= sheen;
    sheen *= sheen * sheen;
    vec3 shine = light * vec3(1.0, 0.84, 0.75) * (0.20 * sheen * tint.r) + rim * 0.50;
    pixel = vec4(color + dark * (shine + vec3(0.035, 0.010, 0.006)), 1.0);
}
