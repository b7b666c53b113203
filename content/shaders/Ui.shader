# Interface graphics: a texture in the vertices' colour, cut off outside of a rectangle of the canvas.
queue Transparent
keywords PREMULTIPLIED CLIP
color _Color #FFFFFF
texture _MainTex white
vector _Clip 0 0 0 0

pass
blend premultiplied
depth always off
cull none
fragment
void main() {
#ifdef CLIP
    if (Outside(_Clip)) discard;
#endif
    pixel = texture(_MainTex, Window(uv.xy, _MainTexWindow));
#ifndef PREMULTIPLIED
    pixel.rgb *= pixel.a;
#endif
    pixel *= Premultiply(_Color * tint);
}
