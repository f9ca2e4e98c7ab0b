in vec2 picture;
in float haze;
uniform vec3 arrowColor;
uniform float opacity;
out vec4 shownColor;

void main() {
    float light = 1.0 - clamp(picture.y, 0.0, 1.0);
    light *= light * opacity * (1.0 - clamp(haze, 0.0, 1.0));
#ifdef GLOWING
    shownColor = vec4(arrowColor, 0.8) * (light * 0.12);
#else
    shownColor = vec4(arrowColor * light, light * 0.8);
#endif
}
