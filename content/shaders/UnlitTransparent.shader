# Colours as they are, with their alpha.
queue Transparent
keywords PREMULTIPLIED
color _Color #FFFFFF
texture _MainTex white

pass
blend premultiplied
depth less off
cull none
fragment
void main() {
    pixel = texture(_MainTex, Window(uv.xy, _MainTexWindow));
#ifndef PREMULTIPLIED
    pixel.rgb *= pixel.a;
#endif
    pixel *= Premultiply(_Color * tint);
}
