in vec2 corner;
in vec4 tone;
in float haze;
flat in int kind;
#ifdef TEXTURE
uniform sampler2D mainTexture;
#endif
out vec4 shownColor;

float cover() {
    vec2 from = abs(corner * 2.0 - 1.0);
    float round_ = 1.0 - smoothstep(0.0, 1.0, length(from));
    if (kind == 1) return round_;                                                               // soft disc
    if (kind == 2) return round_ * round_;                                                      // light
    if (kind == 3) return min((1.0 - from.y) * (1.0 - from.x * from.x) * 2.0, 1.0);             // streak
    if (kind == 4) return (1.0 - smoothstep(0.25, 1.0, from.x)) * (1.0 - smoothstep(0.8, 1.0, from.y));   // shadow under a thing
    if (kind == 5) return clamp((1.0 - length(from)) / max(fwidth(length(from)), 1e-4), 0.0, 1.0);        // disc with a clear edge
    if (kind == 6) return 1.0 - smoothstep(0.5, 1.0, length(from));                             // shadow round a foot
    return 1.0;
}

void main() {
    vec4 color = tone;
#ifdef TEXTURE
    color *= texture(mainTexture, corner);
#else
    color.a *= cover();
#endif
    color.a *= 1.0 - clamp(haze, 0.0, 1.0);
    shownColor = vec4(color.rgb * color.a, color.a);
}
