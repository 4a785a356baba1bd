"""What does not fly away: platforms, the jammer, the relay, the lamphouse, the freeport."""
import math

from mathutils import Matrix, Vector

from mesh import FLIP, move, turn
from moored import MENDED
from paint import ACCENT, DARK, HELD_PLATFORM, HULL, LAMPHOUSE, MOORED, PATCH, PLATFORM, WINDOW
from shipkit import block, recipe


def octagon(radius, corners=8, x=0, z=0):
    return [(x + radius * math.cos(math.tau * (i + .5) / corners), z + radius * math.sin(math.tau * (i + .5) / corners))
            for i in range(corners)]


def ring(ship, radius, width, height, colour=None, parts=24, y=0):
    """a plated tube bent to a ring; returns its sections for windows"""
    profile = (width, .4), (width * .6, 1), (-width * .6, 1), (-width, .4), (-width, -.4), (-width * .6, -1), (width * .6, -1), (width, -.4)
    bends = [[Vector(((radius + r) * math.cos(a), y + h * height, (radius + r) * math.sin(a))) for r, h in profile]
             for a in (math.tau * i / parts for i in range(parts + 1))]
    with ship.single(): ship.shell(bends, colour, bare=(3, 7))
    return bends


def lit_wall(ship, bends, strip, size=.6, lit=.75):
    """windows along one bare wall of a ring"""
    for a, b in zip(bends, bends[1:]):
        low, high = sorted((strip, (strip + 1) % 8), key=lambda i: a[i].y)
        with ship.single(): ship.windows((a[low], b[low], b[high], a[high]), 1, size, lit, inside=sum(a, Vector()) / 8)


# ---- platforms

GUNS = (0, 15.5), (12.9, -7.6), (-12.9, -7.6)
RACKS = (0, 9.2), (7.6, -4.6), (-7.6, -4.6)


@recipe('enemy_platform_gun', paint=HELD_PLATFORM, seed=121, plates=dict(shades=(.7, .8, .86)), guns=GUNS, tubes=RACKS, rings=1.5)
@recipe('friendly_platform_gun', paint=PLATFORM, seed=121, plates=dict(shades=(.7, .8, .86)), guns=GUNS, tubes=RACKS, rings=1.5)
@recipe('enemy_platform_msl', paint=HELD_PLATFORM, seed=122, plates=dict(shades=(.7, .8, .86)), guns=GUNS, tubes=RACKS, rings=1.0)
def platform(ship):
    """Structure: three arms round a core. Guns on their ends, or silos. Obeys whoever holds the buoy: blue the Watch, red somebody else."""
    missiles = 'msl' in ship.name
    with ship.single():
        ship.tower(octagon(9.6, 6), -3.4, 3.6, -.08, .4)
        ship.tower(octagon(10.4, 6), .2, 2.6, .14, .5, rows=1, lit=.9)
        ship.tower(octagon(4.6, 6), 2.6, 2.4, .15, .4, ACCENT, rows=1)
        ship.mast(0, 4.9, 0, 5, 3)
    for degrees in (0, 120, 240):
        with ship.single(turn(degrees, 'Y')):
            ship.nacelle(0, 0, [(6, 3.2, 2.2), (11, 3.6, 2.4), (18, 4.4, 2.6), (21.4, 2.6, 1.4)],
                         lambda c, n: ACCENT if c.z > 18 or 9 < c.z < 11 else None, cut=.5)
            ship.pipe([(2.2, 2.2, 6), (2.8, 2.2, 12)], .3)
        if missiles:
            with ship.single(turn(degrees, 'Y')): _silos(ship)
        for side in (Matrix(), FLIP) if not missiles else ():
            with ship.single(turn(degrees, 'Y') @ side):
                ship.wing([(3.4, -.4, 19, 11, 1.4), (7.6, -.8, 17.5, 13, .6)], lambda c, n: ACCENT if c.x > 6 else None)
    with ship.single(turn(90, 'X')): ship.lathe([(5, 2.6), (3.4, 6), (1.0, 11)], 8, bands=[(DARK, .9), (HULL, .8)], smooth=False)


def _silos(ship):
    """six lids in two rows on each side"""
    for x in (-5.6, 5.6):
        ship.box((x, -1.6, 14.6), (4.2, 3.8, 10), HULL, .8, taper=.06)
        for i in range(3):
            with ship.at(move(x, 2.2, 11.6 + i * 3) @ turn(-90, 'X')):
                ship.lathe([(1.25, -.1), (1.25, .25), (.95, .25), (.1, .5)], 8, (False, True), False,
                           bands=[(DARK, 1), (DARK, 1), (ACCENT, 1)])


@recipe('enemy_jammer', paint=MOORED, seed=123, plates=MENDED)
def jammer(ship):
    """Structure: a lamp in a cage of aerials, lit like a front door. Small boats lie tied up round it."""
    with ship.single():
        ship.tower(octagon(5.2), -2.4, 2.6, -.1, .3, PATCH)
        ship.tower(octagon(5.8), .1, 1.8, .1, .35, ACCENT, rows=1, lit=.9)
        ship.tower(octagon(2.6), 1.8, 2.2, .1, .3)
        ship.lamp(0, 3.9, 0, 2.0)
    for i in range(6):
        with ship.single(turn(i * 60, 'Y')):
            ship.pipe([(0, 1.6, 4), (0, 5.4, 6.6), (0, 10, 5.4), (0, 12.6, 1.2)], .3, 5, HULL, 1)
            ship.pipe([(0, .6, 5), (0, .8, 19)], .28, 4)
            ship.dish(0, 1.0, 18.4, 1.8, 10, 0, ACCENT)
            if i % 2 == 0: _boat(ship, i)
    ring(ship, 12.4, .5, .5, lambda c, n: ACCENT, 18, .7)


def _boat(ship, i):
    """people with their lights on and their bags packed"""
    with ship.single(move(5.6, -.2, 11.4) @ turn(28, 'Y')):
        ship.nacelle(0, 0, [(-4.4, .9, .9), (-3.2, 1.5, 1.3), (2.4, 1.5, 1.3), (4.8, .4, .5)],
                     lambda c, n: (ACCENT, PATCH, HULL)[i // 2] if n.y > .5 else None, cut=.4, length=3, width=3)
        ship.tower(block(1.9, 3.6, .3, 0, -.8), 1.2, 1.2, .08, .12, HULL, rows=1, lit=1)
    ship.rope((5.2, .8, 9), (.8, .9, 8), .8, .1, 2)


@recipe('enemy_relay', paint=PLATFORM, seed=124, plates=dict(shades=(.7, .8, .86)))
def relay(ship):
    """Structure: one great ear with four small ones. Knows who is coming."""
    with ship.single():
        with ship.single(move(0, 2, 0) @ turn(-90, 'X')):
            ship.lathe([(3, -3), (3.4, -.6), (10.5, .9), (17.6, 4.8), (17.2, 5.1), (10.2, 1.5), (1.2, .1)], 24, (False, True), False,
                       bands=[(DARK, .9), (PATCH, .8), (PATCH, .9), (ACCENT, 1), (HULL, .95), (HULL, .82)])
        ship.pipe([(0, 2, 0), (0, 13.5, 0)], .4)
        ship.tower(octagon(1.8, 6), 13, 2.4, .2, .3, ACCENT)
        ship.tower(octagon(6, 6), -7, 6, -.1, .4, rows=1)
        ship.mast(0, 15.2, 0, 3)
    for degrees in (0, 90, 180, 270):
        with ship.single(turn(degrees, 'Y')):
            ship.pipe([(0, 3, 10), (0, 13.4, .6)], .28)
            ship.nacelle(0, -3, [(5, 2.0, 1.8), (22, 1.5, 1.4), (26, 2.6, 2.2), (30, 1.4, 1.2)], lambda c, n: ACCENT if c.z > 24 else None)
            ship.dish(0, -.8, 26.4, 4, 40, 0)
            for x in (-8.6, 2):                             # sun panels
                ship.flat(x, x + 6.6, 15, 22, -2.6, PATCH, lift=0)
                ship.flat(x + .4, x + 6.2, 15.4, 21.6, -2.6, ACCENT, .7, .05)


# ---- where people live

ROOF = (9.6, 9.6), (9.6, -9.6)


@recipe('friendly_lamphouse', paint=LAMPHOUSE, seed=125, plates=dict(length=9, width=6, shades=(.78, .84, .88)), guns=ROOF)
def lamphouse(ship):
    """Station: a red and white tower on four piers, and on top the brightest lamp of the sector. Burns for anybody."""
    bends = ring(ship, 44, 3.6, 2.8, lambda c, n: ACCENT if int(math.degrees(math.atan2(c.z, c.x)) % 360 // 15) % 6 == 1 and n.y > .2
                 else None)
    lit_wall(ship, bends, 7)
    for i in range(4):
        with ship.single(turn(i * 90, 'Y')):
            pier = lambda c, n: ACCENT if c.z > 59 or 33 < c.z < 36 else None
            ship.nacelle(0, 0, [(10, 6, 3.6), (30, 4.6, 3.2), (52, 4.6, 3.2), (62, 5.8, 3.2), (65, 4.0, 2.4)], pier, cut=.5)
            ship.tower(block(6, 9, 1, 0, 54), 3.0, 2.6, .1, .4, rows=1)
            ship.pipe([(4.2, 2.4, 14), (4.2, 2.4, 44)], .5)
            ship.windows([Vector(p) for p in ((-4.7, -.6, 14), (-4.7, -.6, 50), (-4.7, .9, 50), (-4.7, .9, 14))], 1, .5, .6,
                         inside=Vector((0, 0, 30)))
            ship.socket('dock', (0, 0, 66))
    with ship.single():
        ship.tower(octagon(17), -6, 5, -.06, .6, rows=1)
        ship.tower(octagon(18), -1.2, 6, .08, .8, rows=2)
        for i in range(5):
            ship.tower(octagon(10.4 - i * 1.1), 4.6 + i * 5.2, 5.4, .10, .1, ACCENT if i % 2 else HULL, .9, rows=1 if i < 4 else 0)
        ship.tower(octagon(8.4), 30.4, 1.4, 0, .3, PATCH)
        for i in range(8):
            with ship.single(turn(i * 45, 'Y')): ship.pipe([(0, 31.6, 6.8), (0, 37, 6.2), (0, 41.4, 3.4)], .26, 4, ACCENT, 1)
        ship.lamp(0, 31.8, 0, 5.0)
    with ship.single(turn(90, 'X')): ship.lathe([(12, 6), (8, 13), (4, 22)], 10, bands=[(DARK, .9), (HULL, .8)], smooth=False)


@recipe('friendly_freeport', paint=MOORED, seed=126, plates=dict(MENDED, length=8, width=5.5), guns=ROOF)
def freeport(ship):
    """Station: old hulls tied up nose to a round market, roofed over wherever there was room. Repairs, soup, no questions."""
    random = ship.random
    with ship.single():
        ship.tower(octagon(17, 12), -5, 5, -.06, .6, PATCH, rows=1)
        ship.tower(octagon(18, 12), 0, 4.4, .05, .7, HULL, rows=2, lit=.9)
        ship.tower(octagon(9, 12), 4.2, 4.2, .1, .5, ACCENT, rows=2, lit=.9)
        ship.tower(octagon(5, 8), 8.2, 3.4, .5, .3, PATCH)
        ship.lamp(0, 11.4, 0, 1.7)
        for x, z in ROOF:                                   # gun towers, which see over the houses
            for side in (-x, x): ship.tower(octagon(3.6, 8, side, z), 4.2, 5, .05, .2, PATCH)
    lengths = 46, 36, 43, 30, 46, 38, 41, 33, 45
    for i, length in enumerate(lengths):
        width = random.uniform(4.4, 6.8)
        with ship.single(turn(i * 40, 'Y')):
            paint = random.choice((HULL, HULL, ACCENT, PATCH))
            ship.nacelle(0, -.8, [(16, width * .5, 2.4), (22, width, 4.2), (19 + length * .82, width, 4.2), (19 + length, width * .7, 3)],
                         lambda c, n: paint if 28 < c.z < 36 else None, cut=.5)
            z = 24
            while z < 12 + length:
                long = random.uniform(4.5, 7)
                ship.tower(block(width * random.uniform(1.0, 1.35), long * .86, .35, random.uniform(-.8, .8), z + long / 2), 3.0,
                           random.choice((2, 3.6, 3.6, 5.2)), .04, .2, random.choice((HULL, ACCENT, PATCH)), .85,
                           rows=random.choice((1, 2)), lit=.85, roof=random.choice((ACCENT, PATCH, HULL)))
                z += long
            ship.socket('dock', (0, -.8, 19 + length + 1))
            ship.lathe([(2.6, 18 + length), (3.0, 19.6 + length), (2.2, 20 + length), (.6, 19.4 + length)], 10,
                       bands=[(DARK, 1), (DARK, 1), (DARK, .5)])
        a, b = (Vector((math.sin(math.radians(k * 40)), 0, math.cos(math.radians(k * 40)))) for k in (i, i + 1))
        for far, washing in ((26, 4), (38, 7)):
            with ship.single(): ship.rope(a * far + Vector((0, 5.6, 0)), b * far + Vector((0, 5.4, 0)), 1.8, .16, washing)
