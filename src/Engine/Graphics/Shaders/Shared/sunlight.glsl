// How much light reaches a place: from the level's light volume, and from the sun's shadow map.
#ifdef VOLUME
uniform sampler3D volume;

// How open the place is, and how much sunlight it gets.
vec2 airLight() {
    vec2 air = textureLod(volume, volumePlace, 0.0).rg;
    return vec2(air.r, smoothstep(0.15, 0.85, air.g));
}
#endif

#ifdef SUN_MAP
uniform sampler2D sunMap;   // blurred by the shader "soften"

// A place lies in full shadow if something casts it from at least this far above. The map's whole depth is 160 units.
const float fullShadow = 0.37 / 160.0;

float sunlight(float beyond) {
    float light = clamp(1.0 + (textureLod(sunMap, sunPlace.xy, 0.0).r - sunPlace.z) / fullShadow, 0.0, 1.0);

    // The map only covers an area around the middle of the view. Outside it, the given value is used.
    vec2 off = abs(sunPlace.xy - 0.5);
    return max(off.x, off.y) < 0.495 ? light : beyond;
}
#endif
