#include "light.glsl"
#include "plate.glsl"
