#include "light.glsl"
in vec2 place;
uniform sampler2D paper;
uniform vec3 rayCorner;     // through the lower left of the view
uniform vec3 rayRight;
uniform vec3 rayUp;
uniform vec3 shadowColor;
uniform vec4 mapping;
uniform float height;
#ifdef TILE
uniform sampler2D printTile;
#endif
out vec4 shownColor;

void main() {
    vec3 ray = rayCorner + rayRight * place.x + rayUp * place.y;
    float depth = (height - eye.y) / min(ray.y, -0.01);
    vec2 point = (eye.xz + ray.xz * depth) * mapping.xy + mapping.zw;
    vec2 ink = textureLod(paper, point, 0.0).rg;
#ifdef TILE
    ink.g = textureLod(printTile, (eye.xz + ray.xz * depth) / 16.0, 0.0).r;
#endif
    vec2 off = abs(point - 0.5);
    float clear = clamp(1.6 - depth * 0.0125, 0.0, 1.0);
    float shadow = max(off.x, off.y) < 0.5 ? ink.r * clear : 0.0;
    vec3 color = backdrop(place) * (1.0 + 0.10 * (ink.g - 0.5) * clear) * mix(vec3(1), shadowColor, shadow);
    shownColor = shown(color, 0.0);
}
