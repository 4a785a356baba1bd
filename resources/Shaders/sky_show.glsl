// The painted sky behind everything; its main sight comes from a sharper picture.
#ifdef VERTEX
out vec2 vAt;
void main() { vAt = coverAll() * 2.0 - 1.0; }
#else
in vec2 vAt;
layout(location = 0) out vec4 oColour;
uniform samplerCube uSky;
uniform sampler2D uSight;
uniform vec3 uTint, uSightRight, uSightUp, uSightAhead;
uniform float uSightWidth;

void main() {
    vec4 p = uFromScreen * vec4(vAt, 1, 1);
    vec3 from = normalize(p.xyz / p.w - uEye.xyz), d = mat3(uToSky) * from, c = textureLod(uSky, d, 0.0).rgb;
    float ahead = dot(d, uSightAhead);
    vec2 at = vec2(dot(d, uSightRight), dot(d, uSightUp)) / max(ahead, 0.01) / uSightWidth;
    float edge = max(abs(at.x), abs(at.y));
    vec3 sharp = texture(uSight, at * 0.5 + 0.5).rgb;
    if (ahead > 0.01 && edge < 1.0) c = mix(sharp, c, smoothstep(0.94, 0.99, edge));
    oColour = vec4(limited(veiled(c, from) * uTint), 1);
}
#endif
