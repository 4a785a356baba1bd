// Stars need no data: each is drawn from its number.
#ifdef VERTEX
out vec3 vColour;
uniform samplerCube uSky;

struct Stars {
    vec4 colours[2];
    float bright, size, clusterShare, clusterSpread, clusterBright;
};
uniform Stars uStars;
uniform vec3 uCluster;

void main() {
    float i = float(gl_VertexID), high = hash(vec3(i, 1, 7)) * 2.0 - 1.0, turn = hash(vec3(i, 5, 3)) * 2.0 * pi;
    float bright = pow(hash(vec3(i, 9, 2)), 14.0), near = 1.0;
    vec2 around = sqrt(1.0 - high * high) * vec2(cos(turn), sin(turn));
    vec3 d = vec3(around.x, high, around.y);
    if (hash(vec3(i, 4, 4)) < uStars.clusterShare) {
        d = normalize(uCluster + d * uStars.clusterSpread * pow(hash(vec3(i, 6, 1)), 1.6));
        bright = pow(hash(vec3(i, 9, 2)), 4.0);
        near = uStars.clusterBright;
    }
    vColour = mix(uStars.colours[0].rgb, uStars.colours[1].rgb, smoothstep(0.2, 0.8, hash(vec3(i, 2, 8))));
    vColour *= (0.22 + 5.0 * bright) * uStars.bright * near * (1.0 - smoothstep(0.05, 0.6, textureLod(uSky, d, 0.0).a));
    gl_Position = (uToScreen * vec4(uEye.xyz + d * mat3(uToSky) * 1000.0, 1)).xyww;
    if (any(greaterThan(abs(gl_Position.xy), gl_Position.ww))) gl_Position.w = -1.0;  // else half a star is left at the edge, or not
    gl_PointSize = (1.9 + 2.6 * bright) * uStars.size * max(1.0, uPicture.y / 900.0);
}
#else
in vec3 vColour;
layout(location = 0) out vec4 oColour;

void main() {
    vec2 at = gl_PointCoord * 2.0 - 1.0;
    float light = max(0.0, 1.0 - dot(at, at));
    vec3 c = limited(vColour * light * light * 1.3);
    oColour = vec4(c, uRange.w * max(c.r, max(c.g, c.b)));  // limited light hides some of the sky's, or both came to more than 1
}
#endif
