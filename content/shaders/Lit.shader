# Skin, cloth, hair and things: soft light, a faint rim where the surface turns away.
queue Opaque
keywords CUTOUT
color _Color #FFFFFF
texture _MainTex white
number _Wrap 0.4
number _Rim 0.18
# What shade tints: skin grows warmer in it.
color _Shade #FFFFFF

pass
fragment
void main() {
    vec4 base = texture(_MainTex, Window(uv.xy, _MainTexWindow)) * _Color * tint;
#ifdef CUTOUT
    if (base.a < 0.5) discard;
#endif
    vec3 facing = normalize(normal);
    float turned = 1.0 - max(dot(facing, normalize(eye.xyz - position)), 0.0);
    vec3 light = LightOn(facing, _Wrap) + ambient.rgb * (_Rim * turned * turned * turned);
    float lit = clamp(max(light.r, max(light.g, light.b)), 0.0, 1.0);
    pixel = vec4(base.rgb * light * mix(_Shade.rgb, vec3(1.0), lit), 1.0);
}
