// What the vertex shader passes to the pixel shader. This includes values that are the same for the whole view, because a software
// renderer takes much longer to read them from a uniform, and does so for each pixel.
PASSED vec3 worldPosition;
PASSED vec3 worldNormal;
PASSED vec4 color;              // a: gloss
PASSED vec3 tile;               // z: how strongly seams show, or minus the surface's own light
PASSED vec3 around;             // the light from all sides
PASSED vec2 towards;
PASSED vec4 sight;              // place in the view, from its middle and times the depth; fog; how far it has dissolved
flat PASSED vec4 sunTone;       // w: size of a pixel at distance 1
flat PASSED vec4 cornerTone;    // w: the opacity that is written
flat PASSED vec4 behind;
flat PASSED vec4 hazy;          // what far things fade into
#ifdef VOLUME
PASSED vec3 volumePlace;
#endif
#ifdef SUN_MAP
PASSED vec3 sunPlace;
PASSED float mapShare;          // 1: shadows come from the sun's map, 0: from the volume. Still has to be clamped
#endif
#if defined(ALPHA) || defined(CUTOUT)
PASSED float opacity;
#endif

// How much of the sunlight a surface catches, and how well it mirrors the sun into the eye.
vec2 towardsSun(vec3 normal) { return vec2(dot(normal, sun.xyz) * sun.w, dot(normal, halfway.xyz)); }
