// Light that spills over: down to smaller and smaller pictures, and with UP back again.
#ifdef VERTEX
out vec2 vAt;
void main() { vAt = coverAll(); }
#else
in vec2 vAt;
layout(location = 0) out vec4 oColour;
uniform sampler2D uSource;
uniform float uThreshold;

vec3 around(vec2 d) { return texture(uSource, vAt + d).rgb; }

void main() {
    vec2 t = 1.0 / vec2(textureSize(uSource, 0)), s = vec2(t.x, -t.y);
#ifdef UP
    vec3 c = around(vec2(0)) * 4.0 + around(t) + around(-t) + around(s) + around(-s);
    c += 2.0 * (around(vec2(t.x, 0)) + around(vec2(-t.x, 0)) + around(vec2(0, t.y)) + around(vec2(0, -t.y)));
    oColour = vec4(c / 16.0, 1);
#else
    vec3 c = around(vec2(0)) * 0.5 + (around(t) + around(-t) + around(s) + around(-s)) * 0.125;
    float bright = max(c.r, max(c.g, c.b));
    oColour = vec4(min(c, 30.0) * max(bright - uThreshold, 0.0) / max(bright, 1e-4), 1);
#endif
}
#endif
