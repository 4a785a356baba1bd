"""Icons: a 24 x 24 grid, 2 units of air, one colour, lines 1.8 wide with mitred joins; filled for battle, lines for menus and maps.
Only plain paths and transforms, so that any small SVG reader can paint them. Folders and names are those the data uses."""
import math, os
from paint import IMAGES

F = lambda d: f'<path d="{d}" fill="#fff" fill-rule="evenodd"/>'
L = lambda d, w=1.8, cap='butt': f'<path d="{d}" fill="none" stroke="#fff" stroke-width="{w}" stroke-linejoin="miter" stroke-linecap="{cap}" stroke-miterlimit="6"/>'


def T(inner, x=12, y=12, scale=1., turn=0):
    """Moves a 24 x 24 drawing so that its middle lies on x, y."""
    return f'<g transform="translate({x:g} {y:g}) rotate({turn:g}) scale({scale:g}) translate(-12 -12)">{inner}</g>'


def disc(x, y, r, hole=0):
    d = f'M{x-r:g} {y:g} a{r:g} {r:g} 0 1 0 {2*r:g} 0 a{r:g} {r:g} 0 1 0 {-2*r:g} 0Z'
    return d + (f' M{x-hole:g} {y:g} a{hole:g} {hole:g} 0 1 0 {2*hole:g} 0 a{hole:g} {hole:g} 0 1 0 {-2*hole:g} 0Z' if hole else '')


def star(x, y, points, outer, inner, turn=0):
    p = [(x + r * math.sin(a), y - r * math.cos(a)) for i in range(points * 2) for r, a in [((outer, inner)[i % 2], math.pi * i / points + turn)]]
    return 'M' + ' L'.join(f'{a:.2f} {b:.2f}' for a, b in p) + 'Z'


# --- words that many icons are made of -------------------------------------------------------------------------------
MISSILE = 'M12 1.5 C14 3.4 15 5.4 15 8 V15 L18.5 18.5 V21 H14.6 L14 19.4 H10 L9.4 21 H5.5 V18.5 L9 15 V8 C9 5.4 10 3.4 12 1.5Z'
PLANE = 'M12 1.8 L14 8.2 L21 14.6 V17 L14.3 15.3 L13.6 18.6 L16.4 20.6 V22.2 H7.6 V20.6 L10.4 18.6 L9.7 15.3 L3 17 V14.6 L10 8.2Z'
BOLT = 'M13.5 2 L5 13.5 H11 L9.5 22 L19 9.5 H13 Z'
WRENCH = 'M21 7.2 A5.6 5.6 0 0 1 13.6 13.2 L7 19.8 A2.5 2.5 0 0 1 3.5 16.4 L10.2 9.8 A5.6 5.6 0 0 1 16.4 2.6 L13.3 5.8 L14.1 9.4 L17.7 10.3 Z'
SHIELD = 'M12 2.3 L20.3 5.4 V12 C20.3 16.8 16.8 20 12 21.8 C7.2 20 3.7 16.8 3.7 12 V5.4 Z'
HULL = 'M12 1.8 L15 7 V12 L20 17 V20 L15 18.5 L14 21.5 H10 L9 18.5 L4 20 V17 L9 12 V7 Z'
PLUS = 'M10.2 4 H13.8 V10.2 H20 V13.8 H13.8 V20 H10.2 V13.8 H4 V10.2 H10.2Z'
FLAME = 'M12 2 C15.6 6.8 19 9.8 19 14.6 A7 7 0 0 1 5 14.6 C5 9.8 8.4 6.8 12 2 Z M12 11 C10.4 13.3 9 14.6 9 16.4 A3 3 0 0 0 15 16.4 C15 14.6 13.6 13.3 12 11 Z'
UP = 'M12 3 L20 11 V15 L12 7.2 L4 15 V11Z M12 10 L20 18 V22 L12 14.2 L4 22 V18Z'
MINE = disc(12, 12, 5.2, 1.8) + 'M11 1.5 H13 V5.5 H11Z M11 18.5 H13 V22.5 H11Z M1.5 11 H5.5 V13 H1.5Z M18.5 11 H22.5 V13 H18.5Z M4 5.4 L5.4 4 L8.2 6.8 L6.8 8.2Z M18.6 4 L20 5.4 L17.2 8.2 L15.8 6.8Z M4 18.6 L5.4 20 L8.2 17.2 L6.8 15.8Z M18.6 20 L20 18.6 L17.2 15.8 L15.8 17.2Z'
DRONE = 'M12 3.5 L15.4 7 L21.5 9 V11 L16.4 11.4 V14.6 L19 19.5 L17 20.5 L13.6 17 H10.4 L7 20.5 L5 19.5 L7.6 14.6 V11.4 L2.5 11 V9 L8.6 7Z' + disc(12, 11, 2.1)
GUNSHIP = 'M11 2 H13 V5 L15.5 8 H18 V5 H19.8 V8.6 L21.5 11 V16 L16 15.2 L15 19 H17 V21.5 H7 V19 H9 L8 15.2 L2.5 16 V11 L4.2 8.6 V5 H6 V8 H8.5 L11 5Z'
SHUTTLE = 'M9.5 3 H14.5 L17 7 V17.5 L19.5 19.5 V21.5 H4.5 V19.5 L7 17.5 V7Z M10.2 5.5 L9.4 8 H14.6 L13.8 5.5Z M11 11 H13 V17 H11Z'
CORVETTE = 'M12 2 L14.6 6.5 V13 L18.5 15 V20 L14.6 19 L14 21.5 H10 L9.4 19 L5.5 20 V15 L9.4 13 V6.5Z'
CRATE = 'M4 7.5 H20 V20.5 H4Z'
GUN = 'M4.5 21.8 H19.5 L17.6 17.8 H6.4Z M7 16.6 L8 11.6 H16 L17 16.6Z'
WIDE = 'M3.5 21.8 H20.5 L18.8 17.8 H5.2Z M4.4 16.6 V11.6 H19.6 V16.6Z'
SKULL = 'M12 2.5 C17.5 2.5 20.5 6 20.5 10.5 C20.5 13.3 19.2 15.3 17.5 16.6 V21 H14.4 V18.6 H12.9 V21 H11.1 V18.6 H9.6 V21 H6.5 V16.6 C4.8 15.3 3.5 13.3 3.5 10.5 C3.5 6 6.5 2.5 12 2.5Z M6.8 10 L7.6 13.4 L10.8 12.6 L10.4 9.6Z M17.2 10 L16.4 13.4 L13.2 12.6 L13.6 9.6Z'
GEAR = star(12, 12, 8, 9.6, 7) + disc(12, 12, 3)

I = {}
# --- turrets ------------------------------------------------------------------------------------------------------------
barrels = lambda xs, top, w: ''.join(f'M{x-w/2:g} {top:g} H{x+w/2:g} V10.6 H{x-w/2:g}Z' for x in xs)
I['Turrets'] = {
    'gatling': F(GUN + barrels((9, 12, 15), 2.4, 1.7)) + F('M7.6 5.4 H16.4 V7.2 H7.6Z'),
    'gatling_2': F(WIDE + barrels((5.4, 7.9, 16.1, 18.6), 2.4, 1.6)) + F('M4 5.4 H9.3 V7.2 H4Z M14.7 5.4 H20 V7.2 H14.7Z'),
    'flak': F(GUN + 'M10.8 6.6 H13.2 V10.6 H10.8Z M9.6 6.6 H14.4 V8.2 H9.6Z' + star(12, 3.4, 4, 2.4, .9) + star(6, 5.6, 4, 2.4, .9) + star(18, 5.6, 4, 2.4, .9)),
    'flak_2': F(WIDE + barrels((8.6, 15.4), 7, 2.2) + 'M7 7 H10.2 V8.5 H7Z M13.8 7 H17 V8.5 H13.8Z' + star(12, 4.6, 4, 2.6, .9) + star(5, 4, 4, 2.4, .9) + star(19, 4, 4, 2.4, .9)),
    'cannon': F(GUN + 'M10.2 5.4 H13.8 V10.6 H10.2Z M9 2 H15 V5.4 H9Z'),
    'cannon_2': F(WIDE + barrels((7.8, 16.2), 4.6, 3) + 'M5.4 2 H10.2 V4.8 H5.4Z M13.8 2 H18.6 V4.8 H13.8Z'),
    'laser': F(GUN + 'M10.4 8.4 H13.6 V10.6 H10.4Z' + 'M12 4.4 L14.8 7.4 H9.2Z M11.3 1.5 H12.7 V3.6 H11.3Z') + L('M7 2.6 L9 5 M17 2.6 L15 5', 1.5),
    'laser_2': F(WIDE + barrels((7.6, 16.4), 8.4, 3) + 'M7.6 4.4 L10.2 7.4 H5Z M16.4 4.4 L19 7.4 H13.8Z M6.9 1.5 H8.3 V3.6 H6.9Z M15.7 1.5 H17.1 V3.6 H15.7Z'),
    'rail': F(GUN + 'M7.6 1.8 H9.8 V10.6 H7.6Z M14.2 1.8 H16.4 V10.6 H14.2Z M12 3 L13 5.4 V9 H11 V5.4Z'),
    'flame': F(GUN + 'M10 9 H14 V10.6 H10Z') + T(F('M12 2 C16 6.4 18 9 18 13.4 A6 6 0 0 1 6 13.4 C6 9 8 6.4 12 2 Z M12 10.5 C10.6 12.5 9.8 13.4 9.8 15 A2.2 2.2 0 0 0 14.2 15 C14.2 13.4 13.4 12.5 12 10.5Z'), 12, 4.9, .42),
    'msl': F('M4.5 21.8 H19.5 L17.6 17.8 H6.4Z M10.4 14.8 H13.6 V16.8 H10.4Z M4.6 2.4 H19.4 V13.6 H4.6Z' + disc(8.6, 5.5, 1.6) + disc(15.4, 5.5, 1.6) + disc(8.6, 10.5, 1.6) + disc(15.4, 10.5, 1.6)),
    'msl_2': F('M3.5 21.8 H20.5 L18.8 17.8 H5.2Z M9.4 14.8 H14.6 V16.8 H9.4Z M2.2 2.4 H21.8 V13.6 H2.2Z' + ''.join(disc(x, y, 1.6) for x in (6, 12, 18) for y in (5.5, 10.5))),
    'repair': F('M4.5 21.8 H19.5 L17.6 17.8 H6.4Z') + T(F(WRENCH), 12, 9.2, .78, -22),
    'breaker': F(GUN + 'M9 6.4 H15 V10.6 H9Z M9 5.2 L12 1.4 L15 5.2Z') + L('M4.6 3.4 L7 6 L5 8.4 M19.4 3.4 L17 6 L19 8.4', 1.5),
}
# --- ammunition -----------------------------------------------------------------------------------------------------------
I['Missiles'] = {
    'standard': F(MISSILE),
    'fast': F('M12 1.5 L14 9 V15.5 L17 20 H13.4 L12 17.8 L10.6 20 H7 L10 15.5 V9Z M4 8 H5.8 V16 H4Z M18.2 8 H20 V16 H18.2Z M6.9 4.5 H8.5 V9.5 H6.9Z M15.5 4.5 H17.1 V9.5 H15.5Z'),
    'heavy': F('M12 1.8 C16 3.6 17.8 6.6 17.8 10.4 C17.8 13.2 16.8 15.4 15.6 17 H8.4 C7.2 15.4 6.2 13.2 6.2 10.4 C6.2 6.6 8 3.6 12 1.8Z M5 18.4 H19 L20.4 22 H3.6Z M8.2 9.4 H15.8 V11.2 H8.2Z'),
    'armor': F('M12 5.4 L15 10 V16 L18.5 19 V21.8 H5.5 V19 L9 16 V10Z M12 .8 L13.6 4.4 H10.4Z M2.4 6 H8.8 L7.4 8.6 H2.4Z M21.6 6 H15.2 L16.6 8.6 H21.6Z'),
    'cluster': T(F(MISSILE), 12, 8.2, .5) + T(F(MISSILE), 5.6, 11, .5, -28) + T(F(MISSILE), 18.4, 11, .5, 28) + F('M9.6 16 H14.4 V19 L16 22 H8 L9.6 19Z'),
    'engine_kill': T(F(WRENCH), 13.6, 10.4, .86) + L('M2.4 13.6 L6 10 M3 19 L5 17 M10.4 21.6 L14 18', 1.7),
    'ion': F('M12 1.5 C15 3.6 16.6 6.4 16.6 9.5 V16 L19.4 19 V21.5 H4.6 V19 L7.4 16 V9.5 C7.4 6.4 9 3.6 12 1.5Z M13 6 L8.8 12.2 H11.6 L10.8 17 L15.2 10.4 H12.4Z'),
    'lock': T(F(MISSILE), 12, 12, .62) + L('M2.9 7.5 V2.9 H7.5 M16.5 2.9 H21.1 V7.5 M21.1 16.5 V21.1 H16.5 M7.5 21.1 H2.9 V16.5'),
    'mine': F('M12 2 L14.4 9.6 L21.6 6.8 L16.4 12.2 L21.6 19 L14 15.6 L12 22 L10 15.6 L2.4 19 L7.6 12.2 L2.4 6.8 L9.6 9.6Z' + disc(12, 12.3, 1.7)),
    'claw': L('M12 2 V9', 2.2) + F('M9 7.5 H15 V11 H9Z M7.8 11.5 C4.6 13 3.8 16.5 5 20.2 L8.6 22 C7.2 18.5 7.6 16.4 9.8 14.5Z M16.2 11.5 C19.4 13 20.2 16.5 19 20.2 L15.4 22 C16.8 18.5 16.4 16.4 14.2 14.5Z M11 12.2 H13 V18 L12 20.4 L11 18Z'),
    'swarm': ''.join(T(F(MISSILE), x, y, .44, a) for x, y, a in ((7, 6.8, -14), (16.4, 5.8, 12), (5.6, 17, 10), (12, 14.6, 0), (18.4, 16.6, -12))),
    'torpedo': F('M12 1.6 C14.6 1.6 15.8 3.6 15.8 6 V17 L14.2 19.4 H9.8 L8.2 17 V6 C8.2 3.6 9.4 1.6 12 1.6Z M8.2 6.6 H15.8 V8.2 H8.2Z M5.4 15 L7.2 14 V18 L5.4 19.4Z M18.6 15 L16.8 14 V18 L18.6 19.4Z M7 20.6 H17 V22.4 H7Z'),
}
# --- modules ----------------------------------------------------------------------------------------------------------------
deck = 'M2.6 17.8 H21.4 V19.8 H2.6Z M5 21 H19 V22.2 H5Z'
I['Abilities'] = {
    'speed_active': F('M2 10.8 H8 V13.2 H2 Z M4 5.8 H8 V8.2 H4 Z M4 15.8 H8 V18.2 H4 Z M9.5 4 H13 L20.5 12 L13 20 H9.5 L16.5 12 Z'),
    'speed_armor': F(SHIELD + 'M9 6.6 H12 L17 12 L12 17.4 H9 L13.6 12Z') ,
    'adv_map_info': F('M2.5 5.4 L8.4 2.8 V18.6 L2.5 21.2Z M9.6 2.8 L14.4 5.4 V21.2 L9.6 18.6Z M15.6 5.4 L21.5 2.8 V18.6 L15.6 21.2Z M11 8 L13 12 H11Z'),
    'auto_missile': T(F(MISSILE), 12, 12, .56) + L('M19.4 7 A8.9 8.9 0 0 0 4 8 M4.6 17 A8.9 8.9 0 0 0 20 16') + F('M20.8 2.8 V9 H14.6Z M3.2 21.2 V15 H9.4Z'),
    'missile_barrage': F('M6 3 L8 7.5 V14 L9.5 17 H2.5 L4 14 V7.5 Z M5 18.5 H7 V22 H5 Z M12 1.5 L14 6 V12.5 L15.5 15.5 H8.5 L10 12.5 V6 Z M11 17 H13 V20.5 H11 Z M18 3 L20 7.5 V14 L21.5 17 H14.5 L16 14 V7.5 Z M17 18.5 H19 V22 H17 Z'),
    'torpedo_spread': ''.join(T(F('M12 3 C14.5 3 15.5 5 15.5 7.5 V18 L13.5 21 H10.5 L8.5 18 V7.5 C8.5 5 9.5 3 12 3Z'), x, y, .6, a) for x, y, a in ((4.9, 10.4, -32), (12, 8, 0), (19.1, 10.4, 32))) + F('M9.4 17 H14.6 L16 22 H8Z'),
    'shrapnel_volley': F(star(12, 12, 3, 3.4, 2) + ''.join(f'M{12+math.sin(a)*5.4:.1f} {12-math.cos(a)*5.4:.1f} L{12+math.sin(a+.26)*r:.1f} {12-math.cos(a+.26)*r:.1f} L{12+math.sin(a-.14)*(r-1.6):.1f} {12-math.cos(a-.14)*(r-1.6):.1f}Z' for a, r in ((.1, 10.4), (.95, 8.8), (1.75, 10.4), (2.6, 9), (3.4, 10.4), (4.2, 8.8), (5, 10.4), (5.75, 9)))),
    'emp_blast': L('M5.6 5 A9.6 9.6 0 0 0 5.6 19 M18.4 5 A9.6 9.6 0 0 1 18.4 19') + F('M13 5 L7.6 13 H11.2 L10.4 19 L16.4 10.6 H12.6 Z'),
    'grapple_pull': L('M12 7 V20 M4.8 13.5 C4.8 18 8 20.4 12 20.4 C16 20.4 19.2 18 19.2 13.5', 2.5) + F(disc(12, 4.6, 3, 1.2) + 'M4.8 8.6 L8.6 14.4 H1.4Z M19.2 8.6 L22.6 14.4 H15.4Z'),
    'turret_burst': F('M5.5 21.8 H18.5 L17 18.2 H7Z M8.2 17 V12.8 H15.8 V17Z M9 8 H10.9 V11.8 H9Z M13.1 8 H15 V11.8 H13.1Z M9.9 1.6 L11 4 V6.6 H8.9 V4Z M14.1 1.6 L15.2 4 V6.6 H13Z') + L('M2.6 12 L4.8 9.4 M2.6 7.4 L5.8 6 M21.4 12 L19.2 9.4 M21.4 7.4 L18.2 6', 1.6),
    'refresher': L('M4.4 10.4 A8 8 0 0 1 18.6 7.6 M19.6 13.6 A8 8 0 0 1 5.4 16.4', 2.3) + F('M20.8 2.8 V10.2 H13.4Z M3.2 21.2 V13.8 H10.6Z'),
    'launch_gunship_elite': T(F(GUNSHIP), 12, 9, .74) + F(star(12, 19.4, 5, 3.4, 1.5) + 'M2.6 18.6 H7.4 V20.4 H2.6Z M16.6 18.6 H21.4 V20.4 H16.6Z'),
    'launch_drone_elite': T(F(DRONE), 12, 9, .74) + F(star(12, 19.4, 5, 3.4, 1.5) + 'M2.6 18.6 H7.4 V20.4 H2.6Z M16.6 18.6 H21.4 V20.4 H16.6Z'),
    'launch_escorts': T(F(PLANE), 12, 7, .56) + T(F(PLANE), 5.6, 12.4, .42) + T(F(PLANE), 18.4, 12.4, .42) + F(deck),
    'launch_fighters': T(F(PLANE), 12, 8.6, .74) + F(deck),
    'dock_fighter_group': T(F(PLANE), 12, 6.8, .56) + F('M10.8 13 H13.2 V15 H16 L12 19 L8 15 H10.8Z M2.6 15 H4.8 V20 H19.2 V15 H21.4 V22.2 H2.6Z'),
    'dock_all_fighters': T(F(PLANE), 12, 6, .46) + T(F(PLANE), 5, 8, .36) + T(F(PLANE), 19, 8, .36) + F('M10.8 12.4 H13.2 V15 H16 L12 19 L8 15 H10.8Z M2.6 15 H4.8 V20 H19.2 V15 H21.4 V22.2 H2.6Z'),
    'guard': F(SHIELD + 'M12 5.4 L13.4 9.6 L17.6 13 V14.8 L13.6 14 L13.2 16.4 L14.8 17.8 H9.2 L10.8 16.4 L10.4 14 L6.4 14.8 V13 L10.6 9.6Z'),
    'mine_layer': T(F(CORVETTE), 12, 6.8, .52) + T(F(MINE), 12, 18, .4) + T(F(MINE), 5, 17, .34) + T(F(MINE), 19, 17, .34),
    'aimed_cannon': L('M12 4.4 A7.6 7.6 0 1 0 12.01 4.4 Z') + F('M11 1.5 H13 V6.6 H11Z M11 17.4 H13 V22.5 H11Z M1.5 11 H6.6 V13 H1.5Z M17.4 11 H22.5 V13 H17.4Z' + disc(12, 12, 2.5)),
    'power': F('M3 7 H19 V18 H3Z M20.2 10 H22 V15 H20.2Z M12 8.6 L7.4 13.2 H10.6 L9.8 16.6 L14.6 11.8 H11.4Z') + F('M6 4 H9 V5.8 H6Z M13 4 H16 V5.8 H13Z'),
    'armor': F('M12 1.8 L21 5 V12 C21 17 17.2 20.4 12 22.2 C6.8 20.4 3 17 3 12 V5Z M12 4 L5 6.4 V12 C5 15.8 7.8 18.4 12 20 C16.2 18.4 19 15.8 19 12 V6.4Z M12 6.2 L17 8 V12 C17 14.7 15 16.6 12 17.9 C9 16.6 7 14.7 7 12 V8Z'),
    'support_boost': F('M12 2.5 L19 8.4 V12 L12 6.2 L5 12 V8.4Z M12 9 L19 14.9 V18.5 L12 12.7 L5 18.5 V14.9Z M10.8 16 H13.2 V18 H15.2 V20.4 H13.2 V22.4 H10.8 V20.4 H8.8 V18 H10.8Z'),
    'more_fighters': T(F(PLANE), 9.8, 12.4, .8) + F('M17.4 2.4 H19.6 V4.9 H22.1 V7.1 H19.6 V9.6 H17.4 V7.1 H14.9 V4.9 H17.4Z'),
    'msl_reload': T(F(MISSILE), 8, 12, .8) + L('M14.6 7.8 A5 5 0 1 1 14.6 16.2') + F('M12.8 10 L17.6 10.4 L14.8 5.4Z'),
    'turret_boost': F('M3 21.8 H17 L15.2 17.8 H4.8Z M5.4 16.6 L6.4 11.6 H13.6 L14.6 16.6Z M7.2 4.6 H9 V10.6 H7.2Z M11 4.6 H12.8 V10.6 H11Z' + star(18.4, 6.2, 5, 4.2, 1.9)),
    'perk_aura': T(F(HULL), 12, 12, .5) + L('M12 5.2 A6.8 6.8 0 1 0 12.01 5.2Z', 1.5) + L('M4.6 5.4 A10 10 0 0 0 4.6 18.6 M19.4 5.4 A10 10 0 0 1 19.4 18.6'),
    'perk_close': F('M2 8.6 H6 V5 L11.2 12 L6 19 V15.4 H2Z M22 8.6 H18 V5 L12.8 12 L18 19 V15.4 H22Z'),
    'perk_ricochet': L('M3 4 L10.6 16.4 L17.4 6.4', 2.1) + F('M21 1.8 L20.6 9.6 L14.2 5.2Z M2.6 18.4 H21.4 V20.8 H2.6Z') + L('M6.4 16 L4.6 14.8 M15 16 L16.6 14.8', 1.5),
    'perk_berserk': T(F('M12 1.5 C13 5.2 16.4 6.2 16.2 9.8 C17.6 9 18 7.4 17.8 6 C20.2 8.4 21.2 11.2 21.2 14 A9.2 9 0 0 1 2.8 14 C2.8 10.2 5 8.2 6.4 5.2 C7.6 6.4 8 7.6 8 9 C10.4 7.2 11.6 4.6 12 1.5Z M12 10.6 L15 15 V17.4 L13.5 16.9 L13 19.4 H11 L10.5 16.9 L9 17.4 V15Z'), 12, 12, 1),
    'perk_carrier': F('M3 3.4 H8 V20.6 H3Z M16 3.4 H21 V20.6 H16Z M9.2 8 H14.8 V9.6 H9.2Z') + T(F(PLANE), 12, 15, .34) + T(F(PLANE), 12, 4.8, .34),
    'perk_drones': F('M12 1.8 L20.8 6.9 V17.1 L12 22.2 L3.2 17.1 V6.9Z M12 6 L13.8 8.2 L18 9.6 V11 L14.8 11.4 V13.2 L16.4 17 L15 17.6 L13 15.6 H11 L9 17.6 L7.6 17 L9.2 13.2 V11.4 L6 11 V9.6 L10.2 8.2Z'),
    'gunship_power': T(F(GUNSHIP), 9.4, 12, .76) + T(F(BOLT), 19, 6.6, .48),
    'npc_drift': T(F(HULL), 8.6, 10, .66, -24) + L('M11.4 20 C16 20 18.6 16.6 18.6 11.6', 2) + F('M18.6 4.8 L22.4 12 H14.8Z'),
    'npc_reinforcements': F('M12 12 L20.5 18.6 V22 L12 15.4 L3.5 22 V18.6Z') + T(F(HULL), 12, 6.4, .46) + T(F(HULL), 5, 10, .34) + T(F(HULL), 19, 10, .34),
}
# --- support ----------------------------------------------------------------------------------------------------------------------
drop = 'M12 1.6 L17.4 5.6 H6.6Z'
box = lambda hole: F(drop + 'M3.6 7 H20.4 V21.6 H3.6Z ' + hole)
target = 'M4 17.4 L2 22 H22 L20 17.4 H17.6 L18.6 20 H5.4 L6.4 17.4Z'
helper = lambda sign: T(F(CORVETTE), 8, 12.6, .88) + T(sign, 18, 6.4, 1)
I['SupportPowers'] = {
    'ammo_supply': box('M12 8.6 L14 11.6 V16 L15.8 18 V20 H8.2 V18 L10 16 V11.6Z'),
    'energy_supply': box('M13 8.8 L8 15 H11.4 L10.6 20 L16 13.2 H12.6Z'),
    'repair_supply': box('M10.5 9.6 H13.5 V13 H16.9 V16 H13.5 V19.4 H10.5 V16 H7.1 V13 H10.5Z'),
    'care_package': F('M3 9 H11 V12.4 H3Z M13 9 H21 V12.4 H13Z M4.2 13.6 H11 V21.6 H4.2Z M13 13.6 H19.8 V21.6 H13Z') + L('M12 8 C9 8 5.8 7 6.6 4.4 C7.6 2 11 3.4 12 8 C13 3.4 16.4 2 17.4 4.4 C18.2 7 15 8 12 8Z', 1.7),
    'msl_strike': T(F(MISSILE), 12, 8.4, .6, 180) + T(F(MISSILE), 5.4, 7, .46, 168) + T(F(MISSILE), 18.6, 7, .46, 192) + F(target),
    'emp_strike': T(F(BOLT), 12, 8.4, .7) + L('M6 3 A9 9 0 0 0 6 13.6 M18 3 A9 9 0 0 1 18 13.6', 1.7) + F(target),
    'toxic_strike': F('M6.4 15 A4.4 4.4 0 0 1 6.2 6.4 A6 6 0 0 1 17.4 5.4 A4.9 4.9 0 0 1 17.6 15Z' + disc(9.4, 9.6, 1.5) + disc(14.6, 9.6, 1.5) + 'M11.2 12 H12.8 V13.6 H11.2Z') + F(target),
    'nuke_strike': F(''.join(f'M{12+2.9*math.sin(a-.52):.2f} {8.8-2.9*math.cos(a-.52):.2f} L{12+7.6*math.sin(a-.52):.2f} {8.8-7.6*math.cos(a-.52):.2f} A7.6 7.6 0 0 1 {12+7.6*math.sin(a+.52):.2f} {8.8-7.6*math.cos(a+.52):.2f} L{12+2.9*math.sin(a+.52):.2f} {8.8-2.9*math.cos(a+.52):.2f} A2.9 2.9 0 0 0 {12+2.9*math.sin(a-.52):.2f} {8.8-2.9*math.cos(a-.52):.2f}Z' for a in (math.pi, math.pi / 3, -math.pi / 3)) + disc(12, 8.8, 1.7)) + F(target),
    'gun_corvette': helper(F('M8.4 6.5 H10.8 V13 H8.4Z M13.2 6.5 H15.6 V13 H13.2Z M7.2 14.2 H16.8 V17.6 H7.2Z')),
    'msl_corvette': helper(T(F(MISSILE), 12, 12, .56)),
    'repair_corvette': helper(T(F(PLUS), 12, 12, .66)),
}
# --- squadrons, ships, markers on the map --------------------------------------------------------------------------------------------
I['Squadrons'] = {
    'interceptor': F(PLANE),
    'bomber': F('M12 3 L14.4 7.4 L22 10.4 V14.4 L15.2 14.8 L14 19 L16.6 20.4 V22 H7.4 V20.4 L10 19 L8.8 14.8 L2 14.4 V10.4 L9.6 7.4Z M6 16.2 H8 V20 L7 21.4 L6 20Z M16 16.2 H18 V20 L17 21.4 L16 20Z'),
    'shuttle': F(SHUTTLE), 'gunship': F(GUNSHIP),
    'gunship_elite': T(F(GUNSHIP), 12, 13.4, .84) + F(star(12, 3.4, 5, 2.9, 1.3)),
    'basic_drone': F(DRONE), 'adv_drone': F('M12 1.8 L14.6 6 L21.6 3.6 L19.6 9 L16.4 11.6 V14 L20.5 21 L18 21.8 L13.8 17.4 H10.2 L6 21.8 L3.5 21 L7.6 14 V11.6 L4.4 9 L2.4 3.6 L9.4 6Z' + disc(12, 11, 2.1)),
    'elite_drone': T(F('M12 1.8 L14.6 6 L21.6 3.6 L19.6 9 L16.4 11.6 V14 L20.5 21 L18 21.8 L13.8 17.4 H10.2 L6 21.8 L3.5 21 L7.6 14 V11.6 L4.4 9 L2.4 3.6 L9.4 6Z' + disc(12, 11, 2.1)), 12, 13.6, .82) + F(star(12, 3.4, 5, 2.9, 1.3)),
    'gun_corvette': I['SupportPowers']['gun_corvette'], 'msl_corvette': I['SupportPowers']['msl_corvette'], 'repair_corvette': I['SupportPowers']['repair_corvette'],
}
I['Ships'] = {  # the four types, seen from above like the models
    'carrier': F('M3.4 4.6 L6 2 L8.6 4.6 V21 H3.4Z M15.4 4.6 L18 2 L20.6 4.6 V21 H15.4Z M9.8 6 H14.2 V8 H9.8Z M9.8 9.4 H14.2 V19.6 H9.8Z M11.5 10.6 V12.4 H12.5 V10.6Z M11.5 13.6 V15.4 H12.5 V13.6Z M11.5 16.6 V18.4 H12.5 V16.6Z'),
    'battlecruiser': F('M8 1.8 L10.4 5 V8.4 H13.6 V5 L16 1.8 V9.6 L17.4 13 L21.4 17.6 V21 L16.6 19.6 V22 H7.4 V19.6 L2.6 21 V17.6 L6.6 13 L8 9.6Z'),
    'destroyer': F('M8.4 2 H15.6 L17 5.4 L14 8.6 V13 L17.2 14.6 V11 L19 8.8 L20.8 11 V20.6 H17.2 V18 L14.6 19 V22 H9.4 V19 L6.8 18 V20.6 H3.2 V11 L5 8.8 L6.8 11 V14.6 L10 13 V8.6 L7 5.4Z'),
    'frigate': F('M12 2.4 L14.4 8 L17 10.6 C19.6 9 20.2 6 19.6 2.8 C23 8.2 21.8 14 17.4 17 L15 17.4 V21.6 H9 V17.4 L6.6 17 C2.2 14 1 8.2 4.4 2.8 C3.8 6 4.4 9 7 10.6 L9.6 8Z'),
}
I['Units'] = {
    'map_indicator_ship': F('M12 2 L20.5 21 L12 16.8 L3.5 21Z'),
    'map_indicator_fighter': F('M12 5 L18.5 18 H15 L12 12 L9 18 H5.5Z'),
    'map_indicator_structure': F('M12 2.2 L20.5 7.1 V16.9 L12 21.8 L3.5 16.9 V7.1Z M12 7 L7.7 9.5 V14.5 L12 17 L16.3 14.5 V9.5Z'),
    'map_indicator_escapePod': F(disc(12, 12, 4.6) + ''.join(f'M{12+math.sin(a-.13)*6.6:.2f} {12-math.cos(a-.13)*6.6:.2f} L{12+math.sin(a)*10.4:.2f} {12-math.cos(a)*10.4:.2f} L{12+math.sin(a+.13)*6.6:.2f} {12-math.cos(a+.13)*6.6:.2f}Z' for a in [i * math.pi / 4 for i in range(8)])),
    'map_indicator_danger': F('M12 2.4 L22 20.6 H2Z M11 9 V14.6 H13 V9Z M11 16.2 V18.2 H13 V16.2Z'),
    'map_indicator_misc': F(disc(12, 12, 6.4, 2.9)),
}
I['Rewards'] = {
    'reward_money': L('M12 2.8 L20 7.4 V16.6 L12 21.2 L4 16.6 V7.4 Z M8.8 7.9 L12 12 L15.2 7.9 M12 12 V17 M9 13.6 H15'),
    'reward_money_bonus': L('M10 5.2 L16.4 8.9 V16.3 L10 20 L3.6 16.3 V8.9Z M7.6 9.4 L10 12.4 L12.4 9.4 M10 12.4 V16.2 M7.7 13.7 H12.3 M19.4 2.2 V9.2 M15.9 5.7 H22.9'),
    'reward_upgrade_kit': L('M3.5 8.5 H20.5 V20 H3.5Z M8.5 8.5 V5 H15.5 V8.5 M3.5 13.4 H9.6 M14.4 13.4 H20.5') + F('M9.6 11.6 H14.4 V15.4 H9.6Z'),
}
# --- the interface -------------------------------------------------------------------------------------------------------------------
lamp = 'M8.5 8 H15.5 L16.6 17.5 H7.4Z M9 8 A3.2 3.2 0 0 1 15 8 M6 20.5 H18'
eye = 'M2.5 12 C6.5 5.8 17.5 5.8 21.5 12 C17.5 18.2 6.5 18.2 2.5 12Z'
swords = 'M4 4 L15 15 M20 4 L9 15 M12.5 17.5 L17.5 12.5 M11.5 17.5 L6.5 12.5 M16 16 L20 20 M8 16 L4 20'
vet = lambda n: L(''.join(f'M4 {12+n*3-6*i} L12 {6+n*3-6*i} L20 {12+n*3-6*i} ' for i in range(n)), 2.4)
I['Interface'] = {
    # ship state
    'hull': F(HULL), 'hit_points': F('M12 21.4 L3.6 12.6 C.8 9 2.4 3.8 6.9 3.6 C9.2 3.5 11 4.8 12 6.8 C13 4.8 14.8 3.5 17.1 3.6 C21.6 3.8 23.2 9 20.4 12.6Z M6 9 H9 L10.5 6.6 L13 13.4 L14.5 11 H18 V12.6 H15.4 L12.8 16.8 L10.3 10 L9.9 10.6 H6Z'),
    'energy': F(BOLT), 'armour': F(SHIELD + 'M12 5 V19 C15.6 17.4 17.8 15.2 17.8 12 V7.2 Z'),
    'subsystem_engines': F('M7.5 2.5 H16.5 L19 11 H5 Z M6.5 13 H10 L8.6 21.5 Z M10.9 13 H13.1 L12 22 Z M14 13 H17.5 L15.4 21.5 Z'),
    'subsystem_reactor': F(disc(12, 12, 3.2) + disc(12, 12, 6.6, 4.9)) + F('M11 1.5 H13 V4.2 H11Z M11 19.8 H13 V22.5 H11Z M1.5 11 H4.2 V13 H1.5Z M19.8 11 H22.5 V13 H19.8Z M4.5 3 L7.2 5.7 L5.7 7.2 L3 4.5Z M19.5 3 L21 4.5 L18.3 7.2 L16.8 5.7Z M3 19.5 L5.7 16.8 L7.2 18.3 L4.5 21Z M21 19.5 L19.5 21 L16.8 18.3 L18.3 16.8Z'),
    'subsystem_weapons': F('M3 20.5 H17 L15 15.5 H5 Z M6 14 L7.5 8.5 H13.5 L14.3 10.6 L21 7 L22 9 L15 12.9 L15.3 14 Z'),
    'subsystem_sensors': L('M3.5 20.5 H12.5 M13 4 A7.5 7.5 0 0 1 20 11 M13 8 A3.8 3.8 0 0 1 16 11') + F('M4.5 7.5 L16.5 17.5 A8.2 8.2 0 0 1 8.6 18.6 L8 20.5 H6 L6.5 17.6 A8.2 8.2 0 0 1 4.5 7.5 Z'),
    'repair': F(WRENCH), 'boost': F(UP), 'impaired': F('M3.6 5 H10 L8.6 9.6 L12 11.8 L9.4 20 H3.6Z M12.2 5 H20.4 V20 H11.8 L14.6 11 L11 8.8Z'), 'disabled': L('M12 3.2 A8.8 8.8 0 1 0 12.01 3.2Z M5.8 5.8 L18.2 18.2', 2),
    # currencies and growth
    'money': I['Rewards']['reward_money'], 'upgrade_kit': I['Rewards']['reward_upgrade_kit'],
    'fuel': L('M12 2.8 C15.5 7.5 18.5 11 18.5 14.8 A6.5 6.5 0 0 1 5.5 14.8 C5.5 11 8.5 7.5 12 2.8 Z M9 15 A3 3 0 0 0 12 18'),
    'fleet_rank': L('M4 3.6 H20 V13 L12 21 L4 13Z') + F(star(12, 9.8, 5, 4.4, 1.9)),
    'veteran_regular': vet(1), 'veteran_seasoned': vet(2), 'veteran_ace': vet(3),
    'support_points': F('M12 2.5 L20.5 9.5 V13 L12 6 L3.5 13 V9.5 Z M12 9 L20.5 16 V19.5 L12 12.5 L3.5 19.5 V16 Z M12 15.5 L17 19.6 V22 H7 V19.6 Z'),
    'star': F('M12 2.2 L14.9 8.6 L21.8 9.4 L16.7 14.1 L18.1 21 L12 17.5 L5.9 21 L7.3 14.1 L2.2 9.4 L9.1 8.6 Z'), 'star_half': L('M12 4.4 L14.2 9.4 L19.6 10 L15.5 13.7 L16.7 19.1 L12 16.3 L7.3 19.1 L8.5 13.7 L4.4 10 L9.8 9.4 Z') + F('M12 2.2 V17.5 L5.9 21 L7.3 14.1 L2.2 9.4 L9.1 8.6 Z'), 'star_empty': L('M12 4.4 L14.2 9.4 L19.6 10 L15.5 13.7 L16.7 19.1 L12 16.3 L7.3 19.1 L8.5 13.7 L4.4 10 L9.8 9.4 Z'),
    # hazards
    'hazard_solar_flare': L('M12 7 A5 5 0 1 0 12.01 7Z M12 2 V4.4 M12 19.6 V22 M2 12 H4.4 M4.9 4.9 L6.6 6.6 M4.9 19.1 L6.6 17.4 M17.4 17.4 L19.1 19.1') + L('M16 7.4 C17 4 20 4.6 21.8 2.6 M17.6 11 C20 9.6 21 10.5 22.4 9.4'),
    'hazard_toxic_spill': L('M5.5 3.5 H18.5 V20.5 H5.5Z M5.5 7.2 H18.5 M5.5 16.8 H18.5') + F('M12 8.6 L13.9 11.8 A2.2 2.2 0 1 1 10.1 11.8Z'),
    'hazard_fast_asteroids': L('M13.5 9.4 L18.6 9.8 L21.2 14 L19.4 19.2 L14 21 L9.6 17.6 L10 12.2Z M2.5 3 L9.8 8.8 M8 2.4 L14.4 7 M2.4 9 L7.4 12.8'),
    'hazard_em_storm': L('M3 8 H7 L9 3 L12 13 L14.5 6 L16.2 8 H21 M3 17 H6 L7.5 14 L10 21 L12.5 15.5 L15 19.5 L17 17 H21'),
    'hazard_minefield': L('M12 8.2 A3.8 3.8 0 1 0 12.01 8.2Z M12 8.2 V4.6 M12 15.8 V19.4 M8.2 12 H4.6 M15.8 12 H19.4 M9.3 9.3 L6.8 6.8 M14.7 9.3 L17.2 6.8 M9.3 14.7 L6.8 17.2 M14.7 14.7 L17.2 17.2') + F(disc(4, 4, 1.5) + disc(20, 4, 1.5) + disc(4, 20, 1.5) + disc(20, 20, 1.5)),
    'hazard_gas_nebula': L('M3 9 C5.5 5.6 8.5 5.6 11 9 C13.5 12.4 17 12 18.6 9.6 C20 7 17.5 4.6 15.6 6.4 M3 15 C6 11.8 8.6 12 11 15 C13.5 18.2 16 18 18 15.6 M6 20 C8 18.4 10 18.4 12 20.4'),
    # objectives and the map
    'objective': L('M12 3 L21 12 L12 21 L3 12 Z'), 'objective_done': L('M12 3 L21 12 L12 21 L3 12 Z M8 12 L11 15 L16 9.5'),
    'objective_optional': L('M12 3 L15.5 6.5 M17.5 8.5 L21 12 L17.5 15.5 M15.5 17.5 L12 21 L8.5 17.5 M6.5 15.5 L3 12 L6.5 8.5 M8.5 6.5 L12 3'),
    'node_battle': L(swords), 'node_here': F('M12 21.5 L5.5 10.5 A6.6 6.6 0 1 1 18.5 10.5 Z M12 5.4 A2.6 2.6 0 1 0 12.01 5.4 Z'), 'node_visited': L('M4 12.5 L9.5 18 L20 6.5'), 'node_unknown': L('M8 8.5 A4 4 0 1 1 13.5 12.2 L12 13.3 V15.5') + F('M11 17.7 H13 V19.8 H11 Z'),
    'node_freeport': L('M5 9 H16.5 V14 A5.5 5.5 0 0 1 5.5 14Z M16.5 10.6 H18.5 A2.4 2.4 0 0 1 18.5 15.6 H16.3 M8.4 6.6 C7.4 5 9.4 4.2 8.4 2.6 M12.6 6.6 C11.6 5 13.6 4.2 12.6 2.6 M3.5 21.5 H18.5'),
    'node_merchant': L('M3.5 9.5 L5.5 4 H18.5 L20.5 9.5 M3.5 9.5 A2.84 2.84 0 0 0 9.17 9.5 A2.84 2.84 0 0 0 14.83 9.5 A2.84 2.84 0 0 0 20.5 9.5Z M5.5 12.4 V20.5 H18.5 V12.4 M10 20.5 V15.5 H14 V20.5'),
    'node_intel': L(eye) + F(disc(12, 12, 2.7)), 'node_sos': L(lamp) + F(disc(12, 12.8, 2)), 'node_high_risk': L('M12 3.5 L21.5 20 H2.5 Z M12 9.5 V14') + F('M11 15.8 H13 V17.6 H11 Z'),
    'node_hazard': L('M8 2.8 H16 L21.2 8 V16 L16 21.2 H8 L2.8 16 V8Z M12 7 V13.5') + F('M11 15 H13 V17 H11Z'),
    'node_armed_transport': L('M3 9 H14 V19 H3Z M14 12 H18 L21 15 V19 H14 M3 13 H14 M8.5 9 V5.5 M8.5 6.4 H16') , 'node_mercenary': L('M5 17.5 C7.5 15 6 6 12 5 C18 6 16.5 15 19 17.5Z M12 5 V2.5 M10 20.5 A2.2 2.2 0 0 0 14 20.5'),
    'node_boss': L('M6 16.5 L4 13.5 V9.5 A8 7 0 0 1 20 9.5 V13.5 L18 16.5 V20.5 H6 Z M10 17.5 V20.5 M14 17.5 V20.5') + F('M7.3 10.3 H10.6 V13.3 H8.3 Z M13.4 10.3 H16.7 L15.7 13.3 H13.4 Z'),
    'bounty': L('M5 2.9 H19 V21.1 H5Z M8.5 17.5 H15.5') + F('M12 5.5 L13.5 8.8 L17 9.2 L14.4 11.6 L15.1 15 L12 13.2 L8.9 15 L9.6 11.6 L7 9.2 L10.5 8.8Z'), 'threat': L('M4 18 A9.5 9.5 0 1 1 20 18 M12 13.5 L16.5 8') + F(disc(12, 13.6, 1.7)),
    # kinds of mission
    'mission_base_defense': L('M12 2.8 L20 5.8 V12 C20 16.5 16.7 19.5 12 21.3 C7.3 19.5 4 16.5 4 12 V5.8Z M9.5 16 L10.3 9.5 H13.7 L14.5 16Z M8.5 16 H15.5'),
    # difficulty and ways to play
    'difficulty_normal': L('M12 3 A9 9 0 1 0 12.01 3Z') + F(disc(12, 12, 3)), 'difficulty_hard': L('M12 3 A9 9 0 1 0 12.01 3Z') + F('M12 6.5 L13.5 10.5 L17.5 12 L13.5 13.5 L12 17.5 L10.5 13.5 L6.5 12 L10.5 10.5Z'),
    'story': L('M5.5 21.5 V3.5 M5.5 4.5 H19 L15.5 9 L19 13.5 H5.5'), 'skirmish': L(swords), 'instant_action': L('M13.5 3 L5.5 13.5 H11.5 L10.3 21 L18.5 10 H12.7Z'),
    'outlaws': L('M2.9 7.5 C6 6 9 6.5 12 8 C15 6.5 18 6 21.1 7.5 C21.5 12 20 16.5 16.5 16.5 C14 16.5 13.5 14 12 14 C10.5 14 10 16.5 7.5 16.5 C4 16.5 2.5 12 2.9 7.5Z') + F('M6 10 L10 11 L8.5 13 L6.5 12.4Z M18 10 L14 11 L15.5 13 L17.5 12.4Z'), 'hangar': L('M3 20.5 V9.5 L12 4 L21 9.5 V20.5 M7 20.5 V12.5 H17 V20.5 M7 16.5 H17'),
    # hangar
    'turret': L('M5 19.5 H19 L17 15.5 H7 Z M8 15.5 V11 H16 V15.5 M10 11 V3.5 M14 11 V3.5'), 'ammunition': L('M9 21 V9 C9 6 10.5 4 12 2.9 C13.5 4 15 6 15 9 V21Z M9 17 H15 M4 21 V13 M20 21 V13'), 'module': L('M7 7 H17 V17 H7 Z M10 3 V7 M14 3 V7 M10 17 V21 M14 17 V21 M3 10 H7 M3 14 H7 M17 10 H21 M17 14 H21'), 'shop': None,
    'overclock': L('M4 17 A9 9 0 1 1 20 17 M12 13 L17.5 8.5 M8 21 H16'), 'retrofit': F(GEAR), 'range': L('M12 12 L20 4 M14.5 4 H20 V9.5 M12 19.5 A7.5 7.5 0 0 1 4.5 12 M12 15.5 A3.5 3.5 0 0 1 8.5 12'), 'accuracy': L('M12 2 V7 M12 17 V22 M2 12 H7 M17 12 H22 M12 5 A7 7 0 1 0 12.01 5 Z') + F('M12 10.3 L13.7 12 L12 13.7 L10.3 12 Z'),
    'reload': L('M19.5 12 A7.5 7.5 0 1 1 16.5 6') + F('M20.5 2.6 V9.4 H13.7Z'), 'magazine': L('M5 21 V9 L6.5 6 L8 9 V21Z M10.5 21 V9 L12 6 L13.5 9 V21Z M16 21 V9 L17.5 6 L19 9 V21Z', 1.6), 'evasion': L('M5 21.5 V17 C5 11 15 13.5 15 7.5 V4 M11 7.5 L15 3.5 L19 7.5', 1.8) + F(disc(15.5, 17, 2.4)), 'speed': L('M3 6 L9 12 L3 18 M9.5 6 L15.5 12 L9.5 18 M16 6 L22 12 L16 18', 1.7),
    # orders
    'move': F('M12 1.8 L16 6.4 H13.3 V10.7 H17.6 V8 L22.2 12 L17.6 16 V13.3 H13.3 V17.6 H16 L12 22.2 L8 17.6 H10.7 V13.3 H6.4 V16 L1.8 12 L6.4 8 V10.7 H10.7 V6.4 H8Z'), 'shoot': F(disc(12, 12, 8.2, 6.2) + disc(12, 12, 2.2) + 'M11 1.5 H13 V5 H11Z M11 19 H13 V22.5 H11Z M1.5 11 H5 V13 H1.5Z M19 11 H22.5 V13 H19Z'),
    'waypoint': L('M12 3.5 L20.5 12 L12 20.5 L3.5 12Z') + F(disc(12, 12, 2)), 'stance_aggressive': F('M12 2 L15 10 L22 12 L15 14 L12 22 L9 14 L2 12 L9 10Z'), 'stance_defensive': F(SHIELD), 'cruise': I['Abilities']['speed_active'], 'escape': F('M3 3 H13 V8 H10.8 V5.2 H5.2 V18.8 H10.8 V16 H13 V21 H3Z M9 10.7 H15.6 V6.6 L22 12 L15.6 17.4 V13.3 H9Z'),
    'launch': I['Abilities']['launch_fighters'], 'dock': I['Abilities']['dock_fighter_group'], 'escape_pod': L(lamp) + F(disc(12, 12.8, 2)), 'combo': F('M3 4 H10 V8 H7 V16 H10 V20 H3Z M21 4 H14 V8 H17 V16 H14 V20 H21Z M10 10.8 H14 V13.2 H10Z'), 'critical': F(star(12, 12, 8, 10.2, 5) + disc(12, 12, 2)), 'loot': L('M4 8.5 L12 4 L20 8.5 V16 L12 20.5 L4 16 Z M4 8.5 L12 13 L20 8.5 M12 13 V20.5'),
    # hands: a button is laid over the mouse
    'mouse': L('M5.5 9 A6.5 6.5 0 0 1 18.5 9 V15 A6.5 6.5 0 0 1 5.5 15Z M12 2.5 V11.5 M5.5 11.5 H18.5', 1.4), 'mouse_left': F('M6.2 10.8 V9 A5.8 5.8 0 0 1 11.3 3.25 V10.8Z'), 'mouse_right': F('M17.8 10.8 V9 A5.8 5.8 0 0 0 12.7 3.25 V10.8Z'),
    # settings and menus
    'settings': L('M4 7 H11 M16 7 H20 M4 17 H8 M13 17 H20 M11 4.5 H16 V9.5 H11 Z M8 14.5 H13 V19.5 H8 Z'), 'settings_graphics': L('M3 4.5 H21 V16.5 H3Z M9 20.5 H15 M12 16.5 V20.5'), 'settings_audio': L('M4 9 V15 H8 L13 19.5 V4.5 L8 9 Z M16 8.5 A5 5 0 0 1 16 15.5 M18.5 5.5 A9 9 0 0 1 18.5 18.5'),
    'settings_gameplay': L('M7 7 H17 C20.5 7 21.5 11 21.5 15.5 C21.5 18.5 18.5 18.5 17 16 L15.8 14.5 H8.2 L7 16 C5.5 18.5 2.5 18.5 2.5 15.5 C2.5 11 3.5 7 7 7Z M8 9 V12.4 M6.3 10.7 H9.7') + F(disc(16, 10.7, 1.2)), 'settings_language': L('M12 3 A9 9 0 1 0 12.01 3 Z M3 12 H21 M12 3 C7.5 8 7.5 16 12 21 C16.5 16 16.5 8 12 3 Z'),
    'settings_save_data': L('M4 4 H16.5 L20 7.5 V20 H4Z M8 4 V9 H15 V4 M7.5 20 V13.5 H16.5 V20'), 'settings_credits': L('M5 3 H19 V21 H5Z M8.5 8 H15.5 M8.5 12 H15.5 M8.5 16 H12.5'),
    'photo_mode': L('M3 7.5 H7.5 L9.3 4.5 H14.7 L16.5 7.5 H21 V19.5 H3Z M12 9.5 A3.8 3.8 0 1 0 12.01 9.5Z'), 'photo_hide': L(eye + ' M4 20 L20 4'), 'photo_save': L('M12 3 V14.5 M7 10 L12 15 L17 10 M4 15.5 V20.5 H20 V15.5'), 'zoom': L('M10.5 3.5 A7 7 0 1 0 10.51 3.5Z M15.5 15.5 L21 21 M7.5 10.5 H13.5 M10.5 7.5 V13.5'),
    'pause': F('M5.5 4 H10 V20 H5.5Z M14 4 H18.5 V20 H14Z'), 'play': L('M6.5 3.8 L19.5 12 L6.5 20.2 Z'), 'skip': F('M3 4 L11.5 12 L3 20Z M11.5 4 L19 12 L11.5 20Z M19 4 H21.5 V20 H19Z'), 'restart': L('M5 12 A7.5 7.5 0 1 0 8 6') + F('M4 2.6 V9.4 H10.8Z'), 'back': L('M15.5 4 L7.5 12 L15.5 20'), 'chevron': L('M8.5 4 L16.5 12 L8.5 20'), 'check': L('M4 12.5 L9.5 18 L20 6.5'), 'cross': L('M5.5 5.5 L18.5 18.5 M18.5 5.5 L5.5 18.5'), 'plus': L('M12 4 V20 M4 12 H20'), 'minus': L('M4 12 H20'),
    'lock': L('M5 11 H19 V20.5 H5 Z M8 11 V7.5 A4 4 0 0 1 16 7.5 V11 M12 14.5 V17'), 'quit': L('M14 4 H5 V20 H14 M10 12 H21 M17 8 L21 12 L17 16'), 'alert': L('M12 3.5 L21.5 20 H2.5 Z M12 9.5 V14') + F('M11 15.8 H13 V17.6 H11 Z'), 'info': L('M12 3 A9 9 0 1 0 12.01 3Z M12 11 V17') + F('M11 7 H13 V9.2 H11Z'), 'clock': L('M12 3 A9 9 0 1 0 12.01 3 Z M12 7 V12 L15.5 14'), 'sort_ascending': L('M7 4 V20 M3.5 16.5 L7 20 L10.5 16.5 M13.5 5 H15.5 M13.5 11 H18 M13.5 17 H20.5'), 'sort_descending': L('M7 4 V20 M3.5 16.5 L7 20 L10.5 16.5 M13.5 5 H20.5 M13.5 11 H18 M13.5 17 H15.5'), 'crew': L('M12 3.5 A4 4 0 1 0 12.01 3.5 Z M4 21 V18 L7.5 14.5 H16.5 L20 18 V21'), 'radio': L('M4 9 H20 V20.5 H4Z M7 9 L17 3 M7.5 13 H12 M7.5 16.5 H12') + F(disc(16, 14.8, 1.9)), 'said': L('M3 4 H21 V16 H11.5 L7 20.5 V16 H3Z M7 8.2 H17 M7 11.8 H13'),
    # pointers in the scene
    'pointer_offscreen': F('M12 3 L20 20 L12 15.5 L4 20 Z'), 'pointer_target': L('M2 7 V2 H7 M17 2 H22 V7 M22 17 V22 H17 M7 22 H2 V17', 1.4), 'pointer_guard': T(F(SHIELD), 12, 9, .66) + L('M5 18.5 L12 22 L19 18.5', 1.6),
}
I['Interface']['shop'] = I['Interface']['node_merchant']


# --- mouse pointers: 48 x 48, the hot spot is always the middle; white with a dark edge, one tint each ----------------------------------------
def cursor(d, tint='#ffffff', extra='', line=False):
    edge = f'<path d="{d}" fill="none" stroke="#0a1018" stroke-width="{7 if line else 4.5}" stroke-linejoin="round" stroke-linecap="round"/>'
    face = f'<path d="{d}" fill="none" stroke="{tint}" stroke-width="3" stroke-linejoin="round" stroke-linecap="round"/>' if line else f'<path d="{d}" fill="{tint}" fill-rule="evenodd"/>'
    return edge + face + extra


ICE, ORANGE, BAD, DIM, GOOD = '#74d2f6', '#ff8b42', '#ff5a62', '#9db0c1', '#62d9a0'
ARROW = 'M24 24 L24 44.5 L29 39.8 L32.2 46.8 L35.8 45.2 L32.6 38.4 L39.4 38Z'
ring = lambda r: f'M{24-r} 24 a{r} {r} 0 1 0 {2*r} 0 a{r} {r} 0 1 0 {-2*r} 0'


def edge(turn):
    """The hot spot rests at the edge of the screen: what lies beyond it is not seen."""
    return f'<g transform="rotate({turn} 24 24)">{cursor("M24 27 L36 39 H29 V45.5 H19 V39 H12Z", ICE)}</g>'


def frames(kind):
    """Five frames, played at 5 a second."""
    out = []
    for i in range(5):
        if kind == 'attack':
            r = [9, 10.5, 12, 13.5, 11][i]
            arms = ''.join(f'M{24+sx*r:g} {24+sy*(r+7):g} V{24+sy*r:g} H{24+sx*(r+7):g}' for sx in (-1, 1) for sy in (-1, 1))
            out.append(cursor(arms, BAD, line=True) + cursor(ring(2.2), BAD))
        else:
            a = i * 18
            out.append(f'<g transform="rotate({a} 24 24)">' + cursor('M24 8 A16 16 0 0 1 40 24 M24 40 A16 16 0 0 1 8 24', ICE, line=True) + '</g>' + cursor('M24 17 L31 24 L24 31 L17 24Z', ICE))
    return out


CURSORS = {
    'touch': cursor(ring(15), '#ffffff', f'<circle cx="24" cy="24" r="15" fill="#fff" fill-opacity=".25"/>', line=True), 'none': '',
    'normal': cursor(ARROW),
    'drag_active': cursor('M24 6 L30 13 H26 V22 H35 V18 L42 24 L35 30 V26 H26 V35 H30 L24 42 L18 35 H22 V26 H13 V30 L6 24 L13 18 V22 H22 V13 H18Z', ICE),
    'disabled': cursor(ring(14) + ' M14 14 L34 34', DIM, line=True), 'guard': cursor('M24 8 L37 13 V24 C37 32 31.5 37 24 40 C16.5 37 11 32 11 24 V13Z M24 13 V35 C29.5 32.6 33 29 33 24 V16.2Z', GOOD),
    **{f'edge_{n}': edge(a) for n, a in (('top', 0), ('top_right', 45), ('right', 90), ('bottom_right', 135), ('bottom', 180), ('bottom_left', 225), ('left', 270), ('top_left', 315))},
    **{f'{k}_{i}': f for k in ('attack', 'ability') for i, f in enumerate(frames(k))},
}


def build(root=IMAGES):
    n = 0
    for folder, icons in I.items():
        os.makedirs(f'{root}/{folder}', exist_ok=True)
        for name, body in icons.items():
            open(f'{root}/{folder}/ic_{name}.svg', 'w').write(f'<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="0 0 24 24">{body}</svg>\n'); n += 1
    # The four armour sectors: arcs of one ring, on a grid of 96.
    for name, middle in (('bow', 0), ('starboard', 90), ('stern', 180), ('port', 270)):
        at = lambda r, a: f'{48+r*math.sin(math.radians(a)):.2f} {48-r*math.cos(math.radians(a)):.2f}'
        a, b = middle - 38, middle + 38
        open(f'{root}/Interface/ic_armour_{name}.svg', 'w').write(f'<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="0 0 96 96"><path d="M{at(46.5, a)} A46.5 46.5 0 0 1 {at(46.5, b)} L{at(41, b)} A41 41 0 0 0 {at(41, a)} Z" fill="#fff"/></svg>\n'); n += 1
    os.makedirs(f'{root}/Cursors', exist_ok=True)
    for name, body in CURSORS.items():
        open(f'{root}/Cursors/pointer_{name}.svg', 'w').write(f'<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48" viewBox="0 0 48 48">{body}</svg>\n'); n += 1
    return n


if __name__ == '__main__': print(build(), 'icons')
