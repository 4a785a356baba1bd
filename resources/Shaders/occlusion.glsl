// Soft shadow where surfaces come close to each other, read off the depth at half the size.
#ifdef VERTEX
out vec2 vAt;
void main() { vAt = coverAll(); }
#else
in vec2 vAt;
layout(location = 0) out vec4 oColour;
uniform sampler2D uDepth;

const float reach = 1.6;  // units of length

vec3 placeAt(ivec2 pixel) {
    ivec2 size = textureSize(uDepth, 0);
    pixel = clamp(pixel, ivec2(0), size - 1);
    float depth = depthOf(texelFetch(uDepth, pixel, 0).r);
    return vec3((vec2(pixel) + 0.5 - vec2(size) * 0.5) * uPicture.z * depth, depth);
}

void main() {
    ivec2 pixel = ivec2(gl_FragCoord.xy) * 2;
    vec3 p = placeAt(pixel);
    if (p.z > 400.0) {
        oColour = vec4(1, min(p.z, 60000.0), 0, 1);
        return;
    }
    vec3 left = p - placeAt(pixel - ivec2(1, 0)), right = placeAt(pixel + ivec2(1, 0)) - p;
    vec3 down = p - placeAt(pixel - ivec2(0, 1)), up = placeAt(pixel + ivec2(0, 1)) - p;
    vec3 n = normalize(cross(abs(up.z) < abs(down.z) ? up : down, abs(right.z) < abs(left.z) ? right : left));  // towards the eye
    ivec2 turn = ivec2(gl_FragCoord.xy) & 3;
    float start = float(turn.x * 4 + turn.y) / 16.0, pixels = min(reach / (uPicture.z * p.z), 90.0), dark = 0.0;
    for (int i = 0; i < 10; ++i) {
        float r = (float(i) + 0.5 + start) / 10.5, angle = (float(i) + start) * 2.399963;
        vec3 to = placeAt(pixel + ivec2(vec2(cos(angle), sin(angle)) * r * r * pixels)) - p;
        float near = max(0.0, 1.0 - dot(to, to) / (reach * reach));
        dark += max(0.0, dot(to, n) / (length(to) + 1e-4) - 0.12) * near;
    }
    oColour = vec4(max(0.0, 1.0 - dark * 0.16), p.z, 0, 1);
}
#endif
