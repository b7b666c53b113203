# Strands cut out of a texture, with a soft ring of light.
queue Opaque
color _Color #FFFFFF
texture _MainTex white
number _Wrap 0.5
number _Shine 0.30

pass
cull none
fragment
void main() {
    vec4 texel = texture(_MainTex, Window(uv.xy, _MainTexWindow));
    if (texel.a < 0.5) discard;
    vec3 color = texel.rgb * _Color.rgb * tint.rgb;
    vec3 facing = normalize(gl_FrontFacing ? normal : -normal);
    vec3 toEye = normalize(eye.xyz - position);
    // A ring where a light from above would be thrown back; strands make its edges uneven.
    float ring = dot(facing, normalize(toEye + vec3(0.0, 0.9, 0.0)));
    float strands = texel.r * texel.r;
    float shine = _Shine * smoothstep(0.90, 1.0, ring + 0.09 * (strands - 0.65)) * strands;
    float turned = 1.0 - max(dot(facing, toEye), 0.0);
    // Even black hair shows its form.
    vec3 light = LightOn(facing, _Wrap);
    vec3 gleam = mix(_Color.rgb, vec3(1.0), 0.35) * (shine + 0.10 * turned * turned) + 0.03 * light;
    pixel = vec4(color * light + gleam, 1.0);
}
