uniform vec2 pixelSize;
flat out vec2 pixel;    // quicker to read than the uniform

// One triangle over the whole viewport.
void main() {
    pixel = pixelSize;
    gl_Position = vec4(vec2((gl_VertexID << 1) & 2, gl_VertexID & 2) * 2.0 - 1.0, 0.0, 1.0);
}
