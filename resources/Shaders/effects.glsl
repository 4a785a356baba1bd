// Particles and, with RIBBONS, bands through points. Colours are premultiplied: alpha is how much they hide.
#ifdef VERTEX
out vec3 vPicture;  // place on it, and its number
out vec3 vSun;
out vec4 vColour;
out vec4 vKind;     // how much the sun lights it, how far it has burnt away, softness where it meets something, depth

// Nothing is drawn thinner than this, so that sparks and shots are seen from afar: it gets fainter instead. A band may
// end behind the eye.
float thinnest(float depth) { return uPicture.z * max(depth, 1e-3) * max(1.25, uPicture.y / 400.0); }

#ifdef RIBBONS
layout(location = 0) in vec4 aPosition;  // and the side: -1 or 1
layout(location = 1) in vec4 aAlong;     // and the width
layout(location = 2) in vec4 aColour;
layout(location = 3) in vec2 aPicture;

void main() {
    vec3 p = aPosition.xyz, side = normalize(cross(aAlong.xyz, uEye.xyz - p) + 1e-6);
    float depth = (uToScreen * vec4(p, 1)).w, width = aAlong.w, least = thinnest(depth);
    vColour = aColour * sqrt(min(1.0, width / least));
    width = max(width, least);
    vPicture = vec3(aPicture.x, aPosition.w * 0.5 + 0.5, aPicture.y);
    vSun = vec3(0, 0, 1);
    gl_Position = uToScreen * vec4(p + side * width * aPosition.w, 1);
    vKind = vec4(0, 0, max(width, 0.12), gl_Position.w);
}
#else
layout(location = 0) in vec4 iPosition;  // and the size
layout(location = 1) in vec4 iStretch;   // and the angle
layout(location = 2) in vec4 iColour;
layout(location = 3) in vec4 iKind;      // picture, what it turns to, lit, burnt
const float Eye = 0.0, Ice = 1.0, Ahead = 2.0;

void main() {
    vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
    vec3 toEye = normalize(uEye.xyz - iPosition.xyz), stretch = iStretch.xyz, x, y;
    float size = max(iPosition.w, thinnest((uToScreen * vec4(iPosition.xyz, 1)).w)), reach = length(stretch);
    if (iKind.y == Eye && reach > 1e-4) {
        y = stretch + stretch / reach * size;
        x = normalize(cross(stretch, toEye) + 1e-6) * size;
    } else {
        vec3 axis = iKind.y == Eye ? toEye : iKind.y == Ice ? vec3(0, 1, 0) : stretch / max(reach, 1e-4);
        vec3 right = normalize(cross(abs(axis.y) > 0.98 ? vec3(0, 0, 1) : vec3(0, 1, 0), axis)), up = cross(axis, right);
        float c = cos(iStretch.w), s = sin(iStretch.w);
        x = (right * c + up * s) * size;
        y = (up * c - right * s) * size;
    }
    vPicture = vec3(corner * 0.49 + 0.5, iKind.x);
    vColour = iColour * iPosition.w / size;
    vSun = vec3(dot(uSunFrom.xyz, normalize(x)), dot(uSunFrom.xyz, normalize(y)), dot(uSunFrom.xyz, toEye));
    gl_Position = uToScreen * vec4(iPosition.xyz + x * corner.x + y * corner.y, 1);
    vKind = vec4(iKind.zw, iKind.y == Eye ? min(size, 3.0) * 0.7 : 0.2, gl_Position.w);
}
#endif
#else
in vec3 vPicture, vSun;
in vec4 vColour, vKind;
layout(location = 0) out vec4 oColour;
uniform sampler2DArray uSprites;
uniform sampler2D uDepth;

void main() {
    vec3 picture = texture(uSprites, vPicture).rgb;
    vec4 c = vColour;
    float shape = picture.r * picture.r;  // stored as a root: fine steps where it is faint
    if (vPicture.z < 0.5) {  // a glow is computed: eight bits would show steps
        float soft = max(0.0, 1.0 - length(vPicture.xy * 2.0 - 1.0));
        shape = soft * soft * soft * (0.55 + 0.75 * soft * soft);
    }
    if (vKind.y > 0.0) {  // it burns away from the edge
        shape = smoothstep(vKind.y, min(vKind.y + 0.38, 1.02), picture.r);
        c.rgb *= 0.14 + 1.75 * picture.r * picture.r * picture.r;
    }
    vec3 slope = vec3(picture.gb * 2.0 - 1.0, 0.6);
    vec3 light = uAmbient.rgb * 2.0 + uSunLight.rgb * 0.30 * clamp(dot(slope, vSun) * 0.75 + 0.30, 0.0, 1.0);
    c.rgb *= mix(vec3(1), light, vKind.x);
    oColour = c * shape * clamp((depthOf(texelFetch(uDepth, ivec2(gl_FragCoord.xy), 0).r) - vKind.w + vKind.z) / vKind.z, 0.0, 1.0);
}
#endif
