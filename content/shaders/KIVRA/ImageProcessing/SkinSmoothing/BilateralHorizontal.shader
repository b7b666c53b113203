# Blurs along one axis, but not across edges.
queue Overlay
texture _MainTex white

pass
depth always off
cull none
fragment
void main() {
    vec2 step = vec2(1.0, 0.0) / vec2(textureSize(_MainTex, 0));
    vec4 middle = texture(_MainTex, uv.xy);
    vec4 sum = middle;
    float weights = 1.0;
    for (int i = -6; i <= 6; ++i) {
        if (i == 0) continue;
        vec4 near = texture(_MainTex, uv.xy + step * float(i) * 1.5);
        vec3 gap = near.rgb - middle.rgb;
        float weight = exp(-float(i * i) / 18.0 - dot(gap, gap) * 60.0);
        sum += near * weight;
        weights += weight;
    }
    pixel = sum / weights;
}
