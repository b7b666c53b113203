# A line around all that is drawn with it, some pixels wide: its triangles, grown, behind all of it.
queue Cutout
color _Color #FFFFFF

pass
cull none
vertex
void main() {
    PlaceVertex();
    vec3 way = position - eye.xyz;
    way += normal / max(length(normal), 0.000001) * length(way) * 0.004;
    // On the same pixels from farther off.
    gl_Position = toClip * vec4(eye.xyz + way * 1.3, 1.0);
}
fragment
void main() {
    pixel = vec4(_Color.rgb, 1.0);
}
