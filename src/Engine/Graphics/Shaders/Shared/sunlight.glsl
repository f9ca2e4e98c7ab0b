// How much light reaches a place: from the level's light volume, and from the sun's shadow map.
#ifdef VOLUME
uniform sampler3D volume;

// How open the place is, and how much sunlight it gets.
vec2 airLight() {
    vec2 air = textureLod(volume, volumePlace, 0.0).rg;
    return vec2(air.r, smoothstep(0.15, 0.85, air.g));
}
#endif

#ifdef TAPS
uniform sampler2DShadow sunMap;

float sunlight(float beyond) {
#if TAPS == 1
    float light = textureLod(sunMap, sunPlace, 0.0);
#else
    float e = fog.z;
    float light = 0.25 * (textureLod(sunMap, sunPlace + vec3(-e, -e, 0), 0.0) + textureLod(sunMap, sunPlace + vec3(e, -e, 0), 0.0)
        + textureLod(sunMap, sunPlace + vec3(e, e, 0), 0.0) + textureLod(sunMap, sunPlace + vec3(-e, e, 0), 0.0));
#endif
    // The map only covers an area around the middle of the view. Outside it, the given value is used.
    vec2 off = abs(sunPlace.xy - 0.5);
    return max(off.x, off.y) < 0.495 ? light : beyond;
}
#endif
