#include "view.glsl"

vec3 backdrop(vec4 color, vec2 place) { return color.rgb * mix(1.0, 0.82 + 0.22 * place.y + 0.10 * (1.0 - place.x), color.w); }

float depthOf(vec3 position) { return dot(position - eye.xyz, axis.xyz); }

float fogAt(float depth) { return clamp((depth - fog.x) * fog.y, 0.0, 1.0); }

// Fog before it is clamped between 0 and 1: only this value changes evenly across a triangle, so that it can be interpolated.
float hazeAt(vec3 position) { return (depthOf(position) - fog.x) * fog.y; }

// Where to look up the light of a surface in the light volume, and in the sun's shadow map.
vec3 volumePlaceAt(vec3 position, vec3 normal) { return (position + normal * volumeOrigin.w - volumeOrigin.xyz) * volumeScale.xyz; }

vec3 sunPlaceAt(vec3 position, vec3 normal) { return (sunMatrix * vec4(position + normal * 0.045, 1.0)).xyz; }

vec3 ambient(vec3 normal) { return ambientMean.rgb + ambientUp.rgb * normal.y + ambientSide.rgb * normal.x; }

// A grey that looks as bright as the colour.
vec3 grey(vec3 color) { return vec3(dot(color, vec3(0.4, 0.4, 0.2))); }

vec4 shown(vec3 color, float glow) { return vec4(sqrt(max(color, 0.0)), result.x + result.y * glow); }
