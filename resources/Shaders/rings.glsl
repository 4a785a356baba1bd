// Flat rings of light: ranges, firing arcs, progress.
#ifdef VERTEX
layout(location = 0) in vec4 iRow0;
layout(location = 1) in vec4 iRow1;
layout(location = 2) in vec4 iRow2;
layout(location = 3) in vec4 iColour;
layout(location = 4) in vec4 iRest;
layout(location = 5) in vec4 iShape;  // width of the line, filled share, half the arc, opacity of the inside
layout(location = 6) in vec2 iCut;  // half the breadth, the hole in the middle
out vec2 vAt;
out float vDepth;
flat out vec4 vColour, vRest, vShape;
flat out vec2 vCut;
flat out float vRadius;

void main() {
    vAt = (vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0) * 1.1;
    vec4 p = vec4(vAt.x, 0, vAt.y, 1);
    vColour = iColour;
    vRest = iRest;
    vShape = iShape;
    vCut = iCut;
    vRadius = length(vec3(iRow0.z, iRow1.z, iRow2.z));
    gl_Position = uToScreen * vec4(dot(iRow0, p), dot(iRow1, p), dot(iRow2, p), 1);
    vDepth = gl_Position.w;
}
#else
in vec2 vAt;
in float vDepth;
flat in vec4 vColour, vRest, vShape;
flat in vec2 vCut;
flat in float vRadius;
layout(location = 0) out vec4 oColour;
uniform sampler2D uDepth;

void main() {
    float r = length(vAt), pixel = fwidth(r) + 1e-6, width = max(vShape.x / vRadius, pixel * 1.5), angle = atan(vAt.x, vAt.y);
    float within = min(1.0 - r, vCut.x - abs(vAt.x));
    if (vCut.y > 0.0) within = min(within, r - vCut.y);
    float line = smoothstep(-pixel, pixel, within) * smoothstep(-pixel, pixel, width - within);
    float cover = line + vShape.w * smoothstep(-pixel, pixel, within - width) * (0.4 + 0.6 * r * r);
    if (vShape.z < pi - 0.001) {  // an arc; one with an area has lines at its sides
        float turn = pixel / max(r, 0.01), over = (abs(angle) - vShape.z), side = -over * r;
        cover = max(cover, smoothstep(width + pixel, width - pixel, side) * 0.7 * step(0.0, within) * step(1e-4, vShape.w)) * smoothstep(turn, -turn, over);
    }
    float share = vShape.z < pi - 0.001 ? (angle + vShape.z) / (2.0 * vShape.z) : fract(angle / (2.0 * pi));  // a whole one fills from z on
    vec4 c = mix(vRest, vColour, smoothstep(0.002, -0.002, share - vShape.y) * step(1e-4, vShape.y));
    float hidden = step(vDepth, depthOf(texelFetch(uDepth, ivec2(gl_FragCoord.xy), 0).r) * 1.002);
    oColour = vec4(c.rgb * 1.5, 0) * c.a * cover * hidden;
}
#endif
