# Colours as they are.
queue Opaque
color _Color #FFFFFF
texture _MainTex white

pass
fragment
void main() {
    pixel = vec4((texture(_MainTex, Window(uv.xy, _MainTexWindow)) * _Color * tint).rgb, 1.0);
}
