// Makes the scene out of what its samples came to: light without a limit, darker where surfaces come close to each other.
#ifdef VERTEX
void main() { coverAll(); }
#else
layout(location = 0) out vec4 oColour;
uniform sampler2D uSource, uSecond, uDepth;
uniform int uOcclusion, uOutlineCount;
uniform vec4 uOutlines[7];

// The pattern of the samples repeats after four points, so the mean over four by four of them is smooth.
float occlusion() {
    float depth = depthOf(texelFetch(uDepth, ivec2(gl_FragCoord.xy), 0).r), light = 0.0, weights = 0.0;
    ivec2 first = ivec2(gl_FragCoord.xy) / 2 - 2, last = textureSize(uSecond, 0) - 1;
    for (int i = 0; i < 16; ++i) {
        vec2 s = texelFetch(uSecond, clamp(first + ivec2(i % 4, i / 4), ivec2(0), last), 0).rg;
        float weight = max(0.0, 1.0 - abs(s.g - depth) / (depth * 0.02));
        light += s.r * weight;
        weights += weight;
    }
    return weights < 0.01 ? 1.0 : light / weights;
}

// What has an outline left its number in alpha. Beside it, the line is as wide as the search for it goes.
vec3 outlined(vec3 c) {
    float here = texelFetch(uSource, ivec2(gl_FragCoord.xy), 0).a, wide = max(1.5, uPicture.y / 540.0), found = 1.0;
    for (int i = 0; i < 12; ++i) {
        float angle = float(i) * pi / 6.0;
        found = min(found, texelFetch(uSource, ivec2(gl_FragCoord.xy + vec2(cos(angle), sin(angle)) * wide), 0).a);
    }
    int number = int((1.0 - found) * 8.0 + 0.5);
    if (number == 0) return c;
    vec4 line = uOutlines[number - 1];
    return mix(c, line.rgb, line.a * clamp((here - found) * 8.0 / float(number), 0.0, 1.0));
}

void main() {
    vec3 c = limitless(texelFetch(uSource, ivec2(gl_FragCoord.xy), 0).rgb);
    if (uOcclusion != 0) c *= occlusion();
    oColour = vec4(uOutlineCount == 0 ? c : outlined(c), 1);
}
#endif
