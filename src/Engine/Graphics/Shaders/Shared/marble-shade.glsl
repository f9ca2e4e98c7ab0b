// How much light marbles leave on a flat thing on the floor; 1 if they don't darken it.
float marbleShade(vec3 position) {
    float shade = 1.0;
    for (int i = 0; i < 4; i++) {
        vec3 way = marbles[i].xyz - position;
        float radius = marbles[i].w;
        float along = dot(way, sun.xyz);
        float square = dot(way, way);
        float beside = sqrt(max(square - along * along, 0.0));
        float soft = 0.05 + 0.1 * max(along, 0.0);
        float light = clamp((beside - radius + soft) / (2.0 * soft), 0.0, 1.0);
        shade *= along < 0.0 ? 1.0 : mix(0.45, 1.0, light);
        shade *= 1.0 - 0.6 * clamp(radius * radius * radius / (square * sqrt(square) + 0.001), 0.0, 1.0);
    }
    return shade;
}
