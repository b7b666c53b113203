# An eye whose iris takes its colour from outside: the texture's alpha tells where that is, and how light it is there.
# A lens brings the colours of its picture. The left eye's texture begins at 1.
queue Opaque
keywords USE_LENS ODD_EYE
color _Color #6B4632
color _IrisColorL #6B4632
color _ScleraColor #FFFFFF
texture _MainTex white
number _UseLens 0
number _Odd 0

pass
fragment
void main() {
    bool isLeft = uv.x > 1.0;
    vec4 base = texture(_MainTex, vec2(isLeft ? uv.x - 1.0 : uv.x, uv.y));
    vec3 own = _Color.rgb;
#ifdef ODD_EYE
    if (isLeft) own = _IrisColorL.rgb;
#endif
#ifdef USE_LENS
    vec3 iris = base.rgb * own;
#else
    // The same colour as light falls through it: brighter, and richer.
    float most = max(max(own.r, own.g), max(own.b, 0.02));
    vec3 bright = pow(own / most, vec3(1.25)) * min(most * 2.1, 0.95);
    vec3 iris = mix(own * 0.16, bright, base.r);
#endif
    vec3 color = mix(base.rgb * _ScleraColor.rgb, iris, base.a);
    pixel = vec4(color * LightOn(normalize(normal), 1.0) * tint.rgb, 1.0);
}
