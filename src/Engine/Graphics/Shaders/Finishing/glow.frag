// Keeps only what glows: the alpha channel says how much a pixel does, and pixels brighter than the threshold glow too.
in vec2 place;
uniform sampler2D mainTexture;
uniform vec2 pixel;
uniform float threshold;
out vec4 shownColor;

vec3 glowing(vec2 at) {
    vec4 texel = textureLod(mainTexture, at, 0.0);
    float bright = max(max(texel.r, max(texel.g, texel.b)) - threshold, 0.0);
    return texel.rgb * min(texel.a + bright, 1.0);
}

void main() {
    shownColor = vec4(0.25 * (glowing(place + pixel) + glowing(place - pixel)
        + glowing(place + vec2(pixel.x, -pixel.y)) + glowing(place + vec2(-pixel.x, pixel.y))), 1);
}
