# Lays a picture over another one.
queue Overlay
keywords PREMULTIPLIED
texture _MainTex white

pass
blend premultiplied
depth always off
cull none
fragment
void main() {
    pixel = texture(_MainTex, Window(uv.xy, _MainTexWindow));
#ifndef PREMULTIPLIED
    pixel.rgb *= pixel.a;
#endif
}
