# Blurs along one axis, but not across edges.
queue Overlay
texture _MainTex white

pass
depth always off
cull none
fragment
void main() {
    vec2 step = vec2(1.0, 0.0) * 3.0 / vec2(textureSize(_MainTex, 0));
    vec3 middle = texture(_MainTex, uv.xy).rgb;
    vec4 sum = vec4(middle, 1.0);
    for (int i = -2; i <= 2; ++i) {
        if (i == 0) continue;
        vec3 near = texture(_MainTex, uv.xy + step * float(i)).rgb;
        vec3 gap = near - middle;
        float weight = (1.1 - 0.2 * float(i * i)) * max(1.0 - dot(gap, gap) * 40.0, 0.0);
        sum += vec4(near, 1.0) * weight;
    }
    pixel = vec4(sum.rgb / sum.a, 1.0);
}
