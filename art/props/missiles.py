"""missiles and mines: blender -b --python missiles.py [-- missile_fast ...]
Nose to +z, node engine_0 at the exhaust; at most 200 triangles each. Mines lie with +y up."""
import os, sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from propkit import *


def start(r, z, glow=CYAN, name='missile', n=8):
    """body with exhaust at z"""
    k = Prop(name, 3, glow)
    k.part('body')
    k.lathe(
        [(r * 0.62, z + r * 0.5), (r * 0.95, z), (r * 0.72, z), (r * 0.1, z + r * 0.25)],
        n,
        mats=[(DARK, 0.8), (DARK, 1), (ENG, 1)],
        caps=(False, False),
    )
    k.node('engine_0', (0, 0, z), (0, 0, -1), parent='body')
    return k


def tube(k, prof, n=8, **kw):
    k.lathe(prof, n, caps=(True, prof[-1][0] > 0.05), **kw)


def fins(k, r, z0, z1, h, sweep=0.4, n=4, turn=45, mat=ACC, tip=0.45, t=0.05):
    """flat fins: two-sided blades, tall h, chord z0..z1"""
    for i in range(n):
        with k.at(R(turn + 360 * i / n, 'Z')):
            a, b = (V((r * 0.8, 0, z1)), V((r * 0.8, 0, z0)))
            c, d = V((r + h, 0, z0 - sweep * 0.4 + (z1 - z0) * tip)), V((r + h, 0, z0 - sweep * 0.4))
            for y in (0.0007, -0.0007):
                k.emit(
                    [p + V((0, y, 0)) for p in (a, b, d, c)], [((0, 1, 2, 3), mat, 0.95 if y > 0 else 0.8)], out=(0, y, 0)
                )  # apart, or welding makes them one


def standard():
    k = start(0.34, -2.3)
    tube(
        k,
        [(0.34, -2.0), (0.34, -0.6), (0.34, 0.9), (0.34, 1.3), (0.25, 1.9), (0.02, 2.3)],
        mats=[(HULL, 0.8), (HULL, 0.95), (DARK, 1), (ACC, 0.9), (ACC, 1)],
    )
    fins(k, 0.34, -2.3, -1.2, 0.55)
    return k


def fast():
    k = start(0.20, -2.5)
    tube(
        k,
        [(0.20, -2.3), (0.21, -0.3), (0.15, 0.9), (0.07, 1.9), (0.005, 3.0)],
        6,
        mats=[(HULL, 0.85), (ACC, 0.95), (HULL, 0.95), (HULL, 1)],
    )
    fins(k, 0.2, -2.6, -0.6, 0.62, 0.9, 3, 90, HULL, 0.12)
    fins(k, 0.17, 0.5, 0.9, 0.25, 0.2, 3, 90, ACC, 0.2)
    return k


def heavy():
    k = start(0.66, -2.9)
    tube(
        k,
        [(0.45, -2.6), (0.74, -2.1), (0.74, -0.4), (0.80, -0.3), (0.80, 0.5), (0.74, 0.6), (0.74, 1.7), (0.46, 2.5), (0.02, 2.5)],
        mats=[(DARK, 0.9), (HULL, 0.75), (DARK, 1), (ACC, 0.9), (DARK, 1), (HULL, 0.85), (HULL, 0.95), (DARK, 1)],
    )
    fins(k, 0.74, -2.8, -1.5, 0.55, 0.1, 4, 0, HULL, 0.8)
    return k


def armor():
    k = start(0.34, -2.4)
    tube(
        k,
        [(0.34, -2.1), (0.34, 0.7), (0.50, 1.0), (0.50, 1.25), (0.14, 1.35), (0.11, 2.6), (0.003, 3.0)],
        mats=[(HULL, 0.8), (ACC, 0.9), (HULL, 1), (DARK, 1), (HULL, 0.9), (HULL, 1)],
    )
    fins(k, 0.34, -2.4, -1.5, 0.5, 0.1, 4, 0, DARK, 0.9)
    return k


def cluster():
    k = start(0.42, -2.5, n=6)
    tube(k, [(0.42, -2.2), (0.42, -0.3), (0.30, 0.0), (0.30, 0.6)], 6, mats=[(HULL, 0.8), (ACC, 0.9), (DARK, 1)])
    for i in range(4):
        a = 2 * math.pi * (i + 0.5) / 4
        with k.at(T(0.42 * math.cos(a), 0.42 * math.sin(a), 0)):
            tube(k, [(0.20, 0.1), (0.22, 1.4), (0.01, 2.1)], 5, mats=[(HULL, 0.9), (ACC, 1)])
    fins(k, 0.42, -2.6, -1.7, 0.45, 0.1, 4, 45, HULL, 0.7)
    return k


def sub():
    k = start(0.19, -0.95)
    tube(k, [(0.2, -0.8), (0.22, 0.3), (0.01, 1.0)], 5, mats=[(HULL, 0.9), (ACC, 1)])
    fins(k, 0.18, -1.0, -0.5, 0.28, 0, 3, 90, HULL, 0.6)
    return k


def engine_kill():
    k = start(0.32, -2.5)
    tube(k, [(0.32, -2.2), (0.32, 0.5), (0.24, 0.9), (0.20, 1.3)], mats=[(HULL, 0.8), (ACC, 0.9), (DARK, 1)])
    with k.both():  # the open jaw of a wrench
        k.loft(
            [
                [V(p) for p in q]
                for q in (
                    ((0.05, -0.16, 1.1), (0.42, -0.16, 1.25), (0.42, 0.16, 1.25), (0.05, 0.16, 1.1)),
                    ((0.42, -0.16, 1.7), (0.78, -0.16, 1.7), (0.78, 0.16, 1.7), (0.42, 0.16, 1.7)),
                    ((0.30, -0.12, 2.7), (0.62, -0.12, 2.35), (0.62, 0.12, 2.35), (0.30, 0.12, 2.7)),
                )
            ],
            mat=HULL,
            shade=0.95,
        )
    k.rod(0.13, 1.2, 1.65, 6, GLOW, 1)
    fins(k, 0.32, -2.5, -1.6, 0.5, 0.2, 4, 45, DARK)
    return k


def ion():
    k = start(0.32, -2.3, CYAN)
    tube(
        k,
        [(0.32, -2.0), (0.32, 0.4), (0.16, 0.8), (0.16, 2.0), (0.02, 2.4)],
        7,
        mats=[(HULL, 0.8), (ACC, 0.9), (DARK, 1), (GLOW, 1)],
    )
    with k.at(T(0, 0, 1.35)):
        k.ring(0.62, 0.14, 10, 3, GLOW, 1)
    for a in (0, 120, 240):
        with k.at(R(a + 90, 'Z')):
            [
                k.emit([V((0.1, y, 1.1)), V((0.1, y, 1.6)), V((0.6, y, 1.35))], [((0, 1, 2), HULL, 1)], out=(0, y, 0))
                for y in (0.0007, -0.0007)
            ]
    fins(k, 0.32, -2.3, -1.5, 0.5, 0.2, 3, 90, HULL)
    return k


def lock():
    k = start(0.30, -2.4, RED)
    tube(
        k,
        [(0.30, -2.1), (0.30, 0.8), (0.42, 1.15), (0.42, 1.65), (0.30, 1.85)],
        mats=[(HULL, 0.8), (HULL, 0.9), (ACC, 0.95), (DARK, 1)],
    )
    tube(k, [(0.30, 1.85), (0.20, 2.1), (0.01, 2.2)], mat=GLOW)
    fins(k, 0.30, -2.4, -1.7, 0.6, 0.2, 4, 0, HULL, 0.6)
    fins(k, 0.3, 0.0, 0.4, 0.42, -0.1, 4, 0, ACC, 0.4)
    return k


def mine_layer():
    k = start(0.36, -2.2, AMBER)
    tube(
        k,
        [(0.36, -1.9), (0.36, -0.2), (0.58, 0.2), (0.62, 0.8), (0.50, 1.4), (0.10, 1.7)],
        mats=[(HULL, 0.8), (DARK, 1), (HULL, 0.75), (ACC, 0.9), (DARK, 1)],
    )
    for i in range(6):
        with k.at(R(60 * i + 30, 'Z') @ T(0.58, 0, 0.75)):
            k.emit(
                [V((0, -0.1, -0.25)), V((0, 0.1, -0.25)), V((0, 0, 0.3)), V((0.24, 0, -0.75))],
                [((0, 1, 3), DARK, 1), ((1, 2, 3), DARK, 1), ((2, 0, 3), DARK, 1)],
            )
    fins(k, 0.36, -2.2, -1.4, 0.45, 0.1, 4, 45, HULL)
    return k


def claw():
    k = start(0.28, -2.2)
    tube(
        k,
        [(0.28, -1.9), (0.28, 0.5), (0.40, 0.8), (0.40, 1.1), (0.12, 1.3)],
        mats=[(HULL, 0.8), (ACC, 0.9), (HULL, 0.9), (DARK, 1)],
    )
    for i in range(3):
        with k.at(R(120 * i + 90, 'Z')):
            k.loft(
                [
                    [V((x - w, 0, z)), V((x, -w * 0.8, z)), V((x + w, 0, z + 0.06)), V((x, w * 0.8, z))]
                    for x, z, w in ((0.34, 0.85, 0.11), (0.98, 1.45, 0.12), (0.80, 2.25, 0.10), (0.28, 2.55, 0.01))
                ],
                mats=[(HULL, 0.9), (HULL, 1), (ACC, 1)],
                caps=(False, False),
            )
    return k


def swarm():
    k = start(0.24, -1.7)
    tube(k, [(0.24, -1.4), (0.30, -0.2), (0.24, 0.8), (0.01, 1.5)], 7, mats=[(HULL, 0.8), (ACC, 0.9), (HULL, 1)])
    for i in range(3):  # crooked vanes: it never flies straight
        with k.at(R(120 * i + 90, 'Z') @ T(0.26, 0, -0.5) @ R(24, 'X')):
            fins(k, -0.05, -1.0, 0.2, 0.72, 0.5, 1, 0, HULL if i else ACC, 0.25)
    fins(k, 0.24, 0.35, 0.7, 0.3, 0, 3, 30, DARK, 0.3)
    return k


def torpedo():
    k = start(0.80, -5.0, RED, n=6)
    with k.at(S(1.0, 0.8, 1)):
        tube(
            k,
            [
                (0.55, -4.6),
                (1.0, -3.6),
                (1.06, -2.9),
                (1.06, -2.5),
                (1.06, 2.0),
                (1.06, 2.6),
                (0.92, 3.9),
                (0.45, 4.9),
                (0.02, 5.0),
            ],
            mats=[(DARK, 1), (HULL, 0.75), (ACC, 0.9), (HULL, 0.82), (ACC, 0.9), (HULL, 0.88), (HULL, 0.95), (DARK, 1)],
        )
    for i in range(5):
        k.light((0, 0.79, -1.9 + i * 0.85), 0.7, 0.34, mat=DARK)  # black keys
    fins(k, 0.95, -5.2, -3.4, 0.85, 0.2, 4, 45, HULL, 0.7)
    k.light((0, 0.66, 3.4), 0.18, 0.5, (0, 0.97, 0.25))
    return k


def interceptor():
    k = start(0.13, -1.1)
    tube(k, [(0.13, -1.0), (0.13, 0.6), (0.01, 1.2)], 5, mats=[(HULL, 0.9), (ACC, 1)])
    fins(k, 0.13, -1.1, -0.6, 0.3, 0.1, 4, 45, HULL, 0.5)
    return k


def small():
    k = start(0.15, -1.0)
    tube(k, [(0.16, -0.85), (0.16, 0.4), (0.01, 0.9)], 6, mats=[(HULL, 0.85), (ACC, 1)])
    fins(k, 0.15, -1.0, -0.5, 0.24, 0.1, 3, 90, HULL, 0.6)
    return k


def strike():
    k = start(0.40, -3.0)
    tube(
        k,
        [(0.40, -2.7), (0.40, 0.9), (0.40, 1.3), (0.24, 2.3), (0.01, 3.0)],
        mats=[(HULL, 0.85), (DARK, 1), (ACC, 0.9), (ACC, 1)],
    )
    fins(k, 0.4, -3.0, -2.0, 0.8, 0.3)
    fins(k, 0.4, -0.6, 0.6, 0.95, 0.7, 2, 0, HULL, 0.3)
    return k


def emp():
    k = start(0.44, -2.8, CYAN, n=6)
    z = [(0.44, -2.5), (0.44, -0.2), (0.22, 0.1)]
    m = [(HULL, 0.85), (ACC, 0.9)]
    for i in range(3):
        h = 0.2 + i * 0.6
        z += [(0.50, h), (0.50, h + 0.26), (0.22, h + 0.36)]
        m += [(DARK, 1), (GLOW, 1), (DARK, 1)]
    tube(k, z + [(0.01, 2.6)], 6, mats=m + [(HULL, 1)])
    fins(k, 0.44, -2.8, -1.9, 0.6, n=3, turn=90)
    return k


def toxic():
    k = start(0.42, -2.8, GREEN)
    tube(
        k,
        [(0.40, -2.5), (0.40, -1.0), (0.58, -0.7), (0.62, 1.0), (0.40, 1.5), (0.30, 2.0), (0.01, 2.2)],
        7,
        mats=[(HULL, 0.85), (DARK, 1), (HULL, 0.9), (DARK, 1), (ACC, 1), (ACC, 1)],
    )
    for i in range(5):
        with k.at(R(360 * i / 7 + 0.5 * 360 / 7 * 2, 'Z')):
            k.light((0.58, 0, 0.1), 0.16, 1.1, (1, 0, 0), up=(0, 0, 1))
    fins(k, 0.42, -2.8, -1.9, 0.6, 0.2, 4, 45)
    return k


def nuke():
    k = start(0.62, -3.6, RED)
    tube(
        k,
        [(0.6, -3.2), (0.6, -1.2), (0.98, -0.6), (1.02, 1.2), (0.95, 1.5), (0.6, 2.6), (0.02, 3.0)],
        mats=[(HULL, 0.8), (DARK, 1), (HULL, 0.95), (ACC, 0.9), (HULL, 0.95), (ACC, 1)],
    )
    fins(k, 0.6, -3.6, -2.2, 0.9, 0.3, 4, 45, ACC)
    for a in (0, 180):
        with k.at(R(a, 'Z')):
            k.light((0, 0.97, 0.3), 0.3, 0.9)
    return k


def mine(r=0.9, glow=AMBER):
    """what a Caltrop turns into: four legs, one eye"""
    k = Prop('mine', 3, glow)
    k.part('body')
    with k.at(R(-90, 'X')):
        k.lathe(
            [(0.2, -0.55), (0.72, -0.30), (0.80, 0.05), (0.62, 0.32), (0.30, 0.46), (0.30, 0.52), (0.01, 0.66)],
            8,
            mats=[(DARK, 0.8), (HULL, 0.75), (HULL, 0.9), (ACC, 0.9), (DARK, 1), (GLOW, 1)],
            caps=(True, False),
            smooth=False,
        )
    for i in range(4):
        with k.at(R(90 * i + 45, 'Y')):
            k.loft(
                [
                    [V((x, y - w, 0)), V((x, y + w * 0.4, -w)), V((x, y + w * 0.4, w))]
                    for x, y, w in ((0.6, 0.05, 0.20), (1.35, 0.32, 0.16), (2.0, -0.62, 0.02))
                ],
                mats=[(HULL, 0.9), (DARK, 1)],
                caps=(False, False),
            )
    k.node('lamp', (0, 0.66, 0), parent='body')
    return k


def mine_old():
    """left over from somebody's war: a horned ball, chained to nothing"""
    k = Prop('mine', 3, RED)
    k.part('body')
    with k.at(R(-90, 'X')):
        k.lathe(
            [(0.02, -1.05), (0.75, -0.75), (1.05, -0.12), (1.05, 0.12), (0.75, 0.75), (0.30, 0.98), (0.01, 1.18)],
            8,
            mats=[(DARK, 0.7), (DARK, 0.9), (ACC, 0.55), (DARK, 1), (DARK, 1), (GLOW, 1)],
            caps=(False, False),
        )
    for i in range(4):
        for e in (28, -28):
            with k.at(R(90 * i + (45 if e < 0 else 0), 'Y') @ R(e, 'Z') @ R(90, 'Y')):
                k.lathe([(0.17, 0.95), (0.04, 1.46)], 4, mat=HULL, shade=0.7, caps=(False, True))
    k.pipe([(0, -1.0, 0), (0.1, -1.5, 0.05), (0.02, -2.0, 0.2)], 0.06, 3)
    k.node('lamp', (0, 1.18, 0), parent='body')
    return k


M = dict(
    standard=standard,
    fast=fast,
    heavy=heavy,
    armor=armor,
    cluster=cluster,
    cluster_part=sub,
    engine_kill=engine_kill,
    ion=ion,
    lock=lock,
    mine=mine_layer,
    claw=claw,
    swarm=swarm,
    torpedo=torpedo,
    interceptor=interceptor,
    small=small,
    strike=strike,
    strike_emp=emp,
    strike_toxic=toxic,
    strike_nuke=nuke,
)
MODELS = {'missile_' + n: f for n, f in M.items()}
MODELS.update(mine=mine, mine_old=mine_old)
if __name__ == '__main__':
    build(MODELS)
