"""turrets: blender -b --python turrets.py [-- turret_gatling ...]
Each is turret > yaw > pitch > muzzle_*; the ring fits the ships' turret mounts (radius 1.25)."""
import os, sys; sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from propkit import *

H = .95                                     # height of the pitch axis

def start(glow=CYAN, r=1.25, seed=5):
    k = Prop('turret', seed, glow); k.part('yaw')
    with k.at(R(-90, 'X')): k.lathe([(r, -.15), (r, .20), (r-.16, .34)], 12, mats=[(DARK, .9), (HULL, .72)], caps=(False, True), smooth=False)
    return k

def pitch(k, z=.1): k.part('pitch', (0, H, z), 'yaw')

def muzzles(k, xs, z, y=H):
    if len(xs) == 1: k.node('muzzle_0', (xs[0], y, z), parent='pitch')
    elif len(xs) == 2: k.node('muzzle_L', (max(xs), y, z), parent='pitch'); k.node('muzzle_R', (min(xs), y, z), parent='pitch')
    else:
        for i, x in enumerate(xs): k.node('muzzle_%d' % i, (x, y, z), parent='pitch')

def cheek(k, x0, x1, z0, z1, y=1.25, cut=.25, mat=HULL, top=None, shade=.8):
    """armoured cheek on both sides, x0 inner, x1 outer edge"""
    with k.both(): k.slab([(x0, z0), (x1-cut, z0), (x1, z0+cut), (x1, z1-cut*1.6), (x1-cut, z1), (x0, z1)], .3, y, .08, mat, top, shade, slope=.0)

def barrels_6(k, x, z0, z1, r=.21):
    """bundle of six; x is its axis"""
    for i in range(6):
        a = math.pi*i/3
        with k.at(T(x+r*math.cos(a), H+r*math.sin(a), 0)): k.rod(.062, z0, z1, 4, DARK, 1)
    with k.at(T(x, H, 0)):
        k.rod(r+.12, z1-.5, z1-.32, 8, HULL, .85, caps=(True, True)); k.rod(r+.12, z0+.1, z0+.45, 8, HULL, .7, caps=(True, True))

def gatling(two=False):
    k = start()
    if two:
        cheek(k, .90, 1.28, -.9, .75, 1.45, top=ACC, cut=.14)
        with k.at(T(0, 1.05, -.75) @ R(90, 'Y')): k.rod(.52, -.9, .9, 10, HULL, .78, caps=(True, True)); k.rod(.55, -.12, .12, 10, DARK, 1, caps=(True, True))
        xs = (.45, -.45)
    else:
        k.slab([(.42, -.95), (.95, -.7), (.95, .45), (.70, .75), (.42, .75)], .3, 1.5, .08, top=ACC); k.slab([(-.42, -.7), (-.62, -.7), (-.62, .6), (-.42, .6)], .3, 1.3, .05)
        with k.at(T(-.98, 1.0, -.35) @ R(90, 'Y')): k.rod(.48, -.34, .34, 10, HULL, .8, caps=(True, True)); k.rod(.2, -.37, .37, 6, DARK, 1, caps=(True, True))
        k.beam((-.75, 1.40, -.3), (-.2, 1.25, -.2), .2, .1, DARK)
        xs = (0,)
    pitch(k)
    for x in xs:
        k.M = T(x, H, 0); k.slab(chrect(.66, 1.3, .14, 0, -.1), -.36, .36, .07, shade=.7); k.M = Matrix()
        k.light((x, H+.36, .2), .12, .5, mat=DARK)
    for i, x in enumerate(xs):
        k.part('spin_%d' % i, (x, H, .5), 'pitch'); barrels_6(k, x, .5, 2.75 if two else 2.9)
    k.part('pitch'); muzzles(k, xs, 2.95)
    return k

def flak(two=False):
    k = start()
    cheek(k, .30, 1.30, -1.0, .2, 1.20, top=HULL); k.slab(chrect(.8, 1.0, .1, 0, -.8), .3, 1.35, .07, shade=.66)
    for x in (.8, -.8): k.panel((x, 1.20, -.42), .5, .62, mat=ACC)
    with k.at(T(0, 1.38, -.75)):                          # listening dish
        k.rod(.07, 0, 0, 4); k.beam((0, 0, 0), (0, .32, 0), .12)
        with k.at(T(0, .42, .05) @ R(-35, 'X')): k.lathe([(.10, -.08), (.46, .14), (.40, .14), (.06, 0)], 10, mats=[(HULL, .8), (HULL, 1), (DARK, 1)], caps=(True, True))
    pitch(k, .25)
    xs = (1.02, .38, -.38, -1.02) if two else (.62, -.62); r = .17 if two else .22; L = 2.15 if two else 2.0
    k.slab(chrect(2.5 if two else 1.9, .7, .12, 0, .5), H-.3, H+.34, .07, shade=.7, bottom=True)
    for x in xs:
        with k.at(T(x, H, 0)): k.lathe([(r*.8, .8), (r*.8, L-.45), (r*1.9, L), (r*1.5, L), (r*.5, L-.4)], 8, mats=[(DARK, 1), (HULL, .9), (HULL, 1), (DARK, .5)], caps=(False, True))
        k.light((x, H+.34, .5), r*1.2, .34, mat=DARK)
    muzzles(k, xs, L+.05)
    return k

def cannon(two=False):
    k = start()
    w = 1.42 if two else 1.22
    body = [(w*.62, -1.35), (w, -.75), (w, .35), (w*.72, 1.05), (.34 if not two else .9, 1.25)]
    with k.both(): k.slab([(.30 if not two else .58, -1.35)]+body[:-1]+[(.30 if not two else .58, 1.15)], .32, 1.52, .12, taper=.10, slope=.1)
    k.slab(chrect(.7 if not two else 1.6, 1.3, .1, 0, -.75), .3, 1.62, .1, shade=.72, taper=.06)
    for x in (.92, -.92): k.panel((x*w/1.22, 1.52, -.05), .34, .9, mat=ACC)
    k.slab(ngon(.26, 6, 0, -.85), 1.6, 1.82, .05, shade=.85); k.light((0, 1.62, -.35), .5, .1, mat=DARK)
    pitch(k, .1)
    xs = (.42, -.42) if two else (0,); r = .24 if two else .27; L = 4.3 if two else 4.0
    k.slab(chrect(1.5 if two else .62, 1.5, .1, 0, .55), H-.30, H+.42, .09, shade=.66, bottom=True)
    for x in xs:
        with k.at(T(x, H, 0)):
            k.lathe([(r*1.35, 1.2), (r*1.35, 2.0), (r*.95, 2.1), (r*.82, L-.6), (r*1.4, L-.6), (r*1.4, L-.05), (r*.7, L), (r*.6, L-.3)], 8,
                    mats=[(HULL, .8), (DARK, 1), (DARK, 1), (HULL, .9), (HULL, .8), (HULL, 1), (DARK, .4)], caps=(False, True))
            with k.both(): k.panel((r*1.36, 0, L-.33), .16, .30, (1, 0, 0), DARK, .6, .02)
            k.light((0, r*1.30, 1.6), r*.8, .5, mat=ACC)
    muzzles(k, xs, L+.05)
    return k

def laser(two=False):
    k = start(CYAN)
    k.slab([(.45, -1.15), (.62, -.2), (.30, .5), (-.30, .5), (-.62, -.2), (-.45, -1.15)], .3, 1.25, .1, shade=.75)
    n = 3 if two else 2                                   # cooling vanes, like ears laid back
    for i in range(n):
        with k.both():
            a = 18+i*22
            with k.at(T(.48, .72, -.35-i*.30) @ R(a, 'Y') @ R(24-i*5, 'Z')): k.slab([(0, -.14), (1.15-.1*i, -.42), (1.22-.1*i, -.12), (0, .18)], -.03, .05, .03, top=ACC if i == 0 else HULL, bottom=True)
    pitch(k)
    L = 4.5 if two else 3.7
    with k.at(T(0, H+.1, 0)):
        k.lathe([(.12, -1.0), (.40, -.7), (.42, .4), (.20, 1.1), (.14, L-.9), (.13, L-.5)], 8, mats=[(HULL, .8), (HULL, .82), (HULL, .9), (DARK, 1), (DARK, 1)])
        for z in ((1.5, 2.0, 2.5, 3.0) if two else (1.5, 2.0, 2.5)): k.rod(.25, z, z+.14, 8, HULL, .85, caps=(True, True))
        k.lathe([(.13, L-.55), (.24, L-.40), (.24, L-.05), (.17, L), (.02, L+.02)], 8, mats=[(HULL, .9), (HULL, .8), (HULL, 1), (GLOW, 1)], caps=(False, False))
        k.light((0, .43, -.15), .14, .75)
        if two:
            for a in (90, 210, 330):
                with k.at(R(a, 'Z')): k.beam((.22, 0, L-.3), (.20, 0, L+.5), .07, .14, HULL)
    muzzles(k, (0,), L+(.5 if two else .1), H+.1)
    return k

def rail(two=False):
    k = start(VIOLET if False else CYAN)
    with k.both():
        k.slab([(.30, -1.5), (.62, -1.5), (.95, -1.0), (.95, .5), (.62, 1.0), (.30, 1.0)], .3, 1.22, .08, shade=.78)
        for i in range(3 if not two else 4):              # capacitors, a row on each side
            with k.at(T(.66, 1.2, -1.05+i*.47) @ R(-90, 'X')): k.lathe([(.19, 0), (.19, .34), (.10, .42)], 6, mats=[(DARK, 1), (HULL, .9)], caps=(False, True), smooth=False)
    pitch(k, -.2)
    L = 6.2 if two else 5.6; rows = (.34, -.34) if two else (0,)
    for x in rows:
        with k.at(T(x, H+.12, 0)):
            with k.both(): k.loft([[V((a, b, z)) for a, b in ((.07, -.20), (.20, -.20), (.20, .16+q), (.14, .24+q), (.07, .24+q))] for z, q in ((-1.7, .12), (.9, .12), (1.2, 0), (L, -.08))], mats=[(HULL, .8), (HULL, .95), (HULL, .84)])
            k.light((0, .02, (L-1.2)/2+.4), .15, L-1.5)
            k.light((0, -.12, (L-1.2)/2+.4), .15, L-1.5, (0, -1, 0))
            for z in ((1.7, 2.9, 4.1) if not two else (1.7, 3.0, 4.3)): k.slab([(-.29, z-.13), (.29, z-.13), (.29, z+.13), (-.29, z+.13)], -.26, .30, .05, DARK, shade=1, bottom=True)
    k.panel((0, H+.50, -.5) if not two else (0, H+.38, -.5), .52 if not two else 1.1, 1.2, mat=ACC, t=.05)
    muzzles(k, rows, L+.05, H+.1)
    return k

def flame(two=False):
    k = start(AMBER)
    with k.both():                                        # fuel tanks
        with k.at(T(.66, .95, -.35)): k.lathe([(.12, -1.02), (.42, -.80), (.48, -.5), (.48, .3), (.40, .58), (.14, .78)], 8, mats=[(HULL, .85), (HULL, .8), (ACC, .9), (HULL, .8), (HULL, .85)])
        k.pipe([(.66, 1.0, .35), (.55, 1.05, .75), (.25, 1.05, .85)], .08, 4)
    if two:
        with k.at(T(0, 1.42, -.55)): k.lathe([(.12, -.85), (.36, -.65), (.40, -.3), (.40, .2), (.30, .42), (.1, .55)], 8, mats=[(HULL, .85), (HULL, .8), (ACC, .9), (HULL, .8), (HULL, .85)])
    k.slab(chrect(.5, 1.7, .1, 0, -.3), .3, 1.02, .05, DARK, shade=1)
    pitch(k, .3)
    xs = (.40, -.40) if two else (0,); r = .32 if two else .42
    for x in xs:
        with k.at(T(x, H+.05, 0)):
            k.lathe([(r*.55, .2), (r*.62, 1.0), (r, 1.25), (r*1.05, 1.75), (r*1.45, 2.2), (r*1.25, 2.2), (r*.8, 1.75), (r*.1, 1.72)], 10,
                    mats=[(DARK, 1), (HULL, .8), (HULL, .8), (DARK, .9), (HULL, 1), (DARK, .6), (GLOW, 1)])
            k.light((0, r*1.06, 1.5), .1, .3); k.rod(.06, 1.2, 2.35, 4)
    muzzles(k, xs, 2.25, H+.05)
    return k

def msl(two=False):
    k = start(ORANGE)
    k.slab(chrect(1.1, 1.5, .2, 0, -.35), .3, .82, .08, shade=.7)
    with k.both(): k.beam((.5 if two else .78, .6, -.3), (.5 if two else .92, 1.1, -.2), .22, .5, DARK)
    pitch(k, -.2)
    n = 0
    def rack(cx, cols, rows, s, z0, z1):
        nonlocal n
        w, h = cols*s+.14, rows*s+.14
        with k.at(T(cx, H+.22, 0)):
            k.loft([[V((a*w/2, b*h/2, z)) for a, b in ((1, -.8), (1, .8), (.86, 1), (-.86, 1), (-1, .8), (-1, -.8), (-.86, -1), (.86, -1))] for z in (z0, z1)], mat=HULL, shade=.8)
            k.light((0, 0, z1), w*.9, h*.9, (0, 0, 1), DARK, lift=.01)
            for i in range(cols):
                for j in range(rows):
                    x, y = (i-(cols-1)/2)*s, (j-(rows-1)/2)*s
                    with k.at(T(x, y, 0)): k.lathe([(s*.46, z1), (s*.44, z1+.09), (s*.34, z1+.09), (s*.34, z1+.02)], 6, mats=[(HULL, .9), (HULL, 1), (DARK, .6)], caps=(False, False)); k.lathe([(s*.33, z1), (.01, z1+.20)], 6, mat=ACC, shade=1, caps=(False, False))
                    k.node('muzzle_%d' % n, (cx+x, H+.22+y, z1+.25), parent='pitch'); n += 1
            for i in range(2 if rows > 1 else 1): k.panel((0, h/2, z0+(i+.5)*(z1-z0)/2), w*.72, (z1-z0)*.36, mat=ACC if i else HULL)
    if two: rack(.74, 2, 3, .44, -1.25, 1.35); rack(-.74, 2, 3, .44, -1.25, 1.35); k.slab(chrect(.5, 1.0, .1, 0, -.3), H-.2, H+.5, .06, shade=.7, bottom=True)
    else: rack(0, 3, 2, .48, -1.15, 1.25)
    return k

def repair(two=False):
    k = start(GREEN)
    k.slab(ngon(1.02, 8, 0, -.25), .3, 1.18, .14, shade=.95, taper=.06)
    for w, h in ((.95, .27), (.27, .95)): k.light((0, 1.18, -.28), w, h, lift=.02 if w > h else .024)      # the cross that every crew knows
    pitch(k, .55)
    xs = (.55, -.55) if two else (0,)
    for x in xs:
        with k.at(T(x, H-.05, 0)):
            k.rod(.17, .4, 1.35, 6, DARK, 1); k.lathe([(.18, 1.2), (.30, 1.35), (.50 if two else .66, 1.75), (.44 if two else .60, 1.78), (.08, 1.5)], 10, mats=[(HULL, .8), (HULL, .85), (HULL, 1), (DARK, 1)], caps=(False, True))
            k.lathe([(.10, 1.45), (.13, 1.95), (.02, 2.15)], 6, mat=GLOW, caps=(False, False))
            for a in (90, 210, 330):
                with k.at(R(a, 'Z')): k.beam((.48 if two else .62, 0, 1.65), (.22, 0, 2.25), .08, .12, HULL)
    muzzles(k, xs, 2.2, H-.05)
    return k

def breaker(two=False):
    k = start(AMBER)
    cheek(k, .52, 1.12, -1.35, 1.1, 1.02, top=HULL, cut=.3)
    k.slab(chrect(1.0, 1.1, .1, 0, -.95), .3, 1.2, .08, shade=.68)
    for x in (.82, -.82):
        for i in range(3): k.light((x, 1.02, -.75+i*.42), .4, .2, mat=ACC)
    pitch(k, .2)
    with k.at(T(0, H, 0)):
        k.slab(chrect(.86, 2.2, .12, 0, .5), -.34, .40, .09, shade=.78, bottom=True)
        with k.both(): k.rod(.12, .9, 2.5, 6, HULL, .9); k.M = k.M @ T(.30, .12, 0); k.rod(.085, 1.4, 2.45, 5, HULL, 1)
    with k.at(T(0, H, 0)):
        k.slab(chrect(.80, .5, .1, 0, 2.5), -.32, .34, .07, DARK, shade=1, bottom=True)
        k.loft([[V((a*w, b*h, z)) for a, b in ((1, 1), (-1, 1), (-1, -1), (1, -1))] for z, w, h in ((2.7, .30, .26), (3.3, .24, .20), (3.85, .22, .02))], mats=[(HULL, .9), (HULL, 1)])
    muzzles(k, (0,), 3.9)
    return k

MODELS = {'turret_gatling': gatling, 'turret_flak': flak, 'turret_cannon': cannon, 'turret_laser': laser, 'turret_rail': rail, 'turret_flame': flame,
          'turret_msl': msl, 'turret_repair': repair, 'turret_breaker': breaker}
MODELS = {n+s: (lambda f=f, t=bool(s): f(t)) for n, f in MODELS.items() for s in ('', '_2') if n+s != 'turret_breaker_2'}
if __name__ == '__main__': build(MODELS, dress=(880, .26))
