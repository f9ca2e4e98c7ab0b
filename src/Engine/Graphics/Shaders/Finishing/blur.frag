in vec2 place;
uniform sampler2D mainTexture;
uniform vec2 spacing;   // from one sample to the next, along the blur; zero for a plain copy
out vec4 shownColor;

void main() {
    vec2 near = spacing * 1.3846154, far = spacing * 3.2307692;
    shownColor = textureLod(mainTexture, place, 0.0) * 0.2270270
        + (textureLod(mainTexture, place + near, 0.0) + textureLod(mainTexture, place - near, 0.0)) * 0.3162162
        + (textureLod(mainTexture, place + far, 0.0) + textureLod(mainTexture, place - far, 0.0)) * 0.0702703;
}
