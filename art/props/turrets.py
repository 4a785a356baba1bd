"""turrets: blender -b --python turrets.py [-- turret_gatling ...]
Each is turret > yaw > pitch > muzzle_*; the ring fits the ships' turret mounts (radius 1.25)."""
import os, sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from propkit import *

H = 0.95  # height of the pitch axis


def start(glow=CYAN, r=1.25, seed=5):
    k = Prop('turret', seed, glow)
    k.part('yaw')
    with k.at(R(-90, 'X')):
        k.lathe([(r, -0.15), (r, 0.20), (r - 0.16, 0.34)], 12, mats=[(DARK, 0.9), (HULL, 0.72)], caps=(False, True), smooth=False)
    return k


def pitch(k, z=0.1):
    k.part('pitch', (0, H, z), 'yaw')


def muzzles(k, xs, z, y=H):
    if len(xs) == 1:
        k.node('muzzle_0', (xs[0], y, z), parent='pitch')
    elif len(xs) == 2:
        k.node('muzzle_L', (max(xs), y, z), parent='pitch')
        k.node('muzzle_R', (min(xs), y, z), parent='pitch')
    else:
        for i, x in enumerate(xs):
            k.node('muzzle_%d' % i, (x, y, z), parent='pitch')


def cheek(k, x0, x1, z0, z1, y=1.25, cut=0.25, mat=HULL, top=None, shade=0.8):
    """armoured cheek on both sides, x0 inner, x1 outer edge"""
    with k.both():
        k.slab(
            [(x0, z0), (x1 - cut, z0), (x1, z0 + cut), (x1, z1 - cut * 1.6), (x1 - cut, z1), (x0, z1)],
            0.3,
            y,
            0.08,
            mat,
            top,
            shade,
            slope=0.0,
        )


def barrels_6(k, x, z0, z1, r=0.21):
    """bundle of six; x is its axis"""
    for i in range(6):
        a = math.pi * i / 3
        with k.at(T(x + r * math.cos(a), H + r * math.sin(a), 0)):
            k.rod(0.062, z0, z1, 4, DARK, 1)
    with k.at(T(x, H, 0)):
        k.rod(r + 0.12, z1 - 0.5, z1 - 0.32, 8, HULL, 0.85, caps=(True, True))
        k.rod(r + 0.12, z0 + 0.1, z0 + 0.45, 8, HULL, 0.7, caps=(True, True))


def gatling(two=False):
    k = start()
    if two:
        cheek(k, 0.90, 1.28, -0.9, 0.75, 1.45, top=ACC, cut=0.14)
        with k.at(T(0, 1.05, -0.75) @ R(90, 'Y')):
            k.rod(0.52, -0.9, 0.9, 10, HULL, 0.78, caps=(True, True))
            k.rod(0.55, -0.12, 0.12, 10, DARK, 1, caps=(True, True))
        xs = (0.45, -0.45)
    else:
        k.slab([(0.42, -0.95), (0.95, -0.7), (0.95, 0.45), (0.70, 0.75), (0.42, 0.75)], 0.3, 1.5, 0.08, top=ACC)
        k.slab([(-0.42, -0.7), (-0.62, -0.7), (-0.62, 0.6), (-0.42, 0.6)], 0.3, 1.3, 0.05)
        with k.at(T(-0.98, 1.0, -0.35) @ R(90, 'Y')):
            k.rod(0.48, -0.34, 0.34, 10, HULL, 0.8, caps=(True, True))
            k.rod(0.2, -0.37, 0.37, 6, DARK, 1, caps=(True, True))
        k.beam((-0.75, 1.40, -0.3), (-0.2, 1.25, -0.2), 0.2, 0.1, DARK)
        xs = (0,)
    pitch(k)
    for x in xs:
        k.M = T(x, H, 0)
        k.slab(chrect(0.66, 1.3, 0.14, 0, -0.1), -0.36, 0.36, 0.07, shade=0.7)
        k.M = Matrix()
        k.light((x, H + 0.36, 0.2), 0.12, 0.5, mat=DARK)
    for i, x in enumerate(xs):
        k.part('spin_%d' % (i + 1), (x, H, 0.5), 'pitch')
        barrels_6(k, x, 0.5, 2.75 if two else 2.9)
    k.part('pitch')
    muzzles(k, xs, 2.95)
    return k


def flak(two=False):
    k = start()
    cheek(k, 0.30, 1.30, -1.0, 0.2, 1.20, top=HULL)
    k.slab(chrect(0.8, 1.0, 0.1, 0, -0.8), 0.3, 1.35, 0.07, shade=0.66)
    for x in (0.8, -0.8):
        k.panel((x, 1.20, -0.42), 0.5, 0.62, mat=ACC)
    with k.at(T(0, 1.38, -0.75)):  # listening dish
        k.rod(0.07, 0, 0, 4)
        k.beam((0, 0, 0), (0, 0.32, 0), 0.12)
        with k.at(T(0, 0.42, 0.05) @ R(-35, 'X')):
            k.lathe(
                [(0.10, -0.08), (0.46, 0.14), (0.40, 0.14), (0.06, 0)],
                10,
                mats=[(HULL, 0.8), (HULL, 1), (DARK, 1)],
                caps=(True, True),
            )
    pitch(k, 0.25)
    xs = (1.02, 0.38, -0.38, -1.02) if two else (0.62, -0.62)
    r = 0.17 if two else 0.22
    L = 2.15 if two else 2.0
    k.slab(chrect(2.5 if two else 1.9, 0.7, 0.12, 0, 0.5), H - 0.3, H + 0.34, 0.07, shade=0.7, bottom=True)
    for x in xs:
        with k.at(T(x, H, 0)):
            k.lathe(
                [(r * 0.8, 0.8), (r * 0.8, L - 0.45), (r * 1.9, L), (r * 1.5, L), (r * 0.5, L - 0.4)],
                8,
                mats=[(DARK, 1), (HULL, 0.9), (HULL, 1), (DARK, 0.5)],
                caps=(False, True),
            )
        k.light((x, H + 0.34, 0.5), r * 1.2, 0.34, mat=DARK)
    muzzles(k, xs, L + 0.05)
    return k


def cannon(two=False):
    k = start()
    w = 1.42 if two else 1.22
    body = [(w * 0.62, -1.35), (w, -0.75), (w, 0.35), (w * 0.72, 1.05), (0.34 if not two else 0.9, 1.25)]
    with k.both():
        k.slab(
            [(0.30 if not two else 0.58, -1.35)] + body[:-1] + [(0.30 if not two else 0.58, 1.15)],
            0.32,
            1.52,
            0.12,
            taper=0.10,
            slope=0.1,
        )
    k.slab(chrect(0.7 if not two else 1.6, 1.3, 0.1, 0, -0.75), 0.3, 1.62, 0.1, shade=0.72, taper=0.06)
    for x in (0.92, -0.92):
        k.panel((x * w / 1.22, 1.52, -0.05), 0.34, 0.9, mat=ACC)
    k.slab(ngon(0.26, 6, 0, -0.85), 1.6, 1.82, 0.05, shade=0.85)
    k.light((0, 1.62, -0.35), 0.5, 0.1, mat=DARK)
    pitch(k, 0.1)
    xs = (0.42, -0.42) if two else (0,)
    r = 0.24 if two else 0.27
    L = 4.3 if two else 4.0
    k.slab(chrect(1.5 if two else 0.62, 1.5, 0.1, 0, 0.55), H - 0.30, H + 0.42, 0.09, shade=0.66, bottom=True)
    for x in xs:
        with k.at(T(x, H, 0)):
            k.lathe(
                [
                    (r * 1.35, 1.2),
                    (r * 1.35, 2.0),
                    (r * 0.95, 2.1),
                    (r * 0.82, L - 0.6),
                    (r * 1.4, L - 0.6),
                    (r * 1.4, L - 0.05),
                    (r * 0.7, L),
                    (r * 0.6, L - 0.3),
                ],
                8,
                mats=[(HULL, 0.8), (DARK, 1), (DARK, 1), (HULL, 0.9), (HULL, 0.8), (HULL, 1), (DARK, 0.4)],
                caps=(False, True),
            )
            with k.both():
                k.panel((r * 1.36, 0, L - 0.33), 0.16, 0.30, (1, 0, 0), DARK, 0.6, 0.02)
            k.light((0, r * 1.30, 1.6), r * 0.8, 0.5, mat=ACC)
    muzzles(k, xs, L + 0.05)
    return k


def laser(two=False):
    k = start(CYAN)
    k.slab([(0.45, -1.15), (0.62, -0.2), (0.30, 0.5), (-0.30, 0.5), (-0.62, -0.2), (-0.45, -1.15)], 0.3, 1.25, 0.1, shade=0.75)
    n = 3 if two else 2  # cooling vanes, like ears laid back
    for i in range(n):
        with k.both():
            a = 18 + i * 22
            with k.at(T(0.48, 0.72, -0.35 - i * 0.30) @ R(a, 'Y') @ R(24 - i * 5, 'Z')):
                k.slab(
                    [(0, -0.14), (1.15 - 0.1 * i, -0.42), (1.22 - 0.1 * i, -0.12), (0, 0.18)],
                    -0.03,
                    0.05,
                    0.03,
                    top=ACC if i == 0 else HULL,
                    bottom=True,
                )
    pitch(k)
    L = 4.5 if two else 3.7
    with k.at(T(0, H + 0.1, 0)):
        k.lathe(
            [(0.12, -1.0), (0.40, -0.7), (0.42, 0.4), (0.20, 1.1), (0.14, L - 0.9), (0.13, L - 0.5)],
            8,
            mats=[(HULL, 0.8), (HULL, 0.82), (HULL, 0.9), (DARK, 1), (DARK, 1)],
        )
        for z in (1.5, 2.0, 2.5, 3.0) if two else (1.5, 2.0, 2.5):
            k.rod(0.25, z, z + 0.14, 8, HULL, 0.85, caps=(True, True))
        k.lathe(
            [(0.13, L - 0.55), (0.24, L - 0.40), (0.24, L - 0.05), (0.17, L), (0.02, L + 0.02)],
            8,
            mats=[(HULL, 0.9), (HULL, 0.8), (HULL, 1), (GLOW, 1)],
            caps=(False, False),
        )
        k.light((0, 0.43, -0.15), 0.14, 0.75)
        if two:
            for a in (90, 210, 330):
                with k.at(R(a, 'Z')):
                    k.beam((0.22, 0, L - 0.3), (0.20, 0, L + 0.5), 0.07, 0.14, HULL)
    muzzles(k, (0,), L + (0.5 if two else 0.1), H + 0.1)
    return k


def rail():
    k = start(CYAN)
    with k.both():
        k.slab([(0.30, -1.5), (0.62, -1.5), (0.95, -1.0), (0.95, 0.5), (0.62, 1.0), (0.30, 1.0)], 0.3, 1.22, 0.08, shade=0.78)
        for i in range(3):  # capacitors, a row on each side
            with k.at(T(0.66, 1.2, -1.05 + i * 0.47) @ R(-90, 'X')):
                k.lathe(
                    [(0.19, 0), (0.19, 0.34), (0.10, 0.42)], 6, mats=[(DARK, 1), (HULL, 0.9)], caps=(False, True), smooth=False
                )
    pitch(k, -0.2)
    L = 5.6
    with k.at(T(0, H + 0.12, 0)):
        with k.both():
            k.loft(
                [
                    [
                        V((a, b, z))
                        for a, b in ((0.07, -0.20), (0.20, -0.20), (0.20, 0.16 + q), (0.14, 0.24 + q), (0.07, 0.24 + q))
                    ]
                    for z, q in ((-1.7, 0.12), (0.9, 0.12), (1.2, 0), (L, -0.08))
                ],
                mats=[(HULL, 0.8), (HULL, 0.95), (HULL, 0.84)],
            )
        k.light((0, 0.02, (L - 1.2) / 2 + 0.4), 0.15, L - 1.5)
        k.light((0, -0.12, (L - 1.2) / 2 + 0.4), 0.15, L - 1.5, (0, -1, 0))
        for z in (1.7, 2.9, 4.1):
            k.slab(
                [(-0.29, z - 0.13), (0.29, z - 0.13), (0.29, z + 0.13), (-0.29, z + 0.13)],
                -0.26,
                0.30,
                0.05,
                DARK,
                shade=1,
                bottom=True,
            )
    k.panel((0, H + 0.50, -0.5), 0.52, 1.2, mat=ACC, t=0.05)
    muzzles(k, (0,), L + 0.05, H + 0.1)
    return k


def flame(two=False):
    k = start(AMBER)
    with k.both():  # fuel tanks
        with k.at(T(0.66, 0.95, -0.35)):
            k.lathe(
                [(0.12, -1.02), (0.42, -0.80), (0.48, -0.5), (0.48, 0.3), (0.40, 0.58), (0.14, 0.78)],
                8,
                mats=[(HULL, 0.85), (HULL, 0.8), (ACC, 0.9), (HULL, 0.8), (HULL, 0.85)],
            )
        k.pipe([(0.66, 1.0, 0.35), (0.55, 1.05, 0.75), (0.25, 1.05, 0.85)], 0.08, 4)
    if two:
        with k.at(T(0, 1.42, -0.55)):
            k.lathe(
                [(0.12, -0.85), (0.36, -0.65), (0.40, -0.3), (0.40, 0.2), (0.30, 0.42), (0.1, 0.55)],
                8,
                mats=[(HULL, 0.85), (HULL, 0.8), (ACC, 0.9), (HULL, 0.8), (HULL, 0.85)],
            )
    k.slab(chrect(0.5, 1.7, 0.1, 0, -0.3), 0.3, 1.02, 0.05, DARK, shade=1)
    pitch(k, 0.3)
    xs = (0.40, -0.40) if two else (0,)
    r = 0.32 if two else 0.42
    for x in xs:
        with k.at(T(x, H + 0.05, 0)):
            k.lathe(
                [
                    (r * 0.55, 0.2),
                    (r * 0.62, 1.0),
                    (r, 1.25),
                    (r * 1.05, 1.75),
                    (r * 1.45, 2.2),
                    (r * 1.25, 2.2),
                    (r * 0.8, 1.75),
                    (r * 0.1, 1.72),
                ],
                10,
                mats=[(DARK, 1), (HULL, 0.8), (HULL, 0.8), (DARK, 0.9), (HULL, 1), (DARK, 0.6), (GLOW, 1)],
            )
            k.light((0, r * 1.06, 1.5), 0.1, 0.3)
            k.rod(0.06, 1.2, 2.35, 4)
    muzzles(k, xs, 2.25, H + 0.05)
    return k


def msl(two=False):
    k = start(ORANGE)
    k.slab(chrect(1.1, 1.5, 0.2, 0, -0.35), 0.3, 0.82, 0.08, shade=0.7)
    with k.both():
        k.beam((0.5 if two else 0.78, 0.6, -0.3), (0.5 if two else 0.92, 1.1, -0.2), 0.22, 0.5, DARK)
    pitch(k, -0.2)
    n = 0

    def rack(cx, cols, rows, s, z0, z1):
        nonlocal n
        w, h = cols * s + 0.14, rows * s + 0.14
        with k.at(T(cx, H + 0.22, 0)):
            k.loft(
                [
                    [
                        V((a * w / 2, b * h / 2, z))
                        for a, b in ((1, -0.8), (1, 0.8), (0.86, 1), (-0.86, 1), (-1, 0.8), (-1, -0.8), (-0.86, -1), (0.86, -1))
                    ]
                    for z in (z0, z1)
                ],
                mat=HULL,
                shade=0.8,
            )
            k.light((0, 0, z1), w * 0.9, h * 0.9, (0, 0, 1), DARK, lift=0.01)
            for i in range(cols):
                for j in range(rows):
                    x, y = (i - (cols - 1) / 2) * s, (j - (rows - 1) / 2) * s
                    with k.at(T(x, y, 0)):
                        k.lathe(
                            [(s * 0.46, z1), (s * 0.44, z1 + 0.09), (s * 0.34, z1 + 0.09), (s * 0.34, z1 + 0.02)],
                            6,
                            mats=[(HULL, 0.9), (HULL, 1), (DARK, 0.6)],
                            caps=(False, False),
                        )
                        k.lathe([(s * 0.33, z1), (0.01, z1 + 0.20)], 6, mat=ACC, shade=1, caps=(False, False))
                    k.node('muzzle_%d' % n, (cx + x, H + 0.22 + y, z1 + 0.25), parent='pitch')
                    n += 1
            for i in range(2 if rows > 1 else 1):
                k.panel((0, h / 2, z0 + (i + 0.5) * (z1 - z0) / 2), w * 0.72, (z1 - z0) * 0.36, mat=ACC if i else HULL)

    if two:
        rack(0.74, 2, 3, 0.44, -1.25, 1.35)
        rack(-0.74, 2, 3, 0.44, -1.25, 1.35)
        k.slab(chrect(0.5, 1.0, 0.1, 0, -0.3), H - 0.2, H + 0.5, 0.06, shade=0.7, bottom=True)
    else:
        rack(0, 3, 2, 0.48, -1.15, 1.25)
    return k


def repair():
    k = start(GREEN)
    k.slab(ngon(1.02, 8, 0, -0.25), 0.3, 1.18, 0.14, shade=0.95, taper=0.06)
    for w, h in ((0.95, 0.27), (0.27, 0.95)):
        k.light((0, 1.18, -0.28), w, h, lift=0.02 if w > h else 0.024)  # the cross that every crew knows
    pitch(k, 0.55)
    with k.at(T(0, H - 0.05, 0)):
        k.rod(0.17, 0.4, 1.35, 6, DARK, 1)
        k.lathe(
            [(0.18, 1.2), (0.30, 1.35), (0.66, 1.75), (0.60, 1.78), (0.08, 1.5)],
            10,
            mats=[(HULL, 0.8), (HULL, 0.85), (HULL, 1), (DARK, 1)],
            caps=(False, True),
        )
        k.lathe([(0.10, 1.45), (0.13, 1.95), (0.02, 2.15)], 6, mat=GLOW, caps=(False, False))
        for a in (90, 210, 330):
            with k.at(R(a, 'Z')):
                k.beam((0.62, 0, 1.65), (0.22, 0, 2.25), 0.08, 0.12, HULL)
    muzzles(k, (0,), 2.2, H - 0.05)
    return k


def breaker():
    k = start(AMBER)
    cheek(k, 0.52, 1.12, -1.35, 1.1, 1.02, top=HULL, cut=0.3)
    k.slab(chrect(1.0, 1.1, 0.1, 0, -0.95), 0.3, 1.2, 0.08, shade=0.68)
    for x in (0.82, -0.82):
        for i in range(3):
            k.light((x, 1.02, -0.75 + i * 0.42), 0.4, 0.2, mat=ACC)
    pitch(k, 0.2)
    with k.at(T(0, H, 0)):
        k.slab(chrect(0.86, 2.2, 0.12, 0, 0.5), -0.34, 0.40, 0.09, shade=0.78, bottom=True)
        with k.both():
            k.rod(0.12, 0.9, 2.5, 6, HULL, 0.9)
            k.M = k.M @ T(0.30, 0.12, 0)
            k.rod(0.085, 1.4, 2.45, 5, HULL, 1)
    with k.at(T(0, H, 0)):
        k.slab(chrect(0.80, 0.5, 0.1, 0, 2.5), -0.32, 0.34, 0.07, DARK, shade=1, bottom=True)
        k.loft(
            [
                [V((a * w, b * h, z)) for a, b in ((1, 1), (-1, 1), (-1, -1), (1, -1))]
                for z, w, h in ((2.7, 0.30, 0.26), (3.3, 0.24, 0.20), (3.85, 0.22, 0.02))
            ],
            mats=[(HULL, 0.9), (HULL, 1)],
        )
    muzzles(k, (0,), 3.9)
    return k


TWINS = {
    'turret_gatling': gatling,
    'turret_flak': flak,
    'turret_cannon': cannon,
    'turret_laser': laser,
    'turret_flame': flame,
    'turret_msl': msl,
}
MODELS = {'turret_rail': rail, 'turret_repair': repair, 'turret_breaker': breaker}
MODELS |= {n + s: (lambda f=f, t=bool(s): f(t)) for n, f in TWINS.items() for s in ('', '_2')}
if __name__ == '__main__':
    build(MODELS, dress=(880, 0.26))
