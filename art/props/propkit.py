"""propkit: what the small things need beyond the ships' kit. Same frame: x side, y up, z forward, metres.
Nothing is mirrored unless it stands in `with k.both():`."""
import os, sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from kit_base import *
from contextlib import contextmanager

FOLDER = os.path.dirname(os.path.abspath(__file__)) + '/../../resources/Models'

ORANGE, AMBER, RED, GREEN, CYAN, BLUE, GOLD, VIOLET = (
    (1, 0.26, 0.03),
    (1, 0.42, 0.06),
    (1, 0.06, 0.03),
    (0.06, 0.85, 0.26),
    (0.16, 0.62, 1),
    (0.06, 0.22, 1),
    (1, 0.58, 0.07),
    (0.42, 0.14, 1),
)


def inset(pts, d):
    """convex outline, each edge moved inwards by d"""
    n = len(pts)
    area = sum(pts[i - 1][0] * pts[i][1] - pts[i][0] * pts[i - 1][1] for i in range(n))
    g = 1 if area > 0 else -1
    out = []
    for i in range(n):
        p, q, r = (V((*pts[(i + j) % n], 0)) for j in (-1, 0, 1))
        a, b = (q - p).normalized(), (r - q).normalized()
        m, k = V((-a.y * g, a.x * g, 0)), V((-b.y * g, b.x * g, 0))
        o = q + (m + k) * (d / max(0.3, 1 + m.dot(k)))
        out.append((o.x, o.y))
    return out


def ngon(r, n=8, x=0, z=0, turn=0.5, sx=1, sz=1):
    return [
        (x + sx * r * math.cos(2 * math.pi * (i + turn) / n), z + sz * r * math.sin(2 * math.pi * (i + turn) / n))
        for i in range(n)
    ]


class Prop(Kit):
    def __init__(s, name, seed=1, glow=CYAN, **cfg):
        super().__init__(name, seed, dict(dict(L=2.2, W=1.6, t=0.05, gap=0.025, ch=0.05, skip=0, det=0, lift=0.012), **cfg))
        s.mir = False
        s.glow = glow

    @contextmanager
    def at(s, m):
        m0 = s.M
        s.M = m0 @ m
        try:
            yield
        finally:
            s.M = m0

    @contextmanager
    def both(s, on=True):
        m0 = s.mir
        s.mir = on
        try:
            yield
        finally:
            s.mir = m0

    def slab(s, pts, y0, y1, bev=0.06, mat=HULL, top=None, shade=0.8, taper=0, bottom=False, slope=0):
        """outline (x, z) raised from y0 to y1, with the bright worn edge that the fleet's plates have"""
        n = len(pts)
        cx, cz = sum(p[0] for p in pts) / n, sum(p[1] for p in pts) / n
        t = 1 - taper
        up = [(cx + (x - cx) * t, cz + (z - cz) * t - slope * (y1 - y0)) for x, z in pts]
        rings = [[V((x, y0, z)) for x, z in pts]]
        if bev:
            rings += [[V((x, y1 - bev * 0.8, z)) for x, z in up], [V((x, y1, z)) for x, z in inset(up, bev)]]
        else:
            rings += [[V((x, y1, z)) for x, z in up]]
        vs = [p for r in rings for p in r]
        fs = []
        k = len(rings) - 1
        for i in range(k):
            for j in range(n):
                e = (j + 1) % n
                fs.append(((i * n + j, i * n + e, i * n + n + e, i * n + n + j), mat, min(1, shade * (1.2 if i else 0.92))))
        fs.append((tuple(range(k * n, k * n + n)), mat if top is None else top, shade))
        if bottom:
            fs.append((tuple(reversed(range(n))), mat, shade * 0.7))
        s.emit(vs, fs)

    def rod(s, r, z0, z1, n=6, mat=DARK, shade=0.9, r1=None, caps=(False, True)):
        s.lathe([(r, z0), (r if r1 is None else r1, z1)], n, mat=mat, shade=shade, caps=caps)

    def beam(s, a, b, w, h=None, mat=DARK, shade=0.85):
        """square bar from a to b"""
        a, b = V(a), V(b)
        d = (b - a).normalized()
        u = d.cross(V((0, 1, 0)))
        u = u.normalized() if u.length > 1e-3 else V((1, 0, 0))
        v = u.cross(d)
        h = h or w
        s.loft(
            [[p + u * w / 2 * i + v * h / 2 * j for i, j in ((-1, -1), (1, -1), (1, 1), (-1, 1))] for p in (a, b)],
            mat=mat,
            shade=shade,
        )

    def ring(s, R0, r, n=16, m=5, mat=HULL, shade=0.8, squash=1):
        """torus round the z axis"""
        p = [(R0 + r * math.cos(6.28318 * i / m), squash * r * math.sin(6.28318 * i / m)) for i in range(m)]
        s.lathe(p + p[:1], n, mat=mat, shade=shade, caps=(False, False))

    def ball(s, r, n=8, m=4, mat=HULL, shade=0.8, sz=1):
        s.lathe(
            [(r * math.sin(math.pi * i / m) + 1e-4, -r * sz * math.cos(math.pi * i / m)) for i in range(m + 1)],
            n,
            mat=mat,
            shade=shade,
            caps=(False, False),
        )

    def light(s, c, w, h, out=(0, 1, 0), mat=GLOW, up=None, lift=0.012):
        """flat lamp: w across, h along `up`"""
        o = V(out).normalized()
        u = V(up) if up else (V((0, 0, 1)) if abs(o.y) > 0.9 else V((0, 1, 0)))
        a = u.cross(o).normalized()
        u = o.cross(a)
        c = V(c)
        s.quad([c + a * w / 2 * i + u * h / 2 * j for i, j in ((-1, -1), (1, -1), (1, 1), (-1, 1))], o, mat, 1, lift)

    def panel(s, c, w, h, out=(0, 1, 0), mat=ACC, shade=0.85, t=0.04, up=None, ch=0.03):
        """one raised plate"""
        o = V(out).normalized()
        u = V(up) if up else (V((0, 0, 1)) if abs(o.y) > 0.9 else V((0, 1, 0)))
        a = u.cross(o).normalized()
        u = o.cross(a)
        c = V(c)
        s.plate([c + a * w / 2 * i + u * h / 2 * j for i, j in ((-1, -1), (1, -1), (1, 1), (-1, 1))], o, t, 0, ch, mat, shade)

    def nozzle(s, z, r, L=None, n=8, mat=HULL):
        """small engine on the z axis, exhaust to -z; adds its node"""
        L = L or r
        s.lathe(
            [(r * 0.8, z + L * 0.5), (r, z + L * 0.1), (r, z - L * 0.4), (r * 0.78, z - L * 0.4), (r * 0.7, z - L * 0.1)],
            n,
            mats=[(DARK, 0.9), (mat, 0.7), (mat, 0.95), (ENG, 1), (ENG, 1)],
            caps=(False, True),
        )

    def dress(s, most, unit, up=-0.35, lit=0.10, mats=(HULL,), turns=3):
        """seams, vents, hatches and bolts on the bare faces, largest first, until the model has `most` triangles.
        What is drawn depends only on the place (|x|, y, z), so both halves of a ship get the same"""
        s.M = Matrix()
        s.mir = False
        for turn in range(turns):
            if s.triangles() < most - 12:
                s.dress_once(most, unit * (1, 0.85, 0.7)[min(turn, 2)], up, lit, mats, turn)

    def dress_once(s, most, unit, up, lit, mats, turn):
        todo = []
        for name in s.parts:
            bm = s.parts[name]['bm']
            if not len(bm.faces):
                continue
            s.part(name)
            bm.normal_update()
            tree = BVHTree.FromBMesh(bm)
            for f in bm.faces:
                if (
                    f.material_index in mats
                    and not f.smooth
                    and not f[s.dc]
                    and f.normal.y > up
                    and f.calc_area() > unit * unit * 2.2
                ):
                    todo.append(
                        (
                            -round(f.calc_area(), 3),
                            name,
                            tree,
                            f.calc_center_median(),
                            f.normal.copy(),
                            [v.co.copy() for v in f.verts],
                            f.material_index,
                            f[s.sh],
                        )
                    )
        todo.sort(key=lambda q: (q[0], q[1], round(abs(q[3].x), 2), round(q[3].y, 2), round(q[3].z, 2), q[3].x))
        count = s.triangles()
        for _, name, tree, c, n, P, mat, shade in todo:
            if count > most - 12:
                break
            s.part(name)
            key = '%.1f %.1f %.1f %d' % (abs(c.x) + 1e-4, c.y + 1e-4, c.z + 1e-4, turn)
            r = random.Random(key)
            u = max(((P[i] - P[i - 1]) for i in range(len(P))), key=lambda d: round(d.length, 3)).normalized()
            if (round(u.z, 2), round(u.y, 2), round(abs(u.x), 2)) < (0, 0, 0):
                u = -u
            v = n.cross(u) * (1 if c.x >= -1e-3 else -1)

            def free(x0, x1, y0, y1):
                for i5 in range(25):
                    p = c + u * (x0 + (x1 - x0) * (i5 % 5) / 4) + v * (y0 + (y1 - y0) * (i5 // 5) / 4)
                    for i in range(len(P)):
                        if (P[i] - P[i - 1]).cross(p - P[i - 1]).dot(n) < unit * 0.10 * (P[i] - P[i - 1]).length:
                            return False
                    if tree.ray_cast(p + n * 0.003, n, unit * 4)[0] is not None:
                        return False
                return True

            a, b = max(abs((p - c).dot(u)) for p in P), max(abs((p - c).dot(v)) for p in P)
            box = None
            for k in (0.92, 0.8, 0.68, 0.56, 0.45):
                for x0, x1, y0, y1 in ((-1, 1, -1, 1), (0, 1, -1, 1), (-1, 0, -1, 1), (-1, 1, 0, 1), (-1, 1, -1, 0)):
                    q = (x0 * a * k, x1 * a * k, y0 * b * k, y1 * b * k)
                    if free(*q):
                        box = q
                        break
                if box:
                    break
            if not box:
                continue
            x0, x1, y0, y1 = box
            w, h = x1 - x0, y1 - y0
            if min(w, h) < unit * 0.55:
                continue
            R4 = lambda a0, a1, b0, b1: [
                c + u * (x0 + w * a) + v * (y0 + h * b) for a, b in ((a0, b0), (a1, b0), (a1, b1), (a0, b1))
            ]
            t = unit * 0.055
            before = len(s.bm.faces)
            sty = r.choice(('seam', 'seam', 'vent', 'hatch', 'bolts'))
            line = lambda *q: s.quad(R4(*q), n, DARK, 0.8, s.p['lift'])
            if sty == 'seam':
                e = r.choice((0.3, 0.5, 0.7))
                line(e - t / w, e + t / w, 0, 1)
                if w > unit * 3 and r.random() < 0.6:
                    g = r.choice((0.35, 0.65))
                    line(0, e, g - t / h, g + t / h) if r.random() < 0.5 else line(e, 1, g - t / h, g + t / h)
                if r.random() < lit:
                    s.quad(
                        R4(e + 0.08, min(0.98, e + 0.08 + unit * 0.45 / w), 0.42, min(0.9, 0.42 + unit * 0.22 / h)),
                        n,
                        WIN,
                        1,
                        s.p['lift'],
                    )
            elif sty == 'vent':
                e = r.choice((0.25, 0.6))
                g = min(0.07, unit * 0.11 / w)
                for i in range(3):
                    line(min(0.9, e + i * g * 2.2), min(0.97, e + i * g * 2.2 + g), 0.22, 0.78)
            elif sty == 'hatch':
                e = r.uniform(0.1, 0.3)
                a1 = min(0.92, e + unit * 2.2 / w)
                q = R4(e, a1, 0.16, 0.84)
                s.plate(q, n, unit * 0.09, 0, unit * 0.08, mat, min(1, shade * r.choice((0.84, 1.12))))
            else:
                for a0 in (0.03, 0.9):
                    for b0 in (0.06, 0.82):
                        line(a0, min(1, a0 + unit * 0.16 / w), b0, min(1, b0 + unit * 0.16 / h))
            count += (
                sum(len(f.verts) - 2 for f in s.bm.faces[before:])
                if hasattr(s.bm.faces, 'ensure_lookup_table') and not s.bm.faces.ensure_lookup_table()
                else 10
            )

    def scale(s, f):
        for p in s.parts.values():
            p['bm'].transform(Matrix.Scale(f, 4))
            p['pivot'] *= f
        for _, m, _ in s.nodes:
            m.translation *= f
        return s

    def triangles(s):
        return sum(len(f.verts) - 2 for p in s.parts.values() for f in p['bm'].faces)


def build(models, dress=None):
    """models: name -> function() that returns a Prop or (Prop, options of finish); names after -- choose some"""
    a = sys.argv[sys.argv.index('--') + 1 :] if '--' in sys.argv else []
    for n, f in models.items():
        if a and not any(n.startswith(x) for x in a):
            continue
        r = f()
        k, o = r if isinstance(r, tuple) else (r, {})
        o = dict(o)
        if dress or 'dress' in o:
            k.dress(*o.pop('dress', dress))
        k.finish(f'{FOLDER}/{n}.glb', **dict(dict(rays=48), **o))
