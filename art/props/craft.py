"""fighters, bombers, gunships, shuttles, drones, corvettes: blender -b --python craft.py [-- bomber ...]
Nose to +z; nodes engine_*, gun_*, missile_*, turret_*; at most 900 triangles each."""
import os, sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from propkit import *

NOBELLY = {2: dict(none=1), 3: dict(none=1), 4: dict(none=1)}
sec = lambda z, w, t, b, y=0, d=0.45, q=0.5: section(z, w, t, b, d, q, 0.2, -0.1, y)


def start(name, glow=CYAN, **cfg):
    k = Prop(name, 11, glow, **dict(dict(L=4, W=2.4, t=0.04, gap=0.03, ch=0.06), **cfg))
    return k


def body(k, secs, acc=None, **kw):
    with k.both():
        k.hull(secs, acc, strips=NOBELLY, core=HULL, **kw)


def wing(k, st, acc=lambda c, n: True, **kw):
    with k.both():
        k.wing(st, acc, **dict(dict(W=1.8, L=9, core=HULL, only=(1,)), **kw))


def glass(k, st, mat=DARK):
    """canopy: (z, half width, foot, top)"""
    with k.both():
        k.loft(
            [[V((0, t, z)), V((w * 0.6, t - 0.06, z)), V((w, b, z))] for z, w, b, t in st],
            closed=False,
            caps=(False, False),
            mat=mat,
            shade=1,
        )


def engines(k, *p, n=6):
    """(x, y, z, r)"""
    for x, y, z, r in p:
        with k.both(x > 0):
            k.engine(x, y, z, r, r * 1.3, n)


def gun(k, x, y, z, L, r=0.07, mirror=True, muzzle=True):
    with k.both(mirror):
        with k.at(T(x, y, 0)):
            k.lathe(
                [(r * 1.8, z), (r * 1.8, z + L * 0.3), (r, z + L * 0.35), (r, z + L)],
                4,
                mats=[(HULL, 0.85), (DARK, 1), (DARK, 1)],
                caps=(True, True),
            )
    if muzzle:
        k.node('gun', (x, y, z + L + 0.05), mirror=mirror)


def interceptor():
    """Swift: a sickle with a forked tail"""
    k = start('interceptor')
    body(
        k,
        [
            sec(-2.4, 0.55, 0.40, 0.35),
            sec(-0.6, 0.80, 0.58, 0.42),
            sec(1.2, 0.62, 0.48, 0.38),
            sec(3.0, 0.30, 0.22, 0.22, -0.08),
            sec(4.0, 0.08, 0.05, 0.07, -0.14),
        ],
        lambda c, n: 0.9 < c.z < 2.2 and n.y > 0.2,
    )
    glass(k, ((-0.7, 0.20, 0.50, 0.60), (0, 0.34, 0.46, 0.92), (0.9, 0.32, 0.38, 0.82), (1.9, 0.12, 0.28, 0.38)))
    wing(
        k,
        [(0.6, 0, 1.6, -1.2, 0.26), (2.5, -0.12, 1.0, -0.7, 0.18), (4.1, -0.3, -0.7, -1.6, 0.12), (5.0, -0.42, -3.2, -3.5, 0.05)],
        lambda c, n: c.x > 2.4 or None,
    )
    with k.both():
        with k.at(T(0.62, 0.30, 0) @ R(35, 'Z')):
            k.wing([(0, 0, -1.2, -2.9, 0.14), (1.2, 0.1, -3.1, -4.4, 0.05)], lambda c, n: True, L=9, core=HULL, only=(1,))
    engines(k, (0.62, 0.02, -2.9, 0.42))
    gun(k, 1.55, -0.12, 0.6, 2.0)
    k.node('missile', (2.4, -0.35, 0.4), mirror=True)
    return k, dict(dist=1.1)


def bomber():
    """Stork: long neck, broad wings, the load in its legs"""
    k = start('bomber')
    body(
        k,
        [
            sec(-5.2, 0.55, 0.35, 0.35),
            sec(-3.0, 1.15, 0.80, 0.70),
            sec(-0.2, 1.25, 0.90, 0.75),
            sec(1.6, 0.55, 0.50, 0.48, 0.05),
            sec(4.8, 0.48, 0.42, 0.40, 0.1),
            sec(6.0, 0.42, 0.36, 0.30, 0.05),
            sec(8.2, 0.05, 0.04, 0.06, -0.1),
        ],
        lambda c, n: c.z > 5.8,
        W=9,
        L=9,
    )
    glass(k, ((3.5, 0.20, 0.45, 0.52), (4.2, 0.36, 0.42, 0.90), (5.0, 0.34, 0.38, 0.86), (6.0, 0.12, 0.28, 0.42)))
    wing(
        k,
        [(1.0, 0.2, 0.6, -3.4, 0.42), (4.2, 0.35, 0.6, -2.6, 0.30), (7.2, 0.1, -0.4, -2.0, 0.10)],
        lambda c, n: c.x > 4.4 or None,
    )
    with k.both():
        with k.at(T(0.5, 0.3, 0) @ R(62, 'Z')):
            k.wing([(0, 0, -3.6, -5.4, 0.16), (1.7, 0, -5.0, -6.2, 0.06)], lambda c, n: True, L=9, core=HULL, only=(1,))
        for x, z in ((2.3, -0.9), (3.9, -1.1)):  # bombs
            with k.at(T(x, -0.32, z)):
                k.lathe(
                    [(0.14, -1.3), (0.34, -0.9), (0.34, 0.9), (0.10, 1.5)],
                    5,
                    mats=[(DARK, 1), (HULL, 0.75), (ACC, 1)],
                    caps=(True, True),
                )
    k.node('missile_0', (2.3, -0.32, 0.7), mirror=True)
    k.node('missile_1', (3.9, -0.32, 0.5), mirror=True)
    engines(k, (1.0, 0.05, -4.0, 0.55))
    gun(k, 0.3, -0.25, 6.2, 1.4, 0.05)
    return k, dict(dist=1.2)


def shuttle():
    """Magpie: black and white, a long tail, and a beak that opens hulls"""
    k = start('shuttle')
    body(
        k,
        [
            sec(-3.6, 1.1, 0.9, 0.8, 0.1, 0.7, 0.7),
            sec(-2.8, 1.7, 1.25, 1.1, 0, 0.7, 0.7),
            sec(1.8, 1.7, 1.25, 1.1, 0, 0.7, 0.7),
            sec(3.2, 1.25, 0.85, 0.85, -0.05, 0.7, 0.7),
            sec(3.5, 1.1, 0.7, 0.75, -0.05, 0.7, 0.7),
        ],
        lambda c, n: DARK if -2.2 < c.z < 0.9 and c.x > 0.9 else None,
        L=2.4,
        W=1.2,
    )
    with k.at(T(0, -0.08, 0)):
        k.lathe(
            [(0.95, 3.3), (1.0, 4.2), (0.78, 4.2), (0.70, 3.8)], 10, mats=[(ACC, 0.9), (HULL, 1), (DARK, 0.7)], caps=(False, True)
        )  # boarding collar
        for i in range(4):
            with k.at(R(90 * i + 45, 'Z')):
                k.loft(
                    [
                        [V((x - 0.10, -0.10, z)), V((x - 0.10, 0.10, z)), V((x + 0.10, 0.10, z)), V((x + 0.10, -0.10, z))]
                        for x, z in ((1.05, 3.5), (1.25, 4.4), (0.95, 5.1))
                    ],
                    mats=[(HULL, 0.9), (DARK, 1)],
                )
    k.slab([(-0.75, 0.6), (0.75, 0.6), (0.62, 2.3), (-0.62, 2.3)], 1.15, 1.72, 0.12, HULL, taper=0.15)
    k.light((0, 1.46, 2.18), 0.95, 0.20, (0, 0.2, 1), WIN, lift=0.06)
    with k.both():
        for z in (-0.2, -0.9, -1.6):
            k.light((1.70, 0.28, z), 0.35, 0.22, (1, 0.05, 0), WIN, lift=0.07)
    wing(k, [(1.6, -0.2, -0.6, -3.2, 0.34), (3.6, -0.9, -1.8, -3.6, 0.14)], lambda c, n: True)
    k.loft(
        [
            [V((a * w, 0.35 + b * h, z)) for a, b in ((1, 0), (0, 1), (-1, 0), (0, -1))]
            for z, w, h in ((-3.2, 0.5, 0.45), (-7.6, 0.16, 0.12))
        ],
        mat=HULL,
        shade=0.85,
    )  # tail
    with k.both():
        with k.at(T(0, 0.4, 0) @ R(32, 'Z')):
            k.wing([(0, 0, -5.6, -7.8, 0.12), (1.5, 0, -7.2, -8.6, 0.05)], lambda c, n: True, L=9, core=HULL, only=(1,))
    engines(k, (1.0, -0.15, -3.9, 0.55))
    k.node('gun', (0, -1.1, 2.6))
    k.node('dock', (0, -0.08, 4.25))
    return k, dict(dist=1.4)


def basic_drone():
    """Gnat: an eye with two blades"""
    k = start('basic_drone', RED)
    with k.at(S(1, 0.8, 1)):
        k.lathe(
            [(0.20, -1.2), (0.62, -0.7), (0.78, 0), (0.62, 0.55), (0.40, 0.82), (0.30, 0.78), (0.02, 0.92)],
            8,
            mats=[(DARK, 1), (HULL, 0.8), (HULL, 0.9), (DARK, 1), (DARK, 0.7), (GLOW, 1)],
            caps=(False, False),
            smooth=False,
        )
    wing(
        k,
        [(0.55, 0.1, 0.35, -0.65, 0.16), (1.7, 0.45, -0.2, -1.2, 0.10), (2.5, 0.1, -1.6, -2.3, 0.04)],
        lambda c, n: c.x > 1.5 or None,
    )
    with k.both():
        k.pipe([(0.45, -0.35, 0.2), (0.85, -0.85, 0.6), (0.55, -1.0, 1.6)], 0.06, 4)
    k.panel((0, 0.64, -0.15), 0.3, 0.7, mat=ACC)
    k.node('gun', (0.55, -1.0, 1.65), mirror=True)
    engines(k, (0, 0, -1.25, 0.36))
    return k, dict(dist=0.8)


def adv_drone():
    """Hornet: three segments, four wings, the sting in front"""
    k = start('adv_drone', AMBER)
    with k.at(S(0.9, 0.85, 1)):
        k.lathe(
            [(0.25, -2.9), (0.62, -2.1), (0.70, -1.3), (0.34, -0.55)],
            8,
            mats=[(DARK, 1), (ACC, 0.9), (HULL, 0.85)],
            caps=(False, False),
            smooth=False,
        )
        k.lathe(
            [(0.34, -0.55), (0.72, -0.05), (0.78, 0.6), (0.35, 1.1)],
            8,
            mats=[(DARK, 1), (HULL, 0.9), (HULL, 0.8)],
            caps=(False, False),
            smooth=False,
        )
        k.lathe(
            [(0.33, 1.1), (0.52, 1.35), (0.48, 1.8), (0.14, 2.25), (0.07, 2.3), (0.06, 3.4)],
            8,
            mats=[(HULL, 0.9), (GLOW, 1), (HULL, 0.85), (DARK, 1), (DARK, 1)],
            caps=(False, True),
            smooth=False,
        )
    for a, z in ((16, 0.75), (-14, 0.2)):
        with k.both():
            with k.at(T(0.45, 0.2 if a > 0 else -0.1, z) @ R(a, 'Z')):
                k.wing(
                    [
                        (0, 0, 0.3, -0.5, 0.12),
                        (1.8, 0, 0.1 if a > 0 else -0.8, -0.95 if a > 0 else -1.6, 0.08),
                        (2.9, 0, -0.6 if a > 0 else -1.9, -1.2 if a > 0 else -2.4, 0.03),
                    ],
                    lambda c, n: c.x > 1.6 or None,
                    L=9,
                    W=1.8,
                    core=HULL,
                    only=(1,),
                )
    gun(k, 0.55, -0.35, 0.5, 1.9, 0.05)
    k.node('missile', (0, -0.5, 0.2))
    engines(k, (0, 0, -3.0, 0.34))
    return k, dict(dist=0.9)


def elite_drone():
    """House drone: a small lit house in a ring"""
    k = start('elite_drone', AMBER)
    rings = []
    for i in range(13):
        a = math.radians(30 + 300 * i / 12 - 90 + 180)
        c, s = math.cos(a), math.sin(a)
        rings.append([V((r * c, y, r * s * 1.15)) for r, y in ((2.0, -0.12), (2.1, 0.20), (2.75, 0.16), (2.85, -0.10))])
    for i in range(12):
        k.loft(rings[i : i + 2], mat=ACC if i in (1, 2, 9, 10) else HULL, shade=(0.78, 0.88)[i % 2], caps=(i == 0, i == 11))
    k.slab([(-0.75, -1.3), (0.75, -1.3), (0.95, -0.6), (0.75, 1.1), (-0.75, 1.1), (-0.95, -0.6)], -0.35, 0.62, 0.1, bottom=True)
    k.slab([(-0.55, -0.9), (0.55, -0.9), (0.45, 0.7), (-0.45, 0.7)], 0.60, 1.02, 0.10, HULL, ACC, taper=0.2)
    for z in (-0.5, 0.0, 0.5):
        with k.both():
            k.light((0.52, 0.80, z - 0.05), 0.26, 0.16, (1, 0.25, 0), WIN, up=(0, 1, 0), lift=0.04)
    with k.both():
        k.beam((0.7, 0.0, 0.2), (2.2, 0.02, 0.5), 0.34, 0.2, DARK)
        k.beam((0.7, 0.0, -0.8), (2.2, 0.02, -1.3), 0.34, 0.2, DARK)
    gun(k, 0.42, 0.1, 1.0, 2.2, 0.07)
    k.node('missile', (2.4, 0.3, 0.5), mirror=True)
    engines(k, (0.45, 0.08, -1.7, 0.34))
    return k, dict(dist=1)


def heron(elite=False):
    """long neck that is a gun, hunched wings, long legs that are engines"""
    k = start('gunship_elite' if elite else 'gunship')
    e = elite
    g = 2.6 if e else 0
    body(
        k,
        [
            sec(-4.6, 1.0, 0.8, 0.7),
            sec(-3.0, 1.6, 1.25, 1.0),
            sec(0.4, 1.7, 1.35, 1.05),
            sec(2.8, 1.0, 0.9, 0.8),
            sec(4.6, 0.62, 0.50, 0.5, -0.05),
        ],
        lambda c, n: -3.2 < c.z < -0.6 and c.x > 0.8 or None,
        L=9,
        W=1.6 if not elite else 9,
    )
    xs = (0.34,) if e else (0,)
    for x in xs:
        with k.both(x > 0):
            with k.at(T(x, -0.05, 0)):
                k.lathe(
                    [(0.34, 3.4), (0.34, 5.4), (0.20, 5.5), (0.17, 9.0), (0.28, 9.0), (0.28, 9.8), (0.12, 9.8)],
                    6 if not e else 5,
                    mats=[(HULL, 0.85), (DARK, 1), (DARK, 1), (HULL, 0.9), (ACC if e else HULL, 0.95), (DARK, 0.6)],
                    caps=(False, True),
                )
    k.node('gun_0', (xs[0], -0.05, 9.9), mirror=e)
    glass(k, ((0.4, 0.30, 1.2, 1.32), (1.2, 0.52, 1.05, 1.75), (2.2, 0.48, 0.88, 1.5), (3.3, 0.16, 0.65, 0.8)))
    if e:
        wing(
            k,
            [
                (1.4, 0.5, 0.8, -3.4, 0.5),
                (3.4, 1.0, -0.6, -4.0, 0.38),
                (6.4, 0.7, -3.9, -5.9, 0.20),
                (7.8, 0.2, -6.6, -7.2, 0.05),
            ],
            lambda c, n: c.x > 5 or None,
        )  # swept back
    else:
        wing(
            k,
            [(1.4, 0.5, 1.2, -2.6, 0.5), (3.6, 1.3, 2.4, -0.8, 0.36), (5.6, 0.3, 0.2, -2.2, 0.20), (6.4, -0.4, -1.8, -3.2, 0.06)],
            lambda c, n: c.x > 3.8 or None,
        )  # hunched forward
    with k.both():  # legs
        k.shell(
            [
                [V((2.3 + w * a, 0.1 + h * b, z)) for a, b in ((1, 0.4), (0.5, 1), (-0.5, 1), (-1, 0.4), (0, -1))]
                for z, w, h in ((-8.2, 0.42, 0.40), (-6.0, 0.60, 0.55), (-1.0, 0.42, 0.42))
            ],
            lambda c, n: c.z < -5 and None,
            core=HULL,
            coresh=0.78,
            only=(1,),
            W=9,
            L=3,
        )
        k.beam((1.2, 0.1, -3.6), (2.2, 0.1, -3.9), 0.8, 0.3, DARK)
        if e:
            with k.at(T(0.3, 0.9, 0) @ R(-30, 'Z')):
                k.loft(
                    [
                        [V((-w, 0, z0)), V((w, 0, z0)), V((w * 0.5, y, z1)), V((-w * 0.5, y, z1))]
                        for z0, z1, w, y in ((-4.4, -6.0, 0.10, 2.0), (-3.4, -5.2, 0.14, 2.0), (-1.8, -4.8, 0.05, 1.9))
                    ],
                    mat=ACC,
                    shade=0.9,
                )
    if not e:
        k.loft(
            [
                [V((a * w, y, z)) for a in (1, -1)] + [V((-w * 0.3, y2, z)), V((w * 0.3, y2, z))]
                for z, w, y, y2 in ((-4.8, 0.10, 0.7, 2.5), (-3.9, 0.13, 0.9, 2.5), (-2.4, 0.10, 1.1, 1.3))
            ],
            mat=ACC,
            shade=0.9,
        )
    with k.both():
        k.beam((4.3, 0.86, 0.2 - g), (4.3, 0.86, 3.4 - g), 0.16, 0.22)
    k.node('gun', (4.3, 0.86, 3.45 - g), mirror=True)
    k.node('missile', (3.4, 0.6, 2.2), mirror=True)
    engines(k, (2.3, 0.1, -8.5, 0.50))
    return k, dict(dist=1.6)


def corvette(kind):
    """three small ships on one keel: guns, racks, or hands"""
    k = start(
        kind + '_corvette',
        GREEN if kind == 'repair' else AMBER,
        L=6 if kind == 'msl' else 3.6,
        W=9 if kind == 'msl' else 2.2,
        t=0.06,
        gap=0.045,
        ch=0.08,
    )
    S_ = dict(
        gun=[
            sec(-8.0, 1.6, 1.2, 1.2),
            sec(-5.5, 2.3, 1.7, 1.6),
            sec(0, 1.7, 1.4, 1.3),
            sec(3.5, 1.5, 1.3, 1.2),
            sec(5.2, 3.1, 1.1, 1.0, 0, 0.7),
            sec(8.6, 2.5, 0.5, 0.6, -0.1, 0.7),
        ],
        msl=[sec(-7.5, 1.3, 1.0, 1.0), sec(-5.0, 1.7, 1.4, 1.3), sec(3.0, 1.3, 1.1, 1.0), sec(9.5, 0.35, 0.25, 0.3, -0.1)],
        repair=[
            sec(-7.0, 1.8, 1.3, 1.3, 0, 0.6),
            sec(-4.5, 2.5, 1.8, 1.7, 0, 0.6),
            sec(2.0, 2.4, 1.7, 1.6, 0, 0.6),
            sec(4.2, 1.7, 1.0, 1.2, 0, 0.6),
        ],
    )[kind]
    body(k, S_, lambda c, n: (5 < c.z < 7.5) if kind == 'gun' else (-1.5 < c.z < 1.2) if kind == 'msl' else None)
    b = dict(gun=-3.2, msl=-3.6, repair=-3.4)[kind]
    y = S_[1][0].y - 0.15
    k.slab(chrect(1.7, 3.0, 0.4, 0, b, 0.3), y, y + 1.1, 0.15, taper=0.12)
    k.light((0, y + 0.62, b + 1.40), 1.0, 0.20, (0, 0.2, 1), WIN, lift=0.05)
    with k.both():
        k.light((0.80, y + 0.62, b), 1.4, 0.18, (1, 0.15, 0), WIN, up=(0, 1, 0), lift=0.05)
    k.beam((0, y + 1, b - 0.7), (0, y + 2.6, b - 0.9), 0.12)
    if kind == 'gun':
        k.node('turret_0', (0, 1.40, 6.0))
        k.node('turret_1', (0, 1.46, 0.6))
        for z, yy in ((6.0, 1.0), (0.6, 1.2)):
            with k.at(T(0, yy, z) @ R(-90, 'X')):
                k.rod(1.05, -0.3, 0.26, 8, HULL, 0.9)
        wing(k, [(1.8, 0, -3.6, -7.2, 0.6), (4.4, -0.5, -5.6, -8.4, 0.25)], lambda c, n: True)
        engines(k, (1.05, 0, -8.5, 0.85), (3.0, -0.25, -8.0, 0.42))
        gun(k, 2.2, -0.1, 7.6, 1.8, 0.10)
    if kind == 'msl':
        with k.both():
            k.beam((1.0, 0, -4.4), (3.4, 0, -4.0), 1.2, 0.5, DARK)
            k.beam((1.0, 0, 1.0), (3.4, 0, 0.6), 1.0, 0.4, DARK)
            k.loft(
                [
                    [
                        V((3.9 + w * a, h * c, z))
                        for a, c in ((1, -0.7), (1, 0.7), (0.7, 1), (-0.7, 1), (-1, 0.7), (-1, -0.7), (-0.7, -1), (0.7, -1))
                    ]
                    for z, w, h in ((-7.6, 0.6, 0.6), (-6.2, 1.1, 1.0), (4.0, 1.1, 1.0), (4.3, 1.0, 0.9))
                ],
                mats=[(DARK, 1), (HULL, 0.82), (HULL, 1)],
            )
            for i in range(4):
                k.panel((3.9, 1.0, -5.0 + i * 2.5), 1.4, 2.1, mat=ACC if i == 3 else HULL, t=0.10, ch=0.1, shade=0.85)
            for i in range(2):
                for j in range(2):
                    k.light((3.42 + i * 0.96, -0.42 + j * 0.84, 4.3), 0.74, 0.70, (0, 0, 1), DARK)
                    with k.at(T(3.42 + i * 0.96, -0.42 + j * 0.84, 0)):
                        k.lathe([(0.30, 4.3), (0.01, 4.8)], 5, mat=ACC, shade=1, caps=(False, False))
        for i in range(4):
            k.node('missile_%d' % i, (3.42 + (i % 2) * 0.96, -0.42 + (i // 2) * 0.84, 4.8), mirror=True)
        engines(k, (0.62, 0, -8.0, 0.62), (3.9, 0, -7.9, 0.55))
    if kind == 'repair':
        for w, h in ((1.9, 0.55), (0.55, 1.9)):
            k.light((0, 1.80, 0.3), w, h, lift=0.03 if w > h else 0.034)
        with k.both():  # two arms that reach forward
            k.loft(
                [
                    [V((x + a * w, c * h, z)) for a, c in ((1, -0.6), (1, 0.6), (0, 1), (-1, 0.6), (-1, -0.6), (0, -1))]
                    for x, z, w, h in ((2.0, 1.2, 0.5, 0.8), (3.2, 4.2, 0.42, 0.6), (2.9, 7.6, 0.30, 0.42), (1.7, 9.6, 0.14, 0.2))
                ],
                mats=[(HULL, 0.8), (ACC, 0.9), (HULL, 0.95)],
            )
            with k.at(T(3.1, 0, -3.8)):
                k.lathe([(0.3, -2.4), (0.95, -1.7), (0.95, 1.3), (0.3, 2.0)], 8, mats=[(HULL, 0.9), (HULL, 0.8), (HULL, 0.9)])
        with k.at(T(0, 0, 4.1)):
            k.lathe(
                [(1.0, 0), (1.15, 0.7), (0.95, 0.75), (0.2, 0.3)],
                10,
                mats=[(HULL, 0.9), (HULL, 1), (GLOW, 1)],
                caps=(False, True),
            )
        k.node('gun_0', (0, 0, 5.2))
        engines(k, (1.0, 0, -7.5, 0.8))
    return k, dict(dist=2)


MODELS = dict(
    interceptor=interceptor,
    bomber=bomber,
    shuttle=shuttle,
    basic_drone=basic_drone,
    adv_drone=adv_drone,
    elite_drone=elite_drone,
    gunship=heron,
    gunship_elite=lambda: heron(True),
    gun_corvette=lambda: corvette('gun'),
    msl_corvette=lambda: corvette('msl'),
    repair_corvette=lambda: corvette('repair'),
)
if __name__ == '__main__':
    build(MODELS, dress=(890, 0.45))
