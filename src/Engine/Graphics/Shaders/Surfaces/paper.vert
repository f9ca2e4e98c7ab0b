#include "light.glsl"
uniform vec3 rayCorner;     // through the lower left of the view
uniform vec3 rayRight;
uniform vec3 rayUp;
uniform vec3 shadowColor;
uniform vec4 mapping;
uniform float height;

out vec3 ray;
out vec3 tone;
flat out vec3 eyeAbove;     // y: how far the sheet lies above the eye
flat out vec4 toPaper;
flat out vec4 shade;        // w: the opacity that is written

// One triangle over the whole viewport, behind everything.
void main() {
    vec2 place = vec2((gl_VertexID << 1) & 2, gl_VertexID & 2);
    ray = rayCorner + rayRight * place.x + rayUp * place.y;
    tone = backdrop(backdropColor, place);
    eyeAbove = vec3(eye.x, height - eye.y, eye.z);
    toPaper = mapping;
    shade = vec4(shadowColor, result.x);
    gl_Position = vec4(place * 2.0 - 1.0, 1.0, 1.0);
}
