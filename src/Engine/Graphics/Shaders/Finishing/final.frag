// The last step of a picture: smooths edges and adds the glow.
flat in vec2 pixel;
uniform sampler2D mainTexture;
#ifdef BLOOM
uniform sampler2D emissionTexture;
uniform float intensity;
#endif
out vec4 shownColor;

void main() {
    vec2 here = gl_FragCoord.xy * pixel;
#ifdef SMOOTH
    // The green of four neighbours tells how an edge runs; then the picture is blurred along it. The neighbour that is least likely to be
    // in the cache is read first, which is faster on software renderers.
    ivec2 p = ivec2(gl_FragCoord.xy);
    float d = texelFetch(mainTexture, p + ivec2(1, -1), 0).g, c = texelFetch(mainTexture, p + ivec2(-1, -1), 0).g;
    float b = texelFetch(mainTexture, p + ivec2(1, 1), 0).g, a = texelFetch(mainTexture, p + ivec2(-1, 1), 0).g;
    vec2 edge = vec2((a + b) - (c + d), (a + c) - (b + d));
    edge /= min(abs(edge.x), abs(edge.y)) + max((a + b + c + d) * 0.03125, 0.0078);

    // Most pixels lie on no edge, or the blur would reach less than 0.13 pixels. They need only one sample. This is a loop because software
    // renderers execute both sides of an "if", but leave a loop early.
    bool isEdge = dot(edge, edge) > 0.1;
    vec2 offset = isEdge ? clamp(edge, -3.0, 3.0) * pixel * 0.4 : vec2(0);
    float share = isEdge ? 0.5 : 1.0;
    float sum = 0.0;
    vec3 color = vec3(0);
    do {
        color += share * textureLod(mainTexture, here + offset, 0.0).rgb;
        offset = -offset;
        sum += share;
    } while (sum < 1.0);
#else
    vec3 color = textureLod(mainTexture, here, 0.0).rgb;
#endif
#ifdef BLOOM
    color += textureLod(emissionTexture, here, 0.0).rgb * intensity;
#endif
    shownColor = vec4(color, 1);
}
