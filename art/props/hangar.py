"""rooms: blender -b --python hangar.py [-- base_full ...]
The ship's origin goes to node `ship`, the floor is 20 m below it. Walls show only their inner side, so a camera outside looks in."""
import os, sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from propkit import *
from things import lantern, upright, cell

F = -20.0  # floor


def start(name, glow=CYAN, seed=9, **cfg):
    k = Prop(name, seed, glow, **dict(dict(L=16, W=12, t=0.25, gap=0.12, ch=0.25, det=0.35, skip=0, lift=0.05), **cfg))
    k.part('room')
    return k


def wall(k, A, B, C, D, inside, acc=None, **kw):
    """plated wall seen from `inside`, with a dark ground behind the gaps"""
    A, B, C, D = (V(p) for p in (A, B, C, D))
    c = (A + B + C + D) / 4
    n = (B - A).cross(D - A).normalized()
    n = n if n.dot(V(inside) - c) > 0 else -n
    k.quad([A, B, C, D], n, DARK, 0.55, 0)
    k.plated(A, B, C, D, acc, core=c - n * 50, **kw)


def stand(k, r=34):
    """turntable with two lit rings; posts carry the ship"""
    with k.at(T(0, F, 0) @ UP):
        k.lathe(
            [(r + 8, 0), (r + 7, 0.8), (r + 1, 0.8), (r, 1.4), (r - 9, 1.4), (r - 10, 1.0), (0.1, 1.0)],
            40,
            mats=[(HULL, 0.7), (DARK, 1), (HULL, 0.9), (DARK, 0.9), (HULL, 0.8), (DARK, 0.8)],
            caps=(False, False),
            smooth=False,
        )
        for a, b, z in ((r + 1.6, r + 2.2, 0.86), (r - 9.0, r - 8.2, 1.46)):
            k.lathe([(b, z), (a, z)], 40, mat=GLOW, shade=1, caps=(False, False))
    for i in range(24):
        with k.at(R(15 * i, 'Y')):
            k.light((0, F + 0.83, r + 5), 4.6, 0.5, mat=ACC if i % 2 else DARK, lift=0.04)
    for i in range(8):
        with k.at(R(45 * i + 22.5, 'Y')):
            k.light((0, F + 1.4, r - 4.4), 2.6, 5.2, mat=HULL if i % 2 else ACC, lift=0.04)
    k.node('ship', (0, 0, 0), parent='room')
    for n, z in (('post_fore', 13), ('post_aft', -13)):  # move them up or down until they touch the keel
        k.part(n, (0, -7, z), 'room')
        k.slab(chrect(4.6, 6.4, 1.2, 0, z), -8.4, -7, 0.4, shade=0.85)
        k.slab(chrect(3.4, 4.6, 0.9, 0, z), -50, -8.2, 0, DARK, shade=1)
        k.panel((0, -11, z + 2.3), 1.6, 3.4, (0, 0, 1), ACC, t=0.15)
        k.panel((0, -11, z - 2.3), 1.6, 3.4, (0, 0, -1), ACC, t=0.15)
    k.part('room')


def mast(k, x, z, h, s=1, arm=12, cabin=True):
    """gantry tower beside the ship; s: side it reaches to"""
    for i in (-1, 1):
        for j in (-1, 1):
            k.beam((x + i * 2.6, F, z + j * 3.4), (x + i * 1.8, F + h, z + j * 2.4), 0.8)
    n = max(2, int(h / 8))
    for i in range(n):
        y0, y1 = F + h * i / n, F + h * (i + 1) / n
        for j in (-1, 1):
            f = 2.6 - 0.8 * i / n
            g = 3.4 - 1.0 * i / n
            k.beam((x - f, y0, z + j * g), (x + f * 0.95, y1, z + j * g * 0.95), 0.35)
            k.beam((x + j * f, y0, z - g), (x + j * f * 0.95, y1, z + g * 0.95), 0.35)
        k.slab(chrect(6.4, 8.4, 0.8, x, z), y1 - 0.5, y1, 0.12, DARK, shade=1, bottom=True)
    if cabin:
        k.slab(chrect(5.4, 6.6, 1, x, z), F + h, F + h + 3.6, 0.3, shade=0.85, taper=0.08)
        for a, b in ((0, 1), (1, 0), (0, -1), (-1, 0)):
            k.light((x + a * 2.62, F + h + 2.1, z + b * 3.2), 3.6, 1.0, (a, 0.1, b), WIN, up=(0, 1, 0), lift=0.1)
    if arm:
        y = F + h * 0.72
        e = x + s * arm
        k.beam((x + s * 2, y, z), (e, y, z), 1.5, 1.1, HULL, 0.8)
        k.beam((x + s * 2, y - 4, z), (x + s * arm * 0.7, y - 0.6, z), 0.5)
        k.beam((e, y, z), (e + s * 1.6, y - 0.2, z), 2.6, 2.2, ACC, 0.9)
        k.light((e + s * 1.62, y, z), 1.4, 0.5, (s, 0, 0), lift=0.05)
        for i in range(3):
            k.beam((x + s * (4 + i * 2.6), y + 0.5, z - 0.7), (x + s * (4 + i * 2.6), y + 1.9, z - 0.7), 0.12)
        k.beam((x + s * 3, y + 1.9, z - 0.7), (e, y + 1.9, z - 0.7), 0.12)


def box_pile(k, x, z, seed=0):
    r = random.Random(seed)
    for i, (dx, dz, y, w, l, h) in enumerate(
        (
            (0, 0, 0, 5, 5, 4),
            (6, 1, 0, 4, 5.5, 3.4),
            (1, -6.5, 0, 6, 5, 3.2),
            (0.4, 0.2, 4, 3.8, 3.8, 3),
            (6.3, -5.5, 0, 3, 3, 2.6),
        )
    ):
        if i > 2 and r.random() < 0.3:
            continue
        m = r.choice((HULL, HULL, ACC))
        k.slab(chrect(w, l, 0.3, x + dx, z + dz), F + y, F + y + h, 0.2, m, shade=r.choice((0.6, 0.7, 0.85)))
        k.light((x + dx, F + y + h, z + dz), w * 0.6, 0.4, mat=DARK)
        k.light((x + dx, F + y + h, z + dz + 1), w * 0.3, 0.3, mat=DARK)


def cans(k, x, z, n=4):
    for i in range(n):
        upright(
            k,
            [(1.0, 0), (1.1, 0.2), (1.1, 2.8), (0.9, 3.1)],
            8,
            (x + (i % 2) * 2.5, F, z + (i // 2) * 2.5),
            mats=[(DARK, 1), (ACC if i % 3 == 0 else HULL, 0.8), (HULL, 0.9)],
        )


def fuel(k, x, z):
    """the still: tank, reel, and the place where the hose begins"""
    with k.at(T(x, F + 6, z)):
        k.lathe(
            [(1.5, -13), (5, -11), (5, -3), (5, 3), (5, 11), (1.5, 13)],
            12,
            mats=[(HULL, 0.85), (HULL, 0.75), (ACC, 0.9), (HULL, 0.75), (HULL, 0.85)],
            smooth=False,
        )
    for i in (-8, 0, 8):
        k.slab(chrect(11.4, 1.8, 0.2, x, z + i), F, F + 4.4, 0.2, DARK, shade=1)
    s = -1 if x > 0 else 1
    rx = x + s * 9
    for i in (-1, 1):
        k.slab(chrect(3.2, 0.6, 0.1, rx, z + i * 2.2), F, F + 5.6, 0.1, ACC, shade=0.85)
    with k.at(T(rx, F + 4, z)):
        k.lathe(
            [(2.4, -1.7), (2.4, -1.4), (1.5, -1.3), (1.5, 1.3), (2.4, 1.4), (2.4, 1.7)],
            12,
            mats=[(HULL, 0.9), (HULL, 0.8), (DARK, 1), (HULL, 0.8), (HULL, 0.9)],
            smooth=False,
        )
    k.pipe([(x + s * 4.6, F + 4, z + 5), (x + s * 7, F + 2, z + 4), (rx, F + 2, z + 2)], 0.45, 6)
    k.pipe([(rx, F + 6.1, z), (rx + s * 1.6, F + 6.8, z), (rx + s * 3, F + 6.2, z)], 0.4, 6, HULL, 0.6)
    k.light((x + s * 5.05, F + 6, z), 1.2, 8, (s, 0, 0), up=(0, 0, 1), lift=0.1)
    k.node('fuel_line', (rx + s * 3.2, F + 6.1, z), (s, 0, 0), parent='room')


def crane(k, y, w, z, sag=12):
    """bridge crane: `crane` runs along z, `trolley` along x, `hook` up and down"""
    k.part('crane', (0, y, z), 'room')
    for j in (-2.2, 2.2):
        k.beam((-w, y, z + j), (w, y, z + j), 1.4, 2.6, HULL, 0.8)
    for x in (-w, w):
        k.slab(chrect(3.6, 9, 0.8, x, z), y - 2, y + 1.6, 0.3, ACC, shade=0.9, bottom=True)
    for i in range(int(w / 8)):
        x = -w + 8 + i * 16
        k.beam((x, y, z - 2.2), (x + 8, y, z + 2.2), 0.4)
    k.part('trolley', (14, y, z), 'crane')
    k.slab(chrect(6.5, 7, 0.8, 14, z), y - 2.6, y + 2.4, 0.3, shade=0.85, bottom=True)
    k.light((14, y - 2.62, z), 3, 1, (0, -1, 0), WIN)
    k.part('hook', (14, y - sag, z), 'trolley')
    for j in (-0.8, 0.8):
        k.beam((14 + j, y - 2, z), (14 + j * 0.6, y - sag, z), 0.16)
    k.slab(chrect(2.6, 2, 0.4, 14, z), y - sag - 2, y - sag, 0.2, ACC, shade=0.9, bottom=True)
    k.pipe(
        [
            (14, y - sag - 2, z),
            (14, y - sag - 3.4, z),
            (15.2, y - sag - 4.6, z),
            (14, y - sag - 5.6, z),
            (12.9, y - sag - 4.8, z),
        ],
        0.34,
        5,
        DARK,
        1,
    )
    k.part('room')


def lights(k, pts):
    for i, p in enumerate(pts):
        k.node('light_%d' % i, p, (0, -1, 0), (0, 0, 1), parent='room')


def base_full():
    """home: a hall of the harbour, open to the ice at its far end"""
    k = start('hangar')
    W, L0, L1, H = 88, -120, 112, 50
    deck = lambda c, n: DARK if (abs(c.x) > 30 or abs(c.z) > 52) or True else None
    wall(
        k,
        (-W, F, L0),
        (W, F, L0),
        (W, F, L1),
        (-W, F, L1),
        (0, 0, 0),
        lambda c, n: ACC if abs(abs(c.x) - 54) < 6 and int(c.z / 16) % 4 == 0 else DARK,
        L=18,
        W=14,
        t=0.12,
    )
    for s in (
        1,
        -1,
    ):  # side walls: foot, gallery with windows, leaning upper part; the game hides the one behind which its camera stands
        k.part('side_L' if s > 0 else 'side_R', (0, 0, 0), 'room')
        a = lambda c, n: ACC if int((c.z + 400) / 29) % 4 == 1 and c.y > 18 else None
        wall(k, (s * W, F, L0), (s * W, F, L1), (s * W, F + 20, L1), (s * W, F + 20, L0), (0, 0, 0), L=20, W=10)
        wall(
            k,
            (s * W, F + 20, L0),
            (s * W, F + 20, L1),
            (s * (W - 8), F + 23, L1),
            (s * (W - 8), F + 23, L0),
            (0, 90, 0),
            L=30,
            W=9,
            det=0,
        )
        wall(
            k,
            (s * (W - 8), F + 31, L0),
            (s * (W - 8), F + 31, L1),
            (s * (W - 24), H, L1),
            (s * (W - 24), H, L0),
            (0, 0, 0),
            a,
            L=22,
            W=13,
        )
        k.quad(
            [(s * (W - 8), F + 23, L0), (s * (W - 8), F + 23, L1), (s * (W - 8), F + 31, L1), (s * (W - 8), F + 31, L0)],
            (-s, 0, 0),
            HULL,
            0.5,
            0,
        )
        for i in range(14):
            z = L0 + 10 + i * 16
            if (i * 7) % 5 != 2:
                k.light((s * (W - 8), F + 27, z), 11, 2.6, (-s, 0, 0), WIN if (i * 3) % 4 else GLOW, up=(0, 1, 0), lift=0.3)
            k.beam((s * (W - 8.4), F + 23, z + 8), (s * (W - 8.4), F + 31, z + 8), 1.6, 1.6, HULL, 0.8)
        for i in range(7):  # ribs
            z = L0 + 4 + i * 37
            k.loft(
                [
                    [V((s * x, y, z - 2.2)), V((s * x, y, z + 2.2)), V((s * (x - d), y, z + 1.5)), V((s * (x - d), y, z - 1.5))]
                    for x, y, d in ((W, F, 5), (W, F + 19, 4), (W - 7.5, F + 24, 4), (W - 7.5, F + 31, 4), (W - 23, H + 0.5, 5))
                ],
                mat=HULL,
                shade=0.72,
            )
            k.light((s * (W - 5.05), F + 8, z), 0.8, 9, (-s, 0, 0), GLOW, up=(0, 1, 0), lift=0.1)
    k.part('room')
    wall(k, (-W + 24, H, L0), (W - 24, H, L0), (W - 24, H, L1), (-W + 24, H, L1), (0, 0, 0), L=30, W=20, det=0)
    for x in (-40, 0, 40):
        for i in range(6):
            k.light((x, H - 0.3, L0 + 22 + i * 37), 3, 20, (0, -1, 0), WIN, up=(0, 0, 1), lift=0.3)
    back = [
        (-W, F),
        (W, F),
        (W, F + 20),
        (W - 8, F + 23),
        (W - 8, F + 31),
        (W - 24, H),
        (-W + 24, H),
        (-W + 8, F + 31),
        (-W + 8, F + 23),
        (-W, F + 20),
    ]
    k.quad([(x, y, L0) for x, y in back], (0, 0, 1), DARK, 0.6, 0)
    wall(
        k,
        (-60, F, L0 + 0.1),
        (60, F, L0 + 0.1),
        (60, H - 4, L0 + 0.1),
        (-60, H - 4, L0 + 0.1),
        (0, 0, 0),
        lambda c, n: ACC if abs(c.x) < 34 and c.y > 28 else None,
        L=14,
        W=16,
    )
    k.slab([(-44, L0), (44, L0), (38, L0 + 12), (-38, L0 + 12)], 6, 17, 0.6, shade=0.85, bottom=True)
    [k.light((-31 + i * 10.2, 12.5, L0 + 12), 8.4, 3.4, (0, 0, 1), WIN, lift=0.3) for i in range(7)]  # control room
    # the gate: frame and the edge of the night
    for s in (1, -1):
        k.part('side_L' if s > 0 else 'side_R')
        k.slab([(s * W, L1 - 5), (s * (W - 9), L1 - 5), (s * (W - 9), L1 + 4), (s * W, L1 + 4)], F, F + 31, 0.8, ACC, shade=0.85)
        k.light((s * (W - 9), F + 15, L1 - 0.5), 2, 24, (-s, 0, 0), GLOW, up=(0, 1, 0), lift=0.2)
    k.part('room')
    k.beam((-W + 22, H - 3, L1), (W - 22, H - 3, L1), 6, 6, ACC, 0.8)
    for i in range(9):
        k.light((-56 + i * 14, F + 0.13, L1 - 8), 7, 2, mat=GLOW if i % 2 else HULL, lift=0.1)
    for s in (1, -1):
        [k.light((s * 46, F + 0.2, L0 + 14 + i * 13), 0.8, 6, mat=WIN, lift=0.1) for i in range(17)]
    stand(k)
    mast(k, 52, 22, 34, -1, 14)
    mast(k, 52, -26, 26, -1, 13)
    mast(k, -52, 4, 38, 1, 14)
    mast(k, -52, -44, 24, 1, 10)
    crane(k, H - 9, 58, -58)
    fuel(k, 68, -70)
    box_pile(k, -70, 40, 1)
    box_pile(k, -66, 66, 2)
    box_pile(k, 66, 54, 3)
    box_pile(k, 58, 76, 5)
    cans(k, -74, 20, 6)
    cans(k, 70, 30, 6)
    cans(k, -60, -80, 8)
    box_pile(k, -66, -98, 6)
    lights(k, [(0, 34, 64), (0, 38, -20), (44, 26, 30), (-44, 26, 10), (0, 22, -78)])
    return k, dict(dist=16, rays=40, poke=150, dress=(13000, 2.6))


def base_simple():
    """a landing stage under open sky: two towers, a fence of lamps, the rest is night"""
    k = start('hangar')
    r = 64
    o = [(r * math.cos(math.pi * (i + 0.5) / 4) * 1.08, r * math.sin(math.pi * (i + 0.5) / 4) * 1.08) for i in range(8)]
    k.slab(o, F - 9, F - 0.05, 0.8, DARK, shade=0.9, taper=-0.08)
    for i in range(8):
        with k.at(R(45 * i, 'Y')):
            wall(
                k,
                (-14, F, 33),
                (14, F, 33),
                (25.5, F, 62),
                (-25.5, F, 62),
                (0, 0, 0),
                lambda c, n: ACC if i % 4 == 1 else None,
                L=12,
                W=10,
                t=0.2,
                det=0.5,
            )
            k.beam((-26, F + 0.6, 64), (26, F + 0.6, 64), 3, 2.4, HULL, 0.8)
            k.beam((-25, F + 4.8, 64), (25, F + 4.8, 64), 0.35)
            [k.beam((x, F + 1, 64), (x, F + 4.8, 64), 0.35) for x in (-20, -7, 7, 20)]
            k.light((0, F - 4, 66.6), 30, 1.6, (0, 0, 1), WIN if i % 2 else GLOW, lift=0.3)
            k.beam((27.2, F, 63), (27.2, F + 14, 63), 0.8)
            k.slab(chrect(3, 3, 0.5, 27.2, 62), F + 13.6, F + 15, 0.2, shade=0.9, bottom=True)
            k.light((27.2, F + 13.6, 62), 2, 2, (0, -1, 0), WIN, lift=0.1)
    upright(k, [(6, -60), (16, -44), (16, -34), (30, -29.2)], 12, mats=[(DARK, 0.9), (HULL, 0.7), (HULL, 0.6)])
    stand(k, 30)
    mast(k, 48, 8, 30, -1, 13)
    mast(k, -48, -10, 36, 1, 13)
    fuel(k, 40, -34)
    box_pile(k, -38, 32, 4)
    box_pile(k, 30, 40, 7)
    cans(k, -46, 22, 4)
    lights(k, [(40, 30, 50), (-44, 26, 10), (0, 20, -60)])
    return k, dict(dist=12, rays=40, poke=120, dress=(7500, 2.0))


def base_simple_alt():
    """outlaws: a hole in a rock, planks, ropes, and somebody's washing"""
    k = start('hangar', AMBER, 17)
    rng = k.rng
    # the cave: inner side of a rock, open to the front and above the camera's side
    tmp = bmesh.new()
    bmesh.ops.create_icosphere(tmp, subdivisions=5, radius=1)
    off = V((4, 9, 2))
    for v in tmp.verts:
        n = v.co.normalized()
        r = 1 + 0.22 * noise.noise(n * 2.1 + off) + 0.12 * abs(noise.noise(n * 5 + off)) + 0.05 * noise.noise(n * 12)
        v.co = V((n.x * r * 104, max(F - 6 + 3 * noise.noise(n * 9), n.y * r * 66), n.z * r * 122 - 8))
    bmesh.ops.delete(
        tmp,
        geom=[
            f
            for f in tmp.faces
            if f.calc_center_median().z > 62 + 10 * noise.noise(f.calc_center_median() * 0.05) or f.calc_center_median().y > 50
        ],
        context='FACES',
    )
    me = bpy.data.meshes.new('r')
    tmp.to_mesh(me)
    ob = bpy.data.objects.new('r', me)
    bpy.context.scene.collection.objects.link(ob)
    md = ob.modifiers.new('d', 'DECIMATE')
    md.ratio = min(1, 4200 / len(tmp.faces))
    tmp.free()
    ev = ob.evaluated_get(bpy.context.evaluated_depsgraph_get())
    tmp = bmesh.new()
    tmp.from_mesh(ev.to_mesh())
    sh = tmp.faces.layers.float.new('shade')
    for f in tmp.faces:
        c = f.calc_center_median()
        f[sh] = max(0.25, min(1, 0.66 + 0.4 * noise.noise(c * 0.06)))
        f.material_index = ROCK
    bmesh.ops.reverse_faces(tmp, faces=tmp.faces[:])
    k.absorb(tmp)
    for f in k.bm.faces:
        f.smooth = True
    # deck of plates that used to be other ships
    x = -64
    while x < 62:
        w = rng.uniform(6, 12)
        z = -72 + rng.uniform(0, 6)
        while z < 66:
            l = rng.uniform(6, 18)
            cx, cz = x + w / 2, z + l / 2
            far = cx * cx + (cz * 0.9) ** 2
            if far < 60**2 or (far < 70**2 and rng.random() < 0.6):
                y = F - 0.35 * rng.random()
                e = rng.uniform(-0.4, 0.4)
                m = rng.choice((HULL, DARK, DARK, DARK, HULL, DARK, DARK, HULL, DARK, DARK, HULL, DARK, DARK, ACC))
                k.slab(
                    [
                        (x + 0.15, z + 0.15),
                        (x + w - 0.15 + e, z + 0.15),
                        (x + w - 0.15, z + l - 0.15),
                        (x + 0.15 - e, z + l - 0.15),
                    ],
                    y - 1,
                    y,
                    0.2,
                    m,
                    shade=rng.choice((0.36, 0.44, 0.52)) if m != DARK else rng.choice((0.8, 0.95, 1)),
                )
                if rng.random() < 0.4:
                    k.light((cx, y, cz), w * 0.5, 0.5, mat=DARK if m != DARK else HULL, lift=0.04)
            z += l
        x += w
    for z in (-50, 0, 46):
        k.beam((-62, F - 2.2, z), (62, F - 2.2, z), 2, 2)
    stand(k, 30)
    for s, z, h in ((1, 18, 30), (-1, -16, 34)):
        mast(k, s * 48, z, h, -s, 12)
    # a hull for a house, with yellow windows
    for x, y, z, w, l, h, m in (
        (-66, F - 4, 26, 17, 30, 14, HULL),
        (-68, F + 10, 22, 14, 18, 8, ACC),
        (64, F - 4, -40, 18, 26, 13, ACC),
        (66, F + 9, -38, 12, 14, 7, HULL),
    ):
        k.slab(chrect(w, l, 2, x, z), y, y + h, 0.6, m, shade=0.6, bottom=True)
        s = 1 if x < 0 else -1
        for i in range(int(l / 5)):
            k.light(
                (x + s * w / 2, y + h * 0.55, z - l / 2 + 3.5 + i * 5),
                2.6,
                2.2,
                (s, 0, 0),
                WIN if (i + int(h)) % 4 else DARK,
                up=(0, 1, 0),
                lift=0.2,
            )
        for i in range(2):
            k.light((x - w / 4 + i * w / 2, y + h * 0.55, z + l / 2), 2.6, 2.2, (0, 0, 1), WIN, lift=0.2)
        k.panel((x + s * w / 2, y + h * 0.25, z), 4, h * 0.42, (s, 0, 0), HULL, 0.5, 0.3, ch=0.2)
    # ropes, lanterns, washing
    a, b = V((-46, F + 30, -16)), V((46, F + 27, 18))
    for p, q, sag, wash in (
        (a, b, 12, 0),
        (V((-60, F + 20, 30)), V((-48, F + 25, -12)), 4, 1),
        (V((60, F + 18, -30)), V((49, F + 24, 16)), 5, 1),
        (V((-20, 44, -80)), V((46, F + 30, 16)), 8, 0),
        (V((-46, F + 32, -18)), V((20, 42, -86)), 8, 0),
    ):
        pt = [p.lerp(q, i / 8) - V((0, sag * 4 * (i / 8) * (1 - i / 8), 0)) for i in range(9)]
        k.pipe(pt, 0.16, 3, DARK, 1)
        for i in range(1, 8):
            c = pt[i]
            if wash:
                d = (pt[i + 1] - c) * 0.42
                h = rng.choice((3, 2.2, 3.6))
                m = rng.choice((ACC, HULL, HULL))
                for s in (1, -1):
                    k.quad(
                        [c, c + d, c + d - V((0, h, 0)), c - V((0, h, 0))],
                        d.cross(V((0, s, 0))),
                        m,
                        rng.choice((0.7, 0.9, 1)),
                        0.02,
                    )
            elif i % 2:
                upright(k, [(0.3, -0.4), (0.75, -1.0), (0.75, -2.0), (0.3, -2.6)], 6, c, mats=[(DARK, 1), (GLOW, 1), (DARK, 1)])
    fuel(k, 44, -52)
    box_pile(k, -40, 44, 4)
    box_pile(k, 36, 46, 8)
    box_pile(k, -44, -50, 9)
    cans(k, 52, 34, 4)
    cans(k, -30, -60, 6)
    lights(k, [(-50, 6, 20), (50, 6, -30), (0, 34, 20)])
    return k, dict(dist=14, rays=40, sharp=28, dress=(11000, 2.0))


def launch_room():
    """where gunships wait: four berths on two rails, doors at +z; 90 m long"""
    k = start('launch_room', CYAN, L=10, W=7, det=0.5)
    global F
    W, H, L0, L1 = 30, 22, -46, 44
    f = -7
    prof = [(-W + 6, f), (W - 6, f), (W, f + 6), (W, H - 8), (W - 9, H), (-W + 9, H), (-W, H - 8), (-W, f + 6)]
    n = 8
    for i in range(n):
        (x0, y0), (x1, y1) = prof[i], prof[(i + 1) % n]
        a = (lambda c, m: DARK) if i == 0 else (lambda c, m: ACC if -14 < c.z < -4 else None) if i in (1, 7) else None
        wall(k, (x0, y0, L0), (x1, y1, L0), (x1, y1, L1), (x0, y0, L1), (0, 4, 0), a, t=0.12 if i == 0 else 0.25)
    k.quad([(x, y, L0) for x, y in prof], (0, 0, 1), HULL, 0.55, 0)
    wall(
        k, (-W + 10, f + 1, L0 + 0.1), (W - 10, f + 1, L0 + 0.1), (W - 10, H - 2, L0 + 0.1), (-W + 10, H - 2, L0 + 0.1), (0, 4, 0)
    )
    k.slab([(-15, L0), (15, L0), (12, L0 + 5), (-12, L0 + 5)], 9, 15, 0.3, shade=0.85, bottom=True)
    [k.light((-9 + i * 4.5, 12.2, L0 + 5), 3.8, 2.2, (0, 0, 1), WIN, lift=0.2) for i in range(5)]
    for i in range(7):  # ribs with light: they pass the camera one by one
        z = L0 + 7 + i * 13
        q = [V((x, y, 0)) for x, y in prof[1:] + prof[:1]]
        c = V((0, 7, 0))
        for j in range(7):
            if j == 6:
                continue
            a, b = prof[1 + j], prof[(2 + j) % 8]
            A, B = V((a[0], a[1], z)), V((b[0], b[1], z))
            k.loft(
                [
                    [
                        p + V((0, 0, -1.1)),
                        p + V((0, 0, 1.1)),
                        p + (c + V((0, 0, z)) - p) * 0.09 + V((0, 0, 0.7)),
                        p + (c + V((0, 0, z)) - p) * 0.09 + V((0, 0, -0.7)),
                    ]
                    for p in (A, B)
                ],
                mat=HULL,
                shade=0.75,
                caps=(False, False),
            )
        for s in (1, -1):
            k.light((s * (W - 2.8), 6, z), 0.7, 8, (-s, 0, 0), GLOW, up=(0, 1, 0), lift=0.05)
        k.light((0, H - 1.85, z), 10, 0.8, (0, -1, 0), WIN, up=(0, 0, 1), lift=0.05)
    for s in (1, -1):  # rails, berths, clamps
        x = s * 13
        for d in (-2.2, 2.2):
            k.beam((x + d, f + 0.7, L0 + 8), (x + d, f + 0.7, L1 + 2), 0.8, 1.0, HULL, 0.8)
        for i in range(20):
            k.light((x, f + 0.13, L0 + 10 + i * 4.4), 2.2, 0.7, mat=GLOW if i % 5 == 4 else ACC, lift=0.06)
        for d, z in ((0, -24), (1, 8)):
            k.slab(chrect(7.6, 9, 1.6, x, z), f + 0.9, f + 2.2, 0.3, shade=0.8, bottom=True)
            k.slab(chrect(3, 5, 0.8, x, z), f + 2.2, f + 5.7, 0.3, DARK, shade=1, taper=0.3)
            for e in (-1, 1):
                k.beam((x + e * 3.5, f + 2, z - 2.6), (x + e * 3.7, f + 5.2, z - 2.6), 0.9, 1.4, ACC, 0.9)
                k.beam((x + e * 3.9, f + 5.4, z - 2.6), (x + e * 2.0, f + 6.3, z - 2.6), 0.6, 1.4, HULL, 0.9)
            k.node('gunship_%d' % (d * 2 + (s < 0)), (x, 0, z), parent='room')
    for x, z in ((-25, -30), (25, -34), (25, 24)):
        for i in range(3):
            k.slab(
                chrect(3, 3, 0.3, x + (i % 2) * 0.4 - 0.2, z + i * 3.4),
                f + 3.4 * 0 + 1,
                f + 3.8,
                0.2,
                (HULL, ACC, HULL)[i],
                shade=0.7,
                bottom=True,
            )
    k.slab([(-W + 6, L1 - 3), (W - 6, L1 - 3), (W - 6, L1), (-W + 6, L1)], f, f + 0.6, 0.1, ACC, shade=0.9)
    for s, nm in ((1, 'door_L'), (-1, 'door_R')):  # slide them out along x
        k.part(nm, (s * W / 2, 7, L1 + 1.6), 'room')
        pts = [(0, f - 0.5), (W - 5.5, f - 0.5), (W + 0.5, f + 6), (W + 0.5, H - 8), (W - 9, H + 0.5), (0, H + 0.5)]
        k.loft([[V((s * x, y, z)) for x, y in pts] for z in (L1 + 0.8, L1 + 3)], mat=HULL, shade=0.7)
        for y in (-2, 5, 12):
            k.panel((s * 12, y, L1 + 0.8), 19, 5.4, (0, 0, -1), ACC if y == 5 else HULL, 0.8, 0.3, ch=0.3)
        k.light((s * 0.9, 7, L1 + 0.8), 0.5, 24, (0, 0, -1), GLOW, up=(0, 1, 0), lift=0.1)
    k.part('room')
    k.node('exit', (0, 4, L1 + 10), parent='room')
    k.node('camera_0', (0, 9, -38), (0, -0.12, 1), parent='room')
    k.node('camera_1', (-4, -3, 38), (0.25, 0.12, -1), parent='room')
    lights(k, [(0, 16, -30), (0, 16, 4), (0, 16, 34)])
    return k, dict(dist=8, rays=40, poke=30, dress=(6000, 1.4))


UP = R(-90, 'X')
MODELS = dict(base_full=base_full, base_simple=base_simple, base_simple_alt=base_simple_alt, launch_room=launch_room)
if __name__ == '__main__':
    build(MODELS)
