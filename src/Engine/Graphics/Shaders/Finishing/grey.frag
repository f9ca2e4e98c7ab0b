in vec2 place;
uniform sampler2D mainTexture;
uniform float amount;
uniform vec3 tint;
uniform vec3 lift;
out vec4 shownColor;

void main() {
    vec4 texel = textureLod(mainTexture, place, 0.0);
    float grey = sqrt(dot(texel.rgb * texel.rgb, vec3(0.2126, 0.7152, 0.0722)));
    shownColor = vec4(max(mix(texel.rgb, vec3(grey), amount), 0.0) * tint + lift, texel.a);
}
