# Clear water seen from above: two layers of ripples pass each other. White is their light.
queue Transparent
color _Color #8FD6EA
texture _MainTex black

pass
blend alpha
depth less off
fragment
void main() {
    vec2 at = position.xz * 0.22;
    float drift = time.x * 0.02;
    float near = texture(_MainTex, at + vec2(drift, drift * 0.6)).r;
    float far = texture(_MainTex, at.yx * 0.83 + vec2(-drift * 0.8, drift)).r;
    float shine = clamp(near * far * 1.6 + (near + far) * 0.16, 0.0, 1.0);
    float flat_ = 1.0 - abs(normalize(eye.xyz - position).y);
    pixel = vec4(mix(_Color.rgb, vec3(1.0), shine), mix(0.45, 0.85, flat_ * flat_) + shine * 0.3);
}
