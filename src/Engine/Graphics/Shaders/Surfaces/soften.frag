// Blurs the sun's shadow map while halving its size, so that a single sample of the result gives a soft shadow edge.
uniform sampler2D sharpSunMap;
out float depth;

// As depths of the map, whose whole depth is 160 units.
const float minStep = 0.2 / 160.0;      // what differs by less needs no soft edge
const float thickness = 0.4 / 160.0;    // a caster's texels lie at most this far below its highest one
const float maxHeight = 0.8 / 160.0;
const float emptyDrop = 0.7 / 160.0;    // where there is nothing, a surface this far below the lowest texel is assumed
const float nothing = 1.0;

float texel(int x, int y) { return texelFetch(sharpSunMap, ivec2(gl_FragCoord.xy) * 2 + ivec2(x, y), 0).r; }

float highest(vec3 depths) { return min(min(depths.x, depths.y), depths.z); }
float highest(vec4 depths) { return min(highest(depths.xyz), depths.w); }

float lowest(vec4 depths) {
    vec4 solid = mix(depths, vec4(0), equal(depths, vec4(nothing)));
    return max(max(solid.x, solid.y), max(solid.z, solid.w));
}

void main() {
    // Of the middle 4 x 4 texels, two in each row and column are enough to find an edge. The outer ones lie beyond the blurred area,
    // because the neighbours of an edge's pixels must be part of the edge.
    vec4 some = vec4(texel(0, -1), texel(2, 0), texel(-1, 1), texel(1, 2));
    vec4 others = vec4(texel(1, -1), texel(-1, 0), texel(2, 1), texel(0, 2));
    vec4 outer = vec4(texel(-4, -4), texel(5, -4), texel(-4, 5), texel(5, 5));
    float top = highest(min(min(some, others), outer));
    float bottom = max(top, max(max(lowest(some), lowest(others)), lowest(outer)));
    float deepest = bottom + emptyDrop;
    depth = dot(min(some, deepest) + min(others, deepest), vec4(0.125));

    // Blurs 6 x 6 texels, and looks for what lies below the caster. Away from edges, the loop has no rounds. That saves time even on
    // machines where a branch costs the same whether it is taken or not.
    bool isEdge = bottom - top > minStep;
    float split = top + min((bottom - top) * 0.5, thickness);
    const vec3 weights = vec3(1, 2, 3) / 12.0;
    float mean = 0.0;
    float lowShare = 0.0;
    float lowSum = 0.0;
    vec3 highestLow = vec3(deepest);
    for (int y = isEdge ? -2 : 4; y < 4; y++) {
        vec3 left = min(vec3(texel(-2, y), texel(-1, y), texel(0, y)), deepest);
        vec3 right = min(vec3(texel(3, y), texel(2, y), texel(1, y)), deepest);
        vec3 leftIsLow = step(split, left);
        vec3 rightIsLow = step(split, right);
        highestLow = min(highestLow, min(mix(vec3(deepest), left, leftIsLow), mix(vec3(deepest), right, rightIsLow)));
        float weight = float(min(y + 3, 4 - y)) / 12.0;
        mean += weight * dot(left + right, weights);
        lowShare += weight * dot(leftIsLow + rightIsLow, weights);
        lowSum += weight * dot(leftIsLow * left + rightIsLow * right, weights);
    }

    if (!isEdge) return;

    // The surface on which the shadow falls. Usually, the mean gives the most even edge. But below a high caster there may be two surfaces,
    // such as a wall's top and the floor beside it. There, the upper one counts; otherwise, it would have bright spots.
    vec4 outerIsLow = step(split, outer);
    float receiver = lowShare > 0.001 ? lowSum / lowShare : dot(outerIsLow, min(outer, bottom)) / max(dot(outerIsLow, vec4(1)), 1.0);
    float upper = min(min(highest(highestLow), highest(mix(vec4(bottom), outer, outerIsLow))), bottom);
    receiver = mix(receiver, upper, smoothstep(0.9 / 160.0, 1.3 / 160.0, bottom - top));

    // A caster counts as low, however high it is. Otherwise, the mean would be far above the receiver all the way to the edge's outer end,
    // and the edge would stay sharp. Well inside the shadow, this doesn't hold. A low caster would leave a bright spot there on surfaces
    // halfway up, such as the top of a low wall where it meets a higher one.
    float inside = 12.0 * max(0.15 - lowShare, 0.0);
    depth = max(mean, receiver - maxHeight * (1.0 - lowShare + inside));
}
