// Gas in the sky. Each cloud gives its light, and in alpha how much it hides.
#ifdef FRAGMENT
const int Cloud = 0, Strands = 1, Film = 2, Glass = 3, Bubble = 4, Cloth = 5, Whale = 6;

struct CloudLook {
    int kind;
    vec4 colours[2];
    float amount, scale, seed, from, power, warp, stretch, cover, band, spot;
    vec2 at;
    vec3 form;
};
uniform CloudLook uClouds[4];

vec3 direction(vec2 degrees) {
    vec2 a = radians(degrees);
    return vec3(sin(a.x) * cos(a.y), sin(a.y), cos(a.x) * cos(a.y));
}

float ridges(vec3 p) {
    float sum = 0.0, strength = 0.5;
    for (int i = 0; i < 5; ++i) {
        float n = 1.0 - abs(noise(p) * 2.0 - 1.0);
        sum += strength * n * n;
        p = p * 2.03 + 17.1;
        strength *= 0.5;
    }
    return sum;
}

vec3 hash3(vec3 p) { return vec3(hash(p), hash(p + 31.7), hash(p + 71.3)); }

// Space cut into cells: distance to the middle of the nearest, to its edge, and its number.
vec3 cells(vec3 p) {
    vec3 i = floor(p), f = fract(p), best = vec3(0), nearest = vec3(9), second = vec3(9);
    for (int n = 0; n < 27; ++n) {
        vec3 o = vec3(n % 3, (n / 3) % 3, n / 9) - 1.0, r = o + hash3(i + o) - f;
        float d = dot(r, r);
        if (d < dot(nearest, nearest)) {
            second = nearest;
            nearest = r;
            best = i + o;
        } else if (d < dot(second, second)) {
            second = r;
        }
    }
    return vec3(length(nearest), dot(0.5 * (nearest + second), normalize(second - nearest)), hash(best + 5.0));
}

// Distance to an oval that is turned by so many radians.
float oval(vec2 p, vec2 centre, vec2 radius, float turn) {
    p -= centre;
    float s = sin(turn), c = cos(turn);
    p = vec2(c * p.x + s * p.y, c * p.y - s * p.x);
    return (length(p / radius) - 1.0) * min(radius.x, radius.y);
}

// The same for all kinds: where we are in the noise, and how it is bent there.
struct Place {
    vec3 d, axis, q, bend, p;
    float along;
};

// A picture in the sky: coordinates around its middle, 1 at its edge.
vec2 flatOn(Place at, float size) {
    vec3 right = normalize(cross(vec3(0, 1, 0), at.axis)), up = cross(at.axis, right);
    return vec2(dot(at.d, right), dot(at.d, up)) / max(at.along, 0.05) / size;
}

// Heaps of gas with frayed edges. They are brighter where they thin out upwards, as if lit from there.
float billows(CloudLook c, Place at, inout vec3 colour) {
    float heap = clouds(at.p), n = heap + (clouds(at.q * 9.0 + at.bend * 3.0) - 0.5) * 0.13;
    float lit = clamp((heap - clouds(at.p + vec3(-0.04, 0.07, 0))) * 7.0, -0.5, 0.7);
    colour *= (1.0 + lit) * mix(1.0, 1.6, smoothstep(0.55, 0.75, n));
    return pow(clamp((n - c.from) / (0.80 - c.from), 0.0, 1.0), c.power);
}

// Bands of colour, as on oil.
float film(CloudLook c, Place at, out vec3 colour) {
    float t = clouds(at.p) * c.form.x + at.along + at.bend.y * 1.5;
    vec3 bands = 0.5 + 0.5 * cos(2.0 * pi * (t + vec3(0, 0.30, 0.58)));
    float line = 0.25 + 0.75 * pow(0.5 + 0.5 * cos(2.0 * pi * t * 2.0), 3.0);
    colour = mix(vec3(dot(bands, vec3(0.33))), bands, 0.55) + c.colours[0].rgb + c.colours[1].rgb * line;
    return smoothstep(c.from - 0.06, c.from + 0.24, clouds(at.p * 0.7 + 3.0)) * line;
}

// Facets of two sizes, each shaded towards its own side, with a rainbow along the cuts.
float glass(CloudLook c, Place at, out vec3 colour) {
    vec3 big = cells(at.q + at.bend * c.warp), small = cells(at.q * 2.3 + 4.0 + at.bend * c.warp);
    vec3 side = normalize(vec3(sin(big.z * 40.0), cos(big.z * 63.0), sin(small.z * 91.0)));
    float face = 0.10 + pow(mix(big.z, small.z, 0.4), c.power);
    face *= 0.35 + 1.1 * pow(0.5 + 0.5 * sin(dot(at.d, side) * 7.0 + big.z * 20.0), 2.0);
    vec3 edge = exp(-abs(big.y - vec3(0.004, 0.012, 0.021)) * 150.0) * (0.2 + big.z) +
                exp(-abs(small.y - vec3(0.006, 0.018, 0.032)) * 110.0) * 0.35 * small.z;
    colour = mix(c.colours[0].rgb, c.colours[1].rgb, big.z) * face * (0.75 + 0.5 * smoothstep(0.30, 0.0, big.y));
    colour += edge * c.form.x * (0.25 + 1.5 * clouds(at.q * 1.5));
    return smoothstep(c.from - 0.1, c.from + 0.25, clouds(at.q * 0.5 + 2.0));
}

// A ghost: a head of gas with two hollows, and a veil below it.
float bubble(CloudLook c, Place at, out vec3 colour) {
    vec2 g = flatOn(at, c.form.x) + at.bend.xy * c.form.y;
    float down = max(-g.y, 0.0);
    g.x += sin(g.y * 1.7 + c.seed) * 0.22 * down;
    float t = length(vec2(g.x * (1.0 - 0.16 * min(down, 2.0)), g.y > 0.0 ? g.y : g.y * 0.36));
    float lump = clouds(at.p * 1.8), wisp = ridges(vec3(g.x * 1.6, g.y * 0.45, c.seed) + at.bend);
    float v = (exp(-square((t - 1.0) * c.form.z)) * 0.8 + 0.30 * smoothstep(1.25, 0.1, t)) * (0.15 + 1.1 * lump * wisp * 1.6);
    v += 0.10 * exp(-abs(t - 1.0) * 3.0);
    v *= smoothstep(-3.1, -0.9, g.y) * step(0.0, at.along);
    vec2 eye = vec2(abs(g.x + 0.10) - 0.30, (g.y - 0.10 + g.x * 0.12) * 0.62) + (wisp - 0.5) * 0.07;
    colour = mix(c.colours[1].rgb, c.colours[0].rgb, smoothstep(0.35, 1.15, t));
    return v * (1.0 - 0.58 * smoothstep(0.22, 0.04, length(eye)));
}

// Washing on three lines, one behind the other.
float cloth(CloudLook c, Place at, out vec3 colour) {
    float turn = atan(at.d.x, at.d.z), height = asin(clamp(at.d.y, -1.0, 1.0)), v = 0.0;
    for (int line = 0; line < 3; ++line) {
        float far = float(line), pieces = 12.0 + 6.0 * far;  // a broken number of them would leave a seam behind the eye
        float x = turn / (2.0 * pi) * pieces + far * 1.7 + c.seed, number = mod(floor(x), pieces), f = fract(x);
        float bent = f + at.bend.x * 0.16, chance = hash(vec3(number, line, 3));
        float y = height - c.form.x - far * 0.26 + 0.018 * cos(x * 2.0 * pi) + at.bend.y * 0.07;
        float drop = c.form.y * (0.55 + 0.75 * chance), width = 0.36 + 0.10 * hash(vec3(number, line, 8));
        float piece = smoothstep(0.0, 0.07, width - abs(bent - 0.5)) * smoothstep(0.0, 0.08, f) * smoothstep(1.0, 0.92, f);
        piece *= smoothstep(0.008, -0.012, y) * smoothstep(-drop, -drop * 0.35, y + at.bend.z * 0.2);
        float folds = 0.38 + 0.62 * pow(0.5 + 0.5 * sin((bent + at.bend.x * 0.25) * (34.0 + 14.0 * chance) + y * 3.0), 1.6);
        v += piece * folds * (0.35 + 1.1 * clouds(at.p * vec3(1, 0.35, 1))) / (1.0 + far * 0.7);
        v += 0.16 * exp(-abs(y) * 420.0) / (1.0 + far);
    }
    colour = mix(c.colours[1].rgb, c.colours[0].rgb, clamp(v, 0.0, 1.0));
    return v;
}

// A whale of dust, lit from behind.
vec4 whale(CloudLook c, Place at) {
    if (at.along <= 0.05) return vec4(0);
    vec2 g = flatOn(at, c.form.x) + at.bend.xy * c.form.y;
    float x = clamp((g.x + 1.0) * 0.5, 0.0, 1.0), spine = 0.10 * sin(x * 4.2) - 0.05, y = g.y - spine;
    float belly = 0.30 * pow(max(sin(pi * pow(x, 0.50)), 0.0), 0.75) + 0.012;
    float outside = max(abs(y) - belly, abs(g.x) - 1.02);
    outside = min(outside, min(oval(g, vec2(1.12, 0.10), vec2(0.24, 0.060), 0.75), oval(g, vec2(1.13, -0.17), vec2(0.22, 0.055), -0.65)));
    outside = min(outside, oval(g, vec2(-0.30, -0.40), vec2(0.25, 0.065), 0.75));
    outside += (clouds(at.p * 4.0) - 0.48) * 0.11;
    float cover = smoothstep(0.05, -0.07, outside) * c.amount, back = smoothstep(-0.2, 0.35, y), lit = clouds(at.p * 3.0);
    float ends = smoothstep(1.35, 1.0, abs(g.x)) * smoothstep(-1.04, -0.80, g.x);
    float grooves = pow(0.5 + 0.5 * sin((y - 0.05 * x) * 150.0), 3.0) * smoothstep(-0.06, -0.13, y) * smoothstep(-0.33, -0.27, y);
    float shine = exp(-abs(outside + 0.05) * 15.0) * back * back * lit * 0.34 + 0.10 * smoothstep(-0.30, 0.0, outside) * cover * lit;
    shine += 0.09 * cover * grooves * smoothstep(0.46, 0.22, x) * smoothstep(0.0, 0.06, x);
    float jaw = exp(-abs(y + 0.07 - 0.10 * x) * 90.0) * smoothstep(0.36, 0.30, x) * step(0.02, x);
    vec3 colour = c.colours[1].rgb * (ends * shine + jaw * 0.05);
    colour += vec3(1, 0.66, 0.30) * 0.9 * smoothstep(0.013, 0.004, length(g - vec2(-0.52, spine + 0.02)));
    return vec4(colour * step(outside, 1.0), cover);
}

vec4 cloud(CloudLook c, vec3 d) {
    if (c.amount <= 0.0) return vec4(0);
    Place at;
    at.d = d;
    at.axis = direction(c.at);
    at.along = dot(d, at.axis);
    at.q = (d + at.axis * at.along * c.stretch) * c.scale + c.seed;
    at.bend = vec3(clouds(at.q * 1.3), clouds(at.q * 1.3 + 5.3), clouds(at.q * 1.3 + 11.7)) - 0.5;
    at.p = at.q + at.bend * c.warp;
    if (c.kind == Whale) return whale(c, at);

    float reach = 1.0, v;
    if (c.band > 0.0) reach = exp(-square(at.along / sin(radians(c.band))));
    if (c.spot > 0.0) reach = exp(-square(acos(clamp(at.along, -1.0, 1.0)) / radians(c.spot)));
    vec3 colour = mix(c.colours[0].rgb, c.colours[1].rgb, smoothstep(0.36, 0.62, clouds(at.q * 0.8 + 9.0)));
    if (c.kind == Cloud) {
        v = billows(c, at, colour);
    } else if (c.kind == Strands) {
        v = pow(ridges(at.p), c.power) * smoothstep(c.from - 0.15, c.from + 0.2, clouds(at.q * 0.7 + 3.0));
    } else if (c.kind == Film) {
        v = film(c, at, colour);
    } else if (c.kind == Glass) {
        v = glass(c, at, colour);
    } else {
        reach = 1.0;
        v = c.kind == Bubble ? bubble(c, at, colour) : cloth(c, at, colour);
    }
    v *= reach * c.amount;
    return vec4(colour * v, clamp(v * c.cover, 0.0, 1.0));
}
#endif
