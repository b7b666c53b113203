# Stamps the brush's shape into a mask, white.
queue Transparent
color _Color #FFFFFF
texture _MainTex white

pass
blend premultiplied
depth always off
cull none
fragment
void main() {
    pixel = vec4(texture(_MainTex, Window(uv.xy, _MainTexWindow)).a * _Color.a * tint.a);
}
