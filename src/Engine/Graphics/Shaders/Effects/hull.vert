#include "view.glsl"
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;
layout(location = 5) in vec4 poseX;
layout(location = 6) in vec4 poseY;
layout(location = 7) in vec4 poseZ;
uniform float width;    // in pixels

void main() {
    vec4 local = vec4(position, 1.0);
    vec3 n = vec3(dot(poseX.xyz, normal.xyz), dot(poseY.xyz, normal.xyz), dot(poseZ.xyz, normal.xyz));
    gl_Position = viewProjection * vec4(dot(poseX, local), dot(poseY, local), dot(poseZ, local), 1.0);
    vec2 way = (viewProjection * vec4(n, 0.0)).xy / viewport.zw;
    gl_Position.xy += normalize(way + 1e-6) * viewport.zw * (2.0 * width * gl_Position.w);
}
