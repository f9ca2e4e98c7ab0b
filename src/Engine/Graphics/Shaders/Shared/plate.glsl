// The vertex shader of speed strips and light curtains.
layout(location = 0) in vec3 position;
layout(location = 4) in vec2 uv;
layout(location = 5) in vec4 poseX;
layout(location = 6) in vec4 poseY;
layout(location = 7) in vec4 poseZ;
uniform vec3 middle;    // of the mesh

out vec3 worldPosition;
out vec2 fromMiddle;    // in units of the world
flat out vec2 halfSize;
out vec2 picture;
out float haze;

void main() {
    vec4 local = vec4(position, 1.0);
    worldPosition = vec3(dot(poseX, local), dot(poseY, local), dot(poseZ, local));
    vec3 stretch = sqrt(poseX.xyz * poseX.xyz + poseY.xyz * poseY.xyz + poseZ.xyz * poseZ.xyz);
    vec3 away = (position - middle) * stretch;
    fromMiddle = away.xz;
    halfSize = abs(away.xz);
    picture = uv;
    haze = hazeAt(worldPosition);
    gl_Position = viewProjection * vec4(worldPosition, 1.0);
}
