"""The cast: Characters/avatar_*.png, 512 x 512. One function a person; a mood changes the face and how the head is held."""
import os, sys
from faces import *

W = 512
INK = '#0a1018'


# --- quiet places behind them -------------------------------------------------------------------------------------
SCENERY = [True]                                      # False: the person alone, for the key art


def place(paint): return lambda *a, **k: paint(*a, **k) if SCENERY[0] else ''


@place
def ground(top, bottom, warm=None, at=(470, 120)):
    d, ref = gradient([(0, top), (1, bottom)])
    return d + f'<rect width="512" height="512" fill="{ref}"/>' + (glow(*at, 330, warm, .55) if warm else '')


@place
def bridge(top='#2b5875', bottom='#0d1a27', rule='#9fd4ee'):
    o = ground(top, bottom, mix(top, '#ffffff', .35))
    o += fill('M-20 -20 H532 V96 L300 66 L-20 118Z', bottom, .55) + ''.join(line(f'M{x} 60 L{x-70} 400', bottom, 13, .5) for x in (90, 300, 520))
    o += ''.join(f'<circle cx="{x}" cy="{y}" r="{r}" fill="#fff" opacity=".5"/>' for x, y, r in ((40, 190, 2), (130, 150, 1.5), (160, 260, 2), (395, 130, 2), (450, 230, 1.5), (480, 300, 2), (350, 190, 1.4), (20, 300, 1.5)))
    return o + fill('M-10 372 L522 330 V522 H-10Z', bottom, .75) + ''.join(f'<rect x="{x}" y="{y}" width="16" height="5" fill="{rule}" opacity="{a}"/>' for x, y, a in ((24, 392, .5), (48, 390, .25), (72, 388, .4), (430, 358, .5), (454, 356, .3)))


@place
def galley(top='#5a4534', bottom='#1a1410'):
    o = ground(top, bottom, '#ffcf7a', (440, 70))
    o += fill('M0 150 H512 V162 H0Z', bottom, .7) + fill('M0 322 H512 V332 H0Z', bottom, .6)
    for x, h, w in ((18, 46, 40), (70, 30, 30), (112, 58, 26), (398, 40, 34), (444, 62, 44)): o += fill(f'M{x} 150 v{-h} q{w/2} -10 {w} 0 v{h}Z', bottom, .5)
    return o + ''.join(line(f'M{x} 162 v{h}', bottom, 5, .6) + f'<circle cx="{x}" cy="{172+h}" r="14" fill="{bottom}" opacity=".55"/>' for x, h in ((44, 26), (92, 42), (420, 30), (474, 44)))


@place
def window(top, bottom, pane='#ffc65a', x=352, y=84):
    o = ground(top, bottom, pane, (x + 60, y + 70))
    o += fill(f'M{x} {y} h130 v150 h-130Z', pane, .8) + fill(f'M{x+60} {y} h9 v150 h-9Z M{x} {y+68} h130 v9 h-130Z', bottom)
    return o + line('M-10 70 Q150 130 340 60', bottom, 4, .8) + ''.join(fill(f'M{a} {b} l34 4 -3 50 -32 -5Z', mix(top, '#ffffff', .12), .8) for a, b in ((36, 88), (96, 101), (160, 104), (226, 94)))


@place
def yard(top='#54372c', bottom='#150f10', hot='#ff8b42'):
    o = ground(top, bottom, hot, (500, 330))
    o += ''.join(line(f'M{x} 540 C{x-30} 330 {x+20} 160 {x+170} 40', bottom, 17, .6) for x in range(-110, 520, 95))
    return o + line('M-10 200 L530 110 M-10 340 L530 270', bottom, 9, .55) + ''.join(f'<circle cx="{x}" cy="{y}" r="{r}" fill="{hot}"/>' for x, y, r in ((448, 240, 3), (478, 205, 2), (430, 300, 2), (492, 260, 3), (466, 170, 2)))


@place
def ice(top='#16293a', bottom='#0a1119', lamps=((60, 330), (120, 322), (452, 326))):
    o = ground(top, bottom) + fill('M0 322 L512 322 V512 H0Z', mix(top, '#9fd4ee', .16), .5)
    o += line('M0 380 L110 352 190 378 M512 350 L420 372 350 340 M110 352 L96 322', '#bfe4f5', 2, .3)
    return o + ''.join(glow(x, y, 34, '#ffffff', .9) for x, y in lamps)


@place
def arches(top='#5b4326', bottom='#171009'):
    return ground(top, bottom, '#ffce8a') + ''.join(fill(f'M{x} 520 V190 a62 76 0 0 1 124 0 V520 h-18 V194 a44 58 0 0 0 -88 0 V520Z', bottom, .55) for x in (-50, 92, 296, 434)) + fill('M0 60 H512 V72 H0Z', bottom, .5)


@place
def curtain(top='#6a2638', bottom='#17090f'):
    return ground(top, bottom, '#ff9a7a', (460, 90)) + ''.join(fill(f'M{x} -10 Q{x+26} 250 {x-8} 522 H{x+32} Q{x+58} 250 {x+30} -10Z', bottom, .35) for x in range(-30, 520, 74))


def H(x, y, scale, tilt, inner): return group(inner, x, y, scale, tilt)


def coat(tones, left=20, right=492, top=392, slope=60, neck=70, mid=256, inner='', a=9, b=44):
    return lit(smooth([(left - 40, 560, 1), (left, top + slope * 1.5), (mid - neck - 46, top + slope * .35), (mid - neck, top - 8, 1), (mid + neck, top - 8, 1), (mid + neck + 46, top + slope * .35), (right, top + slope * 1.5), (right + 40, 560, 1)], tension=.8), *tones, a=a, b=b, inner=inner)


GREY, NAVY, TEAL = ('#3c4856', '#7f909f', '#dfe9ee'), ('#0f1a26', '#26394c', '#6f93ad'), ('#10242b', '#23505a', '#69a9ac')
BLACK, OCHRE, BRONZE = ('#0b0c11', '#1d1f29', '#5d6474'), ('#38240f', '#92622a', '#eaa94c'), ('#2c1c10', '#7c5328', '#dea25a')
COPPER = ('#42160f', '#98351d', '#ee7a3c')
WHITE = ('#69737f', '#b3bdc3', '#f6f6f0')


# --- the seven who speak most ---------------------------------------------------------------------------------------
def castellane(mood):
    """Ruled, symmetrical, chin up. The only loose thing is a strand of hair, on a bad day."""
    face = dict(calm=dict(mouth='firm', brow=.35, lid=.42), strained=dict(mouth='teeth', brow=1.5, lid=.1, look=.2), hurt=dict(mouth='flat', brow=-1, closed=True, lift=3))[mood]
    o = bridge('#3d6a85', '#101d2a') + coat(GREY, 34, 478, 396, 44, 62)
    o += ''.join(line(f'M{x} 470 V520', '#3c4856', 3, .7) for x in range(60, 470, 26))
    o += lit('M158 424 L176 350 Q256 384 336 350 L354 424 L268 500 H244Z', *GREY, a=7, b=70) + line('M256 378 V500', '#3c4856', 4) + fill('M300 388 L340 372 L344 384 L303 401Z', '#74d2f6') + fill('M212 388 L172 372 L168 384 L209 401Z', '#2c6f8e')
    cap = lit('M-84 -50 L-96 -132 Q0 -176 96 -132 L84 -50 Q0 -82 -84 -50Z', *GREY, a=9, b=78)
    cap += lit('M-85 -46 L-88 -78 Q0 -112 88 -78 L85 -46 Q0 -78 -85 -46Z', '#16222f', '#203447', '#37566c', a=7, b=60) + fill('M-13 -122 L0 -136 L13 -122 L0 -98Z', '#74d2f6') + glow(0, -116, 40, '#74d2f6', .7)
    cap += lit('M-80 -52 Q0 -88 80 -52 Q56 -30 0 -32 Q-56 -30 -80 -52Z', '#0c141d', '#16222f', '#7f98a8', a=5, b=50)
    hair = lit(S((-70, -60), -80, -20, -76, 26, (-62, 40), (-60, -20)), *WHITE, a=4, b=8) + lit(S((70, -60), 82, -20, 78, 26, (63, 44), (60, -20)), *WHITE, a=4, b=14)
    loose = line('M52 -42 Q74 4 56 48', '#f6f6f0', 4) if mood != 'calm' else ''
    return o + H(256, 238, 1.3, 0, head(0, 'pale', jaw=47, chin=15, long=106, age=.5, thick=6, brows='#6c7078', eyes='#20506a', eye=1.12, nose=.95, lips='#8c4a4c', wide=69, **face) + hair + cap + loose)


def dupuis(mood):
    """A big old man who has learned to look down."""
    face = dict(calm=dict(brow=-.5, lid=.45, look=-.2), strained=dict(brow=-1.3, lid=.1, lift=4, look=.5), glad=dict(brow=-.3, closed=True, lift=5))[mood]
    tilt, y = dict(calm=(-7, 232), strained=(-2, 224), glad=(4, 222))[mood]
    o = galley() + lit(S((-40, 560), -20, 440, 90, 372, 200, 346, 330, 350, 430, 380, 530, 450, (560, 560)), *NAVY, a=10, b=60)
    o += lit(S((120, 350), 250, 430, (386, 352), 402, 410, 300, 468, 180, 462, 104, 398), '#5b2f0c', '#b8691d', '#ffb648', a=8, b=40) + line('M150 408 Q250 476 372 402', '#5b2f0c', 4, .6)
    fringe = lit(S((72, -52), 92, -30, 90, 20, (70, 36), 62, -10), *WHITE, a=5, b=20)
    beard = lit(S((-64, 22), -78, 70, -66, 130, -30, 186, 14, 192, 58, 150, 84, 84, (78, 6), (60, 8), 50, 40, (22, 44), -14, 36, (-44, 44), -56, 36), *WHITE, a=9, b=62)
    beard += line('M-34 100 Q-26 140 -12 168 M6 104 Q12 140 10 176 M40 84 Q46 116 38 146', WHITE[0], 3, .5)
    tache = halved(S((-12, 42), -42, 50, -66, 78, -40, 80, (-12, 66), 24, 82, 56, 74, 30, 50), *WHITE, -14)
    brows = lit(S((-52, -20), -32, -36, (-18, -20), -34, -22), *WHITE, a=3, b=14) + lit(S((0, -20), 20, -38, (48, -18), 22, -22), *WHITE, a=3, b=20)
    rise = dict(calm=0, strained=-8, glad=-6)[mood]
    return o + H(250, y, 1.24, tilt, fringe + head(-.5, 'fair', jaw=60, chin=24, age=1, wide=76, nose=1.35, hook=.5, thick=1, **face) + beard + (fill(S(-22, 74, -6, 70, 10, 74, -4, 84), '#5a2a28') if mood != 'calm' else '') + tache + group(brows, 0, rise))


def lily(mood):
    """Copper hair cut with a tool, a white lamp on her strap, eyes that do not leave you."""
    face = dict(calm=dict(mouth='flat', brow=.45, lid=.25), strained=dict(mouth='open', brow=1.2, lid=.15), hurt=dict(mouth='down', brow=-1, lid=.45, look=-.5))[mood]
    tilt, y = dict(calm=(-3, 234), strained=(4, 228), hurt=(9, 244))[mood]
    o = bridge('#2c5c66', '#0c1a20', '#ffb27a') + coat(TEAL, 62, 452, 412, 58, 54, 250)
    o += lit('M166 430 L190 366 Q254 414 312 366 L336 430 L254 486Z', *TEAL, a=7, b=60) + lit('M352 410 L382 424 L342 530 H300Z', '#1b1310', '#3c2a20', '#8a5f40', a=6, b=22)
    o += glow(362, 456, 84, '#ffffff', .95) + '<circle cx="362" cy="456" r="12" fill="#fff"/>'
    back = lit(S((-20, -120), -84, -92, -100, -20, -96, 50, (-82, 78), (-34, 60), 30, -40), *COPPER, a=8, b=44)
    top = lit(S((-86, 26), -98, -50, -66, -118, 4, -140, 62, -118, 84, -66, (80, -20), 66, -52, (54, -70), 30, -52, (-14, -40), -38, -40, (-52, -22), (-60, 40)), *COPPER, a=8, b=62)
    top += line('M-8 -128 Q-50 -104 -58 -44 M18 -130 Q-14 -100 -22 -48', COPPER[0], 3, .5) + lit(S((10, -130), -6, -162, 20, -178, 44, -160, (34, -126)), *COPPER, a=6, b=22) + line('M2 -134 L40 -130', '#74d2f6', 7)
    return o + H(250, y, 1.28, tilt, back + head(.55, 'fair', jaw=46, chin=14, long=98, wide=69, thick=7, brows='#6b2413', freckles=True, eyes='#2d5a4c', eye=1.12, nose=.85, **face) + top)


def maxim(mood):
    """Broad as a door, a knitted cap, a moustache that has heard everything."""
    face = dict(calm=dict(brow=-.15, lid=.35), strained=dict(brow=1.4, lid=.35), hurt=dict(brow=-1.5, lid=.5, look=-.5, lift=3))[mood]
    tilt, y = dict(calm=(0, 244), strained=(4, 240), hurt=(10, 256))[mood]
    wool = ('#4a2a0d', '#b06a1c', '#f7b84a')
    o = window('#4a3520', '#15100c') + lit(S((-60, 560), -10, 420, 110, 366, 256, 350, 400, 366, 510, 420, (570, 560)), '#231b1b', '#4c3c36', '#a08166', a=10, b=70)
    o += lit(S((138, 352), 180, 440, 250, 530, (180, 560), 96, 470, 92, 390), '#1b1515', '#3b2f2b', '#7c6350', a=7, b=26) + lit(S((378, 352), 340, 440, 262, 530, (340, 560), 424, 470, 424, 390), '#2b2220', '#57453a', '#b08d6c', a=8, b=36)
    cap = lit(S((-84, -44), -92, -96, -54, -146, 0, -156, 56, -146, 92, -96, (86, -42)), *wool, a=10, b=66) + lit(S((-88, -34), -92, -66, 0, -84, 92, -66, (88, -32), 0, -54), *wool, a=8, b=74)
    cap += ''.join(line(f'M{x} {-70+abs(x)*.16:.0f} l2 20', wool[0], 3, .55) for x in range(-78, 84, 13))
    tache = halved(S((8, 44), -22, 48, -46, 74, (-50, 98), -24, 88, (8, 76), 36, 88, (60, 96), 58, 72, 36, 48), '#6a6460', '#b3aca2', '#f4eee2', -4)
    stubble = clip(S(-70, 30, -62, 70, -10, 106, 56, 74, 74, 24, 40, 60, -40, 60), fill('M-90 20 H90 V110 H-90Z', '#3e3a3c', .22))
    side = fill(S((-80, -40), -64, -36, -66, 20, -78, 22), '#57524f')
    return o + H(252, y, 1.3, tilt, head(.25, 'tan', jaw=66, chin=30, long=100, wide=78, cheek=.8, age=.85, nose=1.3, eye=1.1, thick=10, brows='#5d5654', mouth='firm', **face) + side + stubble + tache + cap)


def mars(mood):
    """Her brother: the same copper, uncombed. Already leaning into the next thing."""
    face = dict(calm=dict(mouth='flat', brow=.2, lid=.15, look=.5), strained=dict(mouth='teeth', brow=1.3, lid=.2), glad=dict(mouth='grin', brow=-.5, lid=.2, lift=3))[mood]
    tilt, x = dict(calm=(9, 276), strained=(13, 284), glad=(5, 270))[mood]
    o = ground('#4b3a34', '#151012', '#ffb24a', (470, 90)) + ''.join(f'<circle cx="256" cy="220" r="{r}" fill="none" stroke="#151012" stroke-width="{w}" opacity=".55"/>' for r, w in ((300, 40), (236, 12))) + ''.join(fill(f'M{256+236*math.cos(a):.0f} {220+236*math.sin(a):.0f} m-7 0 h14 v14 h-14Z', '#c98a4a', .5) for a in (2.6, 3.1, 3.6, 4.1, 4.7, 5.3))
    o += lit(S((-30, 560), 30, 446, 130, 400, 250, 380, 380, 386, 470, 420, (540, 560)), *OCHRE, a=9, b=54) + fill('M60 470 l74 -30 22 52 -74 32Z', '#5a6a70') + line('M60 470 l74 -30 22 52', '#eaa94c', 3, .8, more='stroke-dasharray="8 7"')
    o += lit(S((156, 392), 200, 352, 272, 344, 350, 356, (388, 388), 350, 428, 268, 438, 190, 424), '#39424c', '#6f7f8c', '#d7e3ea', a=8, b=40)
    curls = [(-78, -34, 26), (-84, -74, 28), (-58, -110, 31), (-18, -132, 33), (28, -134, 32), (64, -108, 29), (80, -72, 22), (-34, -86, 30), (8, -98, 30), (44, -86, 24), (-66, 0, 18)]
    mop = ''.join(lit(f'M{cx-r} {cy} a{r} {r} 0 1 0 {2*r} 0 a{r} {r} 0 1 0 {-2*r} 0Z', *COPPER, a=7, b=r * .95) for cx, cy, r in curls)
    phone = lit('M-92 -26 h24 q10 24 0 54 h-24 q-14 -24 0 -54Z', '#171b22', '#2b333d', '#5f7382', a=5, b=16) + line('M-80 -26 Q-84 -150 10 -160 Q76 -158 92 -88', '#2b333d', 9) + line('M-80 28 Q-70 82 -8 92', '#5f7382', 5) + '<circle cx="-2" cy="92" r="8" fill="#2b333d"/>'
    plaster = group(fill('M-17 -5 h34 v11 h-34Z', '#f3e3c8') + fill('M-5 -5 h10 v11 h-10Z', '#d9bf98'), 18, 16, 1, -8)
    return o + H(x, 236, 1.22, tilt, head(.4, 'fair', jaw=53, chin=19, long=100, thick=8, brows='#6b2413', freckles=True, eyes='#2d5a4c', eye=1.1, **face) + plaster + mop + phone)


def fletcher(mood):
    """All collar and promises; the eyes are on the door."""
    face = dict(calm=dict(mouth='smirk', brow=.3, lid=.3, look=.75), strained=dict(mouth='open', brow=-1, lid=0, look=-.9, lift=5), glad=dict(mouth='grin', brow=-.2, lid=.35, look=.2, lift=3))[mood]
    tilt = dict(calm=-5, strained=-12, glad=3)[mood]
    o = ground('#24403a', '#0a1012', '#58c08a', (500, 60)) + fill('M372 40 H470 V512 H372Z', '#0a1012', .6) + fill('M384 54 H470 V512 H384Z', '#3f7a5e', .45) + '<circle cx="398" cy="300" r="6" fill="#a9e8c4" opacity=".7"/>'
    o += lit('M40 560 L60 420 L150 380 L360 380 L452 420 L480 560Z', *BLACK, a=8, b=60)
    collar = lit(S((150, 560), 84, 430, 58, 330, (72, 232), 132, 300, 196, 390, (250, 540)), *BLACK, a=7, b=40)
    collar += lit(S((236, 560), 300, 420, 356, 320, (432, 176), 452, 290, 440, 420, (420, 560)), '#07331f', '#0f8f46', '#6be79c', a=9, b=60) + lit(S((330, 560), 400, 400, 426, 300, (432, 176), 474, 290, 482, 420, (470, 560)), *BLACK, a=7, b=26)
    locks = ('#0d0c12', '#22202b', '#6b6a7c')
    back = lit(S((0, -128), 70, -116, 100, -50, 96, 20, 112, 84, 92, 120, (58, 90), 50, -20), *locks, a=8, b=38)
    top = lit(S((-70, -34), -80, -84, -46, -136, 22, -150, 84, -116, 104, -50, 94, 8, (72, 40), 58, 8, 56, -40, (34, -88), 4, -84, (-18, -62), -34, -86, (-58, -62)), *locks, a=8, b=66)
    top += lit(S((-18, -64), -8, -104, 34, -118, 76, -92, (100, -40), 66, -82, 30, -96, (4, -84)), '#8e8f98', '#c6c8cc', '#ffffff', a=4, b=24) + line('M-40 -100 Q0 -140 60 -120', locks[2], 2.5, .5)
    beard = lit(S((-46, 50), -24, 50, (-18, 56), (-2, 50), 12, 62, (2, 60), -18, 62, (-40, 62)), *locks, a=3, b=14) + lit(S((-34, 80), -18, 76, (-4, 82), -8, 116, (-30, 146), -36, 110), *locks, a=4, b=16)
    ring = '<circle cx="78" cy="40" r="9" fill="none" stroke="#8df0b6" stroke-width="5"/>'
    return o + H(236, 236, 1.2, tilt, back + head(-.6, 'tan', jaw=49, chin=14, long=104, wide=69, hook=1, nose=1.1, age=.35, thick=6, wide_mouth=1.15, **face) + beard + top + ring) + collar


def odd(mood):
    """Ears, a hand-me-down jacket, a question."""
    face = dict(calm=dict(mouth='flat', brow=-1.1, lid=.05), strained=dict(mouth='open', brow=-1.7, lid=-.15, lift=5), glad=dict(mouth='grin', brow=-.7, lid=.15, lift=6))[mood]
    tilt, y = dict(calm=(-8, 262), strained=(5, 256), glad=(-4, 252))[mood]
    knit = ('#0d3a28', '#1c7a4c', '#6fdd9c')
    o = ground('#33424e', '#0e1319', '#9fc4d8', (460, 110)) + ''.join(fill(f'M{x} {y} h74 v58 h-74Z', '#0e1319', .5) for x, y in ((10, 200), (92, 260), (10, 268), (420, 214), (440, 282), (366, 282)))
    o += lit(S((20, 560), 40, 470, 110, 430, 196, 416, 320, 416, 410, 432, 480, 474, (500, 560)), '#241a15', '#5b4030', '#b88a63', a=9, b=52)
    o += lit(S((160, 430), 200, 394, 258, 408, 316, 392, (360, 430), 322, 474, 256, 488, 194, 474), '#3c2a20', '#7c5b42', '#dcb488', a=7, b=46) + line('M256 484 V540', '#241a15', 6)
    ears = lit(S((-62, -22), -92, -44, -112, -18, -98, 20, (-66, 28)), *SKINS['fair'][:3], a=10, b=20) + lit(S((62, -22), 94, -44, 112, -18, 98, 20, (64, 28)), *SKINS['fair'][:3], a=12, b=34) + fill(S(78, -16, 92, -22, 98, -6, 88, 8), '#a4564a', .6)
    cap = lit(S((-76, -40), -86, -96, -48, -144, 0, -152, 50, -144, 86, -96, (78, -38), 0, -66), *knit, a=9, b=62) + lit(S((-78, -58), -66, -60, (-60, -38), -70, 20, -86, 48, -100, 20), *knit, a=6, b=14) + lit(S((62, -40), 80, -60, 100, 20, 90, 50, 74, 20), *knit, a=6, b=20)
    cap += ''.join(line(f'M{x} {-66+abs(x)*.18:.0f} L{x*.8:.0f} {-122+abs(x)*.4:.0f}', knit[0], 3, .45) for x in range(-64, 72, 16)) + line('M-86 46 q-4 30 4 46 M88 48 q8 26 0 44', '#6fdd9c', 4) + lit('M-22 -158 a22 22 0 1 0 44 0 a22 22 0 1 0 -44 0Z', *knit, a=6, b=24)
    return o + H(250, y, 1.14, tilt, ears + head(.2, 'fair', jaw=42, chin=13, long=100, wide=68, eye=1.28, thick=6, brows='#5a3a22', ear=False, eyes='#46361f', nose=1.15, **face) + cap)


# --- and the others ----------------------------------------------------------------------------------------------------
def vaal(_):
    """Profile, hood, eyeglass: a falcon that can add."""
    s, m, l, warm = SKINS['pale']
    o = arches() + lit(S((-30, 560), 10, 450, 110, 402, 250, 384, 360, 404, 440, 450, (470, 560)), *BRONZE, a=9, b=70) + lit(S((120, 402), 200, 350, 300, 352, (352, 398), 300, 452, 210, 456), '#17100c', '#3a2819', '#8d6238', a=8, b=40)
    high = lit(S((96, 430), 110, 340, 150, 322, 230, 372, 296, 360, (322, 392), 300, 470, 190, 486), '#2c1c10', '#5c3c1e', '#c08a4c', a=8, b=50)
    face = smooth([(-40, -110, 1), (36, -98), (58, -58), (58, -24, 1), (55, -10), (76, 14), (92, 34, 1), (88, 42), (66, 46, 1), (70, 56), (62, 63, 1), (68, 72), (60, 80, 1), (62, 98), (44, 110), (0, 92), (-34, 66, 1), (-40, 150, 1), (-90, 150, 1), (-80, -40)])
    p = fill(face, l) + clip(face, fill(smooth([(40, -130, 1), (34, -30), (14, 0), (26, 30), (34, 60), (18, 96), (10, 160, 1), (-140, 160, 1), (-140, -130, 1)]), m) + fill(smooth([(-6, -130, 1), (-10, -10), (-24, 40), (10, 92, 1), (60, 130, 1), (60, 170, 1), (-140, 160, 1), (-140, -130, 1)]), s))
    p += fill(S((34, -4), 44, -14, (57, -6), 46, 3), '#f5ece2') + '<circle cx="50" cy="-6" r="6" fill="#5a3a12"/>' + line('M32 -4 Q44 -17 58 -9', '#1b1218', 3.5) + fill(S((30, -24), 46, -32, (64, -18), 46, -24), '#8a6a3a') + line('M42 65 L66 62', '#2a1418', 3.5) + fill(S((74, 34), 82, 38, 72, 42), s, .7)
    hood = lit(S((64, -44), 56, -104, 10, -142, -50, -140, -96, -90, -104, -10, -86, 60, (-56, 100), (-22, 70), -18, 30, -6, -20, (14, -40)), *BRONZE, a=9, b=54)
    hood += line('M12 -40 Q-20 20 -24 68 M60 -50 Q20 -78 14 -40', '#ffd99a', 4, .9) + lit(S((-30, -136), -40, -190, -90, -214, (-112, -206), -76, -176, -60, -134), '#5a1518', '#a8323a', '#ff7a6a', a=5, b=22)
    hood += line('M36 -8 a19 19 0 1 0 38 0 a19 19 0 1 0 -38 0', '#ffd99a', 5) + fill('M38 -8 a17 17 0 1 0 34 0 a17 17 0 1 0 -34 0', '#ffe9b0', .3) + line('M38 4 Q10 50 -20 64', '#ffd99a', 2.5)
    return o + H(232, 244, 1.24, -2, p) + high + H(232, 244, 1.24, -2, hood) + fill('M108 462 q0 -30 24 -30 q24 0 24 30 l8 12 h-64Z', '#ffc868') + '<circle cx="132" cy="478" r="7" fill="#7c5328"/>'


def clear_bright(_):
    """A white bow without windows, one eye, and every lamp she has counted."""
    o = ground('#2b3947', '#0a0f15')
    o += ''.join(f'<circle cx="{14+x*22+(y%2)*11}" cy="{14+y*22}" r="{2.6 if (x*7+y*13)%5 else 4}" fill="#fff" opacity="{.16+.2*((x*5+y*3)%4==0)}"/>' for x in range(23) for y in range(23))
    white = ('#4d5967', '#a9b7c1', '#ffffff')
    o += lit('M-30 540 L40 420 L176 372 H336 L472 420 L542 540Z', *white, a=10, b=150) + lit('M182 520 L196 400 H316 L330 520Z', '#151c24', '#2a3541', '#5d7080', a=8, b=70)
    bow = lit('M256 40 L352 118 L372 250 L318 398 L256 430 L194 398 L140 250 L160 118Z', *white, a=10, b=118)
    bow += fill('M256 40 L352 118 L372 250 L318 398 L256 430Z', '#ffffff', .35) + line('M256 40 V190 M256 300 V430 M160 118 L210 196 M352 118 L302 196 M140 250 L206 262 M372 250 L306 262 M194 398 L226 320 M318 398 L286 320', '#4d5967', 4, .75)
    bow += '<circle cx="256" cy="246" r="58" fill="#0d141c"/><circle cx="256" cy="246" r="44" fill="#2a0d12"/>' + glow(256, 246, 120, '#ff4d55', .9) + '<circle cx="256" cy="246" r="17" fill="#ffd6d0"/>' + line('M256 202 V214 M256 278 V290 M212 246 H224 M288 246 H300', '#ff5a62', 4)
    o += bow
    return o + ''.join(clip(f'M0 {y} H512 V{y+h} H0Z', fill(f'M0 {y} H512 V{y+h} H0Z', '#141d27') + f'<g transform="translate({dx} 0)">{bow}</g>') for y, h, dx in ((150, 9, 26), (318, 14, -30), (338, 5, 18)))


def operator(_):
    """You see the lips and the wires. Nobody has seen the rest."""
    hair, velvet = ('#170d1c', '#3a2145', '#8d62a4'), ('#230d2c', '#5c2470', '#c676d8')
    o = ground('#43284e', '#120a18', '#d89ae8', (470, 80)) + ''.join(f'<circle cx="{18+x*34}" cy="{40+y*40}" r="6" fill="#120a18"/><circle cx="{18+x*34}" cy="{40+y*40}" r="2.6" fill="{"#ffd07a" if (x*5+y*7)%9==0 else "#6a4678"}"/>' for x in range(15) for y in range(9))
    o += line('M18 80 C40 220 90 250 86 400 M86 160 C60 260 30 300 40 480 M494 120 C450 230 500 300 452 430 M426 200 C470 260 420 330 470 470', '#b8873c', 6, .8) + ''.join(f'<rect x="{x-6}" y="{y-10}" width="12" height="20" fill="#dea25a"/>' for x, y in ((18, 80), (86, 160), (494, 120), (426, 200)))
    o += coat(velvet, 60, 452, 418, 50, 48, 250) + lit(S((150, 440), 196, 398, 252, 430, 308, 398, (356, 440), 300, 500, 206, 500), *velvet, a=8, b=50)
    back = lit(S((-60, 60), -104, 10, -122, -70, -92, -150, -20, -186, 60, -178, 112, -120, 112, -40, 92, 30, (66, 64)), *hair, a=9, b=80)
    f = head(.35, 'fair', jaw=45, chin=14, long=98, wide=68, thick=4, lid=.6, mouth='smile', lips='#a31f4c', eyes='#1a1020')
    front = lit(S((-78, -44), -92, -96, -40, -146, 20, -150, 74, -120, (88, -48), 40, -74, (-10, -96), -40, -70), *hair, a=8, b=70)
    shade = fill(S((-78, -60), 0, -92, (84, -60), 98, -6, 60, 22, 4, 16, -50, 20, -84, 0), '#0c0711', .9) + lit(S((-80, -58), 0, -88, (84, -58), 110, -10, (96, 14), 44, -2, -30, -2, (-86, 12)), '#16372a', '#2f7a58', '#a6f0c4', a=6, b=70) + line('M-80 -58 Q0 -90 84 -58', '#d8a65a', 6)
    wave = line('M-88 -60 Q-60 -130 10 -120 Q70 -118 96 -70 M-96 -96 Q-50 -160 30 -150', hair[2], 4, .5)
    set_ = line('M-78 -8 C-118 -120 -60 -200 10 -204 C80 -200 116 -130 92 -20', '#d8a65a', 7) + lit('M-98 -24 h30 v56 h-30Z', '#2c1c10', '#7c5328', '#dea25a', a=6, b=18) + line('M-82 32 Q-70 92 -12 90', '#d8a65a', 5) + lit(S((-16, 82), 8, 76, (14, 96), -10, 100), *BRONZE, a=3, b=12)
    return o + H(252, 262, 1.16, -5, back + f + front + wave + shade + set_)


def spencer(_):
    """Wears his stock. Three hats, all half price."""
    o = ground('#7a4a34', '#22130f', '#ffd07a', (440, 160)) + ''.join(fill(f'M{x} 0 H{x+52} L{x+58} 96 Q{x+29} 128 {x} 96Z', c, .75) for x, c in zip(range(-10, 530, 56), ['#b3473a', '#e8cf9e'] * 6))
    o += lit(S((-60, 560), -20, 430, 100, 380, 256, 362, 410, 380, 530, 430, (570, 560)), '#2a1a3a', '#6a3f86', '#c48fe0', a=10, b=70) + lit(S((110, 392), 256, 442, (402, 392), 420, 440, 256, 516, 92, 440), '#0e3a3c', '#1f8a84', '#7ce8d4', a=8, b=60)
    for x, y, t in ((150, 466, -8), (214, 494, 4), (330, 488, -5), (396, 452, 10)): o += group(line('M0 -26 V0', '#f3e3c8', 2) + fill('M-20 0 L0 -10 L20 0 V36 H-20Z', '#f7ecd2') + line('M-11 12 H11 M-11 22 H5', '#b3473a', 4), x, y, 1, t)
    hats = lit(S((-96, -48), -60, -72, 0, -80, 60, -72, (98, -48), 0, -54), '#3a1512', '#8c3128', '#f0705a', a=6, b=70) + lit('M-64 -66 L-60 -112 H62 L66 -66 Q0 -84 -64 -66Z', '#3a1512', '#8c3128', '#f0705a', a=8, b=56)
    hats += lit(S((-84, -108), 0, -122, (86, -108), 0, -96), '#14283a', '#2b5f86', '#86cdf2', a=6, b=60) + lit('M-54 -112 Q-54 -156 0 -156 Q56 -156 56 -112Z', '#14283a', '#2b5f86', '#86cdf2', a=8, b=50) + lit('M-40 -150 L-32 -192 H36 L42 -150Z', '#4a3a10', '#b08c26', '#ffe07a', a=7, b=36) + line('M-56 -152 H58', '#ffe07a', 9)
    spec = ''.join(f'<circle cx="{x}" cy="2" r="{r}" fill="#cfeeff" fill-opacity=".18" stroke="#ffd07a" stroke-width="5"/>' for x, r in ((-25, 23), (33, 22))) + line('M-2 0 h13', '#ffd07a', 5)
    chins = fill(S((-50, 84), 4, 116, (60, 84), 46, 122, 4, 134, -38, 122), '#9c7063')
    tache = lit(S((4, 44), -24, 46, (-46, 38), -26, 60, 4, 56, 34, 60, (56, 36), 32, 46), '#3a241a', '#6a432c', '#b88352', a=4, b=26)
    return o + H(254, 282, 1.14, 3, chins + head(.14, 'fair', jaw=74, chin=34, long=92, wide=84, cheek=1.2, age=.5, mouth='grin', wide_mouth=1.35, brow=-.5, thick=8, brows='#5a3a22', nose=1.35, lid=.2, lift=5) + tache + spec + group(hats, 0, 10, 1.22))


def mariachi(_):
    """A profile for posters, a rose, and the neck of a guitar."""
    o = curtain()
    o += group(lit('M-17 260 L-13 -70 L-26 -86 L-24 -170 H24 L26 -86 L13 -70 L17 260Z', '#2c140a', '#7a3c1a', '#e0894a', a=5, b=18) + ''.join(line(f'M-12 {y} H12', '#f3e3c8', 2, .6) for y in range(-50, 250, 26)) + ''.join(f'<circle cx="{x}" cy="{y}" r="7" fill="#f3e3c8"/>' for x in (-32, 32) for y in (-104, -128, -152)), 420, 300, 1, 20)
    o += coat(BLACK, 50, 448, 410, 50, 50, 240) + fill('M196 404 L240 470 L286 404 L270 540 H214Z', '#f4ece0') + lit('M240 440 L198 414 V466Z M240 440 L284 414 V466Z', '#5a1020', '#b02038', '#ff5a62', a=4, b=20)
    o += ''.join(f'<circle cx="{x}" cy="{y}" r="{r}" fill="{c}"/>' for x, y, r, c in ((344, 452, 26, '#8a1226'), (350, 446, 19, '#d02a40'), (354, 442, 11, '#ff6f74'))) + line('M340 478 q-6 20 4 40', '#2f7a58', 6) + ''.join(f'<circle cx="{x}" cy="{y}" r="4" fill="#dfe9ee"/>' for x, y in ((150, 446), (142, 470), (136, 494)))
    hat = lit(S((-176, -34), -150, -74, -70, -88, 20, -96, 100, -92, (170, -70), 176, -46, 100, -40, 10, -30, -90, -18), *BLACK, a=7, b=90) + lit(S((-62, -70), -44, -130, -10, -178, 28, -176, 58, -130, (70, -76), 4, -60), *BLACK, a=9, b=66)
    hat += line('M-172 -34 Q-70 -16 10 -32 Q110 -44 174 -56', '#dfe9ee', 5, .95) + line('M-62 -76 Q4 -62 70 -82', '#d02a40', 12) + ''.join(line(f'M{x} {y} v16', '#d02a40', 4) for x, y in ((-150, -28), (-122, -24), (150, -50), (126, -46)))
    tache = lit(S((22, 52), -4, 50, -22, 36, (-34, 26), -26, 50, -2, 60, (22, 58), 42, 60, 56, 48, (60, 28), 48, 40, 34, 50), *BLACK, a=2, b=30) + lit('M14 84 h14 l-7 20Z', *BLACK, a=2, b=8)
    locks = lit(S((-66, -50), -84, -20, -80, 30, (-62, 40), -58, 0), *BLACK, a=4, b=12)
    return o + H(240, 254, 1.16, -9, head(.62, 'brown', jaw=50, chin=17, long=104, wide=70, age=.35, lid=.62, brow=-.1, thick=7, lift=6, mouth='flat', nose=1.15, hook=.6) + locks + tache + hat)


def firebird(_):
    """Mask up, sparks in her hair, somebody else's shift to finish."""
    hot = ('#5a1a08', '#c9481a', '#ffb46a')
    o = yard() + lit(S((-20, 560), 0, 440, 70, 396, 190, 380, 330, 380, 440, 396, 510, 440, (530, 560)), *SKINS['deep'][:3], a=9, b=70)
    o += lit('M150 384 L190 384 L214 470 H300 L322 384 L364 384 L388 560 H120Z', '#1d1a1c', '#4a4240', '#a38a78', a=8, b=60) + line('M60 440 q50 -20 78 -6', '#ff8b42', 7, .8)
    locs = ''.join(lit(f'M{x-9} {-70+abs(x)*.2:.0f} Q{x*1.35-14:.0f} {y*.3:.0f} {x*1.25-11:.0f} {y} h22 Q{x*1.35+12:.0f} {y*.3:.0f} {x+9} {-70+abs(x)*.2:.0f}Z', '#100c10', '#2e2024', '#9a5a38', a=4, b=12) for x, y in ((-74, 84), (-62, 108), (-80, 44), (72, 96), (80, 60), (62, 116)))
    mask = lit('M-88 -60 L-102 -150 L-60 -206 H64 L104 -150 L90 -60 Q0 -96 -88 -60Z', '#22282e', '#5a666e', '#d5dfe4', a=9, b=92) + lit('M-56 -132 L-50 -176 H56 L62 -132 Q0 -146 -56 -132Z', '#4a1608', '#d05a1c', '#ffd08a', a=8, b=64) + line('M-90 -62 Q0 -98 92 -62', '#15191d', 12) + '<circle cx="-92" cy="-62" r="13" fill="#15191d"/><circle cx="94" cy="-62" r="13" fill="#5a666e"/>'
    soot = fill(S(10, 24, 40, 18, 58, 30, 40, 42, 16, 38), '#120c0e', .4)
    return o + H(254, 266, 1.14, 2, locs + head(.42, 'deep', jaw=57, chin=21, long=98, wide=72, thick=8, brow=.5, lid=.25, mouth='firm', nose=1.15, brows='#120c10') + soot + mask) + ''.join(f'<circle cx="{x}" cy="{y}" r="{r}" fill="#ffd08a"/>' for x, y, r in ((402, 380, 4), (430, 352, 3), (416, 408, 3), (380, 420, 2.5), (448, 398, 4)))


def barracuda(_):
    """He holds the lamp himself, to see your face when you come."""
    oil = ('#141c1c', '#33443e', '#93ab92')
    o = ground('#1d2b30', '#06090c') + lit(S((20, 560), 50, 450, 130, 400, 250, 384, 350, 400, 430, 450, (470, 560)), *oil, a=9, b=60)
    s, m, l, _w = SKINS['ashen']
    skull = head(.24, 'ashen', jaw=42, chin=13, long=116, wide=64, age=.7, eye=1.25, lid=.3, eyes='#55787c', mouth='smile', wide_mouth=1.75, thick=2.5, brows='#8d9290', lips='#8c6a68', nose=.9, brow=-.6, look=.3)
    skull += line('M-30 -104 Q-40 -70 -50 -40 M-16 -110 Q-26 -80 -34 -52', '#5c6468', 3, .5)
    o += H(232, 232, 1.3, 9, skull)
    o += lit(S((96, 420), 78, 330, 130, 372, 220, 430, (236, 540), 120, 560), *oil, a=7, b=50) + lit(S((330, 430), 404, 318, 420, 400, 400, 500, (300, 560), 280, 500), *oil, a=9, b=40)
    o += glow(420, 330, 290, '#ffffff', .95) + lit('M392 300 h58 l8 78 h-74Z', '#8fa0a0', '#e9f4f2', '#ffffff', a=8, b=60) + line('M392 300 Q421 250 450 300', '#33443e', 7) + fill('M384 378 h74 v16 h-74Z M388 292 h66 v12 h-66Z', '#1a2624')
    return o + lit(S((376, 430), 388, 396, 420, 388, 458, 398, (466, 440), 452, 520, 400, 524), s, m, l, a=9, b=44) + line('M400 402 v26 M422 398 v28 M444 402 v24', s, 3.5, .7)


def sister_static(_):
    """Prays with a transmitter."""
    habit, hum = ('#15121f', '#2e2844', '#7d72a8'), '#b98aff'
    o = ground('#3a3258', '#0e0b16') + ''.join(fill(f'M{x} {y} h{w} v5 h{-w}Z', hum, .28) for x, y, w in ((0, 60, 90), (40, 88, 40), (380, 70, 132), (430, 130, 60), (0, 210, 50), (450, 260, 62), (20, 300, 30), (400, 330, 40)))
    rays = ''.join(line(f'M{math.sin(a)*130:.0f} {-30-math.cos(a)*130:.0f} L{math.sin(a)*r:.0f} {-30-math.cos(a)*r:.0f}', '#d9c6ff', 4) + f'<circle cx="{math.sin(a)*r:.0f}" cy="{-30-math.cos(a)*r:.0f}" r="6" fill="{hum}"/>' for a, r in ((-1.5, 168), (-1.12, 172), (-.75, 180), (-.37, 186), (0, 190), (.37, 186), (.75, 180), (1.12, 172), (1.5, 168)))
    veil = lit(S((-140, 230), -128, 60, -116, -60, -70, -138, 0, -160, 72, -138, 118, -60, 130, 60, (144, 230)), *habit, a=9, b=90)
    wimple = lit(S((-96, 150), -86, 40, -84, -40, -50, -104, 0, -118, 52, -104, 86, -40, 88, 40, (100, 150), 0, 186), *WHITE, a=6, b=70)
    band = lit(S((-70, -56), 0, -86, (72, -56), 66, -30, 0, -56, -66, -30), *WHITE, a=5, b=60)
    return o + H(256, 256, 1.08, 0, f'<circle cx="0" cy="-30" r="130" fill="none" stroke="{hum}" stroke-width="6"/>' + rays + veil + wimple + head(.05, 'brown', jaw=46, chin=16, long=92, wide=64, closed=True, brow=-.4, thick=5, mouth='flat', ear=False, neck=False, lips='#6e332c', lift=4) + band + fill(S((-50, 88), 0, 112, (52, 86), 60, 130, 0, 150, -58, 130), WHITE[1], .9)) + fill('M246 444 h20 v26 h26 v18 h-26 v40 h-20 v-40 h-26 v-18 h26Z', hum)


def uncle_bang(_):
    """One eyebrow left."""
    fire, hide = ('#3a1610', '#8e3a20', '#f08a4a'), ('#231610', '#5c3a24', '#b88050')
    o = yard('#5a3a2c', '#170e0c', '#ff6a3a') + coat(hide, 10, 500, 396, 56, 80) + lit('M404 560 V330 L424 286 L444 330 V560Z', '#5a1014', '#c02a30', '#ff8a7a', a=5, b=22) + line('M404 346 H444', '#f3e3c8', 8) + line('M424 286 q-4 -24 14 -34', '#ffd08a', 4) + glow(438, 250, 46, '#ffd08a', 1)
    beard = lit('M-72 10 Q-92 70 -112 110 L-78 104 L-92 160 L-52 138 L-40 196 L-8 150 L16 200 L36 146 L74 172 L70 120 L108 122 Q84 70 78 6 Q50 50 10 46 Q-40 50 -72 10Z', *fire, a=9, b=70) + lit(S((-10, 44), -44, 44, (-74, 62), -40, 70, -8, 60, 26, 72, (62, 62), 32, 44), *fire, a=5, b=40)
    grin = fill(S((-38, 72), -8, 78, (26, 70), 16, 94, -24, 96), '#1c0c0c') + fill('M-30 75 h14 v11 h-14Z M-2 78 h14 v10 h-14Z', '#f4e9dc')
    cap = lit(S((-84, 24), -90, -60, -64, -124, 0, -146, 66, -124, 92, -60, (86, 26), 70, 10, 66, -40, 0, -64, -64, -40, -68, 10), *hide, a=9, b=66)
    goggles = line('M-86 -78 Q0 -104 90 -78', '#120c0a', 12) + ''.join(lit(f'M{x-30} -90 a30 26 0 1 0 60 0 a30 26 0 1 0 -60 0Z', '#2b2422', '#6b5a50', '#dcc0a4', a=5, b=26) + fill(f'M{x-20} -90 a20 17 0 1 0 40 0 a20 17 0 1 0 -40 0Z', '#ffb24a') + fill(f'M{x+2} -104 l14 4 -10 24 -12 -2Z', '#fff', .6) for x in (-38, 32))
    return o + H(244, 244, 1.18, -4, head(-.3, 'fair', jaw=62, chin=28, wide=78, cheek=1, age=.6, eye=1.25, lid=0, thick=.1, nose=1.5, look=.2, lift=4, mouth='firm', eyes='#24507a') + fill(S((6, -22), 24, -38, (48, -26), 26, -26), '#8e3a20') + fill(S(-62, 22, -44, 16, -36, 30, -56, 36), '#120c0a', .45) + beard + grin + cap + goggles)


def honest_gil(_):
    """Bowler, dark glasses, one gold tooth. Says so himself."""
    suit = ('#1b2024', '#3f4a50', '#9fb0b4')
    o = ground('#4c5648', '#12160f', '#d8d69a', (460, 110)) + ''.join(fill(f'M{x} 90 h64 v84 h-64Z M{x} 190 h64 v84 h-64Z', '#12160f', .4) + fill(f'M{x+22} 126 h20 v6 h-20Z M{x+22} 226 h20 v6 h-20Z', '#d8b65a', .5) for x in (8, 82, 376, 450))
    o += coat(suit, 78, 434, 414, 44, 46) + fill('M206 400 L256 470 L306 400 L286 560 H226Z', '#f1efe2') + lit('M240 432 H272 L266 456 L282 560 H230 L246 456Z', '#5a4208', '#c09018', '#ffe07a', a=5, b=22) + lit('M186 408 L256 486 L216 560 H120Z', *suit, a=6, b=50) + lit('M326 408 L256 486 L296 560 H392Z', *suit, a=7, b=60)
    hat = lit(S((-112, -54), -96, -74, 0, -70, 96, -74, (114, -54), 70, -40, 0, -36, -70, -40), *BLACK, a=6, b=80) + lit(S((-72, -66), -76, -120, -40, -160, 0, -166, 42, -160, 76, -120, (74, -66), 0, -60), *BLACK, a=10, b=70) + line('M-72 -74 Q0 -64 74 -74', '#c09018', 9)
    shades = lit('M-52 -14 h44 q2 34 -22 34 q-26 0 -22 -34Z', '#050608', '#0c0f13', '#2b353c', a=4, b=18) + lit('M10 -14 h44 q2 34 -22 34 q-26 0 -22 -34Z', '#0a0d11', '#151b21', '#8fa6b2', a=5, b=20) + line('M-8 -10 H10 M-68 -12 H-52 M54 -12 H68', '#0a0d11', 5)
    return o + H(256, 256, 1.2, 4, head(.02, 'tan', jaw=48, chin=18, long=104, wide=68, mouth='grin', wide_mouth=1.25, thick=5, brow=-.3) + fill('M8 61 h8 v7 h-8Z', '#ffc83a') + shades + hat + fill(S((-68, -46), -60, -46, (-58, -8), -66, -4), '#120f12'))


def madame_stoop(_):
    """Always photographed diving."""
    helmet, silk = ('#1f1520', '#4c3246', '#a87c94'), ('#0c3c44', '#1c93a0', '#8df0ee')
    o = ground('#36505e', '#0d141a', '#d6f0f4', (470, 60)) + ''.join(line(f'M{x} {y} l-120 {-150}', '#d6f0f4', 3, .16) for x, y in ((90, 200), (200, 160), (330, 110), (520, 230), (500, 420), (120, 420), (60, 520)))
    scarf = lit(S((250, 420), 150, 400, 96, 300, 72, 180, (10, 30), 96, 56, 130, 140, 150, 260, 220, 340, (320, 380)), *silk, a=8, b=40) + lit(S((220, 440), 120, 440, 40, 360, (-20, 210), 60, 250, 110, 330, 230, 380), *silk, a=8, b=30)
    o += coat(helmet, 90, 470, 416, 60, 50, 280) + scarf
    f = head(.85, 'pale', jaw=46, chin=13, long=102, wide=69, age=.75, hook=1.3, nose=1.35, lid=.5, brow=.5, thick=3.5, brows='#3a2430', mouth='smirk', lips='#b0203c', eyes='#1c5660', ear=False)
    h = lit(S((64, -62), 40, -112, -14, -134, -70, -112, -94, -50, -92, 20, -74, 84, (-32, 100), -30, 60, -36, 20, -28, -30, (0, -62), 30, -60), *helmet, a=9, b=50) + line('M0 -62 Q-30 -24 -32 30 Q-32 60 -28 92', '#a87c94', 4) + lit('M-76 -10 a20 24 0 1 0 40 0 a20 24 0 1 0 -40 0Z', *helmet, a=5, b=18)
    gog = line('M-86 -66 Q-20 -104 66 -76', '#120c12', 11) + lit(S((6, -84), 24, -110, 64, -104, (76, -76), 50, -66, 22, -68), '#1c4a50', '#5cc0c4', '#e6ffff', a=6, b=34)
    return o + H(282, 242, 1.2, 14, f + h + gog + '<circle cx="-36" cy="66" r="9" fill="#fff6ea"/>') + lit(S((196, 400), 250, 372, 330, 380, (384, 414), 330, 456, 240, 452), *silk, a=8, b=50)


def second_helping(_):
    """A small head on a great deal of kindness, and a ladle."""
    apron, red = ('#6a6258', '#c0b4a2', '#fff6e4'), ('#4a100c', '#b0302a', '#ff7a5a')
    o = galley('#6a4a34', '#1e130d') + lit(S((-90, 560), -50, 430, 40, 330, 150, 288, 256, 276, 360, 288, 470, 330, 560, 430, (600, 560)), *red, a=11, b=90)
    o += lit('M150 560 L168 340 Q256 372 344 340 L362 560Z', *apron, a=8, b=90) + line('M168 342 L196 268 M344 342 L316 268', apron[2], 9)
    f = head(.1, 'brown', jaw=72, chin=34, long=92, wide=80, cheek=1.5, mouth='smile', wide_mouth=1.2, closed=True, brow=-.7, thick=8, nose=1.4, lift=5)
    chin = fill(S((-54, 80), 0, 110, (58, 78), 52, 118, 0, 130, -46, 118), SKINS['brown'][1])
    cap = lit('M-70 -60 L-84 -120 L84 -120 L72 -60 Q0 -86 -70 -60Z', *apron, a=8, b=74) + line('M-74 -78 Q0 -102 76 -78', '#b0302a', 8) + lit(S((-84, -118), -60, -152, -20, -140, 10, -158, 44, -142, 74, -150, (84, -118)), *apron, a=8, b=60)
    o += H(252, 190, .86, -4, chin + f + cap)
    ladle = line('M420 520 L436 190 q2 -20 20 -16', '#dfe9ee', 10)
    bowl = lit(S((376, 470), 420, 458, (466, 470), 458, 524, 420, 536, 384, 524), '#3c4856', '#8a9cac', '#f0f6fa', a=6, b=36)
    return o + group(ladle + bowl, 844, 680, 1, 180) + lit(S(398, 420, 430, 400, 466, 412, 470, 456, 432, 470, 400, 456), *SKINS['brown'][:3], a=8, b=36)


# --- people without a name ------------------------------------------------------------------------------------------------
def audio_only(_):
    """Somebody is there. All you have is the grille and a lamp."""
    o = ground('#2a3642', '#0c1218') + lit('M84 70 H404 L436 102 V442 H84Z', '#141c25', '#1d2935', '#4a6277', a=6, b=14)
    o += '<circle cx="256" cy="232" r="126" fill="#0a0f15"/><circle cx="256" cy="232" r="126" fill="none" stroke="#4a6277" stroke-width="5"/>'
    for i, x in enumerate(range(152, 372, 16)):
        room = (118 ** 2 - (x - 256) ** 2) ** .5 if abs(x - 256) < 118 else 0
        h = min(room, [14, 26, 44, 30, 66, 92, 54, 100, 74, 40, 62, 30, 18, 10][i])
        o += line(f'M{x} {232-room:.0f} V{232+room:.0f}', '#1d2935', 7) + line(f'M{x} {232-h} V{232+h}', '#eaf2f8', 7, .95)
    return o + glow(132, 396, 70, '#ffffff', 1) + '<circle cx="132" cy="396" r="9" fill="#fff"/>' + ''.join(fill(f'M{x} 388 h34 v14 h-34Z', '#33475a') for x in (232, 280, 328, 376))


def watch(_):
    """An officer of the Watch: the visor has the face."""
    o = bridge('#3d6a85', '#101d2a') + coat(GREY, 30, 482, 400, 44, 70) + ''.join(line(f'M{x} 460 V520', '#3c4856', 3, .7) for x in range(60, 470, 26)) + lit('M168 420 L182 356 H330 L344 420 L256 470Z', *GREY, a=7, b=66)
    shell = lit(S((-78, 44), -96, -30, -84, -104, -30, -142, 30, -142, 86, -104, 98, -30, (80, 44), (62, 44), 60, -20, 0, -30, -60, -20, (-60, 44)), *GREY, a=9, b=84)
    visor = lit(S((-74, -34), 0, -48, (76, -34), 74, 16, 40, 26, 0, 12, -40, 26, -72, 16), '#0c2636', '#1d5f82', '#9fe4ff', a=8, b=80) + line('M-62 -10 H66 M-60 2 H62', '#9fe4ff', 3, .6)
    return o + H(256, 236, 1.24, 0, head(.05, 'tan', jaw=50, chin=20, mouth='firm', ear=False) + shell + visor + line('M0 -142 V-50', '#3c4856', 5) + fill('M30 -118 h34 l6 12 h-34Z', '#74d2f6'))


def moored(_):
    """A neighbour: headscarf, mug, the window behind."""
    cloth = ('#4a1d16', '#a8482c', '#f4a05a')
    o = window('#55402a', '#17110c', '#ffc65a', 20, 80) + lit(S((10, 560), 30, 450, 120, 400, 256, 380, 390, 400, 480, 450, (500, 560)), *OCHRE, a=9, b=60)
    scarf = lit(S((-84, 60), -96, -40, -66, -114, 0, -136, 68, -114, 96, -40, 84, 60, (46, 112), 58, 60, 64, 0, 50, -56, 0, -76, -48, -56, -60, 0, -52, 60, (-30, 112)), *cloth, a=9, b=70) + ''.join(f'<circle cx="{x}" cy="{y}" r="5" fill="#ffe3b0"/>' for x, y in ((-70, -60), (-40, -96), (0, -108), (40, -98), (72, -60), (80, 0), (-78, 0), (72, 52)))
    knot = lit(S((-30, 104), 10, 118, (50, 104), 70, 150, 20, 140, -36, 156), *cloth, a=6, b=40)
    o += H(246, 246, 1.2, -5, head(.3, 'brown', jaw=56, chin=22, age=.7, mouth='flat', brow=-.6, wide=70, ear=False, thick=6, lid=.3) + scarf + knot)
    return o + line('M300 474 q-40 0 -36 34 q4 24 40 20', '#dfe9ee', 9) + lit('M300 448 H398 L388 560 H310Z', '#4a5a66', '#9fb0bc', '#f4fafc', a=7, b=50) + line('M330 430 q-12 -18 2 -34 M360 430 q-12 -18 2 -34', '#ffffff', 5, .4)


def light_feet(_):
    """A bandit: striped scarf, cap low, one foot out of the door."""
    o = ground('#24403a', '#0a1012', '#58c08a', (500, 60)) + fill('M20 60 H120 V512 H20Z', '#0a1012', .5) + coat(BLACK, 50, 470, 400, 60, 66, 250)
    wrap = S((-76, 26), -30, 22, 10, 34, 50, 24, (80, 22), 88, 90, 60, 140, 0, 150, -70, 136, -92, 84)
    band = lit(wrap, '#1a1c24', '#2f333f', '#7b8496', a=8, b=64) + clip(wrap, ''.join(line(f'M-100 {y} Q0 {y+26} 100 {y-6}', '#0fad51', 12) for y in (52, 92, 132)))
    cap = lit(S((-86, -40), -94, -84, -50, -128, 10, -134, 70, -112, (88, -50), 0, -62), *BLACK, a=8, b=70) + lit(S((-20, -54), 60, -62, (118, -34), 90, -22, 40, -34, (-24, -36)), *BLACK, a=6, b=50)
    return o + H(248, 244, 1.22, 6, head(.5, 'tan', eye=1.1, lid=.45, brow=.5, look=-.5, thick=8) + band + cap)


def mews(_):
    """A hired bird, hooded until the money is counted."""
    o = arches() + coat(BRONZE, 30, 482, 396, 50, 70) + lit(S((150, 420), 180, 360, 256, 340, 332, 360, (362, 420), 330, 470, 256, 486, 182, 470), '#17100c', '#3a2819', '#a8763c', a=8, b=50)
    hood = lit(S((-70, 96), -98, 20, -96, -60, -56, -124, 0, -140, 58, -124, 98, -60, 100, 20, (72, 96), 40, 74, (10, 122), -20, 76), *BRONZE, a=10, b=84) + line('M0 -138 V20 M-92 -20 Q-40 -50 0 20 Q44 -50 96 -20', '#2c1c10', 5, .8)
    eyes = lit('M-78 -12 a31 30 0 1 0 60 0 a30 27 0 1 0 -60 0Z', '#170f09', '#3a2616', '#7c5328', a=6, b=40) + lit('M18 -8 a30 27 0 1 0 60 0 a30 27 0 1 0 -60 0Z', '#2c1c10', '#5c3c1e', '#ffd99a', a=6, b=34)
    beak = lit(S((-22, 34), 0, 8, (28, 34), 34, 66, (10, 108), -2, 74), '#1a1512', '#40362e', '#b8a48c', a=6, b=26)
    plume = ''.join(lit(S((x * .3 - 5, -134), x * .8 - 9, -160, (x * 1.2, -192 + abs(x)), x + 9, -160, (x * .3 + 6, -134)), *WHITE, a=3, b=10) for x in (-22, 22, 0)) + fill('M-14 -146 H16 V-128 H-14Z', '#a8323a')
    return o + H(256, 262, 1.18, 0, plume + hood + eyes + beak) + fill('M366 452 q0 -28 22 -28 q22 0 22 28 l8 12 h-60Z', '#ffc868')


CAST = {
    'isc_full': (castellane, 'calm strained hurt'), 'dupuis': (dupuis, 'calm strained glad'), 'lily_uniform': (lily, 'calm strained hurt'), 'maxim': (maxim, 'calm strained hurt'),
    'mars_full': (mars, 'calm strained glad'), 'fletcher': (fletcher, 'calm strained glad'), 'merc_1': (odd, 'calm strained glad'), 'merc_4': (vaal, 'calm'),
    'corrupted_ai_full': (clear_bright, 'calm'), 'operator': (operator, 'calm'), 'spencer': (spencer, 'calm'), 'el_mariachi': (mariachi, 'calm'), 'firebird': (firebird, 'calm'), 'barracuda': (barracuda, 'calm'),
    'merc_2': (sister_static, 'calm'), 'merc_3': (uncle_bang, 'calm'), 'merc_5': (honest_gil, 'calm'), 'merc_6': (madame_stoop, 'calm'), 'merc_7': (second_helping, 'calm'),
    'audio_only': (audio_only, 'calm'), 'watch': (watch, 'calm'), 'moored': (moored, 'calm'), 'light_feet': (light_feet, 'calm'), 'mews': (mews, 'calm'),
}


def build(only=()):
    os.makedirs(f'{IMAGES}/Characters', exist_ok=True)
    for name, (paint, moods) in CAST.items():
        if only and name not in only: continue
        for mood in moods.split():
            edge = gradient([(0, '#04070b', 0), (.72, '#04070b', 0), (1, '#04070b', .5)], radial=(.55, .45, .75))
            picture = surface(svg(W, W, paint(mood) + edge[0] + f'<rect width="512" height="512" fill="{edge[1]}"/>'), W, W)
            picture.write_to_png(f'{IMAGES}/Characters/avatar_{name}{"" if mood == "calm" else "_" + mood}.png')


if __name__ == '__main__': build(sys.argv[1:])
