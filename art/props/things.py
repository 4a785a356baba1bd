"""the things of the battlefield: blender -b --python things.py [-- escape_pod ...]"""
import os, sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from propkit import *

UP = R(-90, 'X')  # turns the lathe's axis upright: z becomes y


def start(name, part='body', glow=CYAN, seed=7, **cfg):
    k = Prop(name, seed, glow, **cfg)
    k.part(part)
    return k


def upright(k, prof, n=8, at=(0, 0, 0), **kw):
    """turned piece; prof: (radius, height)"""
    with k.at(T(*at) @ UP):
        k.lathe(prof, n, **dict(dict(caps=(True, True), smooth=False), **kw))


def lantern(k, x, y, z, r, mat=LAMP, part='body'):
    """caged light: the one thing every hull in the Skerries knows"""
    upright(k, [(r * 0.95, 0), (r * 0.95, r * 0.3), (r * 0.62, r * 0.36)], 8, (x, y, z), mats=[(DARK, 1), (HULL, 0.95)])
    upright(
        k,
        [(r * 0.60, r * 0.34), (r * 0.70, r * 0.9), (r * 0.60, r * 1.45), (r * 0.22, r * 1.75)],
        8,
        (x, y, z),
        mat=mat,
        shade=1,
        caps=(False, False),
    )  # the glass closes on top: most people look from above
    upright(
        k, [(r * 0.24, r * 1.70), (r * 0.24, r * 1.95), (r * 0.08, r * 2.05)], 6, (x, y, z), mat=DARK, shade=1, caps=(False, True)
    )
    for i in range(4):
        with k.at(T(x, y, z) @ R(90 * i + 45, 'Y')):
            k.beam((r * 0.84, r * 0.2, 0), (r * 0.78, r * 1.45, 0), r * 0.12)
            k.beam((r * 0.78, r * 1.45, 0), (r * 0.20, r * 1.85, 0), r * 0.10)
    k.node('lamp', (x, y + r * 0.95, z), parent=part)


def escape_pod():
    """5 m: you may stop its engine, never its lamp"""
    k = start('escape_pod', glow=ORANGE)
    k.lathe(
        [(0.55, -2.2), (1.05, -1.7), (1.2, -0.9), (1.2, 0.9), (1.0, 1.7), (0.55, 2.2)],
        10,
        mats=[(DARK, 1), (HULL, 0.85), (HULL, 0.95), (HULL, 0.9), (DARK, 1)],
        smooth=False,
    )
    k.nozzle(-2.35, 0.5, 0.5)
    k.node('engine_0', (0, 0, -2.6), (0, 0, -1), parent='body')
    for a in (45, 135, 225, 315):
        with k.at(R(a, 'Z')):
            k.panel((1.14, 0, 0), 0.62, 1.7, (1, 0, 0), ACC, 0.9, 0.06, up=(0, 0, 1))
            k.beam((1.12, 0, -1.2), (1.30, 0, -2.3), 0.10, 0.30, HULL)
    with k.both():
        k.light((1.14, 0.0, 0.1), 0.42, 0.42, (1, 0, 0), WIN, lift=0.05)
        k.light((1.14, 0, -0.55), 0.30, 0.30, (1, 0, 0), WIN, lift=0.05)
    with k.both():
        with k.at(R(72, 'Z')):
            k.light((0.74, 0, 1.95), 0.30, 0.26, (0.74, 0, 0.67), WIN, up=(0, 0, 1), lift=0.02)
    lantern(k, 0, 1.10, -0.1, 0.62)
    return k, dict(dist=1)


# ---- pickups: the same cradle, another load
def cradle(name, glow, r=2.1):
    k = start(name, glow=glow)
    with k.at(UP):
        k.lathe(
            [(r, -0.30), (r + 0.38, -0.16), (r + 0.38, 0.14), (r, 0.28), (r - 0.22, 0), (r, -0.30)],
            12,
            mats=[(DARK, 1), (HULL, 0.9), (HULL, 1), (GLOW, 1), (DARK, 0.8)],
            caps=(False, False),
            smooth=False,
        )
    for i in range(4):
        with k.at(R(90 * i + 45, 'Y')):
            k.slab(chrect(0.62, 0.9, 0.14, 0, r + 0.25), -0.34, 0.36, 0.07, ACC, shade=0.9, bottom=True)
            k.beam((0, -0.05, r - 0.1), (0, -0.25, 0.6), 0.16, 0.12)
    return k


def money():
    k = cradle('pickup_money', GOLD)  # a weight: one credit is one kilo, landed once
    upright(
        k,
        [
            (0.85, -0.55),
            (1.25, -0.45),
            (1.25, 0.35),
            (0.95, 0.62),
            (0.45, 0.70),
            (0.34, 1.0),
            (0.50, 1.15),
            (0.50, 1.42),
            (0.25, 1.55),
        ],
        8,
        mats=[(DARK, 1), (HULL, 0.95), (GLOW, 1), (HULL, 1), (DARK, 1), (HULL, 0.9), (GLOW, 1), (HULL, 1)],
    )
    return k


def p_turret():
    k = cradle('pickup_turret', ORANGE)
    upright(k, [(1.1, -0.35), (1.1, -0.05), (0.95, 0.05)], 10, mats=[(DARK, 1), (HULL, 0.8)])
    k.slab([(-0.6, -0.95), (0.6, -0.95), (0.8, 0.1), (0.5, 0.8), (-0.5, 0.8), (-0.8, 0.1)], 0.05, 0.95, 0.12, taper=0.1)
    k.panel((0, 0.95, -0.15), 0.5, 0.8, mat=ACC)
    with k.both():
        with k.at(T(0.26, 0.52, 0)):
            k.lathe(
                [(0.15, 0.7), (0.15, 1.3), (0.10, 1.3), (0.10, 2.1), (0.16, 2.1), (0.16, 2.45)],
                6,
                mats=[(HULL, 0.8), (DARK, 1), (DARK, 1), (HULL, 1), (HULL, 0.9)],
            )
    return k


def p_module():
    k = cradle('pickup_module', VIOLET)
    k.slab(chrect(2.0, 2.0, 0.35), -0.35, 0.55, 0.12, bottom=True)
    k.slab(chrect(1.1, 1.1, 0.2), 0.55, 0.78, 0.08, DARK, shade=1)
    k.light((0, 0.78, 0), 0.55, 0.55)
    for i in range(4):
        with k.at(R(90 * i, 'Y')):
            for j in (-0.5, 0, 0.5):
                k.beam((j, 0.1, 0.9), (j, 0.1, 1.32), 0.18, 0.14, HULL)
                k.light((j, 0.55, 0.78), 0.07, 0.34)
    return k


def p_energy():
    k = cradle('pickup_energy', CYAN)
    cell(k, 0, -0.75, 0, 0.78)
    return k


def p_ammo():
    k = cradle('pickup_ammo', RED)
    for x, z in ((0, 0.62), (0.56, -0.34), (-0.56, -0.34)):
        upright(
            k,
            [(0.42, -0.7), (0.48, -0.6), (0.48, 0.55), (0.44, 0.7), (0.20, 1.4), (0.04, 1.55)],
            8,
            (x, 0, z),
            mats=[(DARK, 1), (HULL, 0.9), (DARK, 1), (ACC, 0.95), (ACC, 1)],
        )
    upright(k, [(1.06, -0.12), (1.12, -0.06), (1.12, 0.10), (1.06, 0.16)], 6, mats=[(DARK, 1), (GLOW, 1), (DARK, 1)])
    return k


def p_health():
    k = cradle('pickup_health', GREEN)
    k.slab(chrect(2.1, 1.7, 0.3), -0.5, 0.75, 0.14, shade=1, bottom=True)
    for w, h in ((1.15, 0.36), (0.36, 1.15)):
        k.light((0, 0.75, 0), w, h, lift=0.03 if w > h else 0.034)
    with k.both():
        k.beam((0.35, 0.75, -0.9), (0.35, 1.0, -1.0), 0.1)
    for z in (0.85, -0.85):
        k.light((0, 0.1, z), 0.9, 0.22, (0, 0, z))
    return k


def p_kit():
    k = cradle('pickup_upgrade_kit', BLUE)
    k.slab(chrect(2.3, 1.3, 0.2), -0.45, 0.45, 0.1, ACC, shade=0.9, bottom=True)
    with k.both():
        k.beam((0.55, 0.45, 0), (0.42, 0.95, 0), 0.14, 0.14, DARK)
    k.beam((-0.48, 0.95, 0), (0.48, 0.95, 0), 0.18, 0.16, HULL)
    for i in range(3):  # three chevrons, pointing up
        z = -0.42 + i * 0.32
        for s in (1, -1):
            k.quad(
                [(0, 0.45, z + 0.22), (s * 0.8, 0.45, z - 0.08), (s * 0.8, 0.45, z - 0.24), (0, 0.45, z + 0.06)],
                (0, 1, 0),
                GLOW,
                1,
                0.03,
            )
    return k


def cell(k, x, y, z, r):
    """energy cell: a lit column between two heads"""
    h = r * 2.4
    upright(
        k,
        [(r * 0.7, 0), (r, r * 0.12), (r, r * 0.55), (r * 0.8, r * 0.66)],
        8,
        (x, y, z),
        mats=[(DARK, 1), (HULL, 0.85), (HULL, 1)],
    )
    upright(k, [(r * 0.66, r * 0.6), (r * 0.66, h - r * 0.6)], 8, (x, y, z), mat=GLOW, shade=1, caps=(False, False))
    upright(
        k,
        [(r * 0.8, h - r * 0.66), (r, h - r * 0.55), (r, h - r * 0.12), (r * 0.72, h), (r * 0.48, h), (r * 0.44, h - r * 0.1)],
        8,
        (x, y, z),
        mats=[(HULL, 1), (ACC, 0.9), (HULL, 1), (DARK, 1), (GLOW, 1)],
    )
    for a in (0, 90):
        with k.at(T(x, y + h, z) @ R(a, 'Y')):
            k.beam((-r * 0.75, 0.0, 0), (r * 0.75, 0.0, 0), r * 0.18, r * 0.16)
    for i in range(4):
        with k.at(T(x, y, z) @ R(90 * i, 'Y')):
            k.beam((r * 0.82, r * 0.4, 0), (r * 0.82, h - r * 0.4, 0), r * 0.16, r * 0.22)


def energy_cell():
    k = start('energy_cell')
    cell(k, 0, -2.4, 0, 2.0)
    k.node('glow', (0, 0, 0), parent='body')
    return k, dict(dist=1.5)


def loot_crate():
    """8 m; crate > lid (turns about its hinge, x), lock (falls off). The game colours emissive_glow green or red"""
    k = start('loot_crate', 'crate', (0.10, 0.70, 0.30))
    w, l, h = 5.6, 4.2, 3.0
    k.slab(chrect(w, l, 0.5), -1.9, h - 1.9 - 0.1, 0.12, shade=0.72, bottom=True, top=DARK)
    k.slab(chrect(w - 0.9, l - 0.9, 0.3), h - 2.0, h - 1.96, 0, DARK, shade=0.6)
    for sx in (1, -1):
        for sz in (1, -1):
            k.slab(
                chrect(1.15, 1.15, 0.3, sx * (w / 2 - 0.42), sz * (l / 2 - 0.42)),
                -2.05,
                h - 1.95,
                0.12,
                ACC,
                shade=0.9,
                bottom=True,
            )
    for z in (l / 2, -l / 2):
        for x in (-1.1, 1.1):
            k.panel((x, -0.5, z), 1.3, 1.7, (0, 0, z), HULL, 0.85, 0.12, ch=0.12)
    with k.both():
        k.panel((w / 2, -0.5, 0), 1.7, 1.7, (1, 0, 0), HULL, 0.82, 0.12, ch=0.12)
        k.light((w / 2, -0.5, 0), 0.9, 0.3, (1, 0, 0), lift=0.14)
    k.node('loot', (0, 0.6, 0), parent='crate')
    k.part('lid', (0, h - 1.9, -l / 2 + 0.15), 'crate')
    k.slab(chrect(w + 0.3, l + 0.2, 0.55), h - 1.9, h - 1.05, 0.22, shade=0.85, bottom=True, taper=0.06)
    k.panel((0, h - 1.05, -0.15), 2.9, 2.0, mat=ACC, t=0.1, ch=0.12)
    k.slab(chrect(1.5, 1.0, 0.2, 0, -0.15), h - 0.96, h - 0.80, 0.08, DARK, shade=1)
    k.light((0, h - 0.80, -0.15), 1.0, 0.5)
    with k.both():
        k.slab(chrect(0.5, l + 0.4, 0.1, w / 2 - 1.0, 0), h - 1.3, h - 0.92, 0.08, DARK, shade=1)
    k.part('lock', (0, h - 1.75, l / 2 + 0.2), 'crate')
    k.slab(chrect(1.3, 0.55, 0.12, 0, l / 2 + 0.32), h - 2.9, h - 1.5, 0.1, HULL, shade=0.95, bottom=True)
    k.light((0, h - 2.15, l / 2 + 0.595), 0.62, 0.62, (0, 0, 1))
    k.beam((-0.45, h - 1.5, l / 2 + 0.3), (-0.45, h - 1.2, l / 2 + 0.3), 0.18)
    k.beam((0.45, h - 1.5, l / 2 + 0.3), (0.45, h - 1.2, l / 2 + 0.3), 0.18)
    k.beam((-0.54, h - 1.15, l / 2 + 0.3), (0.54, h - 1.15, l / 2 + 0.3), 0.18)
    return k, dict(dist=1.5)


def zone_buoy():
    """18 m: whoever holds the landing lights it in his colour (accent, emissive_glow)"""
    k = start('zone_buoy', W=3, L=3)
    upright(k, [(1.2, -6), (2.0, -5.2), (1.0, -3.2), (0.9, -1.6)], 8, mats=[(DARK, 1), (HULL, 0.7), (DARK, 1)])
    upright(
        k,
        [(3.2, -1.6), (4.6, -1.0), (4.6, 0.3), (3.4, 0.9), (1.6, 1.1)],
        10,
        mats=[(HULL, 0.7), (ACC, 0.9), (HULL, 0.95), (HULL, 0.85)],
    )
    with k.at(UP):
        k.lathe(
            [(4.62, -0.62), (4.72, -0.56), (4.72, -0.14), (4.62, -0.08)], 10, mat=GLOW, shade=1, caps=(False, False), smooth=False
        )
    for i in range(5):
        with k.at(R(72 * i, 'Y')):
            k.slab(chrect(0.9, 1.5, 0.2, 0, 3.6), 0.55, 1.05, 0.1, DARK, shade=1)
            k.beam((0, 1.0, 1.9), (0, 7.6, 0.62), 0.22)
    upright(k, [(0.28, 1.0), (0.24, 7.4)], 6, mat=DARK, shade=1)
    upright(k, [(0.95, 7.2), (1.15, 7.4), (1.15, 7.8), (0.9, 8.0)], 10, mat=HULL, shade=0.95)
    lantern(k, 0, 7.9, 0, 1.6, GLOW)
    return k, dict(dress=(1200, 1.0), dist=3)


def designator():
    """9 m: marks where the blow will fall; the hand is somebody else's"""
    k = start('designator', glow=RED)
    k.slab([(-1.2, -2.6), (1.2, -2.6), (1.7, -0.6), (1.0, 1.6), (-1.0, 1.6), (-1.7, -0.6)], -0.9, 1.0, 0.2, bottom=True)
    k.panel((0, 1.0, -0.9), 1.3, 1.5, mat=ACC, t=0.08)
    k.lathe(
        [(0.9, 1.2), (1.05, 1.8), (1.05, 3.2), (1.35, 3.6), (1.35, 4.3), (1.1, 4.3), (0.9, 3.7), (0.1, 3.9)],
        10,
        mats=[(DARK, 1), (HULL, 0.85), (DARK, 1), (HULL, 0.95), (HULL, 1), (DARK, 0.7), (GLOW, 1)],
        smooth=False,
    )
    for a in (30, 150, 270):
        with k.at(R(a, 'Z')):
            k.beam((0.9, 0, -1.4), (3.2, 0, 0.6), 0.34, 0.5, HULL, 0.85)
            k.beam((3.2, 0, 0.6), (3.0, 0, 4.4), 0.20, 0.34, ACC, 0.95)
            k.light((3.0, 0, 4.42), 0.2, 0.28, (0, 0, 1), up=(1, 0, 0), lift=0.02)
    k.nozzle(-2.8, 0.7, 0.7)
    k.node('engine_0', (0, 0, -3.1), (0, 0, -1), parent='body')
    k.node('beam', (0, 0, 4.3), parent='body')
    return k, dict(dist=1.5)


def gas_canister():
    k = start('gas_canister', glow=GREEN)
    upright(
        k,
        [(0.9, -2.9), (1.5, -2.5), (1.6, -1.9), (1.6, -0.6), (1.6, 0.8), (1.6, 1.8), (1.2, 2.5), (0.5, 2.8), (0.5, 3.2)],
        10,
        mats=[(DARK, 1), (HULL, 0.8), (HULL, 0.9), (ACC, 0.9), (HULL, 0.9), (HULL, 1), (DARK, 1), (DARK, 1)],
    )
    upright(k, [(1.62, -1.55), (1.70, -1.50), (1.70, -1.15), (1.62, -1.1)], 10, mat=GLOW, shade=1, caps=(False, False))
    for i in range(4):
        with k.at(R(90 * i + 45, 'Y')):
            k.beam((1.75, -3.0, 0), (1.75, 2.7, 0), 0.2, 0.26)
            k.beam((1.75, 2.7, 0), (0.6, 3.5, 0), 0.18, 0.22)
            k.light((1.53, 0.1, 0), 0.6, 0.8, (1, 0, 0), DARK, lift=0.02) if i % 2 else None
    upright(k, [(0.65, 3.4), (0.75, 3.5), (0.65, 3.7)], 8, mat=ACC, shade=1)
    k.node('valve', (0, 3.7, 0), (0, 1, 0), (0, 0, 1), parent='body')
    return k, dict(dist=1.2)


def cable_anchor():
    """6 m: sits on a hull (its foot is at y = 0); the rope starts at `rope`"""
    k = start('cable_anchor', glow=AMBER)
    k.slab(chrect(4.6, 4.0, 0.8), -0.3, 0.45, 0.14, shade=0.75, bottom=True)
    for x in (1.9, -1.9):
        for z in (1.5, -1.5):
            upright(k, [(0.26, 0.4), (0.26, 0.7)], 6, (x, 0, z), mat=DARK, shade=1)
    with k.both():
        k.slab([(1.1, -1.2), (1.6, -1.2), (1.6, 1.2), (1.1, 1.2)], 0.4, 2.5, 0.1, ACC, shade=0.85, taper=0.15)
    with k.at(T(0, 1.55, 0) @ R(90, 'Y')):
        k.lathe(
            [(1.0, -1.05), (1.0, -0.85), (0.62, -0.80), (0.62, 0.80), (1.0, 0.85), (1.0, 1.05)],
            10,
            mats=[(HULL, 0.9), (HULL, 0.8), (DARK, 1), (HULL, 0.8), (HULL, 0.9)],
            smooth=False,
        )
    for x in (-0.5, -0.17, 0.17, 0.5):
        with k.at(T(x, 1.55, 0) @ R(90, 'Y')):
            k.ring(0.70, 0.13, 10, 3, HULL, 0.55)
    k.pipe([(0.2, 2.3, 0), (0.1, 2.5, 0.9), (0, 2.6, 2.2)], 0.13, 5, HULL, 0.6)
    k.light((0, 0.45, 1.75), 0.8, 0.2)
    k.node('rope', (0, 2.6, 2.2), parent='body')
    return k, dict(dist=1.2)


def claw():
    """4 m grapple: three fingers, each its own node (they close about x at the knuckle)"""
    k = start('claw', 'claw', AMBER)
    k.lathe(
        [(0.35, -1.9), (0.55, -1.7), (0.55, -1.0), (0.85, -0.8), (0.95, -0.1), (0.6, 0.25), (0.15, 0.3)],
        9,
        mats=[(DARK, 1), (HULL, 0.9), (DARK, 1), (HULL, 0.85), (ACC, 0.9), (GLOW, 1)],
        smooth=False,
    )
    k.node('rope', (0, 0, -1.95), (0, 0, -1), parent='claw')
    for i in range(3):
        a = math.radians(120 * i + 90)
        p = (0.85 * math.cos(a), 0.85 * math.sin(a), -0.1)
        k.part('finger_%d' % (i + 1), p, 'claw')
        with k.at(R(120 * i + 90, 'Z')):
            k.loft(
                [
                    [
                        V((x - w, -w * 0.8, z)),
                        V((x + w, -w * 0.8, z + 0.05)),
                        V((x + w, w * 0.8, z + 0.05)),
                        V((x - w, w * 0.8, z)),
                    ]
                    for x, z, w in ((0.80, -0.35, 0.20), (1.55, 0.65, 0.22), (1.35, 1.6, 0.18), (0.45, 2.25, 0.04))
                ],
                mats=[(DARK, 1), (HULL, 0.9), (ACC, 0.95)],
            )
    return k, dict(dist=1)


def container(kind):
    k = start('container', 'container', L=9)
    if kind < 3:
        l, w, h = ((6, 2.6, 2.6), (12, 2.6, 2.9))[kind - 1]
        m = ACC if kind == 1 else HULL
        k.slab(chrect(w, l, 0.12), -h / 2, h / 2, 0.10, m, shade=0.78, bottom=True)
        for z in (-l / 2 + 0.14, l / 2 - 0.14):
            k.slab(chrect(w + 0.14, 0.4, 0.08, 0, z), -h / 2 - 0.06, h / 2 + 0.06, 0.06, DARK, shade=1, bottom=True)
        n = int(l / 1.15)
        for i in range(n):
            z = -l / 2 + 0.7 + i * (l - 1.4) / (n - 1)
            k.light((0, h / 2, z), w * 0.78, 0.16, mat=DARK, lift=0.02)
            with k.both():
                k.light((w / 2, 0, z), 0.16, h * 0.78, (1, 0, 0), DARK, lift=0.02)
        k.panel((0, h / 2, l * 0.16), w * 0.6, l * 0.16, mat=HULL if m == ACC else ACC, t=0.05)
        k.light((0, 0, l / 2 + 0.06), 0.10, h * 0.8, (0, 0, 1), HULL)
        k.light((0.35, 0.1, l / 2 + 0.06), 0.16, 0.3, (0, 0, 1), WIN)
    else:
        k.lathe(
            [(0.5, -5.6), (1.25, -5.1), (1.35, -4.4), (1.35, -1.2), (1.35, 1.2), (1.35, 4.4), (1.25, 5.1), (0.5, 5.6)],
            10,
            mats=[(HULL, 0.8), (HULL, 0.9), (HULL, 0.8), (ACC, 0.9), (HULL, 0.8), (HULL, 0.9), (HULL, 0.8)],
            smooth=False,
        )
        for z in (-4.8, -1.6, 1.6, 4.8):
            k.slab(chrect(3.1, 0.34, 0.1, 0, z), -1.55, -0.9, 0.05, DARK, shade=1, bottom=True)
        with k.both():
            k.beam((1.45, -1.25, -5.6), (1.45, -1.25, 5.6), 0.24, 0.3)
            k.beam((1.45, 1.35, -5.6), (1.45, 1.35, 5.6), 0.14, 0.14)
            [k.beam((1.45, -1.3, z), (1.45, 1.4, z), 0.14) for z in (-5.5, 0, 5.5)]
    k.node('hook', (0, 1.5, 0), (0, 1, 0), (0, 0, 1), parent='container')
    return k, dict(dist=1.2)


def boat():
    """14 m: takes people off. Open deck, a hood against the cold, and the lamp in front"""
    k = start('boat', glow=AMBER)
    ring = lambda z, w, t, b: [
        V((x, y, z)) for x, y in ((w, t), (w * 1.04, t - 0.5), (w * 0.62, -b), (-w * 0.62, -b), (-w * 1.04, t - 0.5), (-w, t))
    ]
    k.loft(
        [
            ring(-6.2, 1.7, 0.9, 1.0),
            ring(-4.5, 2.3, 0.9, 1.4),
            ring(2.5, 2.3, 0.9, 1.4),
            ring(5.4, 1.3, 1.15, 0.8),
            ring(7.0, 0.25, 1.4, -0.3),
        ],
        mats=[(HULL, 0.75), (HULL, 0.85), (HULL, 0.8), (ACC, 0.9)],
    )
    k.slab([(-1.9, -5.6), (1.9, -5.6), (1.9, 2.4), (-1.9, 2.4)], 0.86, 0.93, 0.02, DARK, shade=1)
    with k.both():
        k.beam((2.1, 1.15, -5.8), (2.1, 1.15, 2.6), 0.3, 0.5, ACC, 0.9)
        k.beam((2.1, 1.15, 2.6), (0.9, 1.45, 5.8), 0.26, 0.45, ACC, 0.9)
        for i in range(3):
            k.light((2.36, 0.1, -3.2 + i * 2), 0.8, 0.42, (1, 0, 0), WIN, up=(0, 1, 0), lift=0.04)
    for i in range(4):
        k.slab(
            [
                (-1.7, 0.2 - i * 1.25 + 1.4),
                (1.7, 0.2 - i * 1.25 + 1.4),
                (1.7, 0.7 - i * 1.25 + 1.4),
                (-1.7, 0.7 - i * 1.25 + 1.4),
            ],
            0.9,
            1.4,
            0.06,
            HULL,
            shade=0.7,
        )  # benches
    hood = [
        [V((2.15 * math.cos(a), 0.95 + 1.9 * math.sin(a), z)) for a in (0, 0.6, 1.2, 1.94, 2.54, math.pi)]
        for z in (-5.9, -4.1, -2.9)
    ]
    k.loft(hood, mats=[(HULL, 0.9), (ACC, 0.85)])
    k.light((0, 1.7, -2.9), 2.0, 0.9, (0, 0, 1), WIN, lift=0.03)
    k.nozzle(-6.9, 0.75, 0.7)
    k.node('engine_0', (0, 0, -7.3), (0, 0, -1), parent='body')
    k.beam((0, 1.2, 4.9), (0, 2.2, 4.9), 0.22)
    lantern(k, 0, 2.1, 4.9, 0.72)
    return k, dict(dist=1.6)


def decoy_lamp():
    """a lantern on a drum. There is no pod"""
    k = start('decoy_lamp', glow=RED)
    upright(
        k,
        [(0.9, -1.6), (1.0, -1.5), (1.0, -0.5), (1.0, 0.5), (0.9, 0.62)],
        10,
        mats=[(DARK, 1), (ACC, 0.6), (HULL, 0.55), (HULL, 0.7)],
    )
    upright(k, [(1.02, -0.62), (1.08, -0.58), (1.08, -0.42), (1.02, -0.38)], 10, mat=DARK, shade=1)
    lantern(k, 0, 0.58, 0, 0.62)
    with k.both():
        k.beam((0.9, -0.9, 0), (2.0, -0.7, 0), 0.12)
        k.slab([(1.5, -0.8), (3.3, -0.8), (3.3, 0.8), (1.5, 0.8)], -0.78, -0.70, 0.02, DARK, shade=1, bottom=True)
    k.pipe([(0.2, -1.6, 0.2), (0.5, -2.2, 0.3), (0.1, -2.9, 0.6), (0.4, -3.4, 0.4)], 0.06, 4)
    k.light((0, -1.0, 0.96), 0.2, 0.2, (0, 0, 1), lift=0.03)
    return k, dict(dist=1)


def log_case():
    """2 m: the recorder of a dead ship"""
    k = start('log_case', glow=AMBER)
    k.slab(chrect(1.5, 2.0, 0.2), -0.45, 0.45, 0.09, ACC, shade=0.9, bottom=True)
    for z in (-0.62, 0.62):
        k.slab(
            [(-0.80, z - 0.11), (0.80, z - 0.11), (0.80, z + 0.11), (-0.80, z + 0.11)],
            -0.50,
            0.50,
            0.05,
            DARK,
            shade=1,
            bottom=True,
        )
    k.slab(chrect(0.8, 0.62, 0.1), 0.45, 0.55, 0.04, HULL, shade=0.9)
    k.light((0, 0.55, 0), 0.46, 0.12)
    k.light((0, 0.55, 0.18), 0.46, 0.05, mat=DARK)
    k.light((0, 0.55, -0.18), 0.46, 0.05, mat=DARK)
    with k.both():
        k.beam((0.78, 0.05, -0.38), (1.0, 0.05, -0.32), 0.08)
        k.beam((0.78, 0.05, 0.38), (1.0, 0.05, 0.32), 0.08)
        k.beam((1.0, 0.05, -0.38), (1.0, 0.05, 0.38), 0.10)
    return k, dict(dist=0.8, dress=(500, 0.22))


MODELS = dict(
    escape_pod=escape_pod,
    pickup_money=money,
    pickup_turret=p_turret,
    pickup_module=p_module,
    pickup_energy=p_energy,
    pickup_ammo=p_ammo,
    pickup_health=p_health,
    pickup_upgrade_kit=p_kit,
    loot_crate=loot_crate,
    zone_buoy=zone_buoy,
    energy_cell=energy_cell,
    designator=designator,
    gas_canister=gas_canister,
    cable_anchor=cable_anchor,
    claw=claw,
    container_1=lambda: container(1),
    container_2=lambda: container(2),
    container_3=lambda: container(3),
    boat=boat,
    decoy_lamp=decoy_lamp,
    log_case=log_case,
)
MODELS.update(
    {n: (lambda f=f: (f().scale(1.6), dict(dress=(900, 0.9)))) for n, f in MODELS.items() if n.startswith('pickup_')}
)  # 8 m across, or nobody sees them
if __name__ == '__main__':
    build(MODELS, dress=(900, 0.5))
