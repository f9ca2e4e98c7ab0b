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
    // The green of four neighbours tells how an edge runs; then the picture is blurred along it.
    ivec2 p = ivec2(gl_FragCoord.xy);
    float a = texelFetch(mainTexture, p + ivec2(-1, 1), 0).g, b = texelFetch(mainTexture, p + ivec2(1, 1), 0).g;
    float c = texelFetch(mainTexture, p + ivec2(-1, -1), 0).g, d = texelFetch(mainTexture, p + ivec2(1, -1), 0).g;
    vec2 edge = vec2((a + b) - (c + d), (a + c) - (b + d));
    edge /= min(abs(edge.x), abs(edge.y)) + max((a + b + c + d) * 0.03125, 0.0078);
    edge = clamp(edge, -3.0, 3.0) * pixel * 0.4;
    vec3 color = 0.5 * (textureLod(mainTexture, here - edge, 0.0).rgb + textureLod(mainTexture, here + edge, 0.0).rgb);
#else
    vec3 color = textureLod(mainTexture, here, 0.0).rgb;
#endif
#ifdef BLOOM
    color += textureLod(emissionTexture, here, 0.0).rgb * intensity;
#endif
    shownColor = vec4(color, 1);
}
