in vec3 ray;
in vec3 tone;
flat in vec3 eyeAbove;
flat in vec4 toPaper;
flat in vec4 shade;
uniform sampler2D paper;
#ifdef TILE
uniform sampler2D printTile;
#endif
out vec4 shownColor;

void main() {
    float depth = eyeAbove.y / min(ray.y, -0.01);
    vec2 hit = eyeAbove.xz + ray.xz * depth;
    vec2 point = hit * toPaper.xy + toPaper.zw;
    vec2 ink = textureLod(paper, point, 0.0).rg;
#ifdef TILE
    ink.g = textureLod(printTile, hit / 16.0, 0.0).r;
#endif
    vec2 off = abs(point - 0.5);
    float clear = clamp(1.6 - depth * 0.0125, 0.0, 1.0);
    float shadow = max(off.x, off.y) < 0.5 ? ink.r * clear : 0.0;
    vec3 color = tone * (1.0 + 0.10 * (ink.g - 0.5) * clear) * mix(vec3(1), shade.rgb, shadow);
    shownColor = vec4(sqrt(max(color, 0.0)), shade.w);
}
