#include "light.glsl"
in vec3 local;
in vec3 localRay;
in vec3 lampLight;

uniform mat4 toWorld;
uniform mat4 toLocal;
uniform vec3 mainColor;
uniform vec3 secondColor;
uniform vec3 floorColor;
uniform vec4 pattern;   // width of bands, twist, dots, opacity
uniform vec2 detail;    // size of a pixel in radii, and how much of the finest detail can be seen
uniform sampler3D volume;
out vec4 shownColor;

// The window that marbles mirror, with one cross-bar: the direction in which it lies, and its two axes.
const vec3 windowPlace = vec3(-0.3999, 0.8197, -0.4099);
const vec3 windowSide = vec3(0.716, 0.0, -0.698);
const vec3 windowUp = vec3(0.572, 0.573, 0.586);

// Lines never get finer than a pixel; they fade instead.
float line(float distance, float width) {
    float soft = max(detail.x, 0.004);
    return clamp((width - distance) / soft + 0.5, 0.0, 1.0) * min(1.0, 2.0 * width / soft + 0.15);
}

float inside(float distance) { return clamp(distance / max(detail.x * 1.2, 0.006) + 0.5, 0.0, 1.0); }

float windowLight(vec3 way, float rough) {
    float facing = dot(way, windowPlace);
    vec2 place = vec2(dot(way, windowSide), dot(way, windowUp)) / max(facing, 0.05);
    float soft = 0.02 + rough + 0.06 * (1.0 - detail.y);
    vec2 from = vec2(abs(place.x), place.y);
    float arch = length(vec2(from.x, max(place.y - 0.12, 0.0))) - 0.34;
    float edge = max(max(from.x - 0.34, -place.y - 0.46), arch);
    float pane = 1.0 - smoothstep(-soft, soft, edge);
    float bars = smoothstep(0.03 - soft * 0.8, 0.03 + soft * 0.8, min(from.x, abs(place.y - 0.12)));
    return facing > 0.0 ? pane * mix(1.0, bars, clamp(1.0 - rough * 5.0, 0.0, 1.0) * detail.y) : 0.0;
}

vec3 surroundings(vec3 way, float rough) {
    float soft = 0.12 + rough;
    vec3 sky = mix(backdropColor.rgb * 0.75, vec3(0.95, 0.97, 1.0), smoothstep(-0.1, 0.9, way.y));
    vec3 ground = floorColor * mix(0.25, 0.85, smoothstep(-1.0, -0.35, way.y));
    vec3 seen = mix(ground, sky, smoothstep(-soft, soft * 0.6, way.y));
    seen += vec3(1.0, 0.97, 0.9) * windowLight(way, rough) * mix(3.2, 1.2, min(rough * 2.0, 1.0));
    float strip = 1.0 - smoothstep(0.0, 0.10 + rough, abs(dot(way, vec3(0.7220, -0.1, 0.6900)) - 0.93));
    return seen + vec3(0.5, 0.55, 0.6) * strip * 0.5;
}

struct Light {
    vec3 ray, normal, mirrored, local;
    float facing, rim, fresnel, toSun, sunShare, open;
    vec3 sunWhite, around;
};

vec2 turned(vec2 point, vec2 by) { return vec2(point.x * by.x - point.y * by.y, point.x * by.y + point.y * by.x); }

vec3 glass(Light l, inout float glow) {
    mat3 turn = mat3(normalize(toWorld[0].xyz), normalize(toWorld[1].xyz), normalize(toWorld[2].xyz));
    vec3 way = refract(l.ray, l.normal, 0.69);
    float length = -2.0 * dot(l.normal, way);
    vec3 sunInside = sun.xyz * turn;
    vec3 density = (1.0 - mainColor * 0.96) * 1.5;
    vec3 ribbons = vec3(0);
    float cover = 0.0;

    // The steps are even, so the twist and the dimming of each follow from those of the last.
    float stride = length / 20.0;
    vec3 onward = way * stride * turn;
    vec3 p = l.normal * turn + onward * 0.5;
    vec2 twist = vec2(cos(p.y * pattern.y), sin(p.y * pattern.y));
    vec2 moreTwist = vec2(cos(onward.y * pattern.y), sin(onward.y * pattern.y));
    vec3 clear = exp(-density * stride * 0.16);
    vec3 dimming = clear * clear;
    for (int i = 0; i < 20; i++) {
        vec2 x = turned(p.xz, twist);
        float body = 1.0 - smoothstep(0.74, 0.86, dot(p, p));
        float thick = pattern.x;
        vec2 thin = 1.0 - smoothstep(0.03 * thick, 0.13 * thick, abs(x));
        vec2 broad = 1.0 - smoothstep(0.38, 0.46, abs(x));
        float first = thin.x * broad.y * body;
        float second = thin.y * broad.x * body;
        float here = max(first, second) * 0.8;
        vec3 color = first > second ? secondColor * vec3(1.08, 1.05, 1.01) : mainColor * 1.1 + 0.02;
        color *= 0.45 + 0.65 * smoothstep(-0.7, 0.7, dot(p, sunInside));
        ribbons += (1.0 - cover) * here * color * clear;
        cover += (1.0 - cover) * here;
        p += onward;
        twist = turned(twist, moreTwist);
        clear *= dimming;
    }

    vec3 back = -(l.normal + way * length);
    vec3 leaving = refract(way, back, 1.45);
    if (dot(leaving, leaving) < 0.1) leaving = reflect(way, back);
    vec3 behind = surroundings(leaving, 0.15) * exp(-density * (length + 0.6));
    vec3 seen = mix(behind * 0.85 + mainColor * 0.03, ribbons, cover * 0.93);
    seen *= 1.0 - 0.55 * smoothstep(0.45, 0.95, l.rim);
    float crescent = smoothstep(0.30, 1.0, dot(-l.normal, sun.xyz) + 0.42);
    seen += (mainColor * 1.1 + 0.02) * crescent * crescent * l.sunShare * 1.1;
    seen = mix(seen, surroundings(l.mirrored, 0.0), 0.02 + 0.60 * l.fresnel);
    float window = windowLight(l.mirrored, 0.0);
    glow = window * 0.35;
    return seen + window * 0.9;
}

vec3 metal(Light l, inout float glow) {
    float height = abs(l.local.y);
    float grooves = line(abs(height - 0.16), 0.013) + line(abs(height - 0.50), 0.013) + line(abs(height - 0.57), 0.010);
    float cap = inside(height - 0.87);
    float ring = inside(0.10 * pattern.x - height);
    vec3 tone = mix(mainColor * 0.95 + 0.035, secondColor * vec3(0.88, 0.90, 0.94), max(cap, ring));
    float ripple = 0.05 * sin(l.local.y * 150.0) * (1.0 - cap) * detail.y;
    vec3 way = normalize(l.mirrored + vec3(0, ripple, 0) * 0.6);
    vec3 seen = surroundings(way, 0.09) * mix(tone, vec3(1), l.fresnel) * (0.5 + 0.5 * l.open);
    seen += tone * max(l.toSun, 0.0) * l.sunShare * 0.45;
    glow = windowLight(l.mirrored, 0.09) * 0.3;
    return seen * (1.0 - 0.75 * min(grooves, 1.0));
}

vec3 rubber(Light l, inout float glow) {
    vec3 from = abs(l.local);
    float nearest = min(min(from.x, from.y), from.z);
    float flat_ = 1.0 - line(nearest, 0.05 * pattern.x);
    float lip = (1.0 - smoothstep(0.06, 0.12, nearest)) * flat_;
    float soft = max(l.toSun * 0.85 + 0.15, 0.0);
    vec3 seen = (mainColor * 0.92 + 0.012) * (l.around + l.sunWhite * soft * soft * mix(0.4, 1.0, l.sunShare) * 1.05);
    seen *= mix(0.30, 1.0, flat_);
    seen += lip * 0.05 * max(l.toSun, 0.0);
    seen += (mainColor * 0.35 + 0.12) * pow(l.rim, 2.5) * 0.55 * l.open;
    vec3 between = normalize(sun.xyz - l.ray);
    return seen + 0.10 * pow(max(dot(l.normal, between), 0.0), 14.0);
}

vec3 plastic(Light l, inout float glow) {
    float width = 0.30 * pattern.x;
    float height = abs(l.local.y);
    float band = inside(width - height);
    float turn = atan(l.local.z, l.local.x) * (pattern.z / 6.2831853);
    vec2 place = vec2((fract(turn) - 0.5) * 6.2831853 / max(pattern.z, 1.0) * sqrt(max(1.0 - l.local.y * l.local.y, 0.0)), l.local.y);
    float dots = pattern.z > 0.5 ? inside(0.145 * pattern.x - length(place)) : 0.0;
    float parting = line(abs(height - width), 0.009);
    vec3 tone = mix(mainColor, secondColor, band * (1.0 - dots)) * (1.0 - 0.5 * parting);
    float soft = max(l.toSun * 0.8 + 0.2, 0.0);
    vec3 seen = tone * (l.around * 1.05 + l.sunWhite * soft * mix(0.4, 1.0, l.sunShare));
    seen += tone * tone * 0.10 * l.rim;
    seen += surroundings(l.mirrored, 0.04) * (0.04 + 0.55 * l.fresnel) * l.open;
    float window = windowLight(l.mirrored, 0.02);
    glow = window * 0.25;
    return seen + window * 0.75;
}

vec3 ghost(Light l, inout float glow) {
    float window = windowLight(l.mirrored, 0.05);
    glow = window * 0.2;
    return mix(mainColor, vec3(1), 0.15) * (0.7 + 0.3 * l.toSun) + pow(l.rim, 2.0) * 0.2 + window * 0.5;
}

// A leather ball: hexagons in the main colour, pentagons in the second one.
vec3 football(Light l, inout float glow) {
    const float golden = 1.6180340;
    vec3 a = abs(l.local);
    vec3 five = a.yzx + a.zxy * golden;
    float patches = max(five.x, max(five.y, five.z)) / (1.9021130 * 2.3274);
    vec2 best = vec2(0);
    vec3 near = a / golden, far = a.zxy * golden;
    float all = a.x + a.y + a.z;
    float six[10] = float[10](all, all - 2.0 * a.x, all - 2.0 * a.y, all - 2.0 * a.z,
        far.x + near.x, far.y + near.y, far.z + near.z, far.x - near.x, far.y - near.y, far.z - near.z);
    for (int i = 0; i < 10; i++) best = six[i] > best.x ? vec2(six[i], best.x) : vec2(best.x, max(best.y, six[i]));
    best /= 1.7320508 * 2.2673;
    float colored = inside((patches - best.x) * 4.0);
    float seam = min(abs(patches - best.x) * 4.0, best.x - best.y > 0.0 ? max((best.x - best.y) * 2.4, patches - best.x) : 1.0);
    vec3 tone = mix(mainColor, secondColor, colored);
    float soft = max(l.toSun * 0.82 + 0.18, 0.0);
    vec3 seen = tone * (l.around + l.sunWhite * soft * mix(0.4, 1.0, l.sunShare));
    seen *= 1.0 - 0.55 * line(seam, 0.016) - 0.12 * (1.0 - smoothstep(0.02, 0.10, seam));
    seen += surroundings(l.mirrored, 0.25) * (0.02 + 0.25 * l.fresnel) * l.open;
    float window = windowLight(l.mirrored, 0.10);
    glow = window * 0.08;
    return seen + window * 0.22;
}

// Twisted stripes in all colours under a clear coat.
vec3 rainbow(Light l, inout float glow) {
    const vec3 stripes[6] = vec3[6](
        vec3(1.0, 0.04, 0.06), vec3(1.0, 0.30, 0.02), vec3(1.0, 0.76, 0.05),
        vec3(0.13, 0.52, 0.04), vec3(0.03, 0.20, 1.0), vec3(0.34, 0.05, 0.72));
    float turn = fract(atan(l.local.z, l.local.x) / 6.2831853 + l.local.y * pattern.y * 0.2) * 12.0;
    int stripe = int(turn) % 6;
    float edge = 0.5 - abs(fract(turn) - 0.5);
    float flat_ = sqrt(max(1.0 - l.local.y * l.local.y, 0.0)) * 0.52;
    vec3 tone = mix(stripes[stripe], secondColor, line(edge * flat_, 0.022 * pattern.x));
    tone = mix(tone, secondColor, inside(abs(l.local.y) - 0.93));
    float soft = max(l.toSun * 0.8 + 0.2, 0.0);
    vec3 seen = tone * (l.around * 1.05 + l.sunWhite * soft * mix(0.4, 1.0, l.sunShare)) + tone * tone * 0.10 * l.rim;
    seen += surroundings(l.mirrored, 0.03) * (0.04 + 0.55 * l.fresnel) * l.open;
    float window = windowLight(l.mirrored, 0.02);
    glow = window * 0.3;
    return seen + window * 0.8;
}

// A ball of little mirrors; each shows another part of the room.
vec3 mirrors(Light l, inout float glow) {
    const float rows = 13.0;
    float row = (asin(clamp(l.local.y, -1.0, 1.0)) / 3.1415927 + 0.5) * rows;
    float height = ((floor(row) + 0.5) / rows - 0.5) * 3.1415927;
    float columns = max(floor(2.0 * rows * cos(height)), 3.0);
    float column = (atan(l.local.z, l.local.x) / 6.2831853 + 0.5) * columns;
    float turn = ((floor(column) + 0.5) / columns - 0.5) * 6.2831853;
    vec3 tile = vec3(cos(height) * cos(turn), sin(height), cos(height) * sin(turn));
    float luck = fract(sin(dot(floor(vec2(row, column)), vec2(12.99, 78.23))) * 43758.5);
    vec3 normal = normalize((tile + (fract(luck * vec3(7.0, 13.0, 29.0)) - 0.5) * 0.16) * mat3(toLocal));
    vec3 way = reflect(l.ray, normal);
    vec2 edge = 0.5 - abs(fract(vec2(row, column)) - 0.5);
    float gap = line(min(edge.x, edge.y) * 0.24, 0.018);
    float window = windowLight(way, 0.0);
    vec3 seen = surroundings(way, 0.0) * mix(mainColor, vec3(1), 0.25) * (0.55 + 0.5 * luck) * mix(0.6, 1.0, l.open);
    seen += (mainColor + 0.2) * pow(max(dot(way, sun.xyz), 0.0), 24.0) * 2.0 * l.sunShare;
    glow = (1.0 - gap) * min(window + pow(max(dot(way, sun.xyz), 0.0), 40.0), 1.0) * 0.35;
    return seen * (1.0 - 0.8 * gap);
}

void main() {
    // The dome is made of flat triangles; here the ray meets the true sphere.
    vec3 along = normalize(localRay);
    float middle = dot(local, along);
    float depth = -middle - sqrt(max(middle * middle - dot(local, local) + 1.0, 0.0));
    Light l;
    l.local = normalize(local + along * depth);
    l.normal = normalize(l.local * mat3(toLocal));
    vec3 position = (toWorld * vec4(l.local, 1.0)).xyz;
    l.ray = normalize(mat3(toWorld) * localRay);
    l.facing = clamp(-dot(l.ray, l.normal), 0.0, 1.0);
    l.rim = 1.0 - l.facing;
    l.fresnel = pow(l.rim, 5.0);
    l.mirrored = reflect(l.ray, l.normal);
#ifdef VOLUME
    l.sunShare = textureLod(volume, (toWorld[3].xyz + l.normal * 0.6 - volumeOrigin.xyz) * volumeScale.xyz, 0.0).g;
#else
    l.sunShare = 1.0;
#endif
    l.open = mix(0.35, 1.0, smoothstep(-1.0, 0.25, l.normal.y));
    l.toSun = dot(l.normal, sun.xyz);

    // Marbles get neutral light, so that a player's colour is the same everywhere.
    l.sunWhite = mix(sunColor.rgb, grey(sunColor.rgb), 0.85);
    l.around = ambient(l.normal);
    l.around = mix(l.around, grey(l.around), 0.85) * (1.0 + vec3(0.16, -0.02, -0.1) * mainColor.r * mainColor.g);
    l.around = l.around * l.open + floorColor * max(-l.normal.y, 0.0) * 0.22;
    l.around += min(mix(lampLight, grey(lampLight), 0.85), 1.0);

    float glow = 0.0;
    vec3 seen = LOOK(l, glow);
    seen = mix(seen, backdrop(hazeColor, (gl_FragCoord.xy - viewport.xy) * viewport.zw), fogAt(depthOf(position)));
    shownColor = shown(seen, glow);
#ifdef FADED
#ifdef GHOST
    float alpha = pattern.w * mix(0.35, 0.85, pow(l.rim, 1.5));
#else
    float alpha = pattern.w;
#endif
    shownColor = vec4(shownColor.rgb * alpha, alpha);
#endif
}
