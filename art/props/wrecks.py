"""what is left of ships: blender -b --python wrecks.py [-- wreck_7 ...]
wreck_1 (2 m) to wreck_12 (35 m): plating torn off round frames, and two wrecks worth a salvage"""
import os, sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from propkit import *

EIGHT = ((1, 0.35), (0.62, 1), (-0.62, 1), (-1, 0.35), (-1, -0.35), (-0.62, -1), (0.62, -1), (1, -0.35))


def sheet(k, q, n, t, mat=DARK, shade=0.75):
    """closed plate below the quad q"""
    vs = [V(p) - n * 0.01 for p in q] + [V(p) - n * t for p in q]
    k.emit(
        vs,
        [((0, 1, 2, 3), mat, shade), ((7, 6, 5, 4), mat, shade * 0.7)]
        + [((i, 4 + i, 4 + (i + 1) % 4, (i + 1) % 4), mat, shade) for i in range(4)],
    )


def skin(
    k,
    stations,
    prof=EIGHT,
    a=(0, 8),
    holes=0.12,
    ragged=0.45,
    nz=None,
    deck=True,
    acc=None,
    bend=0.35,
    ribs=True,
    core=True,
    wide=1,
):
    """a stretch of hull: stations (z, half width, half height, x, y), sides a[0]..a[1] of the section; ragged at both ends, holes between, frames behind"""
    rng = k.rng
    n = len(prof)
    cols = [(i % n) for i in range(a[0], a[1] + 1)]

    def P(i, s):
        z, w, h, *o = s
        x, y = (o + [0, 0])[:2]
        return V((x + prof[i % n][0] * w, y + prof[i % n][1] * h, z))

    L = len(stations) - 1
    t = k.p['t']
    for j in range(L):
        s0, s1 = stations[j], stations[j + 1]
        end = min(j, L - 1 - j)
        ctr = V((0, 0, (s0[0] + s1[0]) / 2))
        for c in range(a[0], a[1]):
            edge = c in (a[0], a[1] - 1) and a[1] - a[0] < n
            gone = rng.random() < (ragged if end == 0 else holes) + (0.15 if edge else 0)
            A, B, C, D = P(c, s0), P(c + 1, s0), P(c + 1, s1), P(c, s1)
            if gone and end == 0:
                continue
            nn = (B - A).cross(D - A).normalized()
            mid = (A + B + C + D) / 4
            inner = V((0, 0, mid.z))
            inner += V(((s0 + (0, 0))[3] if len(s0) > 3 else 0, (s0 + (0, 0))[4] if len(s0) > 4 else 0, 0))
            if nn.dot(mid - inner) < 0:
                nn = -nn
            if core:
                sheet(k, (A, B, C, D), nn, t * 1.4)
            if gone:
                continue
            m = wide if (B - A).length > k.p['W'] * 0.5 else 1
            for q in range(m):
                lerp = lambda u, v: (A * (1 - u) + B * u) * (1 - v) + (D * (1 - u) + C * u) * v
                Q = [lerp(q / m, 0), lerp((q + 1) / m, 0), lerp((q + 1) / m, 1), lerp(q / m, 1)]
                if end == 0 and rng.random() < bend:  # plates at the edge have let go
                    f = rng.uniform(0.12, 0.4) * (A - D).length
                    e = (0, 1) if j == 0 else (2, 3)
                    for i in e:
                        Q[i] = Q[i] + nn * f
                    sheet(k, Q, nn, t * 0.5)
                    if rng.random() < 0.45:
                        d = (Q[3 - e[0]] - Q[e[0]]) * 0.05
                        u, v = Q[e[0]], Q[e[1]]
                        k.quad([u, v, v + (Q[3 - e[1]] - v) * 0.07, u + d], nn, GLOW, 1, t * 1.3)  # still hot
                m_ = acc(mid) if acc else None
                burnt = min(
                    1,
                    0.62
                    + 0.38
                    * min(abs(mid.z - stations[0][0]), abs(mid.z - stations[-1][0]))
                    / max(1, abs(stations[-1][0] - stations[0][0]) * 0.3),
                )
                k.plate(Q, nn, t, k.p['gap'], k.p['ch'], ACC if m_ else HULL, burnt * rng.choice((0.46, 0.58, 0.66, 0.74, 0.80)))
    if ribs:
        for j in range(L + 1):
            lo, hi = a[0] - (rng.random() < 0.5 and a[1] - a[0] < n), a[1] + (rng.random() < 0.5 and a[1] - a[0] < n)
            r = k.p['t'] * 2.2
            s = stations[j]
            for c in range(lo, hi):
                if rng.random() < 0.14:
                    continue
                A, B = P(c, s), P(c + 1, s)
                o = V(((list(s) + [0, 0])[3:5] if len(s) > 3 else [0, 0]) + [s[0]])
                A, B = A + (o - A) * 0.10, B + (o - B) * 0.10
                k.beam(A, B, r, r * 1.6, DARK, 1)


def start(seed, t=0.12, W=3, gap=0.05, ch=0.09):
    k = Prop('wreck', seed, (1, 0.30, 0.06), W=W, t=t, gap=gap, ch=ch)
    k.part('wreck')
    return k


def seq(z0, z1, n, w, h, **k):
    return [(z0 + (z1 - z0) * i / n, w(i / n) if callable(w) else w, h(i / n) if callable(h) else h, 0, 0) for i in range(n + 1)]


def inclined(k, *r):
    """turn the finished piece, so that it does not lie along the axes"""
    size = max(max(abs(c) for c in v.co) for p in k.parts.values() for v in p['bm'].verts)
    k.dress(int(k.triangles() * 1.15) + 80, size * 0.09, up=-2, lit=0, turns=2)
    m = Matrix()
    for a, ax in r:
        m = m @ R(a, ax)
    for p in k.parts.values():
        if not len(p['bm'].verts):
            continue
        bm = p['bm']
        sh = bm.faces.layers.float['shade']
        size = max(max(v.co[i] for v in bm.verts) - min(v.co[i] for v in bm.verts) for i in range(3))
        for f in bm.faces:
            if f.material_index in (HULL, ACC):
                f[sh] *= max(0.42, min(1, 0.80 + 0.62 * noise.noise(f.calc_center_median() * (4.5 / size) + V((3, 1, 7)))))
        c = sum((v.co for v in bm.verts), V()) / max(1, len(bm.verts))
        bm.transform(m @ Matrix.Translation(-c))
    for i, (n, q, par) in enumerate(k.nodes):
        k.nodes[i] = (n, m @ Matrix.Translation(-c) @ q, par)
    return k, dict(dist=1.5, rays=40)


def w1():  # one plate, folded
    k = start(1, 0.07)
    A, B, C, D, E, F = (
        V(p) for p in ((-0.9, 0, -1.0), (0.8, 0.1, -1.1), (0.95, 0.15, 0.1), (-0.8, 0, 0.2), (0.5, 0.75, 1.0), (-0.6, 0.6, 0.9))
    )
    for q, m in (((A, B, C, D), HULL), ((D, C, E, F), ACC)):
        n = (q[1] - q[0]).cross(q[3] - q[0]).normalized()
        n = n if n.y > 0 else -n
        k.plate(list(q), n, 0.07, 0.02, 0.05, m, 0.75)
        sheet(k, q, n, 0.08)
    k.beam((-0.7, -0.06, -0.9), (-0.6, -0.02, 1.25), 0.08)
    k.beam((0.5, 0, -1.5), (0.6, 0.05, 0.1), 0.08)
    return inclined(k, (20, 'X'), (15, 'Z'))


def w2():  # frame with two plates
    k = start(2, 0.08)
    skin(k, seq(-1.5, 1.5, 2, 2.2, 2.0), a=(0, 2), ragged=-1)
    k.pipe([(1.6, 0.9, -2.1), (1.5, 1.0, 0), (1.7, 0.8, 1.9)], 0.09, 4)
    return inclined(k, (-50, 'Z'))


def w3():  # a broken barrel
    k = start(3, 0.08)
    k.lathe(
        [(0.42, -1.6), (0.42, -0.6), (0.30, -0.5), (0.26, 1.6), (0.20, 1.6)],
        8,
        mats=[(HULL, 0.7), (DARK, 1), (HULL, 0.5), (HULL, 0.6)],
        caps=(True, True),
        smooth=False,
    )
    k.slab(chrect(1.3, 1.2, 0.2, 0, -1.6), -0.5, 0.5, 0.08, bottom=True, shade=0.6)
    k.slab([(-0.9, -2.3), (0.2, -2.6), (0.9, -2.1), (0.8, -1.2), (-0.9, -1.1)], -0.66, -0.5, 0.05, ACC, shade=0.7, bottom=True)
    for z, r in ((0.1, 0.32), (1.0, 0.30)):
        k.rod(r + 0.04, z, z + 0.16, 8, DARK, 1, caps=(True, True))
    k.pipe([(0.3, 0.3, -1), (0.7, 0.9, -0.6), (1.1, 0.8, 0.2)], 0.06, 4)
    k.pipe([(-0.4, -0.3, -1.8), (-0.9, -0.5, -2.3), (-1.0, -0.2, -3.0)], 0.05, 4)
    return inclined(k, (35, 'Y'), (20, 'X'))


def w4():  # girder
    k = start(4)
    for x, y in ((0.5, 0.5), (-0.5, 0.5), (0, -0.4)):
        k.beam((x, y, -2.6 + x), (x * 1.2, y, 2.4 - y), 0.14)
    for i in range(5):
        z = -2 + i * 0.95
        k.beam((0.5, 0.5, z), (-0.5, 0.5, z + 0.5), 0.09)
        k.beam((0.5, 0.5, z), (0, -0.4, z + 0.5), 0.09)
        k.beam((-0.5, 0.5, z), (0, -0.4, z - 0.4), 0.09)
    k.panel((0.05, 0.60, -0.9), 1.3, 1.6, mat=HULL, shade=0.6, t=0.08)
    k.panel((0, 0.6, 1.1), 1.2, 0.9, mat=ACC, t=0.08)
    return inclined(k, (25, 'Z'), (30, 'X'))


def w5():
    k = start(5)
    skin(k, seq(-3.5, 3.5, 3, 4, 3.4), a=(0, 3), ragged=0.3, wide=2, acc=lambda c: c.z > 1.5)
    k.pipe([(2.2, 2.2, -4.4), (2.4, 2.0, 0), (2.0, 2.4, 4.2)], 0.16, 5)
    return inclined(k, (-40, 'Z'))


def w6():  # nozzle
    k = start(6)
    k.lathe(
        [(1.0, 2.6), (1.5, 1.4), (1.55, 0.2), (2.1, -1.8), (2.15, -2.6), (1.85, -2.6), (1.2, -0.2), (0.3, 0.0)],
        12,
        mats=[(DARK, 1), (HULL, 0.6), (HULL, 0.5), (HULL, 0.75), (HULL, 0.95), (DARK, 0.8), (DARK, 0.5)],
        caps=(True, True),
        smooth=False,
    )
    for z, r in ((0.75, 1.6), (-0.8, 1.88), (-1.9, 2.2)):
        k.lathe(
            [(r - 0.1, z - 0.2), (r + 0.08, z - 0.14), (r + 0.08, z + 0.14), (r - 0.1, z + 0.2)],
            12,
            mat=DARK,
            shade=1,
            caps=(False, False),
            smooth=False,
        )
    for i in (0, 1, 3, 4):
        with k.at(R(72 * i, 'Z')):
            k.beam((1.5, 0, 1.2), (2.0 + 0.3 * (i % 2), 0, 3.6 - 0.7 * i), 0.22)
    with k.at(R(40, 'Z')):
        k.panel((1.72, 0, -0.9), 1.0, 1.7, (1, 0, 0.28), ACC, 0.7, 0.16, up=(0, 0, 1))
    return inclined(k, (60, 'Y'), (25, 'X'))


def w7():  # wing with its spars showing
    k = start(7)
    st = [(-4, 0.25), (-1.5, 0.34), (1.5, 0.40), (4.2, 0.45)]
    for i in range(3):
        for j in range(2):
            if (i, j) == (0, 1):
                continue
            x0, x1 = st[i][0], st[i + 1][0]
            z0, z1 = -2.4 + j * 2.6 + 0.2 * i, 0.1 + j * 2.6 + 0.2 * i
            sheet(
                k,
                [V((x0, st[i][1], z0)), V((x1, st[i + 1][1], z0 + 0.2)), V((x1, st[i + 1][1], z1 + 0.2)), V((x0, st[i][1], z1))],
                V((0, 1, 0)),
                st[i][1] * 2,
            )
            for sy in (1, -1):
                k.plate(
                    [
                        V((x0, sy * st[i][1], z0)),
                        V((x1, sy * st[i + 1][1], z0 + 0.2)),
                        V((x1, sy * st[i + 1][1], z1 + 0.2)),
                        V((x0, sy * st[i][1], z1)),
                    ],
                    V((0, sy, 0)),
                    0.1,
                    0.05,
                    0.09,
                    ACC if i < 2 else HULL,
                    k.rng.choice((0.55, 0.7, 0.8)),
                )
    for z in (-1.8, -0.2, 1.6):
        k.beam((-5 + z * 0.3, 0, z), (4.4, 0, z + 0.2), 0.3, 0.42)
    for x in (-3, -0.5, 2):
        k.beam((x, 0, -2.6), (x + 0.1, 0, 3.0), 0.16, 0.40)
    return inclined(k, (25, 'Z'), (20, 'Y'))


def w8():  # a piece of bridge; the lights are off
    k = start(8)
    k.slab(chrect(6, 4.2, 1, 0, 0), -0.3, 1.6, 0.2, shade=0.6, bottom=True)
    k.slab(chrect(3.8, 2.6, 0.6, 0.4, 0.2), 1.6, 3.2, 0.18, shade=0.7, taper=0.15)
    for z, y, w in ((2.1, 0.9, 3.6), (1.40, 2.5, 2.2)):
        for i in range(4):
            k.light((-w / 2 + (i + 0.5) * w / 4 + (0.4 if y > 2 else 0), y, z), w / 5, 0.35, (0, 0.1, 1), DARK, lift=0.05)
    k.beam((0, 3.2, 0), (1.4, 5.0, -0.4), 0.16)
    k.beam((1.4, 5.0, -0.4), (2.4, 4.6, -1.6), 0.14)
    for i in range(5):
        k.beam((-2.5 + i * 1.2, -0.2, -1 + 0.3 * i), (-2.8 + i * 1.4, -1.6 - 0.5 * (i % 2), -1.2 + 0.4 * i), 0.2)
    skin(k, [(-2.6, 3.4, 1.2, 0, -0.9), (0, 3.6, 1.3, 0, -0.9), (2.6, 3.4, 1.2, 0, -0.9)], a=(0, 3), ragged=0.4)
    return inclined(k, (-28, 'Z'), (15, 'X'))


def w9():
    k = start(9, 0.16, 3)
    skin(
        k,
        seq(-7, 7, 5, lambda u: 4.6 - 1.2 * u, lambda u: 4.0 - 1.3 * u),
        a=(-1, 4),
        ragged=0.4,
        wide=2,
        acc=lambda c: -2 < c.z < 1,
    )
    k.beam((0, 2.4, -8), (0, 2.2, 6), 0.5, 0.5)
    k.slab([(-3.4, -5.5), (3.4, -5.5), (2.6, 4), (-2.6, 4)], -0.35, -0.1, 0.05, DARK, shade=0.9, bottom=True)
    return inclined(k, (20, 'Z'), (15, 'X'))


def w10():  # bow
    k = start(10, 0.18, 3.4)
    skin(
        k,
        seq(-8, 9, 5, lambda u: 6.2 * (1 - u**1.8 * 0.86), lambda u: 3.6 * (1 - u**2 * 0.88)),
        ragged=0.25,
        holes=0.06,
        wide=2,
        acc=lambda c: c.z > 3.8,
        bend=0.5,
    )
    k.slab([(-5, -8.6), (4, -9.8), (4.6, 0), (-4.6, 0)], -0.5, -0.2, 0.05, DARK, shade=0.9, bottom=True)
    k.slab([(-4.5, -7.6), (4.4, -8.4), (4.2, 0), (-4.2, 0)], 1.6, 1.85, 0.05, DARK, shade=0.9, bottom=True)
    return inclined(k, (-16, 'Z'), (12, 'X'), (30, 'Y'))


def w11():  # engine block half
    k = start(11, 0.2, 3.6)
    skin(
        k,
        seq(-9, 8, 5, lambda u: 5.8 - 1.4 * u, lambda u: 5.2 - 1.4 * u),
        a=(-2, 5),
        ragged=0.35,
        wide=2,
        acc=lambda c: -5.5 < c.z < -3,
    )
    for x, y in ((2.1, 1.2), (-2.2, 1.0)):
        with k.at(T(x, y, -8.5)):
            k.lathe(
                [(1.2, 4), (1.7, 2), (1.9, -1.6), (1.6, -1.6), (1.0, 0.4), (0.2, 0.5)],
                10,
                mats=[(DARK, 1), (HULL, 0.7), (HULL, 0.95), (DARK, 0.8), (DARK, 0.5)],
                caps=(True, True),
            )
    for i in range(4):
        k.pipe([(-3 + i * 2, -1, -5), (-3 + i * 2.1, -1.6, 2), (-3.4 + i * 2.2, -2.4 - 0.5 * i, 6)], 0.25, 5)
    return inclined(k, (10, 'Z'), (-14, 'X'), (-25, 'Y'))


def w12():  # backbone with ribs
    k = start(12, 0.22, 4)
    skin(
        k,
        seq(-17, 17, 8, lambda u: 5.2 + 1.6 * math.sin(3.1 * u), lambda u: 4.4 + 1.0 * math.sin(3.1 * u)),
        a=(-1, 4),
        ragged=0.6,
        holes=0.34,
        wide=2,
        acc=lambda c: 6 < c.z < 10,
    )
    k.beam((0, 3.0, -19), (0, 2.6, 18.5), 1.3, 1.0)
    k.beam((1.8, 1.8, -15), (2.0, 1.6, 13), 0.5, 0.5)
    k.beam((-1.8, 1.9, -17), (-1.7, 1.5, 10), 0.5, 0.5)
    k.slab([(-4.4, -9), (4.4, -10.5), (5, 5), (-5, 6.5)], -1.0, -0.6, 0.08, DARK, shade=0.9, bottom=True)
    return inclined(k, (12, 'Z'), (8, 'X'))


def salvage_1():  # half a freighter; the hold is still full
    k = start(41, 0.2, 4)
    k.s = 0
    k.name = 'salvage'
    skin(k, seq(-13, 12, 6, lambda u: 6.2, lambda u: 5.0), a=(2, 9), ragged=0.25, holes=0.08, wide=1, acc=lambda c: -6 < c.z < -2)
    k.slab([(-5.4, -12), (5.4, -12.5), (5.4, 10.5), (-5.4, 12)], -3.2, -2.8, 0.08, DARK, shade=0.9, bottom=True)
    for x, z, m, y in (
        (-2.6, -7.5, HULL, -2.8),
        (2.6, -7.5, ACC, -2.8),
        (-2.6, -0.5, ACC, -2.8),
        (2.6, 0.2, HULL, -2.8),
        (2.4, 7, HULL, -2.8),
        (-2.4, -7, HULL, 0.2),
    ):
        k.slab(chrect(4.4, 6, 0.25, x, z), y, y + 2.9, 0.14, m, shade=0.72)
        for i in range(4):
            k.light((x, y + 2.9, z - 2.1 + i * 1.4), 3.4, 0.16, mat=DARK)
    k.node('hook', (0, 4.5, 0), (0, 1, 0), (0, 0, 1), parent='wreck')
    k.node('cargo', (0, 0, 0), parent='wreck')
    return inclined(k, (14, 'Z'), (-8, 'X'))


def salvage_2():  # a stern with its still: the one part that nobody sells
    k = start(42, 0.2, 3.6)
    k.name = 'salvage'
    skin(
        k,
        seq(-11, 9, 5, lambda u: 6.4 - 2.2 * u, lambda u: 4.8 - 1.5 * u),
        a=(-1, 6),
        ragged=0.2,
        holes=0.14,
        wide=2,
        acc=lambda c: c.z < -7,
    )
    for x in (3.2, 0, -3.2):
        with k.at(T(x, 0.2, -11)):
            k.lathe(
                [(1.1, 3), (1.45, 1.5), (1.55, -1), (1.3, -1), (0.9, 0.4), (0.2, 0.5)],
                8,
                mats=[(DARK, 1), (HULL, 0.7), (HULL, 0.95), (DARK, 0.8), (DARK, 0.4)],
                caps=(False, True),
            )
    with k.at(T(0, 0.2, 3)):
        k.glow = CYAN
        k.lathe([(0.6, -4.5), (1.7, -3.6), (1.7, 3.4), (0.6, 4.4)], 10, mats=[(HULL, 0.9), (HULL, 0.8), (HULL, 0.9)])
        k.lathe([(1.75, -0.5), (1.85, -0.4), (1.85, 0.4), (1.75, 0.5)], 10, mat=GLOW, shade=1)
    for i in range(4):
        with k.at(R(90 * i + 45, 'Z')):
            k.pipe([(1.7, 0.2, 5), (2.4, 0.2, 6.5), (2.6, 0.2, 10 - i)], 0.2, 4)
    k.node('hook', (0, 4, 0), (0, 1, 0), (0, 0, 1), parent='wreck')
    k.node('cargo', (0, 0.2, 3), parent='wreck')
    return inclined(k, (-12, 'Z'), (10, 'X'))


MODELS = {'wreck_%d' % (i + 1): f for i, f in enumerate((w1, w2, w3, w4, w5, w6, w7, w8, w9, w10, w11, w12))}
MODELS.update(salvage_1=salvage_1, salvage_2=salvage_2)
if __name__ == '__main__':
    build(MODELS)
