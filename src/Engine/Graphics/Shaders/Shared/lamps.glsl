#ifdef LAMP_SHADOWS
uniform sampler2DShadow lampMap;

float lampShadow(vec3 normal) {
    vec4 place = lampMatrix * vec4(worldPosition + normal * 0.06, 1.0);
    vec3 at = place.xyz / max(place.w, 0.001);
    vec2 off = abs(at.xy - 0.5);
    return place.w > 0.0 && max(off.x, off.y) < 0.5 ? textureLod(lampMap, at - vec3(0, 0, 0.0006), 0.0) : 1.0;
}
#endif

// Where lamps overlap, their light adds up to at most this, unless one of them alone is brighter. 1 is full daylight. Without a limit, the
// lamps of marbles that roll side by side would turn the floor white.
const float MAX_OVERLAP = 0.75;

vec3 lamps(vec3 normal) {
    vec3 sum = vec3(0);
    float limit = MAX_OVERLAP;
    for (int i = 0; i < LAMPS; i++) {
        vec3 way = lampPlaces[i].xyz - worldPosition;
        float square = dot(way, way);
        float reach = square * lampPlaces[i].w * lampPlaces[i].w;
        float fade = max(1.0 - reach * reach, 0.0);
        vec3 towards = way * inversesqrt(square + 1e-6);
        float cone = clamp(-dot(towards, lampAxes[i].xyz) - lampColors[i].w, 0.0, 1.0);
        float facing = max(dot(normal, towards), 0.0);
        float share = fade * fade / (1.0 + 3.0 * reach) * cone * facing;
#ifdef LAMP_SHADOWS
        if (i == 0) share *= lampShadow(normal);
#endif
        sum += lampColors[i].rgb * share;
        limit = max(limit, lampAxes[i].w * share);
    }
    if (LAMPS == 1) return sum;
    return sum * (limit / max(limit, max(sum.r, max(sum.g, sum.b))));
}
