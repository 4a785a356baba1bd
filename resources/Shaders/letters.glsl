// Letters on hulls: each is a box, and colours what solid lies in it.
#ifdef VERTEX
layout(location = 0) in vec4 iRow0;
layout(location = 1) in vec4 iRow1;
layout(location = 2) in vec4 iRow2;
layout(location = 3) in vec4 iTexels;  // top left and size
layout(location = 4) in vec4 iColour;
flat out mat4 vToBox;
flat out vec4 vTexels, vColour;

void main() {
    int corner = 1 << gl_VertexID;  // of a strip that covers all six sides
    vec4 p = vec4(vec3((0x287a & corner) != 0, (0x02af & corner) != 0, (0x31e3 & corner) != 0) * 2.0 - 1.0, 1);
    vToBox = inverse(transpose(mat4(iRow0, iRow1, iRow2, vec4(0, 0, 0, 1))));
    vTexels = iTexels;
    vColour = iColour;
    gl_Position = uToScreen * vec4(dot(iRow0, p), dot(iRow1, p), dot(iRow2, p), 1);
}
#else
flat in mat4 vToBox;
flat in vec4 vTexels, vColour;
layout(location = 0) out vec4 oColour;
uniform sampler2D uDepth, uLetters;

void main() {
    vec3 seen = vec3(gl_FragCoord.xy / uPicture.xy, texelFetch(uDepth, ivec2(gl_FragCoord.xy), 0).r) * 2.0 - 1.0;
    vec4 world = uFromScreen * vec4(seen, 1);
    vec3 p = world.xyz / world.w, eye = uEye.xyz - p, at = (vToBox * vec4(p, 1)).xyz;
    mat3 axes = transpose(mat3(vToBox));
    vec3 n = normalize(cross(dFdx(p), dFdy(p)) + 1e-9), onward = axes[2];
    n *= sign(dot(n, eye));
    // What shows its back to the reader would be in mirror writing.
    if (!gl_FrontFacing || any(greaterThan(abs(at), vec3(1))) || dot(n, onward) > 0.0) discard;
    vec2 texel = vTexels.xy + (at.xy * vec2(0.5, -0.5) + 0.5) * vTexels.zw;
    // How much a pixel of the screen covers of the distance to the edge that is stored: more where the plate is seen
    // aslant.
    float aslant = clamp(length(eye) / abs(dot(normalize(onward), eye)), 1.0, 2.5);
    float soft = uPicture.z * length(eye) * length(axes[0]) * vTexels.z / 24.0 * aslant;
    float inside = texture(uLetters, texel / vec2(textureSize(uLetters, 0))).r - 0.5;
    vec2 ink = smoothstep(-1.0, 1.0, vec2(inside, inside + 0.2) / max(soft, 0.001));  // the letter, and with its rim
    ink.x = sqrt(ink.x);  // dark on pale looks thinner than it is
    float sun = max(dot(n, uSunFrom.xyz), 0.0);
    vec3 light = uAmbient.rgb * 1.5 + uSunLight.rgb * sun * 0.3;
    // Pale even in the shade, so that the letter is seen on dark plates, too.
    vec3 rim = vec3(0.2 + dot(light, vec3(0.25)));
    oColour = vec4(mix(rim, vColour.rgb * light, ink.x), 1) * vColour.a * max(ink.x, ink.y * 0.6);
}
#endif
