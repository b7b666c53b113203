# The same for glass, lashes and thin hair.
queue Transparent
color _Color #FFFFFF
texture _MainTex white
number _Wrap 0.4

pass
blend alpha
depth less off
fragment
void main() {
    vec4 base = texture(_MainTex, Window(uv.xy, _MainTexWindow)) * _Color * tint;
    pixel = vec4(base.rgb * LightOn(normalize(normal), _Wrap), base.a);
}
