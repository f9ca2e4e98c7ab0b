uniform vec4 flatColor;
out vec4 shownColor;

void main() { shownColor = flatColor; }
