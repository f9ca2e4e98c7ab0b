uniform vec4 flatColor;
out vec4 shownColor;

void main() {
#ifdef Broken
    shownColor = vec4(1, 0, 1, 1);
#else
    shownColor = flatColor;
#endif
}
