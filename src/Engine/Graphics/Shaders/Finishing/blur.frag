in vec2 place;
uniform sampler2D mainTexture;
uniform vec2 way;       // nothing for a plain copy
out vec4 shownColor;

void main() {
    shownColor = textureLod(mainTexture, place, 0.0) * 0.2270270
        + (textureLod(mainTexture, place + way * 1.3846154, 0.0) + textureLod(mainTexture, place - way * 1.3846154, 0.0)) * 0.3162162
        + (textureLod(mainTexture, place + way * 3.2307692, 0.0) + textureLod(mainTexture, place - way * 3.2307692, 0.0)) * 0.0702703;
}
