#include "marble.vert"
