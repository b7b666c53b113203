# Skin, left out where the mask is black: under clothes. _SkinTex and _DetailTex are what the make-up begins
# with; they are mixed into _MainTex and not drawn here.
queue Opaque
color _Color #FFFFFF
texture _MainTex white
texture _MaskTex white
texture _SkinTex white
texture _DetailTex clear
number _Wrap 0.8
number _Rim 0.22
# Skin grows warmer in the shade.
color _Shade #FF9C84

pass
fragment
void main() {
    if (texture(_MaskTex, uv.xy).r < 0.5) discard;
    vec4 base = texture(_MainTex, Window(uv.xy, _MainTexWindow)) * _Color * tint;
        // Light skin lets light through.
    float pale = dot(base.rgb, vec3(0.3, 0.6, 0.1));
    base.rgb += 0.36 * pale * pale * (1.0 - base.rgb);
    vec3 facing = normalize(normal);
    float turned = 1.0 - max(dot(facing, normalize(eye.xyz - position)), 0.0);
    vec3 light = LightOn(facing, _Wrap) + vec3(1.0, 0.75, 0.65) * (_Rim * turned * turned * turned);
    float lit = clamp(max(light.r, max(light.g, light.b)), 0.0, 1.0);
    pixel = vec4(base.rgb * light * mix(_Shade.rgb, vec3(1.0), lit), 1.0);
}
