# Strands cut out of a texture. Light lies on them in soft rings that move with the eye: hair falls, so the rings run
# across what hangs.
queue Opaque
color _Color #FFFFFF
texture _MainTex white
number _Wrap 0.5
number _Shine 0.55
# Above 0 under a hat: what it covers has no alpha in its corners.
number _Hat 0

pass
cull none
fragment
void main() {
    vec4 texel = texture(_MainTex, Window(uv.xy, _MainTexWindow));
    // Only the texture's lower end has strands that end; from afar they would thin out the rest, too.
    if (uv.y > 0.18) texel.a = 1.0;
    // Where pixels are too large for single strands, ends are one line: strands would be a row of teeth or dots. It is
    // as soft as a pixel is large; a broader one would look like hair dipped in paint.
    vec2 grain = fwidth(uv.xy);
    float afar = max(smoothstep(0.010, 0.035, grain.y), smoothstep(0.012, 0.035, grain.x));
    texel.a = mix(texel.a, clamp((uv.y - 0.06) / max(grain.y, 0.001) + 0.5, 0.0, 1.0), afar);
    // A lock's point ends before it gets narrower than a pixel, and would be a row of dots.
    if (uv.y < 0.18) texel.a *= 1.0 - smoothstep(0.30, 0.60, grain.x);
    if (texel.a < 0.05 || tint.a < _Hat - 0.01) discard;
#ifdef GL_OES_sample_variables
    // Fine ends cover a part of a pixel: so many of its samples.
    int drawn = int(texel.a * float(gl_NumSamples) + 0.5);
    if (drawn == 0) discard;
    gl_SampleMask[0] = (1 << drawn) - 1;
#else
    if (texel.a < 0.5) discard;
#endif
    // Light goes on from strand to strand: the lighter these are, the less dark it is between them, and what is left
    // there has their colour.
    vec3 own = _Color.rgb;
    vec3 shade = ((tint.rgb * (2.04 * own - 0.33) + (0.64 - 4.80 * own)) * tint.rgb + (2.76 * own + 0.69)) * tint.rgb;
    vec3 color = texel.rgb * own * max(shade, tint.rgb);
    // The inside of a lock that stands off is as light as its outside.
    vec3 facing = normalize(normal);
    vec3 toEye = normalize(eye.xyz - position);
    // The way strands run: down along the surface.
    vec3 strand = normalize(vec3(0.0, -1.0, 0.0) + facing * facing.y + vec3(0.0, -0.05, 0.0));
    vec3 between = normalize(toEye + vec3(0.0, 0.62, 0.0));
    float uneven = (texel.r - 0.85) * 0.9;
    float along = dot(strand, between) + uneven;
    float wide = exp(-16.0 * along * along);
    float fine = exp(-90.0 * (along - 0.14) * (along - 0.14));
    float front = smoothstep(0.0, 0.5, dot(facing, toEye)) * smoothstep(-0.5, 0.2, facing.y);
    vec3 light = LightOn(facing, _Wrap);
    // Light hair is still light in the shade: so much comes from where one looks.
    light += 0.6 * dot(_Color.rgb, vec3(0.3, 0.6, 0.1)) * max(dot(facing, toEye), 0.0) * max(1.0 - light, vec3(0.0));
    light *= mix(vec3(1.0), light, 0.5);
    // In the shade hair's colour gets deeper and warmer, not greyer. White stays white.
    float most = max(max(_Color.r, max(_Color.g, _Color.b)), 0.05);
    float colorful = min(2.0 * (1.0 - min(_Color.r, min(_Color.g, _Color.b)) / most), 1.0);
    vec3 deep = sqrt(_Color.rgb / most) * mix(vec3(1.0), vec3(1.08, 0.93, 0.88), colorful);
    color *= mix(deep, vec3(1.0), clamp(max(light.r, max(light.g, light.b)), 0.0, 1.0));
    vec3 gleam = _Color.rgb * wide * 0.9 + mix(_Color.rgb, vec3(1.0), 0.5) * (fine * 0.45 + wide * 0.16);
    // Curls and what lies in knots have no strands, and hardly any gleam.
    gleam *= _Shine * front * tint.r * (uv.x < 0.08 ? 0.3 : 1.0);
    float turned = 1.0 - max(dot(facing, toEye), 0.0);
    // Even black hair shows its form.
    vec3 lit = color * light + 0.03 * light + turned * turned * (0.06 * _Color.rgb + 0.02);
    // And its strands.
    float ahead = max(dot(facing, toEye), 0.0);
    lit += 0.30 * max(texel.r - 0.80, 0.0) * ahead * ahead * tint.r;
    // What hangs is as steep as a wall, where no ring lies. On dark hair light falls along it there, from one side of
    // whoever looks.
    vec3 aside = normalize(cross(toEye, vec3(0.0, 1.0, 0.0)) + vec3(0.0, 0.0, 0.0001));
    float streak = max(dot(facing, normalize(toEye + 0.75 * aside + vec3(0.0, 0.25, 0.0))), 0.0);
    streak *= streak * streak;
    streak *= streak;
    float dark = gl_FrontFacing ? 1.0 - dot(_Color.rgb, vec3(0.3, 0.6, 0.1)) : 0.0;
    lit += vec3(0.27, 0.27, 0.30) * dark * dark * dark * streak * smoothstep(0.70, 1.0, texel.r) * tint.r;
    // Never much lighter than the hair itself.
    vec3 room = max(_Color.rgb * 1.05 + 0.16 - lit, vec3(0.02));
    vec3 shown = lit + room * (1.0 - exp(-gleam / room));
    // White hair has strands, too: what is nearly white comes closer to it and never there.
    float bright = dot(shown, vec3(0.3, 0.6, 0.1));
    float over = max(bright - 0.84, 0.0);
    shown *= (min(bright, 0.84) + 0.15 * (1.0 - exp(-over / 0.15))) / max(bright, 0.01);
    shown *= 1.0 - 0.7 * smoothstep(0.80, 0.95, bright) * clamp(0.96 - texel.r, 0.0, 0.10);
    // Black hair stays black in bright rooms; in the shade its form would be lost.
    float lightness = smoothstep(0.5, 0.95, dot(light, vec3(0.3, 0.6, 0.1)));
    float grey = dot(shown - _Color.rgb, vec3(0.3, 0.6, 0.1));
    shown -= mix(0.6, 0.9, lightness) * dark * dark * max(grey - mix(0.05, 0.025, lightness), 0.0);
    pixel = vec4(shown, 1.0);
}
