layout(std140) uniform View {
    mat4 viewProjection;
    mat4 sunMatrix;
    vec4 eye;           // w: size of a pixel at distance 1
    vec4 axis;          // w: 1 for an orthographic view
    vec4 sun;           // w: 1 / height of the sun
    vec4 halfway;
    vec4 sunColor;
    vec4 ambientMean;
    vec4 ambientUp;
    vec4 ambientSide;
    vec4 cornerColor;
    vec4 backdropColor; // w: 1 when it brightens towards the top left
    vec4 hazeColor;     // what far things fade into; w: the same
    vec4 viewport;
    vec4 fog;           // start, 1 / length, unused, height where things dissolve
    vec4 result;        // opacity of surfaces, share of glow, time, brightness from which they glow
    vec4 volumeOrigin;  // w: how far from a surface its light is looked up
    vec4 volumeScale;
    vec4 marbles[4];    // w: radius
    vec4 marbleLight[4];
    vec4 lampInfo;          // x: how many
    mat4 lampMatrix;
    vec4 lampPlaces[8];     // w: 1 / range
    vec4 lampColors[8];     // w: cosine at the cone's edge, times the edge's sharpness
    vec4 lampAxes[8];       // times the edge's sharpness; w: the highest component of the colour
};
