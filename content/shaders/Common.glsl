# What every shader begins with: a part for both stages, then one for each. See README.md.

struct OneLight {
    vec4 place;  // a point with 1 / range, or the way to a light that is far away, with 0
    vec4 color;
    vec4 spot;   // the way it points, and the cosine of half its angle; -2: all around
};
layout(std140) uniform View {
    mat4 toClip;
    mat4 toView;
    vec4 eye;
    vec4 ambient;
    vec4 time;  // seconds, seconds of this frame
    OneLight allLights[4];
};

vertex
layout(location = 0) in vec3 vertexPosition;
layout(location = 1) in vec3 vertexNormal;
layout(location = 2) in vec4 vertexTangent;
layout(location = 3) in vec4 vertexUv;
layout(location = 4) in vec4 vertexColor;
uniform mat4 placement;

out vec3 position;
out vec2 canvasPosition;
out vec3 normal;
out vec4 uv;
out vec4 tint;

void PlaceVertex() {
    vec4 world = placement * vec4(vertexPosition, 1.0);
    position = world.xyz;
    canvasPosition = vertexPosition.xy;
    normal = mat3(placement) * vertexNormal;
    uv = vertexUv;
    tint = vertexColor;
    gl_Position = toClip * world;
}

fragment
in vec3 position;
in vec2 canvasPosition;
in vec3 normal;
in vec4 uv;
in vec4 tint;
// A bit for each light that shines here. With ONLY_SUN it is one light that is far away, and this its place.
uniform int lights;

out vec4 pixel;

vec2 Window(vec2 at, vec4 window) {
    return at * window.xy + window.zw;
}

// For interface graphics: whether this pixel lies outside of a rectangle of the canvas (left, bottom, right,
// top).
bool Outside(vec4 rect) {
    return any(lessThan(canvasPosition, rect.xy)) || any(greaterThan(canvasPosition, rect.zw));
}

// Lays one premultiplied colour over another.
vec4 Over(vec4 above, vec4 below) {
    return above + below * (1.0 - above.a);
}

vec4 Premultiply(vec4 color) {
    return vec4(color.rgb * color.a, color.a);
}

// What a table makes of a colour. It has 8 by 8 squares, or one row of them: red goes right, green down, blue
// from square to square. A table smaller than that changes nothing.
vec3 LookUp(sampler2D table, vec3 color) {
    color = clamp(color, 0.0, 1.0);
    vec2 size = vec2(textureSize(table, 0));
    if (size.x < 16.0) return color;
    vec2 squares = size.x == size.y ? vec2(8.0) : vec2(size.x / size.y, 1.0);
    float side = size.x / squares.x;
    float blue = color.b * (squares.x * squares.y - 1.0);
    vec3 found[2];
    for (int i = 0; i < 2; ++i) {
        float square = min(floor(blue) + float(i), squares.x * squares.y - 1.0);
        vec2 begin = vec2(mod(square, squares.x), floor(square / squares.x)) * side;
        vec2 at = (begin + color.rg * (side - 1.0) + 0.5) / size;
        found[i] = texture(table, vec2(at.x, 1.0 - at.y)).rgb;
    }
    return mix(found[0], found[1], fract(blue));
}

// The light that a surface gives back, about 0.6 in the shade and 0.95 in the sun; more light never burns
// colours out. `wrap` lets it reach around edges, as it does on skin and cloth.
vec3 LightOn(vec3 facing, float wrap) {
    vec3 sum = ambient.rgb * (0.9 + 0.15 * facing.y);
#ifdef ONLY_SUN
    OneLight sun = allLights[lights];
    sum += sun.color.rgb * max((dot(facing, sun.place.xyz) + wrap) / (1.0 + wrap), 0.0);
#else
    for (int i = 0; i < 4; ++i) {
        if ((lights >> i & 1) == 0) continue;
        OneLight light = allLights[i];
        vec3 way = light.place.xyz;
        float strength = 1.0;
        if (light.place.w > 0.0) {
            vec3 gap = way - position;
            float share = length(gap) * light.place.w;
            strength = max(1.0 - share * share, 0.0);
            way = normalize(gap);
            strength *= smoothstep(light.spot.w, light.spot.w * 0.95 + 0.05, dot(-way, light.spot.xyz));
        }
        sum += light.color.rgb * strength * max((dot(facing, way) + wrap) / (1.0 + wrap), 0.0);
    }
#endif
    return 1.28 * sum / (sum + 0.45);
}
