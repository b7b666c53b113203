# Clothes: soft light, a faint rim where the surface turns away.
queue Opaque
color _Color #FFFFFF
texture _MainTex white
number _Wrap 0.5
number _Rim 0.15
# What shade tints.
color _Shade #FFFFFF
# White cloth is still white in the shade: so much light comes from where one looks.
number _Fill 0.55

pass
vertex
void main() {
    PlaceVertex();
    // What has no alpha lies under another garment. Where it would come through, the other one is in front: it counts as
    // 3 cm farther away, in the same place of the picture.
    vec3 away = normalize(position - eye.xyz) * (0.03 * (1.0 - vertexColor.a));
    vec4 behind = toClip * vec4(position + away, 1.0);
    gl_Position.z = behind.z / behind.w * gl_Position.w;
}
fragment
void main() {
    vec3 base = texture(_MainTex, Window(uv.xy, _MainTexWindow)).rgb * _Color.rgb * tint.rgb;
    vec3 facing = normalize(normal);
    float turned = 1.0 - max(dot(facing, normalize(eye.xyz - position)), 0.0);
    vec3 light = LightOn(facing, _Wrap) + ambient.rgb * (_Rim * turned * turned * turned);
    light += _Fill * (1.0 - turned) * max(1.0 - light, vec3(0.0));
    float lit = clamp(max(light.r, max(light.g, light.b)), 0.0, 1.0);
    pixel = vec4(base * light * mix(_Shade.rgb, vec3(1.0), lit), 1.0);
}
