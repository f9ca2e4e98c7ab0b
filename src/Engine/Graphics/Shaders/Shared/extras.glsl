// What only some materials of levels have: pictures for colour, dents, corners and light, opacity, and lamps nearby.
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
