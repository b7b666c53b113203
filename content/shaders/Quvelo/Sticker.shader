# A sticker's artwork before the photograph of a figure.
queue Overlay
texture _MainTex clear
texture _AvatarTex clear

pass
depth always off
cull none
fragment
void main() {
    pixel = Over(Premultiply(texture(_MainTex, uv.xy)), Premultiply(texture(_AvatarTex, uv.xy)));
    if (pixel.a > 0.0) pixel.rgb /= pixel.a;
}
