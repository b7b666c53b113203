# Skin, left out where the mask is black: under clothes. _SkinTex and _DetailTex are what the make-up begins
# with; they are mixed into _MainTex and not drawn here.
queue Opaque
color _Color #FFFFFF
texture _MainTex white
texture _MaskTex white
texture _SkinTex white
texture _DetailTex clear
number _Wrap 0.7
number _Rim 0.22
# Skin grows warmer in the shade.
color _Shade #FFB09C

pass
fragment
void main() {
    if (texture(_MaskTex, uv.xy).r < 0.5) discard;
    // Teeth and tongue keep their own colours: their corners have no alpha.
    float skin = tint.a;
    vec3 base = texture(_MainTex, Window(uv.xy, _MainTexWindow)).rgb * mix(vec3(1.0), _Color.rgb, skin);
    // Light skin lets light through.
    float pale = dot(base, vec3(0.3, 0.6, 0.1));
    base += 0.08 * skin * pale * pale * (1.0 - base);
    vec3 facing = normalize(normal);
    float turned = 1.0 - max(dot(facing, normalize(eye.xyz - position)), 0.0);
    vec3 light = LightOn(facing, _Wrap);
    light *= mix(vec3(1.0), light, 0.35);
    // A face that turns from the sun is still seen.
    light += 0.45 * skin * (1.0 - turned) * max(1.0 - light, vec3(0.0));
    light += vec3(1.0, 0.75, 0.65) * (_Rim * skin * turned * turned * turned);
    float lit = clamp(max(light.r, max(light.g, light.b)), 0.0, 1.0);
    pixel = vec4(base * tint.rgb * light * mix(mix(vec3(1.0), _Shade.rgb, skin), vec3(1.0), lit), 1.0);
}
