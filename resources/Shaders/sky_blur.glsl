// The painted sky without any edges, into the sides of a small cube: so it is seen through haze.
#ifdef VERTEX
out vec2 vAt;
void main() { vAt = coverAll() * 2.0 - 1.0; }
#else
in vec2 vAt;
layout(location = 0) out vec4 oColour;
uniform samplerCube uSky;
uniform vec3 uRight, uUp, uForward;

void main() {
    const float apart = 0.04;  // radians
    vec3 d = normalize(uForward + uRight * vAt.x + uUp * vAt.y), x = normalize(cross(uUp, d)), y = cross(d, x);
    float level = log2(float(textureSize(uSky, 0).x) * apart);
    vec4 sum = vec4(0);
    for (int i = 0; i < 49; ++i) {
        vec2 at = vec2(i % 7 - 3, i / 7 - 3);
        sum += vec4(textureLod(uSky, d + (x * at.x + y * at.y) * apart, level).rgb, 1) * exp(-dot(at, at) * 0.4);
    }
    oColour = sum / sum.a;
}
#endif
