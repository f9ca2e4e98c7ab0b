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
out vec3 volumePlace;
out vec3 sunPlace;
flat out vec3 shadowTone;   // the share of the light that is left in the sun's shadow

void main() {
    vec4 local = vec4(position, 1.0);
    worldPosition = vec3(dot(poseX, local), dot(poseY, local), dot(poseZ, local));
    vec3 stretch = sqrt(poseX.xyz * poseX.xyz + poseY.xyz * poseY.xyz + poseZ.xyz * poseZ.xyz);
    vec3 away = (position - middle) * stretch;
    fromMiddle = away.xz;
    halfSize = abs(away.xz);
    picture = uv;
    haze = hazeAt(worldPosition);
    vec3 up = vec3(poseX.y, poseY.y, poseZ.y) / max(stretch.y, 0.0001);
    volumePlace = volumePlaceAt(worldPosition, up);
    sunPlace = sunPlaceAt(worldPosition, up);
    vec3 sunny = sunColor.rgb * max(dot(up, sun.xyz) * sun.w, 0.0);
    shadowTone = 1.0 - sunny / max(ambient(up) + sunny, 0.0001);
    gl_Position = viewProjection * vec4(worldPosition, 1.0);
}
