#include "screen.vert"
