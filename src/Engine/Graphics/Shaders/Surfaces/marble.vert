#include "view.glsl"
layout(location = 0) in vec2 dome;      // share of the way to the outline, angle round it

uniform mat4 toWorld;   // from the unit sphere
uniform mat4 toLocal;

out vec3 local;
out vec3 localRay;
out vec3 lampLight;

#define LAMPS int(lampInfo.x)
vec3 worldPosition;
#include "lamps.glsl"

// A dome that faces the camera and ends exactly where the marble's outline lies.
void main() {
    vec3 localEye = (toLocal * vec4(eye.xyz, 1.0)).xyz;
    vec3 straight = -mat3(toLocal) * axis.xyz;
    vec3 towards = normalize(mix(localEye, straight, axis.w));
    vec3 side = normalize(cross(abs(towards.y) > 0.99 ? vec3(1, 0, 0) : vec3(0, 1, 0), towards));
    vec3 up = cross(towards, side);
    float edge = axis.w > 0.5 ? 1.5707963 : acos(min(1.0 / length(localEye), 1.0));
    float angle = edge * dome.x;
    local = towards * cos(angle) + (side * cos(dome.y) + up * sin(dome.y)) * sin(angle);
    localRay = mix(local - localEye, -straight, axis.w);
    worldPosition = (toWorld * vec4(local, 1.0)).xyz;
    lampLight = lamps(normalize(local * mat3(toLocal)));
    gl_Position = viewProjection * toWorld * vec4(local, 1.0);
}
