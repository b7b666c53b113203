# Hair of older content; whoever shows it puts Quvelo/Hair in its place.
queue Opaque
color _Color #FFFFFF
texture _MainTex white
number _Wrap 0.5
number _Shine 0.25

pass
cull none
fragment
void main() {
    vec4 base = texture(_MainTex, Window(uv.xy, _MainTexWindow)) * _Color * tint;
    if (base.a < 0.5) discard;
    vec3 facing = normalize(gl_FrontFacing ? normal : -normal);
    vec3 toEye = normalize(eye.xyz - position);
    // A ring where a light from above would be thrown back.
    float ring = max(dot(facing, normalize(toEye + vec3(0.0, 1.0, 0.0))), 0.0);
    float shine = _Shine * pow(ring, 24.0);
    pixel = vec4(base.rgb * LightOn(facing, _Wrap) + (base.rgb * 0.6 + 0.4) * shine, 1.0);
}
