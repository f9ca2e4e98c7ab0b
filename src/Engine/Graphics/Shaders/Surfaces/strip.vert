#include "view.glsl"
#include "plate.glsl"
