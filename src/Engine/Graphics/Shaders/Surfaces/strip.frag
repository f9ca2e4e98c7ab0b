#include "light.glsl"
#include "marble-shade.glsl"
in vec3 worldPosition;
in vec2 fromMiddle;
flat in vec2 halfSize;
in vec2 picture;
in float haze;
in vec3 volumePlace;
in vec3 sunPlace;
flat in vec3 shadowTone;
uniform vec3 arrowColor;
uniform vec3 groundColor;
uniform float speed;
out vec4 shownColor;

#include "sunlight.glsl"

const float round_ = 0.25;
const float rim = 0.12;
const float period = 1.5;
const float start = 0.4;    // a strip of one unit begins with a whole arrow, whichever way it runs

// A plate with round corners and a white rim. Arrows run over it, tips first, in the direction in which it pushes marbles.
void main() {
    vec2 from = abs(fromMiddle) - (halfSize - round_);
    float edge = length(max(from, 0.0)) + min(max(from.x, from.y), 0.0) - round_;
    float pixel = eye.w * mix(depthOf(worldPosition), 1.0, axis.w);
    float plate = clamp(0.5 - edge / pixel, 0.0, 1.0);
    float inside = clamp(0.5 - (edge + rim) / pixel, 0.0, 1.0);
    float ahead = speed < 0.0 ? 1.0 - picture.y : picture.y;
    float way = fract((ahead + abs(fromMiddle.x) * 0.9) / period + start - result.z * abs(speed));
    float soft = 0.5 * pixel * 1.2 / period + 0.004;
    float arrow = smoothstep(0.58 - soft, 0.58 + soft, way) * (1.0 - smoothstep(1.0 - 2.0 * soft, 1.0, way)) * inside;
    float clear = 1.0 - clamp(haze, 0.0, 1.0);
#ifdef GLOWING
    shownColor = vec4(arrowColor * (arrow * 0.06), arrow) * clear;
#else
    vec3 color = mix(vec3(0.96), mix(groundColor, arrowColor * 1.05, arrow), inside);
    float sunShare = 1.0;
#ifdef VOLUME
    sunShare = airLight().g;
#endif
#ifdef SUN_MAP
    sunShare = sunlight(sunShare);
#endif
    color *= sqrt(mix(shadowTone, vec3(1), sunShare)) * marbleShade(worldPosition);
    shownColor = vec4(color, 1.0) * (plate * clear);
#endif
}
