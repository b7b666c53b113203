# An interface picture that loses its colours as _value goes to 1.
queue Transparent
keywords PREMULTIPLIED CLIP
color _Color #FFFFFF
texture _MainTex white
number _value 0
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
    pixel.rgb = mix(pixel.rgb, vec3(dot(pixel.rgb, vec3(0.299, 0.587, 0.114))), _value);
    pixel *= Premultiply(_Color * tint);
}
