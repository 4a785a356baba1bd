"""asteroids and ice: blender -b --python rocks.py [-- asteroid_1 ...]   about 28 m across = one obstacle of the data"""
import os, sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from propkit import *

DETAIL = 1


def rock(seed, size, lobes=((0, 0, 0, 1),), planes=0, cut=0.8, craters=14, rough=1, tris=2000):
    """size: half axes; lobes: spheres (x, y, z, r) that make the shape; planes: flat breaks"""
    k = Prop('asteroid', seed)
    k.part('rock')
    rng = k.rng
    tmp = bmesh.new()
    bmesh.ops.create_icosphere(tmp, subdivisions=6, radius=1)
    rd = lambda: V((rng.gauss(0, 1), rng.gauss(0, 1), rng.gauss(0, 1))).normalized()
    off = V((seed * 3.7, seed * 1.3, seed * 0.7))
    pl = [(rd(), cut * rng.uniform(0.85, 1.15)) for _ in range(planes)]
    cr = []
    for i in range(craters):
        w = 0.46 * (0.86**i) + 0.05
        for _ in range(40):
            d = rd()
            if all(d.angle(e) > (w + q) * 1.05 for e, q in cr):
                cr.append((d, w))
                break

    def crater(n):
        r = g = 0
        for d, w in cr:
            a = n.angle(d) / w
            if a < 1.6:
                r += w * (
                    -0.30 + 0.30 * (a / 0.85) ** 3
                    if a < 0.85
                    else 0.085 * math.sin((a - 0.85) / 0.75 * math.pi) ** 0.7
                    if a > 0.85
                    else 0
                )
                g += -0.28 if a < 0.7 else 0.16 if 0.85 < a < 1.15 else 0
        return r, g

    S3 = V(size)
    for v in tmp.verts:
        n = v.co.normalized()
        r = 0
        for x, y, z, q in lobes:
            c = V((x, y, z))
            b = n.dot(c)
            h = b * b - c.length_squared + q * q
            if h > 0:
                r = max(r, b + math.sqrt(h))
        r *= 1 + rough * (
            0.34 * noise.noise(n * 1.0 + off) + 0.15 * noise.noise(n * 2.3 + off) - 0.15 * abs(noise.noise(n * 2.9 + off))
        )
        flat = 0
        for d, e in pl:
            c = n.dot(d)
            if c > 0.05 and e / c < r:
                r = e / c
                flat = 1
        r += (
            rough
            * (
                0.035 * noise.noise(n * 4 + off)
                - 0.05 * max(0, 0.25 - noise.voronoi(n * 3.1 + off)[0][0])
                + 0.022 * noise.noise(n * 11 + off)
            )
            * (0.5 if flat else 1)
            + crater(n)[0] * 1.7
        )
        v.co = V((n.x * r * S3.x, n.y * r * S3.y, n.z * r * S3.z))
    me = bpy.data.meshes.new('r')
    tmp.to_mesh(me)
    ob = bpy.data.objects.new('r', me)
    bpy.context.scene.collection.objects.link(ob)
    md = ob.modifiers.new('d', 'DECIMATE')
    md.ratio = tris * DETAIL / len(tmp.faces)
    tmp.free()
    ev = ob.evaluated_get(bpy.context.evaluated_depsgraph_get())
    tmp = bmesh.new()
    tmp.from_mesh(ev.to_mesh())
    sh = tmp.faces.layers.float.new('shade')
    for f in tmp.faces:
        c = f.calc_center_median()
        n = V((c.x / S3.x, c.y / S3.y, c.z / S3.z)).normalized()
        f.material_index = ROCK
        f[sh] = max(0.2, min(1, 0.66 + 0.42 * noise.noise(c * 0.11 + off) + 0.16 * noise.noise(c * 0.5) + 1.7 * crater(n)[1]))
    k.absorb(tmp)
    for f in k.bm.faces:
        f.smooth = True
    return k, dict(dist=4, sharp=16, rays=48)


def ice(seed, shards):
    """splinters of clear ice grown into each other; shards: (axis, length, width, offset)"""
    k = Prop('ice', seed)
    k.part('rock')
    rng = k.rng
    for i, (ax, L, w, at) in enumerate(shards):
        ax = V(ax).normalized()
        u = ax.orthogonal().normalized()
        v = ax.cross(u)
        tmp = bmesh.new()
        n = rng.choice((6, 7))
        rings = ((-0.50, 0.30), (-0.34, 0.92), (0.22, 1), (0.40, 0.62), (0.50, 0.12))
        ph = rng.random()
        j = [rng.uniform(0.78, 1.16) for _ in range(n)]
        q = [rng.uniform(-0.07, 0.07) for _ in range(n)]
        for z, r in rings:
            for e in range(n):
                a = 2 * math.pi * (e + ph) / n
                tmp.verts.new(
                    V(at)
                    + ax * L * (z + q[e] * (abs(z) > 0.3))
                    + (u * math.cos(a) * 1.25 + v * math.sin(a) * 0.85) * w * r * j[e]
                )
        bmesh.ops.convex_hull(tmp, input=tmp.verts[:])
        bmesh.ops.delete(tmp, geom=[x for x in tmp.verts if not x.link_faces], context='VERTS')
        bmesh.ops.dissolve_limit(tmp, angle_limit=math.radians(7), verts=tmp.verts[:], edges=tmp.edges[:])
        bmesh.ops.triangulate(tmp, faces=[f for f in tmp.faces if len(f.verts) > 4])
        tmp.normal_update()
        sh = tmp.faces.layers.float.new('shade')
        for f in tmp.faces:
            c = f.calc_center_median()
            g = int(abs(f.normal.x * 37 + f.normal.y * 61 + f.normal.z * 17) * 3) % 6
            f[sh] = min(1, (0.98, 0.70, 0.86, 0.58, 0.78, 0.92)[g] * (1 if (c - V(at)).dot(ax) > -L * 0.2 else 0.8))
            f.material_index = ICE
        k.absorb(tmp)
    return k, dict(dist=5, rays=48, sharp=5)


MODELS = {
    'asteroid_1': lambda: rock(3, (11, 8.5, 14), planes=22, cut=0.92),  # the usual potato
    'asteroid_2': lambda: rock(8, (13, 6.5, 12), planes=18, cut=0.78, craters=6),  # slab, broken flat
    'asteroid_3': lambda: rock(
        14, (9.5, 8.5, 10.5), lobes=((0, 0, 0.62, 0.62), (0.12, 0.05, -0.50, 0.80)), planes=16, cut=1.02, craters=9, rough=0.7
    ),  # two that met
    'asteroid_4': lambda: rock(21, (7, 7, 17), planes=14, cut=0.74, craters=2, rough=0.8),  # splinter
    'asteroid_5': lambda: rock(29, (11.5, 10.5, 11.5), planes=14, cut=0.97, craters=26, rough=0.45),  # old and pocked
    'asteroid_6': lambda: rock(
        36,
        (12, 8, 12.5),
        lobes=((0.42, 0, 0.2, 0.62), (-0.45, 0.1, 0.35, 0.5), (0, -0.05, -0.42, 0.62)),
        planes=16,
        cut=0.95,
        craters=8,
        rough=0.8,
    ),  # three-cornered
    'ice_1': lambda: ice(
        45,
        (
            ((0.1, 0.15, 1), 29, 6.5, (0, 0, 0)),
            ((0.55, 0.25, 0.8), 19, 4.6, (4.5, 1, 2)),
            ((-0.6, 0.1, 0.75), 17, 4.2, (-4.6, -0.5, -2)),
            ((0.2, 0.7, 0.6), 14, 3.8, (0.5, 4, 3)),
            ((-0.2, -0.6, 0.7), 13, 3.6, (1, -3.5, -4)),
        ),
    ),
    'ice_2': lambda: ice(
        52,
        (
            ((1, 0.1, 0.2), 25, 7.5, (0, 0, 0)),
            ((0.3, 0.2, 1), 22, 5.5, (-3, -0.5, 1)),
            ((-0.5, 0.5, 0.7), 15, 4.2, (4, 2.5, 3.5)),
            ((0.7, -0.2, -0.8), 16, 4.6, (4.5, -1, -4)),
        ),
    ),
}


def far(f):
    global DETAIL
    DETAIL = 0.22
    try:
        return f()
    finally:
        DETAIL = 1


MODELS.update(
    {n + '_far': (lambda f=f: far(f)) for n, f in MODELS.items() if n.startswith('asteroid')}
)  # for the many that are small on the screen
if __name__ == '__main__':
    build(MODELS)
