"""Key art, 1280 x 720. Sky, gas, ice, ships and lamps are laid over one another like cut paper; the left third stays calm for titles."""
import os, sys
from PIL import Image
from scipy.ndimage import gaussian_filter, zoom
import models
from models import rgb
from paint import *

W, H = 1280, 720
# hull in four tones, accent in four tones, windows, engines
WATCH = (('#1d2a38', '#4a6074', '#a5bccb', '#f4fbff'), ('#10304a', '#1e6a98', '#46b4ea', '#b8ecff'), '#bfe8ff', '#9fe4ff')
OURS = (('#1b2633', '#3d5163', '#8fa6b6', '#eef6fa'), ('#4a1f10', '#9c4519', '#e8792f', '#ffc08f'), '#ffe0a0', '#9fe8ff')
MOORED = (('#2a1d12', '#6a4a28', '#c08c48', '#ffe0a0'), ('#3a1810', '#8a3a20', '#d8743c', '#ffc890'), '#ffd06a', '#ffb060')
FEET = (('#080b10', '#1b222c', '#465464', '#9fb2c4'), ('#06301c', '#0c6a3c', '#1fc272', '#a9f0c8'), '#7fe0a8', '#a8ffd0')
MEWS = (('#20140b', '#5a3b1c', '#b07c3c', '#ffdca0'), ('#3a0f10', '#8a2428', '#d84a44', '#ffa890'), '#ffd98a', '#ffc070')
BLIND = (('#06080b', '#11161d', '#2c3641', '#6c7c8c'), ('#06080b', '#11161d', '#2c3641', '#6c7c8c'), '#06080b', '#2a333d')
WHITE = (('#4a5866', '#93a6b5', '#dfe9ef', '#ffffff'), ('#56646f', '#a4b4c0', '#e6eef2', '#ffffff'), '#8fa0ae', '#ffd8d0')
ROSE = (('#22101a', '#5a2438', '#b0506a', '#ffc4c8'), ('#3a2a10', '#8a6a1c', '#e0b23c', '#ffe9a0'), '#ffd0a0', '#ff9aa8')
STONE = (('#15171c', '#34383f', '#6d7075', '#b8b6b0'),) * 2 + ('#000000', '#000000')


class Picture:
    def __init__(self, *sky, seed=1):
        """sky: (height 0..1, colour), from the top down."""
        y = np.linspace(0, 1, H)
        stops = np.array([rgb(c) for _, c in sky])
        column = np.stack([np.interp(y, [s[0] for s in sky], stops[:, k]) for k in range(3)], 1)
        self.p = np.repeat(column[:, None], W, 1).astype(np.float32)
        self.glow = np.zeros((H, W, 3), np.float32)
        self.random = np.random.default_rng(seed)

    def noise(self, size, stretch=1.):
        n = np.zeros((H, W))
        for o in range(5):
            s = max(6, size / 2 ** o)
            a = self.random.random((int(H / s) + 4, int(W / s / stretch) + 4))
            z = zoom(a, ((H + 2 * s) / a.shape[0], (W + 2 * s) / a.shape[1]), order=3)[:H, :W]
            n += z * .55 ** o
        return (n - n.min()) / (n.max() - n.min())

    def gas(self, colour, size=300, cover=.5, strength=.5, stretch=1.8, layers=3, where=None, add=False):
        """Clouds in a few flat layers with soft rims."""
        n = self.noise(size, stretch)
        a = sum(np.clip((n - (1 - cover) - .09 * i) / .03, 0, 1) for i in range(layers)) / layers * strength
        if where: a = a * np.exp(-(((np.arange(W) - where[0]) / where[2]) ** 2)[None] - (((np.arange(H) - where[1]) / where[3]) ** 2)[:, None])
        self.p = self.p + a[..., None] * rgb(colour) if add else self.p * (1 - a[..., None]) + rgb(colour) * a[..., None]
        return self

    def stars(self, n=240, below=H):
        return self.svg(''.join(f'<circle cx="{self.random.random()*W:.0f}" cy="{self.random.random()**1.2*below:.0f}" r="{.5+self.random.random()**4*1.7:.1f}" fill="#fff" opacity="{.25+self.random.random()*.6:.2f}"/>' for _ in range(n)))

    def svg(self, text, soft=0, add=0):
        a = pixels(svg(W, H, text), W, H)
        if soft: a = np.stack([gaussian_filter(a[..., k], soft) for k in range(4)], 2)
        if add: self.p += a[..., :3] * add; self.glow += a[..., :3] * add * .4
        else: self.p = self.p * (1 - a[..., 3:]) + a[..., :3]
        return self

    def paste(self, a, x, y, glow=None):
        h, w = a.shape[:2]
        x, y = int(x), int(y)
        x0, y0, x1, y1 = max(x, 0), max(y, 0), min(x + w, W), min(y + h, H)
        if x0 >= x1 or y0 >= y1: return
        c = a[y0 - y:y1 - y, x0 - x:x1 - x]
        self.p[y0:y1, x0:x1] = self.p[y0:y1, x0:x1] * (1 - c[..., 3:]) + c[..., :3]
        self.glow[y0:y1, x0:x1] *= 1 - c[..., 3:]
        if glow is not None: self.glow[y0:y1, x0:x1] += glow[y0 - y:y1 - y, x0 - x:x1 - x]

    def ship(self, name, x, y, size, yaw=60, pitch=8, look=OURS, roll=0, haze=None, jets=1., mirror=0, light=(.8, .45, .1), near=3.2):
        """x, y: its middle. haze: (colour, amount) for distance. mirror: strength of its image in the ice."""
        a, g, engines = models.paint(name, int(size), yaw, pitch, roll, *look, light, near)
        a, g = a.copy(), g.copy()
        if haze: a[..., :3] = a[..., :3] * (1 - haze[1]) + rgb(haze[0]) * haze[1] * a[..., 3:]; g *= 1 - haze[1]
        left, top = x - size / 2, y - size / 2
        if mirror:
            rows = np.nonzero(a[..., 3].max(1) > .1)[0]
            m = np.stack([gaussian_filter(a[::-1][..., k], (5, 1.5)) for k in range(4)], 2) * mirror
            self.paste(m, left, top + 2 * rows[-1] - size + 12)
        if jets:
            s = ''
            for ex, ey, dx, dy, r in engines:
                reach = math.hypot(dx, dy)
                if reach < 1: continue
                ex, ey, r = left + ex, top + ey, r * jets
                k = reach * 1.5 * jets
                nx, ny = -dy / reach * r, dx / reach * r
                d, ref = gradient([(0, look[3], .95), (.3, look[3], .5), (1, look[3], 0)], ex, ey, ex + dx / reach * k, ey + dy / reach * k, units='userSpaceOnUse')
                s += d + fill(f'M{ex+nx:.1f} {ey+ny:.1f} L{ex+dx/reach*k+nx*.3:.1f} {ey+dy/reach*k+ny*.3:.1f} L{ex+dx/reach*k-nx*.3:.1f} {ey+dy/reach*k-ny*.3:.1f} L{ex-nx:.1f} {ey-ny:.1f}Z', ref)
            self.svg(s, soft=max(1, size / 260), add=.9 * (1 - (haze[1] if haze else 0)))
        self.paste(a, left, top, g * .8)
        return self

    def lamp(self, x, y, r=60, colour='#ffffff', strength=1., mirror=0):
        """A white lamp means people."""
        self.svg(glow(x, y, r * 2.4, colour, .55 * strength) + glow(x, y, r * .5, '#ffffff', strength) + line(f'M{x-r*1.5} {y} H{x+r*1.5}', '#ffffff', max(.8, r * .018), .35 * strength), add=1)
        if mirror: self.svg(blur(f'<ellipse cx="{x}" cy="{mirror}" rx="{r*.16}" ry="{r*1.2}" fill="{colour}" opacity="{.5*strength}"/>', r * .09), add=.7)
        return self.svg(f'<circle cx="{x}" cy="{y}" r="{max(1.2, r*.07):.1f}" fill="#fff"/>')

    def ice(self, horizon, colour='#8fd0ea', shade='#0a1420', mirror=.35, cracks=(), strength=.5):
        """The sheet on which everything stands: it shows the sky again, darker, and it breaks along bright lines."""
        h = H - horizon
        up = self.p[horizon - min(h, horizon):horizon][::-1]
        up = np.concatenate([up, np.repeat(up[-1:], h - len(up), 0)]) if len(up) < h else up
        up = np.stack([gaussian_filter(up[..., k], (9, 2)) for k in range(3)], 2)
        fade = np.linspace(1, .45, h)[:, None, None]
        self.p[horizon:] = up * mirror * fade + rgb(shade) * (1 - mirror * .6)
        self.svg(fill(f'M0 {horizon} H{W} V{horizon+1.6} H0Z', colour, .35))
        for x, z, n, reach in cracks: self.crack(horizon, x, z, n, reach, colour, strength)
        return self

    def crack(self, horizon, x, z, n, reach, colour, strength=.6):
        """x: on the screen, z: depth (1 near, 6 far), n rays."""
        at = lambda px, pz: (x + px * 420 / pz, horizon + 250 / pz)
        s = ''
        for i in range(n):
            a, px, pz = i * 2 * math.pi / n + self.random.random() * .5, 0., float(z)
            for k in range(16):
                a += (self.random.random() - .5) * 1.25
                step = reach * (.5 + self.random.random()) / 16
                qx, qz = px + math.cos(a) * step, max(.62, pz + math.sin(a) * step * 1.4)
                (x0, y0), (x1, y1) = at(px, pz), at(qx, qz)
                s += line(f'M{x0:.1f} {y0:.1f} L{x1:.1f} {y1:.1f}', colour, max(.5, 4.5 / pz * (1 - k / 18)), strength)
                if self.random.random() < .25:
                    b = a + (1 if self.random.random() < .5 else -1) * .9
                    x2, y2 = at(qx + math.cos(b) * step * 1.6, max(.6, qz + math.sin(b) * step))
                    s += line(f'M{x1:.1f} {y1:.1f} L{x2:.1f} {y2:.1f}', colour, max(.4, 2 / pz), strength * .7)
                px, pz = qx, qz
        return self.svg(s, soft=5, add=.5).svg(s)

    def figure(self, paint, x, y, scale, mood='calm'):
        import portraits
        portraits.SCENERY[0] = False; ground, portraits.ground = portraits.ground, lambda *a, **k: ''
        text = paint(mood)
        portraits.SCENERY[0] = True; portraits.ground = ground
        return self.svg(group(text, x, y, scale))

    def save(self, name, dark=.5):
        g = self.glow
        bloom = sum(np.stack([gaussian_filter(g[..., k], s) for k in range(3)], 2) * w for s, w in ((3, .5), (12, .45), (40, .5)))
        p = self.p + bloom
        x, y = np.linspace(-1, 1, W)[None], np.linspace(-1, 1, H)[:, None]
        p *= (1 - dark * np.clip((x * x * .55 + y * y * .6) - .25, 0, 1))[..., None]
        p += (np.random.default_rng(7).normal(0, 1, (H, W, 1)) * .008)
        p = np.where(p > .8, .8 + (1 - np.exp(-(p - .8) / .2)) * .2, p)          # bright parts bend instead of clipping
        os.makedirs(f'{IMAGES}/Levels/' + os.path.dirname(name), exist_ok=True)
        Image.fromarray((np.clip(p, 0, 1) * 255).astype(np.uint8)).save(f'{IMAGES}/Levels/{name}.jpg', quality=91, subsampling=0)


def rocks(p, places, look=STONE, haze=None, **more):
    for x, y, s, a in places: p.ship('asteroid', x, y, s, a, a * .7, look, a, haze, 0, **more)


def mines(p, places, look=WATCH[:1] + (('#3a1014', '#7a1c24', '#d0383f', '#ffa09a'), '#ff5a62', '#ff5a62'), **more):
    for x, y, s in places: p.ship('mine', x, y, s, 10 + x, 10, look, 0, None, 0, **more).svg(glow(x, y - s * .12, s * .3, '#ff5a62', .7), add=.5)


def town(p, x0, y0, x1, y1, n, size, seed=4, haze=('#c98a4a', .12)):
    """Roped hulls in a street, with yellow windows and washing lines."""
    r, last = np.random.default_rng(seed), None
    for i in range(n):
        t = i / (n - 1)
        x, y = x0 + (x1 - x0) * t, y0 + (y1 - y0) * t + (r.random() - .5) * size * .25
        s = size * (.7 + .6 * r.random())
        kind = ['friendly_barge', 'enemy_porch_light', 'friendly_freeport', 'friendly_freighter', 'friendly_barge', 'enemy_transport_armed', 'enemy_porch_light'][int(r.random() * 7)]
        if last: p.svg(line(f'M{last[0]:.0f} {last[1]:.0f} Q{(x+last[0])/2:.0f} {max(y,last[1])+size*.16:.0f} {x:.0f} {y:.0f}', '#2a1d12', 1.6) + ''.join(fill(f'M{last[0]+(x-last[0])*u:.0f} {last[1]+(y-last[1])*u+size*.07:.0f} h5 v7 h-5Z', c) for u, c in ((.3, '#f4e3c0'), (.45, '#d8743c'), (.6, '#9fb8c4'))))
        p.ship(kind, x, y, round(s / 12) * 12, [70, 95, 110, 250, 285][int(r.random() * 5)], [4, 10][i % 2], MOORED, 0, haze, 0, mirror=.25)
        last = (x, y - size * .12)


# --- the campaign ------------------------------------------------------------------------------------------------------------
def e0m0():
    p = Picture((0, '#0b1524'), (.35, '#243c55'), (.6, '#a8714e'), (.68, '#ffc887'), (1, '#1a2230'), seed=3).stars(160, 300)
    p.gas('#3f2f3c', 330, .55, .55, 3).gas('#ffb070', 240, .42, .35, 4, where=(880, 420, 480, 130)).svg(glow(930, 452, 420, '#ffd39a', .75), add=.8)
    p.ice(470, '#ffe0b8', '#101a26', .5, [(900, 3.2, 9, 3.4), (470, 1.3, 8, 2.2)], .45)
    town(p, 600, 430, 1290, 420, 13, 170, 6)
    town(p, 660, 462, 1270, 462, 9, 230, 4, ('#c98a4a', 0))
    for x, y in ((660, 330), (790, 296), (900, 276), (1010, 300), (1120, 270), (1216, 316)): p.svg(line(f'M{x} {y-18} L{x+14} {y} L{x} {y+18} L{x-14} {y}Z', '#ff5a62', 3.2) + line(f'M{x} {y+24} V{y+92}', '#ff5a62', 1.4, .6) + f'<circle cx="{x}" cy="{y}" r="3" fill="#ff5a62"/>')
    for x, y, s in ((700, 500, 66), (900, 510, 80), (1130, 504, 72)): p.ship('enemy_jammer', x, y, s, 20, 14, MOORED, 0, None, 0).lamp(x, y - s * .1, s * .5)
    p.ship('friendly_flagship', 300, 552, 860, 33, 16, WATCH, 0, None, 1.1, mirror=.2).ship('friendly_carrier', 70, 396, 250, 46, 9, WATCH, 0, ('#a8714e', .2)).save('Missions/e0m0/mission')


def e0m1():
    p = Picture((0, '#05080d'), (.5, '#0e1d26'), (.66, '#24434a'), (1, '#05090d'), seed=8).stars(320, 470).gas('#0c2e2a', 380, .5, .6, 2.6)
    p.ice(480, '#bfe8e0', '#060c11', .4, [(905, 2.3, 7, 1.6)], .22)
    p.ship('friendly_freighter', 1080, 420, 330, 262, 6, MOORED, 0, ('#24434a', .25), .8, mirror=.25)
    p.lamp(852, 472, 110, mirror=570)
    p.ship('escape_pod', 850, 500, 96, 50, 10, BLIND, 0, None, 0)
    rocks(p, [(300, 560, 640, 30), (90, 300, 260, 80)], BLIND)
    return p.ship('player_talon', 420, 300, 330, 62, 10, FEET, -4, None, .25).ship('frigate', 216, 196, 210, 60, 8, FEET, 3, ('#0e1d26', .3), .2).save('Missions/e0m1/mission')


def e0m2():
    p = Picture((0, '#0d1a14'), (.5, '#2f4a2c'), (.72, '#8f9a4c'), (1, '#12180f'), seed=12).gas('#1c2f1e', 360, .62, .8, 2.4).gas('#c4c86a', 260, .42, .5, 3.4, where=(860, 420, 520, 210))
    p.ship('friendly_freighter', 1010, 280, 560, 118, -8, BLIND, 27, ('#4a5c30', .3), 0).ship('wreck_9', 640, 220, 240, 70, 5, BLIND, -34, ('#5d6e3a', .5), 0).ship('wreck_5', 800, 170, 150, 40, 5, BLIND, 50, ('#5d6e3a', .55), 0)
    p.gas('#a9b45c', 300, .46, .5, 4, where=(760, 470, 700, 120))
    for x, y, s in ((1030, 470, 170), (1180, 420, 130), (900, 560, 220), (1216, 560, 190)): p.ship('basic_drone', x, y, s, 235, 16, WATCH[:3] + ('#ff5a62',), 0, ('#5d6e3a', .12), 0)
    p.ship('player_talon', 470, 486, 480, 58, 14, FEET, -9, None, .9)
    return p.gas('#26361f', 300, .5, .85, 3, where=(500, 760, 900, 130)).save('Missions/e0m2/mission')


def e1m1():
    p = Picture((0, '#16212c'), (.45, '#4a6170'), (.64, '#b9c9cd'), (1, '#1c2831'), seed=21).stars(90, 260).gas('#33475a', 360, .52, .55, 3.4).gas('#dfe6e2', 240, .4, .4, 4.4, where=(820, 440, 520, 90))
    p.ice(468, '#e8f6fa', '#1a2731', .5, [(700, 2.2, 6, 1.6)], .3)
    for x, y, s, a, h in ((1120, 300, 560, 205, .1), (890, 372, 270, 215, .45), (742, 404, 170, 198, .62), (646, 424, 110, 210, .74)):
        p.ship('enemy_platform_gun', x, y + s * .3, s * 1.25, a, 5, WATCH, 0, ('#9db2bb', h), 0, mirror=.25).ship('turret', x, y + s * .12, s * .72, a, 6, WATCH, 0, ('#9db2bb', h), 0)
    p.ship('shuttle', 420, 500, 200, 70, 12, OURS, 0, None, .6, mirror=.3).lamp(432, 476, 80, mirror=560)
    return p.save('Missions/e1m1/mission')


def e1m2():
    p = Picture((0, '#240d10'), (.5, '#7a2a18'), (.8, '#d8702a'), (1, '#3a130e'), seed=5)
    p.svg(glow(1130, 170, 900, '#ff9a3a', .9) + glow(1130, 170, 480, '#ffe0a0', 1), add=.8).svg('<circle cx="1130" cy="170" r="190" fill="#fff3d0"/>')
    at = lambda a, r: f'{1130+math.cos(a)*r:.0f} {170+math.sin(a)*r:.0f}'
    tongues = ''.join(fill(f'M{at(a-w, 180)} Q{at(a-w*.3, r*.72)} {at(a+bend, r)} Q{at(a+w*.7, r*.6)} {at(a+w, 180)}Z', c) for a, w, r, bend, c in ((2.72, .34, 640, .34, '#ff9a3c'), (2.7, .22, 520, .3, '#ffc870'), (2.68, .13, 400, .24, '#fff0c4'), (2.02, .22, 420, -.26, '#ff9a3c'), (2.02, .13, 330, -.2, '#ffd68a'), (3.4, .2, 380, .22, '#ffa850'), (1.4, .2, 360, -.2, '#ffa850')))
    p.svg(tongues, soft=20, add=.6).svg(tongues, soft=1.5).svg('<circle cx="1130" cy="170" r="196" fill="#fff3d0"/>', soft=1)
    p.gas('#ffb45a', 300, .4, .5, 3, where=(760, 300, 700, 260)).gas('#3a130e', 340, .45, .6, 3, where=(300, 620, 900, 220))
    rocks(p, [(600, 250, 150, 20), (880, 500, 250, 60), (1180, 600, 360, 120), (420, 170, 90, 200)], (('#1c0d0e', '#4a2018', '#b0582c', '#ffd090'),) * 2 + ('#000000', '#000000'))
    mines(p, ((690, 470, 110), (560, 380, 66), (1000, 350, 76), (770, 606, 160)), (('#1c0d0e', '#4a2018', '#b0582c', '#ffd090'),) * 2 + ('#ff8a6a', '#ff8a6a'))
    p.ship('player_orca', 300, 500, 560, 64, 14, (('#1c1216', '#46302c', '#b8845c', '#fff0c8'),) + OURS[1:], -5, None, .9)
    return p.ship('escape_pod', 790, 424, 90, 40, 10, MOORED, 8, None, 0).lamp(792, 396, 86).save('Missions/e1m2/mission')


def e1m3():
    p = Picture((0, '#070b12'), (.46, '#1a2c3e'), (.61, '#5b7d92'), (1, '#060a10'), seed=31).stars(260, 330).gas('#122233', 360, .5, .6, 3)
    p.ice(440, '#d6f0fa', '#070d14', .5, [(860, 1.8, 11, 3.6)], .5)
    r, s = np.random.default_rng(2), ''
    for _ in range(1500):                               # the lamps under the ice
        z = .42 + r.random() ** 1.6 * 7
        x, y = 640 + (r.random() - .5) * 2600 / z, 440 + 150 / z
        s += f'<circle cx="{x:.1f}" cy="{y:.1f}" r="{max(.5, 1.7/z**.8):.1f}" fill="#fff" opacity="{.35+.6*r.random():.2f}"/>'
    p.svg(s, soft=3, add=1.1).svg(s)
    p.ship('enemy_drone_carrier', 850, 366, 960, 222, 3, WHITE, 0, None, 0, mirror=.28, near=2.6)
    return p.svg(glow(585, 366, 130, '#ff4d55', .8), add=1).svg('<circle cx="585" cy="366" r="6" fill="#ffe0dc"/>').ship('player_orca', 236, 520, 190, 52, 14, OURS, 0, None, .5, mirror=.3).save('Missions/e1m3/mission')


def e1m4():
    p = Picture((0, '#141b33'), (.42, '#4a4a72'), (.62, '#d88a6a'), (1, '#161a2a'), seed=41).stars(160, 300).gas('#2c3058', 340, .55, .55, 3.4).gas('#ffb48a', 220, .42, .4, 5, where=(760, 430, 620, 90))
    p.ice(470, '#ffd8c0', '#141a2a', .52, [(620, 2, 7, 2)], .3)
    for i, (x, s) in enumerate(((1240, 190), (1110, 170), (1000, 140), (905, 116), (830, 92), (770, 70))): p.ship(['friendly_barge', 'enemy_porch_light', 'friendly_freighter'][i % 3], x, 452 - i * 1.5, s, 70, 6, MOORED, 0, ('#d88a6a', .08 + i * .07), .7, mirror=.3)
    for x, y, h, c in ((560, 420, 230, '#ffb638'), (770, 410, 400, '#74d2f6'), (1090, 390, 760, '#ff5a62')): p.ship('zone_buoy', x, y, h, 30, 6, WATCH[:1] + ((mix(c, '#000000', .75), mix(c, '#000000', .4), c, mix(c, '#ffffff', .5)), c, c), 0, ('#4a4a72', .2 if h < 300 else .05), 0, mirror=.3).lamp(x, y - h * .33, h * .15, c)
    return p.ship('player_orca', 250, 540, 540, 50, 14, OURS, 0, None, 1, mirror=.25).save('Missions/e1m4/mission')


def e1m5():
    p = Picture((0, '#0a1220'), (.5, '#1e3a56'), (.66, '#7fb2cc'), (1, '#0a1420'), seed=51).stars(220, 360).gas('#14273c', 340, .55, .6, 3)
    p.ice(476, '#d6f0fa', '#0a1520', .55, [(480, 1.8, 6, 1.6)], .25)
    p.ship('friendly_lamphouse', 960, 340, 980, 20, 9, WATCH, 0, ('#7fb2cc', .3), 0, mirror=.35)
    p.svg(''.join(f'<rect x="{700+i*34}" y="{468-(i%3)*3}" width="3" height="5" fill="#dff4ff"/>' for i in range(17)), add=1)
    for x, y, s, a in ((120, 250, 420, 62), (40, 470, 340, 58), (300, 150, 230, 64)): p.ship('enemy_special_snuffer', x, y, s, a, 8, BLIND, 0, None, 0)
    p.ship('enemy_vip', 640, 522, 200, 74, 12, WATCH, 0, None, .7, mirror=.3).lamp(648, 500, 66, mirror=568)
    return p.save('Missions/e1m5/mission')


def e1m6():
    p = Picture((0, '#05080e'), (.46, '#0f1e2e'), (.6, '#2c4a5e'), (1, '#04070c'), seed=61).stars(420, 400).gas('#0c1826', 360, .5, .6, 3)
    p.ice(452, '#cfeaf6', '#060b12', .5, [(740, 1.7, 8, 2)], .25)
    for x, y, s, a in ((1180, 426, 290, 258), (1060, 436, 150, 262), (420, 438, 110, 80), (340, 442, 70, 84)): p.ship('enemy_porch_light', x, y, s, a, 5, MOORED, 0, ('#2c4a5e', .12), 0, mirror=.35).svg(glow(x - s * .3, y - s * .04, s * .4, '#ffc65a', .9), add=.9)
    p.ship('player_orca', 750, 470, 600, 78, 7, OURS, 0, None, 0, mirror=.3)
    return p.lamp(758, 362, 150, mirror=620).save('Missions/e1m6/mission')


def sk02():
    p = Picture((0, '#2a0f26'), (.5, '#8a3450'), (.8, '#f08a6a'), (1, '#2a0f1c'), seed=71).stars(140, 300).gas('#5a1c3c', 340, .55, .6, 2.6).gas('#ffb08a', 260, .4, .45, 3.4, where=(800, 330, 500, 200))
    ends = ((1090, 190), (1130, 540), (560, 200))
    p.svg(''.join(line(f'M800 380 Q{(800+x)/2} {(380+y)/2+44} {x} {y}', '#ffe0b0', 4) + line(f'M800 380 Q{(800+x)/2} {(380+y)/2+44} {x} {y}', '#5a1c2c', 4, 1, more='stroke-dasharray="3 12"') for x, y in ends))
    p.ship('enemy_smuggler', 800, 380, 270, 66, 18, FEET, 12, None, .3)
    for (x, y), a, s in zip(ends, (240, 300, 108), (390, 470, 300)): p.ship('enemy_serenade', x + 20, y, s, a, 16, ROSE, 0, None, .4)
    return p.ship('player_talon', 210, 540, 420, 52, 16, OURS, 0, None, .9).save('Missions/sk02/mission')


def sparks(x, y, n=90, reach=240, colour='#ffd08a', seed=1):
    r = np.random.default_rng(seed)
    return ''.join(line(f'M{x+math.cos(a)*d:.0f} {y+math.sin(a)*d+d*d/reach*.3:.0f} l{math.cos(a)*d*.14:.1f} {math.sin(a)*d*.14+3:.1f}', colour, 1 + 2 * r.random(), .9 - d / reach * .6) for a, d in zip(r.random(n) * 6.3, 12 + r.random(n) ** 1.7 * reach))


def sk03():
    p = Picture((0, '#1a1214'), (.55, '#5a2e20'), (.8, '#c4622c'), (1, '#1a0e0c'), seed=81).gas('#2c1814', 330, .55, .6, 2.4).svg(glow(800, 420, 520, '#ff8b42', .8), add=.8)
    for x in range(380, 1400, 128): p.svg(lit(f'M{x} 730 C{x-70} 480 {x-30} 220 {x+150} 30 L{x+178} 46 C{x+16} 230 {x-20} 480 {x+44} 730Z', '#140c0c', '#2c1a16', '#8a4a2c', a=4, b=14))
    p.ship('friendly_freighter', 880, 330, 700, 76, 12, MOORED, 5, ('#5a2e20', .15), 0)
    p.svg(''.join(line(f'M{x} {y} Q{(x+u)/2} {(y+v)/2+50} {u} {v}', '#140c0c', 6) for x, y, u, v in ((700, 300, 470, 40), (1060, 330, 1270, 90), (820, 400, 640, 720), (1000, 420, 1130, 720))))
    p.ship('enemy_lancer_firebird', 430, 520, 560, 60, 14, (('#1a1012', '#4a2a24', '#b0683c', '#ffd8a0'), ('#5a1608', '#b83a14', '#ff7a2c', '#ffd08a'), '#ffd08a', '#ffb060'), 0, None, .7)
    return p.svg(glow(724, 402, 200, '#ffe0a0', 1) + line('M610 452 L724 402', '#fff0c8', 5) + sparks(724, 402, 150, 330), add=1).save('Missions/sk03/mission')


# --- hazards ----------------------------------------------------------------------------------------------------------------------------
def solar_flare():
    p = Picture((0, '#1c0a0c'), (1, '#6a1f10'), seed=91).svg(glow(1000, 980, 1150, '#ff7a2a', 1), add=.8)
    p.svg('<circle cx="1000" cy="1020" r="620" fill="#ffd27a"/><circle cx="1010" cy="1050" r="600" fill="#fff0c4"/>')
    arc = ''.join(line(f'M{a} {b} C{a-60} {b-h} {c+60} {d-h} {c} {d}', '#ffdf9a', w, .85) for a, b, c, d, h, w in ((640, 520, 980, 410, 330, 30), (700, 480, 930, 415, 220, 16), (1100, 410, 1290, 470, 190, 22), (560, 600, 760, 450, 150, 10)))
    return p.svg(arc, soft=16, add=.9).svg(arc, soft=1.2).gas('#ff9a4a', 240, .42, .5, 2, where=(820, 300, 420, 200), add=True).ship('player_orca', 330, 300, 420, 118, 6, (('#120a0c', '#2c1614', '#a0502a', '#ffe6b0'),) + OURS[1:], -8, None, .8, light=(.6, -.7, .2)).save('Hazards/solar_flare')


def toxic_spill():
    p = Picture((0, '#120f1e'), (.6, '#2f3a2a'), (1, '#5a7a1c'), seed=92).gas('#7fae2a', 300, .5, .6, 1.8, where=(860, 480, 560, 330)).gas('#c8f04a', 200, .44, .55, 1.6, where=(900, 500, 380, 230)).gas('#2a1c3c', 320, .45, .6, 2)
    drum = lambda x, y, s, t: group(lit('M-30 -44 Q0 -56 30 -44 V44 Q0 56 -30 44Z', '#1c2418', '#5a6a2c', '#e6f48a', a=7, b=32) + line('M-30 -16 Q0 -6 30 -16 M-30 18 Q0 28 30 18', '#10140c', 5) + fill('M0 -10 L9 6 A10 10 0 1 1 -9 6Z', '#10140c'), x, y, s, t)
    p.svg(drum(720, 420, 1.5, -24) + drum(930, 300, 1, 40) + drum(1090, 470, 2.2, 16) + drum(860, 590, 1.2, 80) + drum(600, 250, .7, 10) + ''.join(f'<circle cx="{x}" cy="{y}" r="{r}" fill="#e2ff7a" opacity=".75"/>' for x, y, r in ((780, 360, 9), (805, 335, 5), (1000, 380, 12), (1020, 350, 6), (940, 520, 10), (700, 520, 7), (1180, 350, 8))))
    return p.ship('enemy_freighter', 1010, 140, 420, 100, 8, BLIND, -22, ('#3c4a2c', .4), 0).save('Hazards/toxic_spill')


def fast_asteroids():
    p = Picture((0, '#0c1420'), (1, '#3c4c60'), seed=93).stars(160).gas('#1e2c40', 340, .5, .6, 2)
    near = [(1010, 470, 900, 70), (620, 170, 170, 20), (410, 330, 110, 230), (760, 90, 74, 40), (330, 620, 210, 300), (520, 560, 70, 10), (230, 150, 60, 90)]
    for x, y, s, a in sorted(near, key=lambda r: r[2]):
        l, w = s * 1.9, s * .27
        if s < 400: p.svg(fill(f'M{x+w*.4:.0f} {y-w*.9:.0f} L{x-l:.0f} {y-l*.46:.0f} L{x-w*.4:.0f} {y+w*.9:.0f}Z', '#cfe2f0', .26), soft=6)
        rocks(p, [(x, y, s, a)], (('#1a1c22', '#3d434d', '#7d848c', '#d2d2cc'),) + STONE[1:])
        if s == 170: p.ship('player_talon', 640, 400, 380, 214, 20, OURS, 24, None, .9)
    return p.save('Hazards/fast_asteroids')


def em_storm():
    p = Picture((0, '#0d0a1c'), (.6, '#33285e'), (1, '#0d0a18'), seed=94).gas('#5a46a0', 320, .55, .6, 2.2).gas('#17112c', 300, .5, .8, 2.6)
    r = np.random.default_rng(11)
    def bolt(x, y, u, v, w):
        pts = [(x, y)] + [(x + (u - x) * t + (r.random() - .5) * 90, y + (v - y) * t + (r.random() - .5) * 40) for t in np.linspace(.1, .9, 9)] + [(u, v)]
        s = line('M' + ' L'.join(f'{a:.0f} {b:.0f}' for a, b in pts), '#e6d8ff', w)
        return s + (bolt(*pts[4], pts[4][0] + (r.random() - .5) * 420, pts[4][1] + 170, w * .5) + bolt(*pts[7], pts[7][0] + (r.random() - .5) * 300, pts[7][1] + 120, w * .4) if w > 3 else '')
    s = bolt(980, -10, 800, 470, 6) + bolt(620, -10, 560, 250, 3) + bolt(1240, 60, 1120, 560, 4)
    return p.svg(glow(900, 240, 560, '#a88aff', .7), add=.7).svg(s, soft=9, add=1.4).svg(s).ship('destroyer', 800, 520, 520, 112, 10, (('#120e20', '#2c2448', '#7a68b8', '#f0e6ff'),) * 2 + ('#120e20', '#2c2448'), 8, None, 0).save('Hazards/em_storm')


def minefield():
    p = Picture((0, '#0a1016'), (.55, '#24323c'), (1, '#0a0e12'), seed=95).stars(200, 400).gas('#16222c', 340, .5, .6, 3)
    p.ice(430, '#bcd6e2', '#0a1016', .45, [(820, 1.7, 6, 1.6)], .25)
    mines(p, [(x, y, q * 5) for x, y, q in ((560, 436, 7), (640, 442, 10), (760, 438, 8), (900, 442, 11), (1040, 438, 9), (1190, 442, 12), (700, 462, 18), (990, 466, 21), (1230, 486, 27), (540, 488, 25), (700, 560, 30))], mirror=.3)
    p.ship('player_orca', 480, 470, 330, 64, 12, OURS, 0, None, .3, mirror=.25)
    mines(p, [(1010, 420, 980)])
    return p.save('Hazards/minefield')


def gas_nebula():
    p = Picture((0, '#0a1c20'), (.6, '#1c5a5a'), (1, '#0c2020'), seed=96).gas('#2f8a80', 320, .55, .6, 1.8).gas('#8ae0c0', 240, .42, .5, 2.4, where=(820, 330, 480, 240)).gas('#0f3036', 300, .5, .75, 2.2)
    p.ship('destroyer', 930, 330, 460, 104, 4, BLIND, 14, ('#1c5a5a', .35), 0).ship('wreck_9', 620, 210, 170, 80, 4, BLIND, -20, ('#2f8a80', .5), 0)
    for x, y in ((1080, 350), (1110, 330), (1060, 318)): p.svg(glow(x, y, 70, '#ffe0a0', .6), add=.6)
    return p.gas('#6ac8ac', 260, .45, .55, 3.4, where=(760, 500, 700, 110)).ship('player_talon', 330, 440, 360, 62, 12, OURS, 4, ('#1c5a5a', .15), .8).save('Hazards/gas_nebula')


# --- Outlaws ------------------------------------------------------------------------------------------------------------------------------------
def tutorial():
    p = Picture((0, '#14283a'), (.4, '#4a8aa8'), (.6, '#ffe0b0'), (1, '#1a3242'), seed=101).stars(60, 200).gas('#74b4c8', 340, .5, .4, 3.6).svg(glow(860, 440, 460, '#fff0d0', .9) + '<circle cx="860" cy="440" r="64" fill="#fffaf0"/>', add=.7)
    p.ice(448, '#ffffff', '#1c3c4e', .6, [(560, 1.6, 9, 2)], .55)
    return p.ship('player_talon', 560, 330, 560, 60, 6, OURS, -12, None, 1.2, mirror=.35).save('Outlaws/tutorial')


def normal():
    p = Picture((0, '#0c1826'), (.42, '#2c5874'), (.6, '#a8dcf0'), (1, '#0e2434'), seed=102).stars(160, 300).gas('#1c3c54', 340, .5, .5, 3)
    p.ice(400, '#eafaff', '#12384e', .6, [(700, 1.3, 13, 3.4), (1080, 2.6, 8, 2), (330, 2.4, 7, 1.8)], .8)
    return p.ship('player_orca', 720, 380, 760, 58, 12, OURS, 0, None, 1, mirror=.35).save('Outlaws/normal')


def hard():
    p = Picture((0, '#050506'), (.45, '#1c0d10'), (.58, '#8a1c20'), (1, '#030304'), seed=103).stars(120, 300).gas('#2c0d10', 340, .5, .6, 3)
    p.ice(420, '#ff6a5a', '#050506', .75, [(640, 1.4, 10, 2.6)], .6)
    for x, y, s, a in ((930, 330, 640, 244), (1180, 372, 360, 250), (620, 372, 300, 236)): p.ship('enemy_condor_elite', x, y, s, a, 5, (('#0a0506', '#2a0e10', '#8a2426', '#ff9a80'),) * 2 + ('#ffb0a0', '#ff5a4a'), 0, None, 0, mirror=.35, light=(.5, .8, -.5))
    return p.ship('player_orca', 330, 560, 640, 22, 16, OURS, 0, None, .8, mirror=.2).save('Outlaws/hard')


def oneshot():
    p = Picture((0, '#020304'), (.6, '#070c12'), (1, '#020304'), seed=104).stars(70, 380)
    p.ice(500, '#bfd8e6', '#030508', .5, [(820, 1.8, 5, 1.3)], .16)
    return p.ship('player_talon', 800, 448, 640, 80, 7, (('#020304', '#0c1117', '#33404c', '#dfeaf0'),) * 2 + ('#0c1117', '#0c1117'), 0, None, 0, mirror=.3, light=(.2, .95, 0)).lamp(806, 338, 100, mirror=640).save('Outlaws/oneshot', .8)


# --- jobs: what generated missions are about ------------------------------------------------------------------------------------------------------
def elimination():
    p = Picture((0, '#0b1622'), (.44, '#31536b'), (.6, '#c8b089'), (1, '#101c28'), seed=121).stars(180, 300).gas('#22384c', 340, .52, .55, 3)
    p.ice(430, '#ffe9c8', '#101e2a', .5, [(930, 2, 9, 2.4), (470, 1.4, 8, 2.2)], .55)
    for x, y, s, a in ((1130, 380, 420, 246), (880, 402, 270, 238), (720, 416, 150, 232)): p.ship('enemy_raider', x, y, s, a, 8, FEET, 0, ('#31536b', .1 if s > 200 else .3), .8, mirror=.3)
    p.svg(''.join(line(f'M{x} {y} L{x+130} {y-34}', '#ffd9a0', 3) + glow(x, y, 34, '#ffd9a0', .9) for x, y in ((560, 420), (640, 372))), add=1)
    return p.ship('player_orca', 290, 500, 620, 52, 14, OURS, 0, None, 1, mirror=.25).save('Jobs/elimination')


def timed_elimination():
    p = Picture((0, '#1a1020'), (.46, '#5c3448'), (.62, '#e89a5a'), (1, '#20131c'), seed=122).stars(140, 280).gas('#3a1e34', 340, .55, .55, 3).svg(glow(960, 420, 420, '#ffc070', .8), add=.7)
    p.ice(452, '#ffd8a8', '#1c121a', .5, [(960, 2, 13, 3)], .7)
    p.ship('enemy_freighter', 960, 300, 620, 64, 8, MEWS, -10, None, 1.6, mirror=.35).svg(glow(950, 392, 230, '#ffe0a0', .7), add=.8)  # he is lifting already
    r = np.random.default_rng(5)
    p.svg(''.join(f'<rect x="{650+r.random()*260:.0f}" y="{320+r.random()*150:.0f}" width="{6+r.random()*8:.0f}" height="4" transform="rotate({r.random()*90:.0f} 780 390)" fill="#ffd66a"/>' for _ in range(26)))
    return p.ship('player_orca', 300, 520, 560, 58, 13, OURS, 0, None, 1.3, mirror=.25).save('Jobs/timed_elimination')


def zone_assault():
    p = Picture((0, '#08141c'), (.46, '#1d4a58'), (.6, '#8ed0cc'), (1, '#0a1a20'), seed=123).stars(160, 300).gas('#153844', 340, .5, .55, 3)
    p.ice(440, '#d6fff6', '#0b1e26', .5, [(700, 1.8, 8, 2.4)], .4)
    for x, y, h, c in ((1130, 404, 430, '#ff5a62'), (520, 414, 260, '#74d2f6'), (800, 380, 640, '#74d2f6')): p.ship('zone_buoy', x, y, h, 30, 6, WATCH[:1] + ((mix(c, '#000000', .75), mix(c, '#000000', .4), c, mix(c, '#ffffff', .5)), c, c), 0, None, 0, mirror=.3).lamp(x, y - h * .33, h * .17, c)
    for x, y, s, a in ((1190, 470, 260, 250), (1010, 458, 170, 244)): p.ship('enemy_msl_raider', x, y, s, a, 9, FEET, 0, None, .8, mirror=.3)
    return p.ship('player_orca', 300, 540, 540, 54, 14, OURS, 0, None, 1, mirror=.25).save('Jobs/zone_assault')


def base_defense():
    p = Picture((0, '#0a0e18'), (.48, '#2c3450'), (.62, '#c89a78'), (1, '#0e1220'), seed=124).stars(260, 340).gas('#20263c', 340, .52, .55, 3)
    p.ice(470, '#ffe4cc', '#0e1422', .5, [(640, 1.8, 7, 2)], .35)
    p.ship('friendly_lamphouse', 980, 330, 760, 40, 9, MOORED, 0, ('#2c3450', .08), 0, mirror=.35).lamp(980, 226, 130)
    for x, y, s, a in ((150, 300, 360, 66), (330, 392, 240, 62), (70, 420, 250, 60)): p.ship('enemy_raider', x, y, s, a, 8, BLIND, 0, None, .6)
    p.svg(''.join(line(f'M{x} {y} L{x+150} {y+16}', '#ff8a6a', 3) + glow(x + 150, y + 16, 30, '#ffb08a', .9) for x, y in ((420, 330), (470, 400))), add=1)
    return p.ship('player_orca', 640, 540, 440, 246, 14, OURS, 0, None, .6, mirror=.25).save('Jobs/base_defense')


def convoy_attack():
    p = Picture((0, '#0c1812'), (.46, '#2f5444'), (.62, '#d8d08a'), (1, '#101c16'), seed=125).stars(130, 280).gas('#204034', 340, .52, .55, 3)
    p.ice(436, '#f4ffd8', '#0f1e18', .5, [(860, 2, 6, 1.8)], .35)
    for i, (x, y, s) in enumerate(((1060, 366, 520), (780, 400, 300), (620, 416, 190), (530, 424, 120))): p.ship('enemy_freighter' if i != 1 else 'enemy_transport_armed', x, y, s, 250, 7, WATCH, 0, ('#8fa878', .05 + i * .14), .8, mirror=.3)
    mines(p, ((600, 540, 130), (800, 516, 90), (1000, 600, 190)), mirror=.25)
    return p.ship('player_talon', 200, 500, 430, 60, 12, OURS, 0, None, .2, mirror=.25).save('Jobs/convoy_attack')


def fetch():
    p = Picture((0, '#0c1018'), (.5, '#3c3a4c'), (.7, '#a8845c'), (1, '#12131c'), seed=126).stars(160, 320).gas('#2a2a3a', 340, .55, .6, 2.6).gas('#c89a6a', 240, .42, .4, 3.6, where=(860, 420, 560, 170))
    for name, x, y, s, a, t in (('wreck_5', 1120, 220, 420, 70, 30), ('wreck_9', 660, 210, 260, 100, -24), ('wreck_7', 1150, 560, 380, 30, 14), ('wreck_2', 640, 600, 260, 200, 50)): p.ship(name, x, y, s, a, 8, BLIND, t, ('#6a5c58', .3), 0)
    ring = ''.join(f'<circle cx="300" cy="480" r="{r}" fill="none" stroke="#74d2f6" stroke-width="{w}" opacity="{o}"/>' for r, w, o in ((300, 2, .35), (440, 3, .5), (600, 4, .7)))
    p.svg(ring, soft=5, add=.7).svg(ring).svg(glow(880, 390, 300, '#ff8b42', .8), add=.9)
    p.ship('wreck_8', 880, 400, 480, 60, 10, MOORED, -12, None, 0).svg(line('M880 200 l22 -34 h-44Z', '#ff8b42', 7), add=.9)
    return p.ship('player_orca', 290, 490, 500, 60, 14, OURS, 0, None, .5).save('Jobs/fetch')


def assassination():
    p = Picture((0, '#10081a'), (.48, '#3a2450'), (.64, '#b06a9a'), (1, '#140c1c'), seed=127).stars(220, 320).gas('#281838', 340, .54, .55, 3)
    p.ice(448, '#f4d8ff', '#140d1e', .5, [(840, 2, 7, 2)], .3)
    for x, y, s in ((560, 418, 240), (1190, 420, 300), (760, 386, 300), (1060, 376, 330), (530, 486, 330), (880, 460, 640)): p.ship('enemy_vip', x, y, s, 248, 8, FEET, 0, ('#3a2450', .4 - s / 1700), .5, mirror=.3)
    mark = ''.join(line(f'M{880+i*270} {446+j*44} V{446+j*90} H{880+i*270-i*46}', '#ff5a62', 6) for i in (-1, 1) for j in (-1, 1))  # one of six
    p.svg(mark, soft=8, add=1).svg(mark)
    return p.ship('player_talon', 230, 560, 460, 50, 14, OURS, 0, None, .8, mirror=.2).save('Jobs/assassination')


# --- bosses: the person and the ship ----------------------------------------------------------------------------------------------------------------
def boss_el_trio():
    import portraits
    p = Picture((0, '#2a0a18'), (1, '#8a2438'), seed=111)
    p.svg(''.join(lit(f'M{x} -10 Q{x+44} 330 {x-14} 730 H{x+70} Q{x+110} 330 {x+78} -10Z', '#3a0e1c', '#64182c', '#a83a48', a=5, b=34) for x in range(-60, 1340, 104)))
    beam = ''.join(fill(f'M{x} -20 L{u-170} 730 H{u+170}Z', '#ffe6b8', .16) for x, u in ((240, 320), (560, 560), (1050, 1000)))
    p.svg(beam, soft=8)
    for x, y, s in ((330, 250, 520), (150, 470, 330), (560, 490, 350)): p.ship('enemy_serenade', x, y, s, 300, 14, ROSE, 0, None, 0)
    return p.figure(portraits.mariachi, 640, -12, 1.43).save('Outlaws/Boss/el_trio')


def boss_firebird():
    import portraits
    p = Picture((0, '#1a0c0c'), (1, '#7a2410'), seed=112).svg(glow(470, 380, 700, '#ff7a2a', .8), add=.7)
    def wing(k):
        s = ''
        for i in range(11):
            a, r = math.radians(8 + i * 8.2), 560 - abs(i - 4) * 34
            x, y, nx, ny = 430 + k * math.cos(a) * r, 440 - math.sin(a) * r, math.sin(a) * 30, math.cos(a) * 30 * k
            bx, by = 430 + k * math.cos(a - .1) * r * .6, 440 - math.sin(a - .1) * r * .6
            s += fill(f'M430 440 Q{bx+nx:.0f} {by+ny:.0f} {x:.0f} {y:.0f} Q{bx-nx:.0f} {by-ny:.0f} 430 440Z', ['#b8300e', '#e8581c', '#ff7a2c', '#ffa24a', '#ffd68a'][i % 5], .8)
        return s
    p.svg(wing(1) + wing(-1), soft=14, add=.5).svg(wing(1) + wing(-1), soft=1.2)
    p.ship('enemy_lancer_firebird', 430, 430, 720, 328, 14, (('#180c0c', '#4a221a', '#b85c30', '#ffe0a8'), ('#5a1608', '#b83a14', '#ff7a2c', '#ffd08a'), '#ffd08a', '#ffb060'), 0, None, 0)
    return p.svg(sparks(430, 560, 160, 420), add=1).figure(portraits.firebird, 650, 0, 1.41).save('Outlaws/Boss/firebird')


def boss_barracuda():
    import portraits
    p = Picture((0, '#05090c'), (.6, '#12262a'), (1, '#04070a'), seed=113).stars(120, 300).gas('#0e2426', 340, .5, .6, 2)
    p.ship('enemy_barracuda', 400, 330, 1120, 322, 2, (('#06090c', '#142527', '#3d605c', '#c4e0d4'),) * 2 + ('#e8fff4', '#142527'), 0, None, 0, near=1.9, light=(.9, .3, -.2))
    return p.figure(portraits.barracuda, 640, -4, 1.42).lamp(640 + 420 * 1.42, 340 * 1.42 - 4, 130).save('Outlaws/Boss/barracuda', .6)


def boss_maxim():
    import portraits
    p = Picture((0, '#0e141e'), (.5, '#4a3a34'), (.66, '#e0a05a'), (1, '#1a1614'), seed=114).stars(180, 300).gas('#2c2830', 340, .5, .6, 3)
    p.ice(478, '#ffe0b0', '#171412', .5, [(420, 1.8, 6, 1.8)], .25)
    town(p, 40, 462, 700, 462, 8, 110, 9)
    p.ship('enemy_porch_light', 400, 400, 760, 300, 8, MOORED, 0, None, 0, mirror=.3)
    for x, y in ((110, 540), (210, 590), (330, 560)): p.lamp(x, y, 46)
    return p.figure(portraits.maxim, 650, 0, 1.41).save('Outlaws/Boss/maxim')


ALL = [e0m0, e0m1, e0m2, e1m1, e1m2, e1m3, e1m4, e1m5, e1m6, sk02, sk03, solar_flare, toxic_spill, fast_asteroids, em_storm, minefield, gas_nebula, tutorial, normal, hard, oneshot, elimination, timed_elimination, zone_assault, base_defense, convoy_attack, fetch, assassination, boss_el_trio, boss_firebird, boss_barracuda, boss_maxim]


def one(name):
    globals()[name]()
    return name


def build(only=()):
    from concurrent.futures import ProcessPoolExecutor
    with ProcessPoolExecutor(3) as pool:
        for name in pool.map(one, [f.__name__ for f in ALL if not only or f.__name__ in only]): print(name, end=' ', flush=True)
    print()


if __name__ == '__main__': build(sys.argv[1:])
