// Blurs the sun's shadow map while halving its size, so that a single sample of the result gives a soft shadow edge.
uniform sampler2D sharpSunMap;
out float depth;

// As depths of the map, whose whole depth is 160 units.
const float minStep = 0.4 / 160.0;      // what differs by less belongs to the same surface
const float maxHeight = 0.8 / 160.0;
const float nothing = 1.0;

vec4 depthsAt(ivec2 a, ivec2 b, ivec2 c, ivec2 d) {
    ivec2 middle = ivec2(gl_FragCoord.xy) * 2;
    return vec4(texelFetch(sharpSunMap, middle + a, 0).r, texelFetch(sharpSunMap, middle + b, 0).r,
        texelFetch(sharpSunMap, middle + c, 0).r, texelFetch(sharpSunMap, middle + d, 0).r);
}

float highest(vec4 depths) { return min(min(depths.x, depths.y), min(depths.z, depths.w)); }

// Leaves out what isn't clearly below the caster.
vec4 below(float caster, vec4 depths) { return mix(vec4(nothing), depths, greaterThan(depths, vec4(caster + minStep))); }

void main() {
    // Of 4 x 4 texels, two in each row and column are enough for an even ramp.
    vec4 some = depthsAt(ivec2(0, -1), ivec2(2, 0), ivec2(-1, 1), ivec2(1, 2));
    vec4 others = depthsAt(ivec2(1, -1), ivec2(-1, 0), ivec2(2, 1), ivec2(0, 2));
    float caster = highest(min(some, others));

    // The surface beside the caster, on which its shadow falls. It may lie a little further away: next to a ramp, depths must be limited
    // too.
    vec4 around = depthsAt(ivec2(-3, -3), ivec2(4, -3), ivec2(-3, 4), ivec2(4, 4));
    float receiver = highest(min(below(caster, around), min(below(caster, some), below(caster, others))));

    // A caster counts as low, however high it is. Otherwise, the mean would be far above the receiver all the way to the edge's outer end,
    // and the edge would stay sharp.
    bool isEdge = receiver < nothing;
    vec4 from = vec4(isEdge ? receiver - maxHeight : 0.0);
    vec4 to = vec4(isEdge ? receiver + minStep : caster + minStep);
    depth = dot(clamp(some, from, to) + clamp(others, from, to), vec4(0.125));
}
