# Passes a picture on, alpha and all.
queue Overlay
texture _MainTex white

pass
depth always off
cull none
fragment
void main() {
    pixel = texture(_MainTex, Window(uv.xy, _MainTexWindow));
}
