// Planets and moons, lit by the sky's sun.
#ifdef FRAGMENT
const int Gas = 0, Rock = 1, Haze = 2, Land = 3, Embers = 4;

struct Body {
    int kind;
    vec4 colours[3], glow, airColour, cloudColour, ringColour;
    float size, scale, seed, airHeight, cloudAmount, ringFrom, ringTo;
    vec2 at, pole;
};
uniform Body uBodies[3];

struct Sun {
    vec4 colour;
    float size, halo, rays;
    vec2 at;
};
uniform Sun uSun;

// The height of craters: each has a rim and a floor.
float craters(vec3 n, float scale) {
    vec3 p = n * scale, i = floor(p);
    float height = 0.0;
    for (int k = 0; k < 27; ++k) {
        vec3 cell = i + vec3(k % 3, (k / 3) % 3, k / 9) - 1.0;
        float size = 0.16 + 0.34 * hash(cell + 3.0), t = length(p - cell - 0.25 - 0.5 * hash3(cell)) / size;
        if (t < 1.5) height += size * (t < 1.0 ? (t * t - 1.0) * 0.75 + 0.22 : 0.22 * pow(3.0 - 2.0 * t, 3.0)) * step(0.35, hash(cell + 9.0));
    }
    return height / scale;
}

float relief(vec3 n, float scale, float seed) {
    return craters(n + seed, 4.3 * scale) + craters(n + seed * 2.0, 8.7 * scale) + craters(n + seed * 3.0, 19.0 * scale) +
           0.035 * clouds(n * 5.0 * scale + seed);
}

// A point of the surface.
struct Ground {
    vec3 colour;
    vec3 slope;   // the normal, bent by mountains
    float shine;  // of what glows by itself
};

Ground gasGiant(Body b, vec3 n, vec3 pole, vec3 centre) {
    vec3 side = normalize(cross(pole, centre)), eye = normalize(-centre * 0.80 - pole * 0.36 + side * 0.42), away = n - eye;
    float storm = exp(-dot(away, away) * 20.0 - square(dot(away, pole)) * 40.0), twist = storm * 5.0;
    vec3 turned = away * cos(twist) + cross(eye, away) * sin(twist), q = mix(n, eye + turned, min(storm * 3.0, 1.0));
    float height = dot(q, pole), w = clouds(q * 4.0 + pole * height * 10.0 + b.seed), w2 = clouds(q * 11.0 + pole * height * 30.0 + w * 2.0);
    float bands = clouds(pole * height * b.scale * 9.0 + q * 0.55 + w * 1.15 + b.seed);
    float fine = clouds(pole * height * b.scale * 34.0 + q * 1.2 + w2 * 0.9);
    vec3 colour = mix(b.colours[0].rgb, b.colours[1].rgb, smoothstep(0.34, 0.62, bands));
    colour = mix(colour, b.colours[2].rgb, smoothstep(0.56, 0.74, fine) * 0.55) * (0.72 + 0.5 * fine);
    colour = mix(colour, b.colours[2].rgb * 1.25, smoothstep(0.45, 0.85, storm) * 0.85);
    return Ground(mix(colour, b.colours[0].rgb * 0.6, smoothstep(0.6, 1.0, abs(height)) * 0.7), n, 0.0);
}

Ground rock(Body b, vec3 n) {
    const float small = 0.004;
    vec3 x = normalize(cross(n, vec3(0.3, 1, 0.2))), y = cross(n, x);
    float here = relief(n, b.scale, b.seed);
    vec2 rise = vec2(relief(normalize(n + x * small), b.scale, b.seed), relief(normalize(n + y * small), b.scale, b.seed)) - here;
    vec3 colour = mix(b.colours[0].rgb, b.colours[1].rgb, smoothstep(0.35, 0.65, clouds(n * 2.1 * b.scale + b.seed)));
    return Ground(colour * (0.75 + 0.5 * clouds(n * 19.0 + b.seed)), normalize(n - (x * rise.x + y * rise.y) / small * 0.9), 0.0);
}

Ground haze(Body b, vec3 n, vec3 pole) {
    float w = clouds(n * 2.2 + b.seed), v = clouds(pole * dot(n, pole) * 4.5 * b.scale + n * 0.8 + w * 1.6 + b.seed);
    vec3 colour = mix(b.colours[0].rgb, b.colours[1].rgb, smoothstep(0.35, 0.65, v));
    return Ground(mix(colour, b.colours[2].rgb, smoothstep(0.5, 0.75, clouds(n * 3.4 + w * 1.5)) * 0.5), n, 0.0);
}

Ground landOrEmbers(Body b, vec3 n) {
    float warp = clouds(n * 5.0 + b.seed), height = clouds(n * 2.6 * b.scale + warp * 0.9 + b.seed), fine = clouds(n * 24.0 + b.seed);
    if (b.kind == Land) {
        float cover = clouds(n * vec3(5, 9, 5) + clouds(n * 9.0 + b.seed) * 1.4 + b.seed);
        cover = smoothstep(0.62 - b.cloudAmount * 0.22, 0.86 - b.cloudAmount * 0.10, cover) * min(1.0, b.cloudAmount * 1.6);
        vec3 sea = b.colours[0].rgb * (0.8 + 0.5 * fine), land = mix(b.colours[1].rgb, b.colours[2].rgb, fine);
        return Ground(mix(mix(sea, land, smoothstep(0.50, 0.53, height)), b.cloudColour.rgb, cover), n, 0.0);
    }
    float crack = pow(ridges(n * 3.2 * b.scale + warp * 1.2 + b.seed), 5.0) * smoothstep(0.30, 0.62, height);
    vec3 slope = normalize(n + (vec3(fine, warp, height) - 0.5) * 0.5);
    return Ground(mix(b.colours[0].rgb, b.colours[1].rgb, fine) * (1.0 - crack), slope, crack);
}

Ground ground(Body b, vec3 n, vec3 pole, vec3 centre) {
    if (b.kind == Gas) return gasGiant(b, n, pole, centre);
    if (b.kind == Rock) return rock(b, n);
    if (b.kind == Haze) return haze(b, n, pole);
    return landOrEmbers(b, n);
}

vec3 surface(Body b, vec3 n, vec3 d, vec3 pole, vec3 centre, vec3 sun) {
    Ground g = ground(b, n, pole, centre);
    bool air = b.airHeight > 0.0;
    float high = dot(n, sun), light = max(dot(g.slope, sun), 0.0) * smoothstep(-0.02, 0.06, high);
    if (air) light = smoothstep(-0.12, 1.0, high);
    if (b.ringFrom > 0.0) {  // the shadow of the rings
        float t = -dot(n, pole) / dot(sun, pole), r = length(n + sun * t);
        if (t > 0.0 && r > b.ringFrom && r < b.ringTo) light *= 0.45 + 0.4 * noise(vec3(r * 30.0, 1, 2));
    }
    vec3 dusk = air ? mix(vec3(1.1, 0.55, 0.32), vec3(1), smoothstep(-0.05, 0.35, high)) : vec3(1);
    vec3 colour = g.colour * (uSun.colour.rgb * dusk * light + 0.012) + b.glow.rgb * g.shine;
    if (air) colour += b.airColour.rgb * pow(clamp(1.0 - dot(n, -d), 0.0, 1.0), 2.6) * smoothstep(-0.2, 0.6, high);
    return colour;
}

// Grooves that are finer than a pixel become grey.
float ringGrain(Body b, float r) {
    float width = b.ringTo - b.ringFrom, across = (r - b.ringFrom) / width, pixel = fwidth(r);
    float soft = max(0.04, 1.5 * pixel / width), coarse = clamp(1.3 - pixel * 24.0, 0.0, 1.0), fine = clamp(1.3 - pixel * 80.0, 0.0, 1.0);
    float grain = mix(0.5, noise(vec3(r * 26.0, 3, 1)), coarse) * 0.6 + mix(0.5, noise(vec3(r * 90.0, 5, 1)), fine) * 0.4;
    float gap = 1.0 - 0.9 * coarse * smoothstep(0.03, 0.015, abs(across - 0.62));
    return (0.25 + 0.75 * smoothstep(0.25, 0.7, grain)) * smoothstep(0.0, soft, across) * smoothstep(1.0, 1.0 - soft, across) * gap;
}

// Lays the body over what is behind it.
vec4 body(Body b, vec3 d, vec4 behind) {
    if (b.size <= 0.0) return behind;
    vec3 centre = direction(b.at), pole = direction(b.pole), sun = direction(uSun.at);
    float size = radians(b.size), radius = sin(size), along = dot(d, centre), miss = acos(clamp(along, -1.0, 1.0)) - size;
    float pixel = max(fwidth(miss), 1e-5), disc = along * along - 1.0 + radius * radius;
    vec3 colour = behind.rgb;
    float cover = behind.a;
    if (b.airHeight > 0.0) {
        vec3 edge = normalize(d - centre * along + 1e-5);
        float day = smoothstep(-0.35, 0.8, dot(edge, sun) + 0.25 * dot(-centre, sun));
        colour += b.airColour.rgb * exp(-max(miss, 0.0) / (b.airHeight * size)) * day * step(-3.0 * pixel, miss);
    }
    float inside = clamp(0.5 - miss / pixel, 0.0, 1.0), depth = along - sqrt(max(disc, 0.0));
    if (inside > 0.0) {
        colour = mix(colour, surface(b, normalize(d * depth - centre), d, pole, centre, sun), inside);
        cover = max(cover, inside);
    }
    float t = dot(centre, pole) / dot(d, pole);  // where the eye meets the plane of the rings
    vec3 at = (d * t - centre) / radius;
    float r = length(at), grain = b.ringFrom > 0.0 ? ringGrain(b, r) * 0.85 : 0.0;
    if (b.ringFrom > 0.0 && t > 0.0 && r > b.ringFrom && r < b.ringTo) {
        if (t > depth) grain *= 1.0 - inside;
        float towards = dot(at, sun), light = towards < 0.0 ? 0.04 + 0.96 * smoothstep(0.97, 1.02, length(at - sun * towards)) : 1.0;
        colour = mix(colour, b.ringColour.rgb * uSun.colour.rgb * light, grain);
        cover = max(cover, grain);
    }
    return vec4(colour, cover);
}
#endif
