# A ground with its light painted in. The picture's alpha tells how much grass grows: it gets blades.
queue Opaque
texture _MainTex white
texture _Detail gray

pass
fragment
void main() {
    vec4 base = texture(_MainTex, Window(uv.xy, _MainTexWindow));
    float blades = texture(_Detail, position.xz * 0.45).r * 0.65 + texture(_Detail, position.zx * 0.11).r * 0.35;
    vec3 light = LightOn(vec3(0.0, 1.0, 0.0), 0.5);
    pixel = vec4(base.rgb * light * (1.0 + (blades - 0.5) * 0.34 * base.a), 1.0);
}
