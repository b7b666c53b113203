# The camera's picture with smoother skin and other colours: both, skin only, colours only, neither.
queue Overlay
texture _MainTex white
texture _BlurTexture white
texture _LUTTex clear
number _LUTWeight 1
number _useSmoothing 0
number _uOpacity 1
number _blurOpacity 0
number _brightnessWeight 1

pass SmoothAndColor
depth always off
cull none
fragment
void main() {
    pixel = texture(_MainTex, uv.xy);
    // Only where the colour is that of skin.
    vec3 from = pixel.rgb;
    float skin = smoothstep(0.02, 0.12, from.r - from.g) * smoothstep(0.0, 0.08, from.g - from.b + 0.04);
    float share = _useSmoothing * min(_uOpacity + _blurOpacity, 1.0) * skin;
    pixel.rgb = mix(from, texture(_BlurTexture, uv.xy).rgb, share);
    pixel.rgb = mix(pixel.rgb, LookUp(_LUTTex, pixel.rgb), _LUTWeight);
    pixel.rgb *= _brightnessWeight;
}

pass Smooth
depth always off
cull none
fragment
void main() {
    pixel = texture(_MainTex, uv.xy);
    // Only where the colour is that of skin.
    vec3 from = pixel.rgb;
    float skin = smoothstep(0.02, 0.12, from.r - from.g) * smoothstep(0.0, 0.08, from.g - from.b + 0.04);
    float share = _useSmoothing * min(_uOpacity + _blurOpacity, 1.0) * skin;
    pixel.rgb = mix(from, texture(_BlurTexture, uv.xy).rgb, share);
    pixel.rgb *= _brightnessWeight;
}

pass Color
depth always off
cull none
fragment
void main() {
    pixel = texture(_MainTex, uv.xy);
    pixel.rgb = mix(pixel.rgb, LookUp(_LUTTex, pixel.rgb), _LUTWeight);
    pixel.rgb *= _brightnessWeight;
}

pass Plain
depth always off
cull none
fragment
void main() {
    pixel = texture(_MainTex, uv.xy);
    pixel.rgb *= _brightnessWeight;
}
