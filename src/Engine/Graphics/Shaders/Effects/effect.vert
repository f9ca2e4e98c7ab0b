#include "light.glsl"
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in float shape;

out vec2 corner;
out vec4 tone;
out float haze;
flat out int kind;

void main() {
    corner = uv;
    tone = color;
    haze = hazeAt(position);
    kind = int(shape + 0.5);
    gl_Position = viewProjection * vec4(position, 1.0);
}
