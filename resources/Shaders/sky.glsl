// Paints a whole sky, once: into the sides of a cube, and its main sight more sharply. Alpha is how much the stars are hidden.
#ifdef VERTEX
out vec2 vAt;
void main() { vAt = coverAll() * 2.0 - 1.0; }
#else
in vec2 vAt;
layout(location = 0) out vec4 oColour;

struct Dust {
    vec4 colour;
    float amount, scale, seed, from, stretch;
    vec2 at;
};
uniform Dust uDust;
uniform vec4 uSpace;
uniform vec3 uRight, uUp, uForward;
uniform float uTexel;  // how wide it is, in radians

vec4 dust(Dust c, vec3 d, vec4 behind) {
    vec3 axis = direction(c.at), q = (d + axis * dot(d, axis) * c.stretch) * c.scale + c.seed;
    float n = smoothstep(c.from, c.from + 0.2, clouds(q + clouds(q * 1.7) * 1.3)) * c.amount;
    return vec4(mix(behind.rgb, c.colour.rgb, n), max(behind.a, n));
}

vec3 sunshine(vec3 d) {
    vec3 sun = direction(uSun.at), x = normalize(cross(sun, vec3(0.2, 1, 0.1))), y = cross(sun, x);
    float miss = acos(clamp(dot(d, sun), -1.0, 1.0)), size = radians(uSun.size), turn = atan(dot(d, y), dot(d, x));
    float rays = pow(abs(cos(turn * uSun.rays * 0.5)), 300.0) * step(0.5, uSun.rays);
    float halo = 0.9 * exp(-miss / size * 0.7) + 0.10 * exp(-miss * 5.0) + rays * 0.8 * exp(-miss * 9.0);
    // A coarse picture shows each texel of a glaring edge: there the disc is dimmer, and its edge wider.
    float disc = uTexel > size * 0.2 ? 5.0 * smoothstep(size + uTexel, size - uTexel * 2.0, miss)
                                     : 22.0 * smoothstep(size, size * 0.8, miss);
    return uSun.colour.rgb * (disc + uSun.halo * halo);
}

void main() {
    vec3 d = normalize(uForward + uRight * vAt.x + uUp * vAt.y);
    vec4 sky = vec4(uSpace.rgb, 0);
    for (int i = 0; i < 4; ++i) {
        vec4 c = cloud(uClouds[i], d);
        sky = vec4(sky.rgb * (1.0 - c.a) + c.rgb, max(sky.a, c.a));
    }
    if (uDust.amount > 0.0) sky = dust(uDust, d, sky);
    sky.rgb += sunshine(d);
    for (int i = 2; i >= 0; --i) sky = body(uBodies[i], d, sky);
    oColour = sky;
}
#endif
