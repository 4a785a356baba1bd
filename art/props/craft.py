"""fighters, bombers, gunships, shuttles, drones, corvettes: blender -b --python craft.py [-- bomber ...]
Nose to +z; nodes engine_*, gun_*, missile_*, turret_*; at most 900 triangles each."""
import os, sys; sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from propkit import *

NOBELLY = {2: dict(none=1), 3: dict(none=1), 4: dict(none=1)}
sec = lambda z, w, t, b, y=0, d=.45, q=.5: section(z, w, t, b, d, q, .2, -.1, y)
def start(name, glow=CYAN, **cfg):
    k = Prop(name, 11, glow, **dict(dict(L=4, W=2.4, t=.04, gap=.03, ch=.06), **cfg)); return k
def body(k, secs, acc=None, **kw):
    with k.both(): k.hull(secs, acc, strips=NOBELLY, core=HULL, **kw)
def wing(k, st, acc=lambda c, n: True, **kw):
    with k.both(): k.wing(st, acc, **dict(dict(W=1.8, L=9, core=HULL, only=(1,)), **kw))
def glass(k, st, mat=DARK):
    """canopy: (z, half width, foot, top)"""
    with k.both(): k.loft([[V((0, t, z)), V((w*.6, t-.06, z)), V((w, b, z))] for z, w, b, t in st], closed=False, caps=(False, False), mat=mat, shade=1)
def engines(k, *p, n=6):
    """(x, y, z, r)"""
    for x, y, z, r in p:
        with k.both(x > 0): k.engine(x, y, z, r, r*1.3, n)
def gun(k, x, y, z, L, r=.07, mirror=True, muzzle=True):
    with k.both(mirror):
        with k.at(T(x, y, 0)): k.lathe([(r*1.8, z), (r*1.8, z+L*.3), (r, z+L*.35), (r, z+L)], 4, mats=[(HULL, .85), (DARK, 1), (DARK, 1)], caps=(True, True))
    if muzzle: k.node('gun', (x, y, z+L+.05), mirror=mirror)

def interceptor():
    """Swift: a sickle with a forked tail"""
    k = start('interceptor')
    body(k, [sec(-2.4, .55, .40, .35), sec(-.6, .80, .58, .42), sec(1.2, .62, .48, .38), sec(3.0, .30, .22, .22, -.08), sec(4.0, .08, .05, .07, -.14)], lambda c, n: .9 < c.z < 2.2 and n.y > .2)
    glass(k, ((-.7, .20, .50, .60), (0, .34, .46, .92), (.9, .32, .38, .82), (1.9, .12, .28, .38)))
    wing(k, [(.6, 0, 1.6, -1.2, .26), (2.5, -.12, 1.0, -.7, .18), (4.1, -.3, -.7, -1.6, .12), (5.0, -.42, -3.2, -3.5, .05)], lambda c, n: c.x > 2.4 or None)
    with k.both():
        with k.at(T(.62, .30, 0) @ R(35, 'Z')): k.wing([(0, 0, -1.2, -2.9, .14), (1.2, .1, -3.1, -4.4, .05)], lambda c, n: True, L=9, core=HULL, only=(1,))
    engines(k, (.62, .02, -2.9, .42)); gun(k, 1.55, -.12, .6, 2.0); k.node('missile', (2.4, -.35, .4), mirror=True); return k, dict(dist=1.1)

def bomber():
    """Stork: long neck, broad wings, the load in its legs"""
    k = start('bomber')
    body(k, [sec(-5.2, .55, .35, .35), sec(-3.0, 1.15, .80, .70), sec(-.2, 1.25, .90, .75), sec(1.6, .55, .50, .48, .05), sec(4.8, .48, .42, .40, .1), sec(6.0, .42, .36, .30, .05), sec(8.2, .05, .04, .06, -.1)], lambda c, n: c.z > 5.8, W=9, L=9, )
    glass(k, ((3.5, .20, .45, .52), (4.2, .36, .42, .90), (5.0, .34, .38, .86), (6.0, .12, .28, .42)))
    wing(k, [(1.0, .2, .6, -3.4, .42), (4.2, .35, .6, -2.6, .30), (7.2, .1, -.4, -2.0, .10)], lambda c, n: c.x > 4.4 or None)
    with k.both():
        with k.at(T(.5, .3, 0) @ R(62, 'Z')): k.wing([(0, 0, -3.6, -5.4, .16), (1.7, 0, -5.0, -6.2, .06)], lambda c, n: True, L=9, core=HULL, only=(1,))
        for x, z in ((2.3, -.9), (3.9, -1.1)):            # bombs
            with k.at(T(x, -.32, z)): k.lathe([(.14, -1.3), (.34, -.9), (.34, .9), (.10, 1.5)], 5, mats=[(DARK, 1), (HULL, .75), (ACC, 1)], caps=(True, True))
    k.node('missile_0', (2.3, -.32, .7), mirror=True); k.node('missile_1', (3.9, -.32, .5), mirror=True)
    engines(k, (1.0, .05, -4.0, .55)); gun(k, .3, -.25, 6.2, 1.4, .05); return k, dict(dist=1.2)

def shuttle():
    """Magpie: black and white, a long tail, and a beak that opens hulls"""
    k = start('shuttle')
    body(k, [sec(-3.6, 1.1, .9, .8, .1, .7, .7), sec(-2.8, 1.7, 1.25, 1.1, 0, .7, .7), sec(1.8, 1.7, 1.25, 1.1, 0, .7, .7), sec(3.2, 1.25, .85, .85, -.05, .7, .7), sec(3.5, 1.1, .7, .75, -.05, .7, .7)], lambda c, n: DARK if -2.2 < c.z < .9 and c.x > .9 else None, L=2.4, W=1.2)
    with k.at(T(0, -.08, 0)):
        k.lathe([(.95, 3.3), (1.0, 4.2), (.78, 4.2), (.70, 3.8)], 10, mats=[(ACC, .9), (HULL, 1), (DARK, .7)], caps=(False, True))       # boarding collar
        for i in range(4):
            with k.at(R(90*i+45, 'Z')): k.loft([[V((x-.10, -.10, z)), V((x-.10, .10, z)), V((x+.10, .10, z)), V((x+.10, -.10, z))] for x, z in ((1.05, 3.5), (1.25, 4.4), (.95, 5.1))], mats=[(HULL, .9), (DARK, 1)])
    k.slab([(-.75, .6), (.75, .6), (.62, 2.3), (-.62, 2.3)], 1.15, 1.72, .12, HULL, taper=.15); k.light((0, 1.46, 2.18), .95, .20, (0, .2, 1), WIN, lift=.06)
    with k.both():
        for z in (-.2, -.9, -1.6): k.light((1.70, .28, z), .35, .22, (1, .05, 0), WIN, lift=.07)
    wing(k, [(1.6, -.2, -.6, -3.2, .34), (3.6, -.9, -1.8, -3.6, .14)], lambda c, n: True)
    k.loft([[V((a*w, .35+b*h, z)) for a, b in ((1, 0), (0, 1), (-1, 0), (0, -1))] for z, w, h in ((-3.2, .5, .45), (-7.6, .16, .12))], mat=HULL, shade=.85)       # tail
    with k.both():
        with k.at(T(0, .4, 0) @ R(32, 'Z')): k.wing([(0, 0, -5.6, -7.8, .12), (1.5, 0, -7.2, -8.6, .05)], lambda c, n: True, L=9, core=HULL, only=(1,))
    engines(k, (1.0, -.15, -3.9, .55)); k.node('gun', (0, -1.1, 2.6)); k.node('dock', (0, -.08, 4.25)); return k, dict(dist=1.4)

def basic_drone():
    """Gnat: an eye with two blades"""
    k = start('basic_drone', RED)
    with k.at(S(1, .8, 1)): k.lathe([(.20, -1.2), (.62, -.7), (.78, 0), (.62, .55), (.40, .82), (.30, .78), (.02, .92)], 8, mats=[(DARK, 1), (HULL, .8), (HULL, .9), (DARK, 1), (DARK, .7), (GLOW, 1)], caps=(False, False), smooth=False)
    wing(k, [(.55, .1, .35, -.65, .16), (1.7, .45, -.2, -1.2, .10), (2.5, .1, -1.6, -2.3, .04)], lambda c, n: c.x > 1.5 or None)
    with k.both(): k.pipe([(.45, -.35, .2), (.85, -.85, .6), (.55, -1.0, 1.6)], .06, 4)
    k.panel((0, .64, -.15), .3, .7, mat=ACC); k.node('gun', (.55, -1.0, 1.65), mirror=True); engines(k, (0, 0, -1.25, .36)); return k, dict(dist=.8)

def adv_drone():
    """Hornet: three segments, four wings, the sting in front"""
    k = start('adv_drone', AMBER)
    with k.at(S(.9, .85, 1)):
        k.lathe([(.25, -2.9), (.62, -2.1), (.70, -1.3), (.34, -.55)], 8, mats=[(DARK, 1), (ACC, .9), (HULL, .85)], caps=(False, False), smooth=False)
        k.lathe([(.34, -.55), (.72, -.05), (.78, .6), (.35, 1.1)], 8, mats=[(DARK, 1), (HULL, .9), (HULL, .8)], caps=(False, False), smooth=False)
        k.lathe([(.33, 1.1), (.52, 1.35), (.48, 1.8), (.14, 2.25), (.07, 2.3), (.06, 3.4)], 8, mats=[(HULL, .9), (GLOW, 1), (HULL, .85), (DARK, 1), (DARK, 1)], caps=(False, True), smooth=False)
    for a, z in ((16, .75), (-14, .2)):
        with k.both():
            with k.at(T(.45, .2 if a > 0 else -.1, z) @ R(a, 'Z')): k.wing([(0, 0, .3, -.5, .12), (1.8, 0, .1 if a > 0 else -.8, -.95 if a > 0 else -1.6, .08), (2.9, 0, -.6 if a > 0 else -1.9, -1.2 if a > 0 else -2.4, .03)], lambda c, n: c.x > 1.6 or None, L=9, W=1.8, core=HULL, only=(1,))
    gun(k, .55, -.35, .5, 1.9, .05); k.node('missile', (0, -.5, .2)); engines(k, (0, 0, -3.0, .34)); return k, dict(dist=.9)

def elite_drone():
    """House drone: a small lit house in a ring"""
    k = start('elite_drone', AMBER)
    rings = []
    for i in range(13):
        a = math.radians(30+300*i/12-90+180); c, s = math.cos(a), math.sin(a)
        rings.append([V((r*c, y, r*s*1.15)) for r, y in ((2.0, -.12), (2.1, .20), (2.75, .16), (2.85, -.10))])
    for i in range(12): k.loft(rings[i:i+2], mat=ACC if i in (1, 2, 9, 10) else HULL, shade=(.78, .88)[i % 2], caps=(i == 0, i == 11))
    k.slab([(-.75, -1.3), (.75, -1.3), (.95, -.6), (.75, 1.1), (-.75, 1.1), (-.95, -.6)], -.35, .62, .1, bottom=True)
    k.slab([(-.55, -.9), (.55, -.9), (.45, .7), (-.45, .7)], .60, 1.02, .10, HULL, ACC, taper=.2)
    for z in (-.5, .0, .5):
        with k.both(): k.light((.52, .80, z-.05), .26, .16, (1, .25, 0), WIN, up=(0, 1, 0), lift=.04)
    with k.both(): k.beam((.7, .0, .2), (2.2, .02, .5), .34, .2, DARK); k.beam((.7, .0, -.8), (2.2, .02, -1.3), .34, .2, DARK)
    gun(k, .42, .1, 1.0, 2.2, .07); k.node('missile', (2.4, .3, .5), mirror=True); engines(k, (.45, .08, -1.7, .34)); return k, dict(dist=1)

def heron(elite=False):
    """long neck that is a gun, hunched wings, long legs that are engines"""
    k = start('gunship_elite' if elite else 'gunship'); e = elite; g = 2.6 if e else 0
    body(k, [sec(-4.6, 1.0, .8, .7), sec(-3.0, 1.6, 1.25, 1.0), sec(.4, 1.7, 1.35, 1.05), sec(2.8, 1.0, .9, .8), sec(4.6, .62, .50, .5, -.05)], lambda c, n: -3.2 < c.z < -.6 and c.x > .8 or None, L=9, W=1.6 if not elite else 9)
    xs = (.34,) if e else (0,)
    for x in xs:
        with k.both(x > 0):
            with k.at(T(x, -.05, 0)): k.lathe([(.34, 3.4), (.34, 5.4), (.20, 5.5), (.17, 9.0), (.28, 9.0), (.28, 9.8), (.12, 9.8)], 6 if not e else 5, mats=[(HULL, .85), (DARK, 1), (DARK, 1), (HULL, .9), (ACC if e else HULL, .95), (DARK, .6)], caps=(False, True))
    k.node('gun_0', (xs[0], -.05, 9.9), mirror=e)
    glass(k, ((.4, .30, 1.2, 1.32), (1.2, .52, 1.05, 1.75), (2.2, .48, .88, 1.5), (3.3, .16, .65, .8)))
    if e: wing(k, [(1.4, .5, .8, -3.4, .5), (3.4, 1.0, -.6, -4.0, .38), (6.4, .7, -3.9, -5.9, .20), (7.8, .2, -6.6, -7.2, .05)], lambda c, n: c.x > 5 or None)      # swept back
    else: wing(k, [(1.4, .5, 1.2, -2.6, .5), (3.6, 1.3, 2.4, -.8, .36), (5.6, .3, .2, -2.2, .20), (6.4, -.4, -1.8, -3.2, .06)], lambda c, n: c.x > 3.8 or None)      # hunched forward
    with k.both():            # legs
        k.shell([[V((2.3+w*a, .1+h*b, z)) for a, b in ((1, .4), (.5, 1), (-.5, 1), (-1, .4), (0, -1))] for z, w, h in ((-8.2, .42, .40), (-6.0, .60, .55), (-1.0, .42, .42))], lambda c, n: c.z < -5 and None, core=HULL, coresh=.78, only=(1,), W=9, L=3)
        k.beam((1.2, .1, -3.6), (2.2, .1, -3.9), .8, .3, DARK)
        if e:
            with k.at(T(.3, .9, 0) @ R(-30, 'Z')): k.loft([[V((-w, 0, z0)), V((w, 0, z0)), V((w*.5, y, z1)), V((-w*.5, y, z1))] for z0, z1, w, y in ((-4.4, -6.0, .10, 2.0), (-3.4, -5.2, .14, 2.0), (-1.8, -4.8, .05, 1.9))], mat=ACC, shade=.9)
    if not e:
        k.loft([[V((a*w, y, z)) for a in (1, -1)] + [V((-w*.3, y2, z)), V((w*.3, y2, z))] for z, w, y, y2 in ((-4.8, .10, .7, 2.5), (-3.9, .13, .9, 2.5), (-2.4, .10, 1.1, 1.3))], mat=ACC, shade=.9)
    with k.both(): k.beam((4.3, .86, .2-g), (4.3, .86, 3.4-g), .16, .22)
    k.node('gun', (4.3, .86, 3.45-g), mirror=True); k.node('missile', (3.4, .6, 2.2), mirror=True); engines(k, (2.3, .1, -8.5, .50))
    return k, dict(dist=1.6)

def corvette(kind):
    """three small ships on one keel: guns, racks, or hands"""
    k = start(kind+'_corvette', GREEN if kind == 'repair' else AMBER, L=6 if kind == 'msl' else 3.6, W=9 if kind == 'msl' else 2.2, t=.06, gap=.045, ch=.08)
    S_ = dict(gun=[sec(-8.0, 1.6, 1.2, 1.2), sec(-5.5, 2.3, 1.7, 1.6), sec(0, 1.7, 1.4, 1.3), sec(3.5, 1.5, 1.3, 1.2), sec(5.2, 3.1, 1.1, 1.0, 0, .7), sec(8.6, 2.5, .5, .6, -.1, .7)],
              msl=[sec(-7.5, 1.3, 1.0, 1.0), sec(-5.0, 1.7, 1.4, 1.3), sec(3.0, 1.3, 1.1, 1.0), sec(9.5, .35, .25, .3, -.1)],
              repair=[sec(-7.0, 1.8, 1.3, 1.3, 0, .6), sec(-4.5, 2.5, 1.8, 1.7, 0, .6), sec(2.0, 2.4, 1.7, 1.6, 0, .6), sec(4.2, 1.7, 1.0, 1.2, 0, .6)])[kind]
    body(k, S_, lambda c, n: (5 < c.z < 7.5) if kind == 'gun' else (-1.5 < c.z < 1.2) if kind == 'msl' else None)
    b = dict(gun=-3.2, msl=-3.6, repair=-3.4)[kind]; y = S_[1][0].y-.15
    k.slab(chrect(1.7, 3.0, .4, 0, b, .3), y, y+1.1, .15, taper=.12)
    k.light((0, y+.62, b+1.40), 1.0, .20, (0, .2, 1), WIN, lift=.05)
    with k.both(): k.light((.80, y+.62, b), 1.4, .18, (1, .15, 0), WIN, up=(0, 1, 0), lift=.05)
    k.beam((0, y+1, b-.7), (0, y+2.6, b-.9), .12)
    if kind == 'gun':
        k.node('turret_0', (0, 1.40, 6.0)); k.node('turret_1', (0, 1.46, .6))
        for z, yy in ((6.0, 1.0), (.6, 1.2)):
            with k.at(T(0, yy, z) @ R(-90, 'X')): k.rod(1.05, -.3, .26, 8, HULL, .9)
        wing(k, [(1.8, 0, -3.6, -7.2, .6), (4.4, -.5, -5.6, -8.4, .25)], lambda c, n: True); engines(k, (1.05, 0, -8.5, .85), (3.0, -.25, -8.0, .42)); gun(k, 2.2, -.1, 7.6, 1.8, .10)
    if kind == 'msl':
        with k.both():
            k.beam((1.0, 0, -4.4), (3.4, 0, -4.0), 1.2, .5, DARK); k.beam((1.0, 0, 1.0), (3.4, 0, .6), 1.0, .4, DARK)
            k.loft([[V((3.9+w*a, h*c, z)) for a, c in ((1, -.7), (1, .7), (.7, 1), (-.7, 1), (-1, .7), (-1, -.7), (-.7, -1), (.7, -1))] for z, w, h in ((-7.6, .6, .6), (-6.2, 1.1, 1.0), (4.0, 1.1, 1.0), (4.3, 1.0, .9))], mats=[(DARK, 1), (HULL, .82), (HULL, 1)])
            for i in range(4): k.panel((3.9, 1.0, -5.0+i*2.5), 1.4, 2.1, mat=ACC if i == 3 else HULL, t=.10, ch=.1, shade=.85)
            for i in range(2):
                for j in range(2):
                    k.light((3.42+i*.96, -.42+j*.84, 4.3), .74, .70, (0, 0, 1), DARK)
                    with k.at(T(3.42+i*.96, -.42+j*.84, 0)): k.lathe([(.30, 4.3), (.01, 4.8)], 5, mat=ACC, shade=1, caps=(False, False))
        for i in range(4): k.node('missile_%d' % i, (3.42+(i % 2)*.96, -.42+(i//2)*.84, 4.8), mirror=True)
        engines(k, (.62, 0, -8.0, .62), (3.9, 0, -7.9, .55))
    if kind == 'repair':
        for w, h in ((1.9, .55), (.55, 1.9)): k.light((0, 1.80, .3), w, h, lift=.03 if w > h else .034)
        with k.both():        # two arms that reach forward
            k.loft([[V((x+a*w, c*h, z)) for a, c in ((1, -.6), (1, .6), (0, 1), (-1, .6), (-1, -.6), (0, -1))] for x, z, w, h in ((2.0, 1.2, .5, .8), (3.2, 4.2, .42, .6), (2.9, 7.6, .30, .42), (1.7, 9.6, .14, .2))], mats=[(HULL, .8), (ACC, .9), (HULL, .95)])
            with k.at(T(3.1, 0, -3.8)): k.lathe([(.3, -2.4), (.95, -1.7), (.95, 1.3), (.3, 2.0)], 8, mats=[(HULL, .9), (HULL, .8), (HULL, .9)])
        with k.at(T(0, 0, 4.1)): k.lathe([(1.0, 0), (1.15, .7), (.95, .75), (.2, .3)], 10, mats=[(HULL, .9), (HULL, 1), (GLOW, 1)], caps=(False, True))
        k.node('gun_0', (0, 0, 5.2)); engines(k, (1.0, 0, -7.5, .8))
    return k, dict(dist=2)

MODELS = dict(interceptor=interceptor, bomber=bomber, shuttle=shuttle, basic_drone=basic_drone, adv_drone=adv_drone, elite_drone=elite_drone,
              gunship=heron, gunship_elite=lambda: heron(True), gun_corvette=lambda: corvette('gun'), msl_corvette=lambda: corvette('msl'), repair_corvette=lambda: corvette('repair'))
if __name__ == '__main__': build(MODELS, dress=(890, .45))
