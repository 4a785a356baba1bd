"""Tutorial pictures, 960 x 540: one gesture each, without a word. Drawn on 1280 x 720.
Blue is yours, red is the enemy, orange is what the hand does."""
import sys
import icons
from scenes import *

ICE, HAND, BAD, LINE, DIM = '#74d2f6', '#ff8b42', '#ff5a62', '#4a6277', '#9db0c1'
ENEMY = (('#1c1416', '#4a3236', '#a07a78', '#ffe0d8'), ('#4a1014', '#a02028', '#f04a50', '#ffb0a8'), '#ffb0a0', '#ff9a7a')
DRONES = WATCH


def ic(folder, name, x, y, size=40, colour='#eaf2f8'):
    return group(icons.I[folder][name].replace('#fff', colour), x - size / 2, y - size / 2, size / 24)


def field(seed=1):
    """The ice from above, with a quiet grid."""
    p = Picture((0, '#1b3244'), (1, '#0c1722'), seed=seed).gas('#24445a', 380, .45, .4, 1.6)
    s = ''.join(line(f'M{x} 0 L{640+(x-640)*1.5:.0f} 720', '#9fd4ee', 1.2, .13) for x in range(-160, 1500, 120)) + ''.join(line(f'M0 {y:.0f} H1280', '#9fd4ee', 1.2, .13) for y in (50, 130, 222, 328, 450, 590))
    return p.svg(s)


def card(x, y, w, h, edge=LINE, body='#101b27', cut=16, opacity=.93):
    return f'<path d="M{x} {y} H{x+w} V{y+h-cut} L{x+w-cut} {y+h} H{x}Z" fill="{body}" fill-opacity="{opacity}" stroke="{edge}" stroke-width="3"/>'


def press(x, y, times=1):
    """Rings where the hand presses; two for twice."""
    return glow(x, y, 110, HAND, .5) + ''.join(f'<circle cx="{x}" cy="{y}" r="{r}" fill="none" stroke="{HAND}" stroke-width="{w}" stroke-opacity="{a}"/>' for r, w, a in ((26, 7, 1), (48, 5, .75), (70, 3, .35))[:times + 1]) + f'<circle cx="{x}" cy="{y}" r="9" fill="{HAND}"/>'


def finger(x, y, scale=1., turn=-14):
    """A hand whose fingertip lies on x, y."""
    d = 'M-15 10 C-15 -8 15 -8 15 10 L16 74 C20 66 44 68 46 84 C52 74 74 78 75 94 C84 86 102 92 102 108 L100 150 C98 186 84 204 70 216 V250 H-4 V220 C-26 200 -50 158 -62 132 C-68 116 -48 106 -38 118 L-15 146Z'
    return group(line(d, '#0a1018', 12) + lit(d, '#8fa2b2', '#dbe6ee', '#ffffff', a=6, b=64) + line('M46 84 V120 M75 94 V124 M16 74 V116', '#7c90a2', 4), x, y, scale, turn)


def mouse(x, y, button='left', scale=1.):
    body = 'M-62 -20 C-62 -84 62 -84 62 -20 V44 C62 112 -62 112 -62 44Z'
    part = {'left': 'M-5 -68 V2 H-62 V-20 C-62 -52 -36 -68 -5 -68Z', 'right': 'M5 -68 V2 H62 V-20 C62 -52 36 -68 5 -68Z', 'middle': 'M-13 -54 H13 V-4 H-13Z', 'wheel': 'M-13 -54 H13 V-4 H-13Z'}[button]
    extra = line('M0 -104 L-18 -86 M0 -104 L18 -86 M0 -104 V-76 M0 46 L-18 28 M0 46 L18 28 M0 46 V14', HAND, 8) if button == 'wheel' else ''
    return group(line(body, '#0a1018', 13) + lit(body, '#5a6c7c', '#aabac8', '#f2f8fb', a=9, b=66) + line('M-62 4 H62 M0 -68 V4', '#2a3a48', 5) + line(part, '#0a1018', 6) + fill(part, HAND) + extra, x, y, scale)


def pointer(x, y): return group(icons.cursor(icons.ARROW), x - 24 * 2.4, y - 24 * 2.4, 2.4)


def path(d, colour=ICE, head=None):
    s = line(d, '#0a1018', 13, .5) + line(d, colour, 7, 1, 'butt', 'stroke-dasharray="22 14"')
    if head:
        x, y, a = head
        s += group(fill('M22 0 L-16 -20 L-6 0 L-16 20Z', colour), x, y, 1.25, a)
    return s


def diamond(x, y, colour=ICE, r=22): return fill(f'M{x} {y-r*.7} L{x+r} {y} L{x} {y+r*.7} L{x-r} {y}Z', '#0a1018', .6) + line(f'M{x} {y-r*.7} L{x+r} {y} L{x} {y+r*.7} L{x-r} {y}Z', colour, 6) + f'<circle cx="{x}" cy="{y}" r="5" fill="{colour}"/>'


def bracket(x, y, w, h, colour=BAD, k=30): return line(f'M{x-w} {y-h+k} V{y-h} H{x-w+k} M{x+w-k} {y-h} H{x+w} V{y-h+k} M{x+w} {y+h-k} V{y+h} H{x+w-k} M{x-w+k} {y+h} H{x-w} V{y+h-k}', colour, 7, 1, 'butt')


def rows(p, chosen, ghost=None):
    """The unit list."""
    kinds = (('player_orca', 'Ships', 'frigate'), ('player_ironclad', 'Ships', 'battlecruiser'), ('interceptor', 'Squadrons', 'interceptor'))
    s = ''
    for i, (_, folder, name) in enumerate(kinds):
        y, on = 150 + i * 130, i == chosen
        if ghost == i: s += card(60, y, 300, 106, LINE, '#101b27', 16, .4); continue
        s += (blur(card(60, y, 300, 106, ICE), 14) if on else '') + card(60, y, 300, 106, ICE if on else LINE, '#1f4c66' if on else '#101b27') + ic(folder, name, 118, y + 52, 62, '#eaf2f8') + fill(f'M176 {y+34} h104 v12 h-104Z', '#eaf2f8' if on else DIM) + fill(f'M176 {y+62} h150 v10 h-150Z', '#0a1018') + fill(f'M176 {y+62} h{(140, 84, 118)[i]} v10 h{-(140, 84, 118)[i]}Z', '#eaf2f8' if i != 1 else '#ffc24f')
    return p.svg(s)


def done(p, name):
    p.save('tmp', .35)
    os.makedirs(os.path.dirname(f'{IMAGES}/Levels/Missions/{name}'), exist_ok=True)
    Image.open(f'{IMAGES}/Levels/tmp.jpg').resize((960, 540), Image.LANCZOS).save(f'{IMAGES}/Levels/Missions/{name}.jpg', quality=92, subsampling=0)
    os.remove(f'{IMAGES}/Levels/tmp.jpg')


TOP = dict(pitch=52, jets=.7)


def shoot(kind):
    p = field().ship('player_orca', 260, 540, 420, 60, look=OURS, **TOP).ship('enemy_hawk', 660, 230, 420, 96, look=ENEMY, **TOP)
    p.svg(path('M820 236 H1010', BAD, (1024, 236, 0)) + path('M380 470 C520 380 820 470 1010 300', ICE) + f'<ellipse cx="1060" cy="236" rx="86" ry="56" fill="{HAND}" fill-opacity=".16" stroke="{HAND}" stroke-width="5"/>' + flying(800, 404, 62))
    return p.svg(press(1060, 236) + (pointer(1060, 236) + mouse(1120, 520, 'left', 1.2) if kind == 'pc' else finger(1060, 236, 1.25)))


def flying(x, y, turn): return group(group(line(icons.MISSILE, '#0a1018', 3) + fill(icons.MISSILE, '#ffffff'), -12, -12), x, y, 3.2, turn)


def unit_select(_):
    p = rows(field(2), 1).ship('player_ironclad', 860, 350, 620, 64, look=OURS, **TOP)
    return p.svg(path('M372 334 C470 334 520 350 590 350', ICE) + bracket(860, 350, 270, 190, ICE, 50) + press(316, 374, 2))


def attack(_):
    p = rows(field(3), 2)
    for x, y in ((560, 560), (640, 500), (650, 606)): p.ship('interceptor', x, y, 130, 50, look=OURS, **TOP)
    p.ship('enemy_hawk', 1010, 230, 460, 250, look=ENEMY, **TOP)
    return p.svg(path('M730 500 C800 430 850 380 900 310', ICE, (912, 292, -56)) + bracket(1010, 230, 190, 130) + press(1010, 230))


def move_2(_):
    p = rows(field(4), None, 0).ship('player_orca', 640, 560, 330, 70, look=OURS, **TOP)
    g = card(820, 150, 300, 106, ICE, '#1f4c66', 16, .85) + ic('Ships', 'frigate', 878, 202, 62) + fill('M936 184 h104 v12 h-104Z M936 212 h140 v10 h-140Z', '#eaf2f8')
    return p.svg(path('M300 205 C460 80 660 90 800 170', HAND, (816, 182, 36)) + path('M740 500 C820 440 900 380 966 330', ICE, (968, 328, -38)) + diamond(1000, 308, ICE, 34) + g + finger(1050, 232, 1.15))


def missile(_):
    p = field(5).ship('enemy_condor', 900, 210, 520, 250, look=ENEMY, **TOP)
    s = ''
    for i, n in enumerate(('standard', 'engine_kill', 'cluster', 'heavy')):
        x, on = 130 + i * 190, i == 1
        s += (blur(card(x, 500, 164, 164, ICE, '#1f4c66', 22), 14) if on else '') + card(x, 500, 164, 164, ICE if on else LINE, '#1f4c66' if on else '#101b27', 22) + ic('Missiles', n, x + 82, 572, 92, ICE if on else '#eaf2f8') + ''.join(fill(f'M{x+24+k*24} 636 h18 v9 h-18Z', ICE if on else DIM) for k in range(5))
    return p.svg(path('M402 490 C420 300 560 240 690 226', ICE, (704, 224, -4)) + s + bracket(900, 210, 210, 130) + ic('Interface', 'subsystem_engines', 1072, 142, 74, HAND) + press(458, 642))


def armor(_):
    p = field(6).ship('player_ironclad', 640, 360, 560, 0, look=OURS, pitch=88, jets=.5)
    at = lambda a, r: f'{640+math.sin(math.radians(a))*r:.1f} {360-math.cos(math.radians(a))*r:.1f}'
    arc = lambda m, c, w, o=1, h=36: line(f'M{at(m-h, 286)} A286 286 0 0 1 {at(m+h, 286)}', c, w, o, 'butt')
    s = arc(0, ICE, 26) + arc(180, ICE, 26) + arc(270, '#ffc24f', 26) + ''.join(arc(90 + d, BAD, 26, .9, 3) for d in (-30, -14, 6, 26))
    s += ''.join(path(f'M1230 {y} L{x} {v}', BAD, (x, v, a)) for y, x, v, a in ((250, 826, 330, 168), (360, 800, 366, 180), (480, 826, 402, 194)))
    return p.svg(s + line('M300 560 A 400 400 0 0 1 250 230', HAND, 12) + group(fill('M26 0 L-20 -24 L-8 0 L-20 24Z', HAND), 254, 216, 1.3, -76))


def camera(kind):
    p = field(7).ship('player_orca', 700, 300, 300, 64, look=OURS, **TOP).ship('enemy_buzzard', 1110, 170, 260, 240, look=ENEMY, **TOP)
    s = fill('M0 0 H1280 V720 H0Z M520 170 V430 H900 V170Z', '#060b11', .5, 'fill-rule="evenodd"') + f'<rect x="520" y="170" width="380" height="260" fill="none" stroke="{ICE}" stroke-width="6"/>' + f'<rect x="420" y="100" width="580" height="398" fill="none" stroke="{ICE}" stroke-width="4" stroke-dasharray="18 12" opacity=".75"/>'
    s += ''.join(path(f'M{x} {y} L{u} {v}', ICE) for x, y, u, v in ((520, 170, 426, 106), (900, 170, 994, 106), (520, 430, 426, 492), (900, 430, 994, 492)))
    if kind == 'pc': s += mouse(210, 230, 'wheel', 1.15) + mouse(210, 530, 'middle', 1.15) + line('M300 530 H380 M356 506 L382 530 L356 554', HAND, 11) + line('M116 530 H44 M68 506 L42 530 L68 554', HAND, 11)
    else: s += press(150, 210) + press(330, 120) + line('M196 186 L284 142', HAND, 10) + finger(150, 210, .95, -20) + finger(330, 120, .95, 16) + press(620, 560) + path('M650 560 H900', HAND, (920, 560, 0)) + finger(620, 560, .95)
    return p.svg(s)


def camera_marker(kind):
    p = field(8).svg(fill('M0 0 H1280 V720 H0Z M90 110 V610 H830 V110Z', '#060b11', .55, 'fill-rule="evenodd"')).ship('player_orca', 1090, 300, 330, 300, look=OURS, **TOP)
    s = f'<rect x="90" y="110" width="740" height="500" fill="none" stroke="{LINE}" stroke-width="6"/>'
    s += card(690, 246, 116, 108, ICE, '#1f4c66') + group(ic('Interface', 'pointer_offscreen', 0, 0, 64, ICE), 736, 288, 1, 90) + path('M846 300 H950', ICE, (962, 300, 0)) + bracket(1090, 300, 130, 100, ICE)
    return p.svg(s + press(748, 300, 2) + (pointer(748, 300) + mouse(420, 420, 'left', 1.25) if kind == 'pc' else finger(748, 300, 1.2)))


def move(kind):
    p = field(9).ship('player_orca', 280, 500, 440, 58, look=OURS, **TOP)
    if kind == 'mobile': return p.svg(path('M300 500 C470 330 640 560 800 420 S 960 190 1010 190', HAND, (1018, 188, -4)) + diamond(1050, 188, ICE, 34) + press(1050, 188) + finger(1050, 188, 1.25))
    key = card(1010, 420, 190, 96, LINE, '#182635', 14) + line('M1060 476 V456 H1044 L1068 432 L1092 456 H1076 V476Z', '#eaf2f8', 5) + fill('M1112 462 h54 v10 h-54Z', DIM)
    return p.svg(path('M380 430 L700 250', ICE) + path('M724 246 L1030 170', ICE, (1040, 168, -14)) + diamond(712, 246, ICE, 34) + diamond(1084, 158, ICE, 30) + press(712, 246) + pointer(712, 246) + mouse(790, 520, 'right', 1.2) + key + line('M1100 410 L1090 210', DIM, 4, .8, 'butt', 'stroke-dasharray="8 8"'))


ROOMS = ('engines', 'reactor', 'weapons', 'sensors')


def subsystems_1(_):
    p = field(10).ship('player_tiamat', 640, 430, 820, 90, look=OURS, pitch=58, jets=0)
    s = ''
    for i, (n, x, u, v) in enumerate(zip(ROOMS, (170, 480, 790, 1100), (330, 520, 780, 660), (436, 440, 430, 396))):
        hurt = i == 0
        s += line(f'M{x} 220 L{u} {v}', BAD if hurt else ICE, 5, .9) + f'<circle cx="{u}" cy="{v}" r="10" fill="{BAD if hurt else ICE}"/>' + card(x - 80, 64, 160, 156, BAD if hurt else LINE, '#3a1418' if hurt else '#101b27', 20) + ic('Interface', 'subsystem_' + n, x, 134, 92, BAD if hurt else '#eaf2f8') + fill(f'M{x-56} 196 h112 v9 h-112Z', '#0a1018') + fill(f'M{x-56} 196 h{10 if hurt else 112} v9 h{-10 if hurt else -112}Z', BAD if hurt else '#eaf2f8')
    return p.svg(path('M60 640 L300 466', BAD, (310, 458, -36)) + fill(icons.star(330, 440, 9, 64, 26), '#ffd08a') + fill(icons.star(330, 440, 9, 34, 14), '#ffffff') + s)


def subsystems_2(_):
    p = field(11)
    s = ''
    for x, hurt, sign, colour in ((360, True, 'repair', '#ffc24f'), (920, False, 'boost', ICE)):
        s += card(x - 130, 90, 260, 250, BAD if hurt else LINE, '#3a1418' if hurt else '#101b27', 30) + ic('Interface', 'subsystem_' + ('engines' if hurt else 'weapons'), x, 200, 150, BAD if hurt else '#eaf2f8') + fill(f'M{x-96} 300 h192 v14 h-192Z', '#0a1018') + fill(f'M{x-96} 300 h{50 if hurt else 192} v14 h{-50 if hurt else -192}Z', BAD if hurt else '#eaf2f8')
        s += path(f'M{x} 370 V430', HAND, (x, 442, 90)) + card(x - 130, 470, 260, 190, colour, '#16283a', 30) + ic('Interface', sign, x, 560, 124, colour) + press(x + 66, 262)
    return p.svg(s)


def targetting(kind):
    p = field(12).ship('player_tiamat', 330, 470, 640, 54, look=OURS, **TOP).ship('enemy_condor', 960, 230, 460, 236, look=ENEMY, **TOP)
    s = ''.join(path(f'M{x} {y} L{u} {v}', ICE) for x, y, u, v in ((300, 440, 800, 220), (380, 420, 810, 240), (450, 400, 820, 260), (520, 380, 830, 282))) + bracket(960, 230, 190, 140, BAD, 44)
    hold = line('M960 144 A86 86 0 1 1 884 270', HAND, 12)
    return p.svg(s + press(960, 230) + (pointer(960, 230) + mouse(1110, 530, 'middle', 1.2) if kind == 'pc' else hold + finger(960, 230, 1.25)))


def abilities(_):
    p = field(13).ship('player_orca', 640, 250, 560, 74, look=OURS, pitch=52, jets=2.2)
    s = fill('M250 452 h780 v22 h-780Z', '#0a1018') + ''.join(fill(f'M{254+i*78} 455 h70 v16 h-70Z', ICE if i < 6 else HAND if i < 9 else LINE, 1 if i < 9 else .4) for i in range(10))
    for i, n in enumerate(('speed_active', 'emp_blast', 'turret_burst', 'missile_barrage')):
        x = 264 + i * 196
        s += (blur(card(x, 510, 164, 164, ICE, '#1f4c66', 22), 14) if i == 0 else '') + card(x, 510, 164, 164, ICE if i == 0 else LINE, '#1f4c66' if i == 0 else '#101b27', 22) + ic('Abilities', n, x + 82, 592, 96, ICE if i == 0 else '#667a8d' if i == 2 else '#eaf2f8')
        if i == 2: s += f'<path d="M{x+82} 592 L{x+82} 530 A62 62 0 1 1 {x+28.300} 623Z" fill="#0a1018" fill-opacity=".62"/>' + line(f'M{x+82} 530 A62 62 0 1 1 {x+28.300} 623', DIM, 5)
    return p.svg(s + press(400, 640))


def support(_):
    p = field(14).ship('player_orca', 960, 470, 380, 60, look=OURS, **TOP)
    s = card(70, 70, 190, 100, HAND, '#101b27') + ic('Interface', 'support_points', 122, 120, 62, HAND) + ''.join(fill(f'M{164+i*26} {138-i*16} h18 v{12+i*16} h-18Z', HAND) for i in range(3))
    for i, n in enumerate(('repair_supply', 'msl_strike', 'gun_corvette')):
        y, on = 200 + i * 158, i == 0
        s += card(70, y, 190, 140, ICE if on else LINE, '#1f4c66' if on else '#101b27', 20) + ic('SupportPowers', n, 165, y + 70, 96, ICE if on else '#eaf2f8')
    s += path('M276 270 C420 230 520 300 640 380', HAND, (652, 390, 42)) + f'<ellipse cx="700" cy="430" rx="96" ry="60" fill="{ICE}" fill-opacity=".2" stroke="{ICE}" stroke-width="6"/>' + fill('M640 40 H760 L790 430 H610Z', ICE, .13) + ic('SupportPowers', 'repair_supply', 700, 250, 110) + path('M700 316 V380', ICE, (700, 392, 90))
    return p.svg(s + press(238, 318) + press(700, 430))


ALL = {'e0m0/img_shoot_tutorial_pc': (shoot, 'pc'), 'e0m0/img_shoot_tutorial_mobile': (shoot, 'mobile'), 'e0m1/img_unit_select_tutorial': (unit_select, ''), 'e0m1/img_attack_tutorial': (attack, ''), 'e0m1/img_move_2_tutorial': (move_2, ''),
       'e0m1/img_missile_tutorial': (missile, ''), 'e0m1/img_armor_tutorial': (armor, ''), 'e0m1/img_camera_tutorial_pc': (camera, 'pc'), 'e0m1/img_camera_tutorial_mobile': (camera, 'mobile'),
       'e0m1/img_camera_marker_tutorial_pc': (camera_marker, 'pc'), 'e0m1/img_camera_marker_tutorial_mobile': (camera_marker, 'mobile'), 'e0m1/img_move_tutorial_pc': (move, 'pc'), 'e0m1/img_move_tutorial_mobile': (move, 'mobile'),
       'e0m2/img_subsystems_tutorial_1': (subsystems_1, ''), 'e0m2/img_subsystems_tutorial_2': (subsystems_2, ''), 'e0m2/img_targetting_tutorial_pc': (targetting, 'pc'), 'e0m2/img_targetting_tutorial_mobile': (targetting, 'mobile'),
       'e0m2/img_abilities_tutorial': (abilities, ''), 'e1m4/img_support_power_tutorial': (support, '')}


def build(only=()):
    for name, (paint, kind) in ALL.items():
        if not only or any(o in name for o in only): done(paint(kind), name)


if __name__ == '__main__': build(sys.argv[1:])
