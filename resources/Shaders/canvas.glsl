// The interface: masks, pictures and letters from two pages, all in one call. Colours are premultiplied.
#ifdef VERTEX
layout(location = 0) in vec2 aPosition;  // in pixels, from the top left
layout(location = 1) in vec2 aTexel;
layout(location = 2) in vec4 aColour;
layout(location = 3) in vec2 aKind;      // and how soft the edge of a letter is
out vec2 vTexel, vKind;
out vec4 vColour;
uniform vec2 uScreen;
uniform float uPageSize;

void main() {
    vTexel = aTexel / uPageSize;
    vColour = aColour;
    vKind = aKind;
    gl_Position = vec4(aPosition / uScreen * vec2(2, -2) + vec2(-1, 1), 0, 1);
}
#else
in vec2 vTexel, vKind;
in vec4 vColour;
layout(location = 0) out vec4 oColour;
uniform sampler2D uSource, uSecond;

void main() {
    float mask = texture(uSource, vTexel).r;
    vec4 picture = texture(uSecond, vTexel);
    if (vKind.x < 0.5) {
        oColour = vColour * mask;
    } else if (vKind.x < 1.5) {
        oColour = picture * vColour;
    } else {  // letters are stored as the distance to their edge, which becomes cover over one pixel of the screen
        float inside = mask - 0.5, ink = clamp(inside / (2.0 * vKind.y) + 0.53, 0.0, 1.0);
        float halo = vKind.x > 2.5 ? smoothstep(-0.5, 0.1, inside) * 0.75 : 0.0;
        oColour = vec4(vColour.rgb * ink, max(ink, halo) * vColour.a);
    }
}
#endif
