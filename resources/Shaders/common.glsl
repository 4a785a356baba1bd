// Before every shader: what all of them know, in the common part of GLSL 330 and GLSL ES 300.
#ifdef GL_ES
precision highp float;
precision highp int;
precision highp sampler2D;  // otherwise the depth comes in 16 bits, and particles vanish at random
precision highp sampler2DArray;
precision highp sampler2DShadow;
precision highp samplerCube;
#endif

const float pi = 3.14159265;

layout(std140) uniform Frame {
    mat4 uToScreen, uFromScreen;
    mat4 uToSky;                    // turns a direction of the world into one of the painted sky
    vec4 uEye;                      // place, seconds
    vec4 uSunFrom, uSunLight;
    vec4 uAmbient;
    vec4 uRimFrom, uRimLight;
    vec4 uFog;                      // colour, density for each unit of length
    vec4 uHaze;                     // height of its top, density for each unit below that, veil over the sky
    vec4 uPicture;                  // width and height in pixels, size of a pixel at distance 1
    vec4 uRange;                    // nearest, farthest, number of lamps, whether a pixel has several samples
    vec4 uLampAt[8], uLampLight[8]; // place, reach
    mat4 uToShadow[3];
    vec4 uShadowReach;              // to where each picture of shadows goes; size of a pixel on them
};

float square(float x) { return x * x; }

#ifdef VERTEX
// For shaders that paint everywhere: one triangle over the whole picture. Gives the place on it, from 0 to 1.
vec2 coverAll() {
    vec2 at = vec2((gl_VertexID << 1) & 2, gl_VertexID & 2);
    gl_Position = vec4(at * 2.0 - 1.0, 1, 1);
    return at;
}
#endif

// A number from 0 to 1 for each place, the same on every machine.
float hash(vec3 p) {
    uvec3 q = floatBitsToUint(p + 0.0) * uvec3(2654435761u, 2246822519u, 3266489917u);
    uint h = q.x ^ (q.y << 7 | q.y >> 25) ^ (q.z << 15 | q.z >> 17);
    h = (h ^ h >> 16) * 2246822519u;
    h = (h ^ h >> 13) * 3266489917u;
    return float((h ^ h >> 16) >> 8) / 16777216.0;
}

float noise(vec3 p) {
    vec3 i = floor(p), f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    vec4 low = vec4(hash(i), hash(i + vec3(1, 0, 0)), hash(i + vec3(0, 1, 0)), hash(i + vec3(1, 1, 0)));
    vec4 high = vec4(hash(i + vec3(0, 0, 1)), hash(i + vec3(1, 0, 1)), hash(i + vec3(0, 1, 1)), hash(i + vec3(1, 1, 1)));
    vec4 here = mix(low, high, f.z);
    vec2 row = mix(here.xz, here.yw, f.x);
    return mix(row.x, row.y, f.y);
}

// Noise on finer noise: clouds. About 0.5 on average.
float clouds(vec3 p) {
    float sum = 0.0, strength = 0.5;
    for (int i = 0; i < 5; ++i) {
        sum += strength * noise(p);
        p = p * 2.03 + 17.1;
        strength *= 0.5;
    }
    return sum;
}

// From a depth buffer's value to the distance along the view.
float depthOf(float z) { return uRange.x * uRange.y / (uRange.y - z * (uRange.y - uRange.x)); }

// While a pixel has several samples, its light is kept below 1: otherwise a bright one would leave steps along edges.
vec3 limited(vec3 light) { return light / (1.0 + uRange.w * max(light.r, max(light.g, light.b))); }
vec3 limitless(vec3 light) { return light / max(1.0 - max(light.r, max(light.g, light.b)), 0.001); }

// The sky's light from that direction, through the haze: what is bright in it loses most, but a sun still burns through.
vec3 veiled(vec3 light, vec3 from) {
    float veil = uHaze.z * smoothstep(0.0, 0.5, -from.y);
    return light * mix(1.0 / (1.0 + veil * max(light.r, max(light.g, light.b))), 1.0, 0.15);
}
