#include "light.glsl"
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;    // w: shadows fall on it
layout(location = 2) in float material;
layout(location = 3) in float tint;
layout(location = 4) in vec2 uv;
layout(location = 5) in vec4 poseX;
layout(location = 6) in vec4 poseY;
layout(location = 7) in vec4 poseZ;
layout(location = 8) in vec4 surface;   // material, shadows fall on it

layout(location = 9) in vec4 uvFit;     // factors, offsets
layout(location = 10) in float inset;

uniform sampler2D materials;

invariant gl_Position;
#define PASSED out
#include "surface.glsl"

void main() {
    // When an object is stretched, its normals need the inverse stretch, and so do the cuts along its edges, to stay equally wide.
    vec3 stretch = poseX.xyz * poseX.xyz + poseY.xyz * poseY.xyz + poseZ.xyz * poseZ.xyz;

    // The stage has no such cuts. There, inset says how far a surface is set back; see SurfaceVertex.PackSetback().
    float setback = max(inset - 63.0, 0.0);
    vec3 cut = setback > 0.0 ? vec3(0) : floor(mod(vec3(inset, inset / 4.0, inset / 16.0), 4.0));
    cut = mix(cut, vec3(-1), equal(cut, vec3(2))) * min(0.07 * inversesqrt(max(stretch, 1e-12)), 0.09);
    vec4 local = vec4(position + cut, 1.0);
    vec3 world = vec3(dot(poseX, local), dot(poseY, local), dot(poseZ, local));

    vec3 turned = normal.xyz / max(stretch, 1e-12);
    vec3 n = normalize(vec3(dot(poseX.xyz, turned), dot(poseY.xyz, turned), dot(poseZ.xyz, turned)));

    int row = int(material + surface.x + 0.5);
    ivec2 place = ivec2((row & 255) * 2, row >> 8);
    vec4 look = texelFetch(materials, place, 0);
    vec4 more = texelFetch(materials, place + ivec2(1, 0), 0);

    worldPosition = world;
    worldNormal = n;
    color = vec4(look.rgb * (tint * 1.9922), look.a);
    tile = vec3(uv * uvFit.xy + uvFit.zw + more.zw, more.x);
#if defined(ALPHA) || defined(CUTOUT)
    opacity = more.y;
#endif

    bool shadowed = normal.w * surface.y > 0.5;
#ifdef VOLUME
    // Surfaces on which no shadows fall look up the last corner of the light volume, which is always open and sunlit.
    volumePlace = shadowed ? volumePlaceAt(world, n) : vec3(1.0);
#endif
#ifdef SUN_MAP
    sunPlace = sunPlaceAt(world, n);
    if (!shadowed) sunPlace.z = 0.0;

    // Slopes that lean far away from the sun, as in gutters, stretch the map's texels so much that shadows would have teeth. There, the
    // volume's soft light is used.
    mapShare = (dot(n.xz, sun.xz) * sun.w + 0.5 * n.y) * 8.0;
#endif
    gl_Position = viewProjection * vec4(world, 1.0);

    // Only the depth changes, so that no gap shows beside the surface.
    gl_Position.z += setback * mix(0.00005, 0.000002, axis.w);

    // Vertical faces get a trace more depth. Otherwise, where their upper edges touch a floor, single pixels of them would show through it.
    // This isn't needed on the stage, where the index is 0, because hidden faces are left out there.
    if (surface.x > 0.5 && abs(n.y) < 0.2) gl_Position.z += 0.0001;

    around = ambient(n);
    towards = towardsSun(n);
    sight = vec4(gl_Position.xy * 0.5, hazeAt(world), 1.0 - (world.y - fog.w) * 0.125);
    sunTone = vec4(sunColor.rgb, eye.w);
    cornerTone = vec4(cornerColor.rgb, result.x);
    behind = backdropColor;
    hazy = hazeColor;
}
