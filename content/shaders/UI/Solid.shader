# An interface picture that nothing shines through, all over the screen.
queue Transparent
color _Color #FFFFFF
texture _MainTex white

pass
depth always off
cull none
fragment
void main() {
    pixel = vec4(texture(_MainTex, Window(uv.xy, _MainTexWindow)).rgb * _Color.rgb * tint.rgb, 1.0);
}
