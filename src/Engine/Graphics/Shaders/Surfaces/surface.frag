#include "light.glsl"
#define PASSED in
#include "surface.glsl"
#include "sunlight.glsl"
out vec4 shownColor;

#ifdef MARBLES
// Only surfaces within these distances of a marble get this shader (see MarbleShade), so all darkening has to fade out within them.
const float SHADOW_REACH = 5.5;
const float DIM_REACH = 4.0;
const float DIM_LEFT = 1.0 / (DIM_REACH * DIM_REACH);

// How much light a marble lets past. Its shadow is sharp where it touches the ground, and soft when it flies.
float lightPast(float radius, float along, float beside) {
    float soft = 0.05 + 0.10 * max(along, 0.0);
    float light = clamp((beside - radius + soft) / (2.0 * soft), 0.0, 1.0);

    // The shadow begins gradually at the marble's centre. Otherwise, a figure inside a glass ball would be cut by a hard edge.
    float strength = min(along / radius * 1.4, (SHADOW_REACH + radius - along) * 0.5);
    return mix(1.0, light, clamp(strength, 0.0, 1.0));
}

// Glass lets its colour through. The shadows from lamps lie straight below the marbles, because most lamps in dark levels hang above them.
vec3 marbleShadows(vec3 normal, inout float shadow, inout float open, inout float lampShare) {
    vec3 through = vec3(0);
    for (int i = 0; i < MARBLES; i++) {
        vec3 way = marbles[i].xyz - worldPosition;
        float radius = marbles[i].w;
        float along = dot(way, sun.xyz);
        float square = dot(way, way);
        float beside = sqrt(max(square - along * along, 0.0));
        float own = lightPast(radius, along, beside);
        float focus = max(1.0 - beside / radius, 0.0);
        through += marbleLight[i].rgb * (focus * focus * (1.0 - own) * shadow);
        shadow *= own;
        float near = inversesqrt(square + 1e-4);
        float covered = max(radius * radius * near * near - DIM_LEFT, 0.0);
        float contact = 1.0 - clamp(dot(normal, way) * near * covered * (0.9 / (1.0 - DIM_LEFT)), 0.0, 0.8);
        open *= contact;
        lampShare *= contact * mix(0.4, 1.0, lightPast(radius, way.y, length(way.xz)));
    }
    return through;
}
#endif

#ifdef SEAMS
// Engraved lines every two units: one flank dark, one light; each tile a little brighter or darker than the next.
float seams() {
    vec2 away = (fract(tile.xy + 0.5) - 0.5) * 2.0;
    float width = max(0.018, sunTone.w / gl_FragCoord.w * 1.8);
    vec2 k = clamp(away / width, -1.5, 1.5);
    vec2 flanks = k * max(1.0 - abs(k) * 0.6667, 0.0);
    vec2 groove = max(1.0 - abs(k), 0.0);
    float strength = max(tile.z, 0.0);
    float fade = strength * min(0.0364 / width, 1.0);
    vec2 id = floor(tile.xy);
    float shade = 0.05 * (fract(id.x * 0.37 + id.y * 0.61 + 0.2) - 0.5);
    return (1.0 + fade * 0.5 * (flanks.x + flanks.y) - fade * 0.2 * (groove.x + groove.y)) * (1.0 + strength * shade);
}
#endif

#include "extras.glsl"

void main() {
    float stretch = inversesqrt(dot(worldNormal, worldNormal));
    vec3 normal = worldNormal * stretch;
    vec2 place = sight.xy * gl_FragCoord.w + 0.5;
    vec3 albedo = color.rgb;
#ifdef TEXTURE
    vec4 texel = texture(mainTexture, tile.xy);
    albedo *= texel.rgb * texel.rgb;
#endif
#ifdef CUTOUT
    if (texelAlpha() < 0.5) discard;
#endif

#ifdef UNLIT
    vec3 lit = albedo;
#else
    float open = 1.0;
    float sunShare = 1.0;
#ifdef VOLUME
    vec2 air = airLight();
    open = air.r;
    sunShare = air.g;
#endif
#ifdef SUN_MAP
    sunShare = mix(sunShare, sunlight(sunShare), clamp(mapShare, 0.0, 1.0));
#endif
#ifdef NORMALS
    normal = bumped(normal);
    vec3 light = ambient(normal);
    vec2 sunny = max(towardsSun(normal), 0.0);
#else
    vec3 light = around;
    vec2 sunny = max(towards * stretch, 0.0);
#endif
#ifdef OCCLUSION
    open *= occlusion();
#endif
    vec3 through = vec3(0);
    float lampShare = 1.0;
#ifdef MARBLES
    through = marbleShadows(normal, sunShare, open, lampShare);
#endif
#ifdef SEAMS
    albedo *= seams();
#endif

    light = (light + sunTone.rgb * (sunny.x * sunShare)) * mix(cornerTone.rgb, vec3(1), open);
    float most = max(albedo.r, max(albedo.g, albedo.b));
    float saturation = clamp(most - min(albedo.r, min(albedo.g, albedo.b)), 0.0, 1.0);
    light = mix(light, grey(light), saturation);
#ifdef LAMPS
    light += lamps(normal) * lampShare;
#endif
    vec3 lit = albedo * (light + through + max(-tile.z, 0.0));

    float shine = sunny.y;
    shine *= shine; shine *= shine; shine *= shine; shine *= shine; shine *= shine;
    shine *= 0.9 * (0.25 + 0.75 * sunShare);
    vec2 window = (place - vec2(0.30, 0.72)) * vec2(1.5, 1.2);
    float sheen = max(1.0 - dot(window, window), 0.0);
    sheen *= sheen * 0.10 * max(normal.y, 0.0) * (0.3 + 0.7 * sunShare);
#ifdef FINISH
    vec2 metal = metalAndGloss();
    lit = mix(lit, albedo * light * mix(vec3(0.4), mirrored(normal, metal.y), finish.z), metal.x);
    lit += sunTone.rgb * mix(vec3(1), albedo * 2.0, metal.x) * ((shine * finish.y + sheen * finish.z) * metal.y);
#else
    lit += sunTone.rgb * ((shine + sheen) * color.a);
#endif
#ifdef EMISSION
    lit += emission();
#endif
#endif

    // Columns that reach down to the printed sheet below the level fade into it, even if the fog has another colour.
    vec2 lost = clamp(sight.zw, 0.0, 1.0);
    float hidden = max(lost.x, lost.y);
    vec3 far = backdrop(mix(hazy, behind, lost.y / max(lost.x + lost.y - lost.x * lost.y, 0.001)), place);
#ifdef ALPHA
    shownColor = blended(lit, hidden, far);
#else
    lit = mix(lit, far, hidden);
    shownColor = vec4(sqrt(max(lit, 0.0)), cornerTone.w);
#ifdef EMISSION
    shownColor.a += glow() * (1.0 - hidden);
#endif
#endif
}
