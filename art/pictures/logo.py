"""The title: five letters standing on the ice, a lamp in the first, a crack under the middle one."""
import os
from paint import *

LETTERS = (('M31 6 C50 6 56 15 56 34 V66 C56 85 50 94 31 94 C12 94 6 85 6 66 V34 C6 15 12 6 31 6Z', 62), ('M6 100 V6 H29 C47 6 54 15 54 30 C54 45 47 54 29 54 H6 M31 54 L58.5 107', 60),
           ('M2 -12 L31 87 L60 -12', 62), ('M6 0 V100', 12), ('M6 0 V100 M60.500 -7 L9 58 M23 40 L63 109', 60))
GAP = 42
WIDE = sum(w for _, w in LETTERS) + GAP * 4
CRACK = 'M237 99 L233 113 L241 122 L235 136 L239 148 M233 113 L212 119 L200 130 L168 136 M241 122 L266 127 L280 138 L320 143 M212 119 L188 117 M266 127 L292 123'


def letters(colour, width=11.5):
    x, s = 0, ''
    for d, w in LETTERS: s += group(f'<path d="{d}" fill="none" stroke="{colour}" stroke-width="{width}" stroke-miterlimit="12"/>', x); x += w + GAP
    return clip(f'M-20 0 H{WIDE+20} V100 H-20Z', s)


def title(chinese):
    d, ice = gradient([(0, '#9fd4ee', 0), (.15, '#9fd4ee', .9), (.85, '#9fd4ee', .9), (1, '#9fd4ee', 0)], x2=1, y2=0)
    fade, mask = gradient([(0, '#fff', 0), (.6, '#fff', .04), (1, '#fff', .42)])
    mirror = f'{fade}<mask id="m"><rect x="-40" y="0" width="{WIDE+80}" height="100" fill="{mask}"/></mask><g transform="translate(0 207) scale(1 -1)"><g mask="url(#m)">{letters("#9fd4ee")}</g></g>'
    o = blur(mirror, 1.1) + d + f'<rect x="-30" y="102.6" width="{WIDE+60}" height="1.6" fill="{ice}"/>' + letters('#eaf2f8')
    o += blur(line(CRACK, '#bfeaff', 3.4), 3) + line(CRACK, '#eafaff', 1.5, 1, 'butt') + glow(31, 50, 46, '#ffffff', .9)
    if chinese: o += f'<text x="{WIDE}" y="134" text-anchor="end" font-family="Noto Sans CJK SC" font-size="21" letter-spacing="9" fill="#9db0c1">奥维克</text>'
    return o + '<circle cx="31" cy="50" r="7.500" fill="#fff"/>'


def mark():
    """The sign of the program."""
    d, ref = gradient([(0, '#26506a'), (.68, '#12293a'), (.69, '#0a1620'), (1, '#070d14')])
    o = f'{d}<path d="M0 0 H128 V104 L104 128 H0Z" fill="{ref}"/>' + fill('M0 87.500 H128 V89.500 H0Z', '#bfeaff', .8)
    o += '<path d="M64 18 C86 18 93 28 93 47 V58 C93 77 86 87 64 87 C42 87 35 77 35 58 V47 C35 28 42 18 64 18Z" fill="none" stroke="#eaf2f8" stroke-width="13"/>' + glow(64, 52, 44, '#ffffff', 1) + '<circle cx="64" cy="52" r="9" fill="#fff"/>'
    return o + line('M64 90 L60 100 L68 107 L63 122 M60 100 L40 104 L28 113 M68 107 L88 109 L106 117', '#eafaff', 2.6, 1, 'butt')


def build():
    os.makedirs(f'{IMAGES}/Logo', exist_ok=True)
    w, h = 800, round(800 * 180 / (WIDE + 80))
    frame = lambda inner: f'<svg xmlns="http://www.w3.org/2000/svg" width="{w}" height="{h}" viewBox="-40 -16 {WIDE+80} 180">{inner}</svg>'
    for name, chinese in (('logo', False), ('logo_zh_cn', True)): surface(frame(title(chinese)), w, h).write_to_png(f'{IMAGES}/Logo/{name}.png')
    surface(f'<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128" viewBox="0 0 128 128">{mark()}</svg>', 128, 128).write_to_png(f'{IMAGES}/Logo/mark.png')


if __name__ == '__main__': build()
