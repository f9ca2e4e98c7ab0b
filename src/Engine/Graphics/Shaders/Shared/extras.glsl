// What only some materials need: textures for colour, bumps, occlusion, metal and emission, then opacity, and light from lamps.
#ifdef TEXTURE
uniform sampler2D mainTexture;
#endif

#if defined(CUTOUT) || defined(ALPHA)
float texelAlpha() {
#ifdef TEXTURE
    return texture(mainTexture, tile.xy).a * opacity;
#else
    return opacity;
#endif
}
#endif

#ifdef NORMALS
uniform sampler2D normalTexture;
uniform float bumpScale;

vec3 bumped(vec3 normal) {
    vec3 dent = texture(normalTexture, tile.xy).xyz * 2.0 - 1.0;
    vec3 px = dFdx(worldPosition), py = dFdy(worldPosition);
    vec2 ux = dFdx(tile.xy), uy = dFdy(tile.xy);
    vec3 a = cross(py, normal), b = cross(normal, px);
    vec3 tangent = a * ux.x + b * uy.x, side = a * ux.y + b * uy.y;
    float scale = inversesqrt(max(max(dot(tangent, tangent), dot(side, side)), 1e-12)) * bumpScale;
    return normalize(tangent * (dent.x * scale) + side * (dent.y * scale) + normal * max(dent.z, 0.01));
}
#endif

#ifdef OCCLUSION
uniform sampler2D occlusionTexture;
uniform float occlusionStrength;

float occlusion() { return mix(1.0, texture(occlusionTexture, tile.xy).g, occlusionStrength); }
#endif

#ifdef FINISH
uniform vec3 finish;    // metal; strength of the sun's highlight; of all other reflections
#ifdef METAL_MAP
uniform sampler2D metalTexture;
#endif

// How metallic the surface is here, and how smooth.
vec2 metalAndGloss() {
#ifdef METAL_MAP
    return texture(metalTexture, tile.xy).ra;
#else
    return vec2(finish.x, color.a);
#endif
}

// What metal mirrors: a bright sky with bands of windows over a dark floor. The smoother the metal, the sharper they are.
vec3 mirrored(vec3 normal, float gloss) {
    vec3 way = reflect(normalize(worldPosition - eye.xyz), normal);
    float soft = 1.05 - clamp(gloss, 0.0, 1.0);
    float sky = smoothstep(-soft, soft, way.y);
    float windows = smoothstep(-soft, soft, sin(way.x * 9.0 + way.z * 5.0 + way.y * 4.0) - 0.3);
    return vec3(mix(0.18, 0.55, sky) + windows * mix(0.3, 0.8, sky) * (1.1 - soft));
}
#endif

#ifdef EMISSION
uniform vec3 emissionColor;
#ifdef EMISSION_TEXTURE
uniform sampler2D emissionTexture;
#endif

vec3 emission() {
#ifdef EMISSION_TEXTURE
    vec3 texel = texture(emissionTexture, tile.xy).rgb;
    return emissionColor * texel * texel;
#else
    return emissionColor;
#endif
}

// How much the light that the surface emits adds to the frame's glow; nothing unless the camera has a Bloom component.
float glow() {
    vec3 own = emission();
    return max(sqrt(max(own.r, max(own.g, own.b))) - result.w, 0.0);
}
#endif

#ifdef LAMPS
#include "lamps.glsl"
#endif

#ifdef ALPHA
uniform float premultiply;

vec4 blended(vec3 lit, float hidden, vec3 far) {
    float alpha = texelAlpha();
    vec3 seen = sqrt(max(mix(lit, far, hidden), 0.0));
    return vec4(seen * mix(1.0, alpha, premultiply), alpha);
}
#endif
