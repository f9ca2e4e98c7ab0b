uniform int lampCount;
uniform vec4 lampPlaces[8];     // w: 1 / range
uniform vec4 lampColors[8];     // w: cosine at the cone's edge
uniform vec4 lampAxes[8];       // w: 1 / (cosine at full light - cosine at the edge)

vec3 lamps(vec3 normal) {
    vec3 sum = vec3(0);
    for (int i = 0; i < lampCount; i++) {
        vec3 way = lampPlaces[i].xyz - worldPosition;
        float square = dot(way, way);
        float reach = square * lampPlaces[i].w * lampPlaces[i].w;
        float fade = max(1.0 - reach * reach, 0.0);
        vec3 towards = way * inversesqrt(square + 1e-6);
        float cone = clamp((-dot(towards, lampAxes[i].xyz) - lampColors[i].w) * lampAxes[i].w, 0.0, 1.0);
        float facing = max(dot(normal, towards), 0.0);
        sum += lampColors[i].rgb * (fade * fade / (1.0 + 3.0 * reach) * cone * facing);
    }
    return sum;
}
