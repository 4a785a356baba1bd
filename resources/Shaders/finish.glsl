// The last step of a picture, in one pass: bends, shifts, bloom, exposure, colour, weather on the sensors, film.
// Every look… is 0 when it does nothing, so that looks are simply added up. What blurs or covers the picture is only
// there with SPECIAL, and its values are marked so in looks.h. BLOOM and SHARP are what the player wants. All this because
// some machines compute whatever stands in a shader.
#ifdef VERTEX
out vec2 vAt;
void main() { vAt = coverAll(); }
#else
in vec2 vAt;
layout(location = 0) out vec4 oColour;
uniform sampler2D uSource, uSecond;  // the picture; its bloom
uniform vec4 uRipples[8];            // centre on the picture, radius in heights, strength
uniform int uRippleCount;
uniform float uBrightness;

#ifdef BLOOM
vec3 light(vec2 at) { return texture(uSource, at).rgb + texture(uSecond, at).rgb * (0.11 + 0.11 * lookBloom); }
#else
vec3 light(vec2 at) { return texture(uSource, at).rgb; }
#endif
float ink(vec2 at) { return log2(0.03 + dot(texture(uSource, at).rgb, vec3(0.3, 0.6, 0.1))); }
float chance(float a, float b, float c) { return hash(vec3(a, b, c)); }

vec3 blurred(vec2 at) {
    vec3 sum = vec3(0);
    float from = chance(gl_FragCoord.x, gl_FragCoord.y, 4.0) * 6.2832;  // else a lamp falls apart into dots
    for (int i = 0; i < 24; ++i) {                                      // on a spiral
        float r = sqrt((float(i) + 0.5) / 24.0), turn = from + float(i) * 2.399963;
        sum += light(at + vec2(cos(turn) * uPicture.y / uPicture.x, sin(turn)) * r * lookBlur * 0.02);
    }
    return sum / 24.0;
}

vec3 sharpened(vec2 at) {
    const float strength = 0.2;
    vec2 t = 1.0 / vec2(textureSize(uSource, 0));
    vec3 c = light(at), around = vec3(0);
    for (int i = 0; i < 4; ++i) around += texture(uSource, at + vec2(i < 2 ? 1 : -1, i % 2 * 2 - 1) * t * 0.75).rgb;
    vec3 most = max(c, around * 0.25);  // what is bright, or beside it, is hardly sharpened
    vec3 sharp = c + (c - around * 0.25) * strength / (1.0 + 2.0 * max(most.r, max(most.g, most.b)));
    return max(sharp, c * 0.8);  // else pale hulls and lamps have a black outline
}

void main() {
    vec2 at = vAt, size = uPicture.xy;
    float aspect = size.x / size.y, frame = floor(uEye.w * 24.0), row = floor(vAt.y * 70.0);
    for (int i = 0; i < uRippleCount; ++i) {
        vec2 q = (at - uRipples[i].xy) * vec2(aspect, 1);
        float far = length(q), x = (far - uRipples[i].z) / (uRipples[i].z * 0.22 + 0.004);
        at -= q / max(far, 1e-4) * exp(-x * x) * uRipples[i].w / vec2(aspect, 1);
    }
#ifdef SPECIAL
    at.x += step(1.0 - lookTear * 0.5, chance(row, frame, 1.0)) * (chance(row, frame, 2.0) - 0.5) * lookTear * 0.14;
    if (lookPixels > 0.01) {
        float block = floor(1.0 + lookPixels * size.y / 24.0);
        at = (floor(at * size / block) + 0.5) * block / size;
    }
#endif
#ifdef SHARP
    vec3 c = sharpened(at);
#else
    vec3 c = light(at);
#endif
#ifdef SPECIAL
    vec2 middle = at - 0.5, shift = middle * lookAberration * 0.022 * (0.35 + 2.0 * dot(middle, middle));
    if (lookBlur > 0.01) c = blurred(at);
    if (lookAberration > 0.01) c = vec3(light(at - shift).r, c.g, light(at + shift).b);
#endif
    c *= exp2(lookExposure);
    c = clamp(c * (2.51 * c + 0.03) / (c * (2.43 * c + 0.59) + 0.14), 0.0, 1.0);
    c = pow(c, vec3(1.0 / (2.2 * uBrightness)));

    float grey = dot(c, vec3(0.3, 0.59, 0.11));
    c = mix(vec3(grey), c, 1.0 + lookSaturation);
    c = mix(vec3(0.36), c, 1.0 + lookContrast);
    c += vec3(lookShadowRed, lookShadowGreen, lookShadowBlue) * (1.0 - grey) * (1.0 - grey);
    c *= 1.0 + vec3(lookLightRed, lookLightGreen, lookLightBlue) * smoothstep(0.0, 0.7, grey);

#ifdef SPECIAL
    if (lookChart > 0.01) {  // lines where the brightness changes, on chart paper
        vec2 t = 1.3 / size, g = abs(fract(vAt * size / (size.y / 9.0)) - 0.5);
        vec2 change = vec2(ink(at + vec2(t.x, 0)) - ink(at - vec2(t.x, 0)), ink(at + vec2(0, t.y)) - ink(at - vec2(0, t.y)));
        vec3 paper = vec3(0.025, 0.075, 0.125) + vec3(0.02, 0.05, 0.07) * smoothstep(0.492, 0.5, max(g.x, g.y)) + vec3(0.10, 0.22, 0.30) * grey;
        vec3 drawn = mix(paper, vec3(0.62, 0.90, 0.98), smoothstep(0.25, 1.6, length(change)) * 0.85);
        c = mix(c, drawn + vec3(0.5, 0.22, 0.04) * smoothstep(0.75, 1.0, grey), lookChart);
    }
    if (lookStatic > 0.01) {
        float n = hash(vec3(floor(gl_FragCoord.xy / max(1.0, size.y / 360.0)), frame));
        c = mix(c, n * n * vec3(0.75, 0.9, 1), lookStatic * (0.25 + 0.45 * step(0.7, chance(row, frame, 5.0))));
        c *= 1.0 - lookStatic * 0.25 * step(0.5, fract(gl_FragCoord.y / 4.0));
    }
#endif
    c = mix(c, vec3(0.86, 0.95, 1), clamp(lookFlash, 0.0, 1.0));
    c += (hash(vec3(gl_FragCoord.xy, frame)) - 0.5) * (lookGrain * 0.16 + 1.0 / 255.0);
    c *= 1.0 - dot(vAt - 0.5, vAt - 0.5) * (0.45 + 1.6 * lookVignette);
    float bar = lookLetterbox * (1.0 - aspect / 2.39) * 0.5;
    c *= step(bar, vAt.y) * step(bar, 1.0 - vAt.y);
    oColour = vec4(c * (1.0 - clamp(lookFade, 0.0, 1.0)), 1);
}
#endif
