// Ships, guns, rocks: parts of models, many at once. With SHADOW only their depth, seen from the sun. With FINE they have
// shadows and details.
#ifdef VERTEX
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec4 aNormal;
layout(location = 2) in vec4 aShade;  // root of the plate's shade; number and kind of the material
layout(location = 3) in vec4 iRow0;
layout(location = 4) in vec4 iRow1;
layout(location = 5) in vec4 iRow2;
layout(location = 6) in vec4 iColour;
layout(location = 7) in vec4 iAccent;
layout(location = 8) in vec4 iGlow;
layout(location = 9) in vec4 iHighlight;
layout(location = 10) in vec4 iPower;  // of engines, windows, lamps; number of the outline
layout(location = 11) in float iMaterials;
uniform sampler2D uMaterials;
uniform int uCascade;

out vec3 vWorld, vPlace;
centroid out vec3 vNormal, vShade;  // beyond the edge of a thin triangle, light would be negative or blinding
flat out vec4 vColour;  // opacity
flat out vec4 vGlow;    // roughness
flat out vec4 vHighlight;
flat out float vMetal, vOutline, vStone;
flat out mat3 vTurn;  // from the model to the world

// As in model_painter.cpp.
const int Accent = 1, Window = 2, Engine = 3, Lamp = 4, Sign = 5, Stone = 6;

void main() {
    vec4 p = vec4(aPosition, 1), n = vec4(aNormal.xyz, 0);
    vWorld = vec3(dot(iRow0, p), dot(iRow1, p), dot(iRow2, p));
#ifdef SHADOW
    gl_Position = uToShadow[uCascade] * vec4(vWorld, 1);
#else
    vNormal = vec3(dot(iRow0, n), dot(iRow1, n), dot(iRow2, n));
    vPlace = aPosition;
    int material = int(aShade.a * 255.0 + 0.5), kind = material / 16, column = material % 16 * 2, row = int(iMaterials + 0.5);
    vec4 colour = texelFetch(uMaterials, ivec2(column, row), 0), glow = texelFetch(uMaterials, ivec2(column + 1, row), 0);
    if (kind == Accent) colour.rgb = mix(colour.rgb, pow(iAccent.rgb, vec3(2.2)), iAccent.a);
    if (kind == Sign) glow.rgb = mix(glow.rgb, pow(iGlow.rgb, vec3(2.2)), iGlow.a) * 3.0;
    vec3 power = iPower.xyz * 255.0 / 64.0;
    if (kind == Engine) glow.rgb *= power.x * 5.0;
    if (kind == Window) glow.rgb *= power.y * 2.6;
    if (kind == Lamp) glow.rgb *= power.z * 8.0;
    else glow.rgb *= iColour.rgb;  // a white lamp means people: nothing tints it
    vShade = aShade.rgb * aShade.rgb * pow(iColour.rgb, vec3(2.2));
    vColour = vec4(colour.rgb, iColour.a);
    vMetal = colour.a;
    vStone = float(kind == Stone);
    vTurn = transpose(mat3(normalize(iRow0.xyz), normalize(iRow1.xyz), normalize(iRow2.xyz)));
    vOutline = iPower.w * 255.0 / 8.0;
    vGlow = glow;
    vec3 toEye = uEye.xyz - vec3(iRow0.w, iRow1.w, iRow2.w);
    float needed = smoothstep(35.0, 75.0, length(toEye)) * smoothstep(0.2, 0.7, normalize(toEye).y);  // from afar and from above
    vHighlight = vec4(pow(iHighlight.rgb, vec3(2.2)), iHighlight.a * mix(0.15, 1.0, needed));
    gl_Position = uToScreen * vec4(vWorld, 1);
#endif
}
#else
in vec3 vWorld, vPlace;
centroid in vec3 vNormal, vShade;
flat in vec4 vColour, vGlow, vHighlight;
flat in float vMetal, vOutline, vStone;
flat in mat3 vTurn;
#ifdef SHADOW
void main() {}
#else
layout(location = 0) out vec4 oColour;
uniform samplerCube uSky, uBlurredSky;
uniform sampler2DShadow uShadow;

// How much of the light from there comes back to the eye, for a surface of this roughness.
vec3 gloss(vec3 n, vec3 eye, vec3 light, vec3 mirror, float rough) {
    vec3 h = normalize(light + eye);
    float nl = max(dot(n, light), 0.0), ne = clamp(dot(n, eye), 1e-3, 1.0), nh = clamp(dot(n, h), 0.0, 1.0);
    float a = rough * rough, a2 = a * a, d = nh * nh * (a2 - 1.0) + 1.0, k = a * 0.5;
    vec3 f = mirror + (1.0 - mirror) * pow(1.0 - clamp(dot(h, eye), 0.0, 1.0), 5.0);  // above 1 by a rounding: a black dot
    return f * (a2 / (pi * d * d)) / (4.0 * (nl * (1.0 - k) + k) * (ne * (1.0 - k) + k));
}

#ifdef FINE
// How much of the sun comes here: 0 in the shadow of something.
float sunshine(vec3 n) {
    float depth = 1.0 / gl_FragCoord.w, size = uShadowReach.w;
    if (depth > uShadowReach.z) return 1.0;
    int i = depth < uShadowReach.x ? 0 : depth < uShadowReach.y ? 1 : 2;
    float pixel = 2.0 * size / length(vec3(uToShadow[i][0].x, uToShadow[i][1].x, uToShadow[i][2].x));
    vec3 at = (uToShadow[i] * vec4(vWorld + n * pixel * (2.0 + 6.0 * square(1.0 - max(dot(n, uSunFrom.xyz), 0.0))), 1)).xyz * 0.5 + 0.5;
    float light = 0.0;
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) light += texture(uShadow, vec3((at.x + float(x) * size + float(i)) / 3.0, at.y + float(y) * size, at.z));
    return light / 9.0;
}

// The normal of rough stone: that of the surface, bent by how the grain rises to each side.
vec3 roughened(vec3 n, float grain, float strength) {
    const float small = 0.05;
    vec3 p = vPlace * 1.3, rise;
    for (int i = 0; i < 3; ++i) rise[i] = clouds(p + vec3(i == 0, i == 1, i == 2) * small) - grain;
    rise = vTurn * rise / small * strength;
    return normalize(n - (rise - n * dot(rise, n)));
}
#endif

// Light that comes with the eye, while the sun shines. Dark paint gets most of it, and what slopes away takes the highlight's colour.
vec3 highlighted(vec3 albedo, vec3 n, vec3 eye) {
    float facing = clamp(dot(n, eye), 0.0, 1.0), bright = max(vColour.r, max(vColour.g, vColour.b));
    vec3 fill = albedo * (0.5 / (0.055 + bright)) * facing * (0.55 + 0.6 * max(dot(n, uSunFrom.xyz), 0.0));
    vec3 edge = vHighlight.rgb * (1.0 - smoothstep(0.1, 0.55, facing));
    return (fill + edge) * vHighlight.a * min(uSunLight.g / 3.0, 1.0);
}

// What lies deep in the haze is little more than a shadow in the sky behind it.
vec3 hazed(vec3 c, vec3 eye) {
    float clear = exp(-max(uHaze.x - vWorld.y, 0.0) * uHaze.y);
    vec3 behind = veiled(texture(uBlurredSky, mat3(uToSky) * -eye).rgb, -eye);
    vec3 tint = mix(uAmbient.rgb / max(uAmbient.r, max(uAmbient.g, max(uAmbient.b, 1e-4))), vec3(1), clear);
    return mix(behind * 0.6 + uAmbient.rgb * 0.2, c * tint, mix(0.16, 1.0, clear));
}

void main() {
    if (vColour.a < 0.999 && hash(vec3(gl_FragCoord.xy, 1)) >= vColour.a) discard;
    float metal = vMetal, rough = vGlow.a;
    vec3 albedo = vColour.rgb * clamp(vShade, 0.0, 1.0);  // on a triangle like a hair it is a guess
    vec3 n = normalize(vNormal), eye = normalize(uEye.xyz - vWorld), sun = uSunFrom.xyz;
    float shine = 1.0;
#ifdef FINE
    shine = sunshine(n);
    // Close by, stone is rough and metal has been used.
    float near = clamp(2.0 - length(fwidth(vPlace)) * 14.0, 0.0, 1.0);
    float grain = clouds(vPlace * (vStone > 0.5 ? vec3(1.3) : vec3(2.6, 2.6, 0.9)));
    if (vStone > 0.5) n = roughened(n, grain, near * 0.55);
    albedo *= 1.0 + (grain - 0.5) * near * (vStone > 0.5 ? 0.9 : 0.35);
    rough = clamp(rough + (grain - 0.5) * near * 0.5, 0.2, 1.0);
#endif
    vec3 mirror = mix(vec3(0.04), albedo, metal), matt = albedo * (1.0 - metal);
    float away = pow(1.0 - clamp(dot(n, eye), 0.0, 1.0), 2.0);

    vec3 c = (matt / pi + gloss(n, eye, sun, mirror, rough)) * max(dot(n, sun), 0.0) * shine * uSunLight.rgb;
    vec3 sheen = mirror + (max(vec3(1.0 - rough), mirror) - mirror) * away * away * sqrt(away);
    c += matt * (uAmbient.rgb + textureLod(uSky, n, 7.0).rgb) + sheen * textureLod(uSky, reflect(-eye, n), 2.0 + rough * 5.0).rgb;
    c += (matt + mirror * 2.0) * uRimLight.rgb * max(dot(n, uRimFrom.xyz), 0.0) * (0.25 + away);
    for (int i = 0; i < int(uRange.z); ++i) {  // muzzle flashes, explosions
        vec3 to = uLampAt[i].xyz - vWorld;
        float far = length(to), fall = max(1.0 - far / uLampAt[i].w, 0.0);
        c += (matt + mirror) * uLampLight[i].rgb * fall * fall * clamp(dot(n, to / far) * 0.75 + 0.25, 0.0, 1.0);
    }
    c = hazed(c + highlighted(albedo, n, eye) + vGlow.rgb, eye);
    c = mix(c, uFog.rgb, 1.0 - exp(-length(uEye.xyz - vWorld) * uFog.w));
    oColour = vec4(limited(c), 1.0 - vOutline);
}
#endif
#endif
