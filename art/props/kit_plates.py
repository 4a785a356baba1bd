"""kit_plates: materials, plain shapes, and the armour plates that make the whole look. Blender 3.4 / bmesh.
Authoring frame = game frame: x side, y up, z forward, metres. Rotated to Blender at the end."""
import bpy, bmesh, math, random, time, json, struct, os
from mathutils import Vector as V, Matrix, noise
from mathutils.bvhtree import BVHTree

HULL, ACC, DARK, WIN, ENG, ROCK, LAMP, GLOW, ICE = range(9)
MATS = [  # name, base colour (linear), metallic, roughness, emission
    ("hull", (0.50, 0.53, 0.57), 0.20, 0.52, None),
    ("accent", (0.72, 0.15, 0.03), 0.10, 0.48, None),
    ("dark_metal", (0.085, 0.095, 0.115), 0.60, 0.42, None),
    ("emissive_window", (0.02, 0.02, 0.02), 0.0, 0.5, (1.0, 0.72, 0.36)),
    ("emissive_engine", (0.02, 0.02, 0.02), 0.0, 0.5, (0.25, 0.65, 1.0)),
    ("rock", (0.36, 0.31, 0.27), 0.0, 0.92, None),
    ("emissive_lamp", (0.02, 0.02, 0.02), 0.0, 0.5, (1.0, 0.97, 0.90)),  # white: people
    ("emissive_glow", (0.02, 0.02, 0.02), 0.0, 0.5, (0.25, 0.65, 1.0)),  # each model brings its own colour
    ("ice", (0.30, 0.42, 0.52), 0.0, 0.28, None),
]
TO_BLENDER = Matrix(((1, 0, 0, 0), (0, 0, -1, 0), (0, 1, 0, 0), (0, 0, 0, 1)))  # (x,y,z)->(x,-z,y)


def T(x=0, y=0, z=0):
    return Matrix.Translation((x, y, z))


def R(a, ax):
    return Matrix.Rotation(math.radians(a), 4, ax)


def S(x, y, z):
    return Matrix.Diagonal((x, y, z, 1))


def section(z, w, top, bot, deck=0.55, keel=0.5, hi=0.30, lo=-0.25, y=0, x=0):
    """half cross-section, top centre -> bottom centre (6 points, 5 strips)"""
    return [
        V((x, y + top, z)),
        V((x + w * deck, y + top, z)),
        V((x + w, y + top * hi, z)),
        V((x + w, y + bot * lo, z)),
        V((x + w * keel, y - bot, z)),
        V((x, y - bot, z)),
    ]


def chrect(w, l, c, x=0, z=0, nose=0):
    """outline in the xz plane: rectangle with cut corners; nose>0 narrows the front"""
    a, b = w / 2, l / 2
    return [
        (x + p, z + q)
        for p, q in (
            (a, -b + c),
            (a, b - c - nose),
            (a - c - nose * 0.6, b),
            (-a + c + nose * 0.6, b),
            (-a, b - c - nose),
            (-a, -b + c),
            (-a + c, -b),
            (a - c, -b),
        )
    ]


class Plates:
    def __init__(s, name, seed=1, cfg=None):
        s.name, s.rng, s.t0 = name, random.Random(seed), time.time()
        s.parts = {}
        s.nodes = []
        s.M = Matrix()
        s.mir = True
        s.part('hull')
        s.p = dict(L=7, W=5, t=0.22, gap=0.10, ch=0.16, skip=0.07, det=0.6, lift=0.04, clear=())
        s.p.update(cfg or {})
        s.lod = int(os.environ.get('LOD', 0))  # 1: few plates, no machinery; 2: bare shells

    # ---- bookkeeping
    def part(s, name, pivot=(0, 0, 0), parent=None):
        if name not in s.parts:
            bm = bmesh.new()
            bm.faces.layers.float.new('shade')
            bm.faces.layers.int.new('decal')
            s.parts[name] = dict(bm=bm, pivot=V(pivot), parent=parent)
        s.cur = s.parts[name]
        s.bm = s.cur['bm']
        s.sh = s.bm.faces.layers.float['shade']
        s.dc = s.bm.faces.layers.int['decal']

    def node(s, name, pos, fwd=(0, 0, 1), up=(0, 1, 0), mirror=False, parent='hull'):
        pos, fwd, up = V(pos), V(fwd).normalized(), V(up)
        for k, sx in enumerate((1, -1) if mirror else (1,)):
            p, f, u = (V((sx * a.x, a.y, a.z)) for a in (pos, fwd, up))
            r = u.cross(f).normalized()
            u = f.cross(r)
            m = Matrix((r, u, f)).transposed().to_4x4()
            m.translation = p
            s.nodes.append((name + (("_L", "_R")[k] if mirror else ""), m, parent))

    def numbered(s):
        """places of one kind are called engine_1, engine_2 and so on, in the order in which they were made"""
        count = {}
        for name, m, parent in s.nodes:
            kind = name.partition('_')[0]
            if kind in ('engine', 'muzzle', 'gun', 'missile', 'turret', 'lamp', 'light', 'gunship', 'camera'):
                count[kind] = count.get(kind, 0) + 1
                name = f'{kind}_{count[kind]}'
            yield name, m, parent

    def emit(s, verts, faces, smooth=False, out=None, orient=True, decal=0):
        """faces: (indices, material, shade); winding inside one part must agree, its sign is found here"""
        P = [s.M @ V(v) for v in verts]
        if orient:
            c = sum(P, V()) / len(P)
            acc = 0
            for idx, _, _ in faces:
                a = P[idx[0]]
                n = V()
                for i in range(1, len(idx) - 1):
                    n += (P[idx[i]] - a).cross(P[idx[i + 1]] - a)
                acc += n.dot((s.M.to_3x3() @ V(out)) if out else sum((P[i] for i in idx), V()) / len(idx) - c)
            if acc < 0:
                faces = [(tuple(reversed(i)), m, h) for i, m, h in faces]
        for sx in (1, -1) if s.mir else (1,):
            vs = [s.bm.verts.new((sx * p.x, p.y, p.z)) for p in P]
            for idx, m, h in faces:
                ids = []
                for i in idx if sx > 0 else tuple(reversed(idx)):
                    if not ids or (P[i] - P[ids[-1]]).length > 1e-5:
                        ids.append(i)
                if len(ids) > 1 and (P[ids[0]] - P[ids[-1]]).length < 1e-5:
                    ids.pop()
                if len(set(ids)) < 3:
                    continue
                f = s.bm.faces.new([vs[i] for i in ids])
                f.material_index = m
                f.smooth = smooth
                f[s.sh] = h
                f[s.dc] = decal

    ops_faces = 0

    def absorb(s, tmp):
        """a part made with bmesh.ops joins the model through emit (transform, mirror, layers stay right)"""
        sh = tmp.faces.layers.float.get('shade')
        K = lambda p: tuple(round(c, 4) for c in p)
        vs = sorted(tmp.verts, key=lambda v: K(v.co))
        ix = {v: i for i, v in enumerate(vs)}
        fs = []
        for f in tmp.faces:
            t = [ix[v] for v in f.verts]
            k = t.index(min(t))
            fs.append((tuple(t[k:] + t[:k]), f.material_index, f[sh]))
        s.ops_faces += len(fs) * (2 if s.mir else 1)
        s.emit([v.co.copy() for v in vs], sorted(fs), orient=False)
        tmp.free()

    # ---- primitives
    def loft(s, rings, closed=True, caps=(True, True), mat=HULL, shade=0.8, smooth=False, mats=None):
        n = len(rings[0])
        vs = [p for r in rings for p in r]
        fs = []
        for i in range(len(rings) - 1):
            m, h = mats[i] if mats else (mat, shade)
            for j in range(n if closed else n - 1):
                k = (j + 1) % n
                fs.append(((i * n + j, i * n + k, (i + 1) * n + k, (i + 1) * n + j), m, h))
        if caps[0]:
            fs.append((tuple(reversed(range(n))), *((mats[0]) if mats else (mat, shade))))
        if caps[1]:
            fs.append((tuple((len(rings) - 1) * n + j for j in range(n)), *((mats[-1]) if mats else (mat, shade))))
        s.emit(vs, fs, smooth)

    def lathe(s, prof, n=12, mats=None, caps=(True, True), smooth=True, **k):
        """prof: (radius, z) along z; put it elsewhere with s.M"""
        rings = [
            [V((r * math.cos(2 * math.pi * (j + 0.5) / n), r * math.sin(2 * math.pi * (j + 0.5) / n), z)) for j in range(n)]
            for r, z in prof
        ]
        s.loft(rings, True, caps, mats=mats, smooth=smooth, **k)

    def box(s, c, size, mat=DARK, shade=0.8, ux=(1, 0, 0), uy=(0, 1, 0), taper=0.0, bottom=False):
        """five faces, c = centre of the foot"""
        ux, uy = V(ux).normalized(), V(uy).normalized()
        uz = ux.cross(uy)
        c = V(c)
        a, h, b = size[0] / 2, size[1], size[2] / 2
        t = 1 - taper
        q = ((-1, -1), (1, -1), (1, 1), (-1, 1))
        vs = [c + ux * a * i + uz * b * j for i, j in q] + [c + uy * h + ux * a * t * i + uz * b * t * j for i, j in q]
        fs = [((i, (i + 1) % 4, 4 + (i + 1) % 4, 4 + i), mat, shade * 0.95) for i in range(4)] + [((4, 5, 6, 7), mat, shade)]
        if bottom or size[1] < 0.15 * size[0]:
            fs.append(((3, 2, 1, 0), mat, shade * 0.8))
        s.emit(vs, fs)

    def quad(s, pts, out, mat, shade=1.0, lift=0.03):
        o = V(out).normalized() * lift
        s.emit([V(p) + o for p in pts], [(tuple(range(len(pts))), mat, shade)], out=out, decal=int(lift > 0))

    def pipe(s, pts, r, n=5, mat=DARK, shade=0.9):
        pts = [V(p) for p in pts]
        rings = []
        a = None
        for i, p in enumerate(pts):
            d = (pts[min(i + 1, len(pts) - 1)] - pts[max(i - 1, 0)]).normalized()
            a = d.orthogonal().normalized() if a is None else (a - d * a.dot(d)).normalized()
            b = d.cross(a)  # carried along, else bends twist the pipe
            rings.append([p + (a * math.cos(6.28318 * j / n) + b * math.sin(6.28318 * j / n)) * r for j in range(n)])
        s.loft(rings, mat=mat, shade=shade, smooth=True)

    # ---- armour plates over a quad patch: this is the whole look
    def plate(s, c, n, t, gap, ch, mat, shade):
        c = [p for i, p in enumerate(c) if (p - c[i - 1]).length > 1e-3]
        k = len(c)
        if k < 3:
            return
        opened = [abs(c[i].x) < 1e-3 and abs(c[(i + 1) % k].x) < 1e-3 and s.mir and s.M == Matrix() for i in range(k)]
        e = [(c[i] - c[i - 1]).length for i in range(k)]
        area = V()
        for i in range(1, k - 1):
            area += (c[i] - c[0]).cross(c[i + 1] - c[0])
        m = min(*e, area.length / 2 / max(e))  # slivers are thinner than their shortest edge
        if m < gap * 3:
            return
        ch = min(ch, m * 0.22)
        if m < (gap + ch) * 2.4:
            return

        def inset(d):
            r = []
            for i in range(k):
                a, b = (c[i - 1] - c[i]).normalized(), (c[(i + 1) % k] - c[i]).normalized()
                sn = max(0.35, a.cross(b).length)
                r.append(c[i] + b * (0 if opened[i - 1] else d) / sn + a * (0 if opened[i] else d) / sn)
            return r

        vs = [p - n * 0.02 for p in inset(gap)] + [p + n * t for p in inset(gap + ch)]
        fs = [((i, (i + 1) % k, k + (i + 1) % k, k + i), mat, min(1, shade * 1.18)) for i in range(k) if not opened[i]]
        fs.append((tuple(range(k, 2 * k)), mat, shade))
        s.emit(vs, fs, out=n)

    def plated(s, A, B, C, D, acc=None, mat=HULL, greeb=1.0, **kw):
        """A-B across, A-D along. Columns with their own cuts (brick pattern), some cells left open with machinery"""
        p = dict(s.p, **kw)
        rng = s.rng
        n = (B - A).cross(D - A) + (C - B).cross(A - B) * 0 + (D - C).cross(B - C)
        if n.length < 1e-6:
            return
        n.normalize()
        ctr = (A + B + C + D) / 4
        if n.dot(ctr - V(p.get('core', (0, p.get('cy', 0), ctr.z)))) < 0:
            n = -n
        wu = max((A - B).length, (D - C).length)
        lv = ((A - D).length + (B - C).length) / 2
        if (s.M.to_3x3() @ n).y < -0.3:
            p.update(L=p['L'] * 2, W=p['W'] * 2, skip=0, det=0)  # nobody looks there
        P = lambda u, v: (A * (1 - u) + B * u) * (1 - v) + (D * (1 - u) + C * u) * v
        if s.lod:
            a = acc(ctr, n) if acc else None
            a = ACC if a is True else None if a is False else a
            if s.lod > 1:
                s.quad([A, B, C, D], n, mat if a is None else a, 0.78, p['t'])
                return
            p.update(L=p['L'] * 2.2, W=p['W'] * 2, skip=0, det=0)
        nu = max(1, round(wu / p['W']))
        for k in range(nu):
            m = max(1, round(lv / p['L'] * rng.uniform(0.7, 1.35)))
            cut = [0] + [(i + rng.uniform(-0.28, 0.28)) / m for i in range(1, m)] + [1]
            for i in range(m):
                q = [P(k / nu, cut[i]), P((k + 1) / nu, cut[i]), P((k + 1) / nu, cut[i + 1]), P(k / nu, cut[i + 1])]
                c = sum(q, V()) / 4
                a = acc(c, n) if acc else None
                a = ACC if a is True else None if a is False else a
                calm = any((c.x - x) ** 2 + (c.z - z) ** 2 < r * r for x, z, r in p['clear'])  # under turrets, numbers, towers
                if rng.random() < p['skip'] and a is None and greeb and not calm:
                    s.greebles(*q, n, count=int(3 + 4 * greeb))
                    continue
                t = p['t'] * (1 if calm else rng.choice((1, 1, 1, 1.7)))
                hsh = rng.choice((0.60, 0.72, 0.77, 0.80, 0.82, 0.84) if a != ACC else (0.78, 0.84, 0.9))
                s.plate(q, n, t, p['gap'], p['ch'], mat if a is None else a, hsh)
                if rng.random() < p['det'] and not calm:
                    s.detail(q, n, t, hsh, a)

    def detail(s, q, n, t, shade, acc=None):
        """second-order detail on one plate: split lines, vents, hatches, lamps; mostly 2-triangle decals"""
        rng = s.rng
        A, B, C, D = q
        lu, lv = min((B - A).length, (C - D).length), min((D - A).length, (C - B).length)
        e = s.p['gap'] + s.p['ch']
        ln = s.p['gap'] * 0.55
        if min(lu, lv) < e * 6:
            return
        if any(abs(v.x) < 1e-3 for v in q) and s.mir:
            mgl = True
        else:
            mgl = False
        P = lambda u, v: (A * (1 - u) + B * u) * (1 - v) + (D * (1 - u) + C * u) * v + n * t

        def strip(u0, u1, v0, v1, m, h):
            s.quad([P(u0, v0), P(u1, v0), P(u1, v1), P(u0, v1)], n, m, h, s.p['lift'])

        k = rng.choice(('line', 'line', 'vent', 'hatch', 'hatch', 'boxes', 'lamp'))
        eu, ev = e / lu, e / lv
        if k in ('line', 'lamp'):
            if lv > lu * 0.8:
                v = rng.choice((0.33, 0.5, 0.67))
                strip(eu, 1 - eu, v - ln / lv, v + ln / lv, DARK, 0.6)
            else:
                u = rng.choice((0.33, 0.5, 0.67))
                strip(u - ln / lu, u + ln / lu, ev, 1 - ev, DARK, 0.6)
            if k == 'lamp':
                v = 0.2
                strip(0.5 - 0.12 / lu, 0.5 + 0.12 / lu, v - 0.3 / lv, v + 0.3 / lv, WIN, 1)
        elif k == 'vent':
            w = rng.uniform(0.2, 0.3)
            c = rng.choice((0.35, 0.5, 0.65))
            g = min(0.4, lv * 0.09)
            for i in range(4):
                strip(
                    0.5 - w,
                    0.5 + w,
                    c + (i - 1.5) * g * 1.5 / lv - g * 0.45 / lv,
                    c + (i - 1.5) * g * 1.5 / lv + g * 0.45 / lv,
                    DARK,
                    0.7,
                )
        elif k == 'hatch':
            a, b = rng.uniform(0.18, 0.3), rng.uniform(0.15, 0.3)
            cu, cv = rng.uniform(0.35, 0.65), rng.uniform(0.35, 0.65)
            s.plate(
                [P(cu - a, cv - b), P(cu + a, cv - b), P(cu + a, cv + b), P(cu - a, cv + b)],
                n,
                t * 0.7,
                0,
                min(s.p['ch'], 0.2 * lu * a),
                HULL if acc is None else acc,
                min(1, shade * rng.choice((0.8, 1.1))),
            )
        else:
            ux = (B - A).normalized()
            z = min(lu, lv) * 0.16
            cu = rng.choice((0.3, 0.7))
            m = rng.choice((DARK, HULL))
            for i in range(rng.choice((2, 3))):
                s.box(P(cu, 0.28 + 0.2 * i), (z * 1.5, z * 0.7, min(z, lv * 0.13)), m, 0.75, ux, n, 0.15)

    def greebles(s, A, B, C, D, n, count=6, h=None, size=None, mat=None):
        rng = s.rng
        u = ((B - A) + (C - D)) / 2
        v = ((D - A) + (C - B)) / 2
        lu, lv = u.length, v.length
        if min(lu, lv) < 0.3:
            return
        size = size or min(lu, lv) * 0.42
        h = h or size * 0.5
        ux, vz = u.normalized(), v.normalized()
        P = lambda a, b: (A * (1 - a) + B * a) * (1 - b) + (D * (1 - a) + C * a) * b - n * 0.05
        k = max(2, int(count * 0.5))
        a0 = rng.choice((0.3, 0.7))
        m = mat if mat is not None else rng.choice((DARK, HULL))
        hh = rng.uniform(0.5, 0.8)
        sz = min(size * 0.7, lv / k * 0.6)
        for i in range(k):
            s.box(
                P(a0, (i + 0.7) / (k + 0.4)), (size * 0.75, h * hh, sz), m, 0.62 if m == HULL else 1, ux, n, 0.1
            )  # a row of equal blocks
        for i in range(rng.choice((1, 2))):  # pipes beside it
            c = (A + B + C + D) / 4 + ux * (0.5 - a0 + (i - 0.5) * 0.16) * lu + n * h * 0.3
            s.pipe([c - vz * lv * 0.42, c + vz * lv * 0.42], size * 0.10, 4, rng.choice((DARK, HULL)), 0.8)
        if count > 4:
            s.box(
                P(1 - a0, rng.uniform(0.3, 0.7)),
                (size * 0.8, h * rng.uniform(0.7, 1), size * rng.uniform(0.7, 1.2)),
                HULL,
                0.66,
                ux,
                n,
                0.15,
            )

    def field(s, x0, x1, z0, z1, fill, size, mat=None):
        """machinery on a grid, dropped on whatever is below; cells merge now and then, three heights only"""
        if s.lod:
            return
        s.bm.normal_update()
        t = BVHTree.FromBMesh(s.bm)
        rng = s.rng
        nx, nz = max(1, round((x1 - x0) / size)), max(1, round((z1 - z0) / size))
        used = set()
        cx, cz = (x1 - x0) / nx, (z1 - z0) / nz
        for i in range(nx):
            for j in range(nz):
                if (i, j) in used or rng.random() > fill:
                    continue
                w, l = (1, rng.choice((1, 1, 2, 3))) if rng.random() < 0.7 else (2, 1)
                w, l = min(w, nx - i), min(l, nz - j)
                used |= {(i + a, j + b) for a in range(w) for b in range(l)}
                x, z = x0 + (i + w / 2) * cx, z0 + (j + l / 2) * cz
                hs = [
                    t.ray_cast(V((x + a * w * cx * 0.4, 500, z + b * l * cz * 0.4)), V((0, -1, 0)))
                    for a, b in ((-1, -1), (1, -1), (1, 1), (-1, 1))
                ]
                if any(h[0] is None or h[1].y < 0.5 for h in hs):
                    continue
                ys = [h[0].y for h in hs]
                if max(ys) - min(ys) > size * 0.8:
                    continue
                top = max(ys) + size * rng.choice((0.14, 0.26, 0.26, 0.45))
                y = min(ys) - 0.05
                m = mat if mat is not None else rng.choice((HULL, HULL, HULL, DARK))
                s.box(
                    (x, y, z),
                    (w * cx * 0.82, top - y, l * cz * 0.86),
                    m,
                    rng.choice((0.58, 0.66, 0.74)) if m == HULL else 1,
                    taper=0.1,
                )
