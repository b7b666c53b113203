# Blackens the triangles of a body that clothes hide; their vertices lie where their uv do.
queue Opaque

pass
depth always off
cull none
vertex
void main() {
    gl_Position = vec4(vertexPosition.xy * 2.0 - 1.0, 0.0, 1.0);
}
fragment
void main() {
    pixel = vec4(0.0, 0.0, 0.0, 1.0);
}
