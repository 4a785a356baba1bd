"""Paints the game's own ship models in four flat tones, so that they look cut from paper and stand next to drawn shapes."""
import functools, json, math, os, struct
import numpy as np

MODELS = '../../resources/Models'


@functools.lru_cache(None)
def load(names):
    """The first of several names (a | b | c) that exists."""
    b = open(next(f for n in names.split('|') if os.path.exists(f := f'{MODELS}/{n}.glb')), 'rb').read()
    n = struct.unpack_from('<I', b, 12)[0]
    j, data = json.loads(b[20:20 + n]), b[28 + n:]
    def view(i):
        a = j['accessors'][i]
        v = j['bufferViews'][a['bufferView']]
        kind, width = {5123: ('<u2', 2), 5125: ('<u4', 4), 5126: ('<f4', 4), 5121: ('u1', 1)}[a['componentType']], {'SCALAR': 1, 'VEC2': 2, 'VEC3': 3, 'VEC4': 4}[a['type']]
        return np.frombuffer(data, kind[0], a['count'] * width, v.get('byteOffset', 0) + a.get('byteOffset', 0)).reshape(-1, width).astype(np.float32)
    points, colours, kinds, faces, sockets, base = [], [], [], [], {}, 0
    def walk(i, parent):
        nonlocal base
        node = j['nodes'][i]
        m = np.eye(4)
        if 'rotation' in node:
            x, y, z, w = node['rotation']
            m[:3, :3] = [[1 - 2 * (y * y + z * z), 2 * (x * y - z * w), 2 * (x * z + y * w)], [2 * (x * y + z * w), 1 - 2 * (x * x + z * z), 2 * (y * z - x * w)], [2 * (x * z - y * w), 2 * (y * z + x * w), 1 - 2 * (x * x + y * y)]]
        m[:3, :3] *= np.array(node.get('scale', (1, 1, 1)))
        m[:3, 3] = node.get('translation', (0, 0, 0))
        m = parent @ m
        if 'mesh' in node:
            for p in j['meshes'][node['mesh']]['primitives']:
                at = view(p['attributes']['POSITION']) @ m[:3, :3].T + m[:3, 3]
                points.append(at)
                colours.append(view(p['attributes']['COLOR_0'])[:, :3] / 65535 if 'COLOR_0' in p['attributes'] else np.ones((len(at), 3)))
                f = view(p['indices']).astype(int).reshape(-1, 3) + base
                faces.append(f); kinds.extend([j['materials'][p['material']]['name']] * len(f)); base += len(at)
        else: sockets[node.get('name', str(i))] = (m[:3, 3], m[:3, 2])
        for c in node.get('children', ()): walk(c, m)
    for root in j['scenes'][0]['nodes']: walk(root, np.eye(4))
    return np.concatenate(points), np.concatenate(colours), np.array(kinds), np.concatenate(faces), sockets


def rgb(h): return np.array([int(h[i:i + 2], 16) for i in (1, 3, 5)]) / 255


@functools.lru_cache(None)
def paint(name, size, yaw, pitch, roll, hull, accent, window, engine, light=(.8, .45, .1), near=3.2):
    """Returns RGBA (premultiplied), glowing RGB, and engines as (x, y, dx, dy, size). yaw 0 shows the stern, 90 the bow to the right."""
    points, colours, kinds, faces, sockets = load(name)
    low, high = points.min(0), points.max(0)
    centre, radius = (low + high) / 2, np.linalg.norm(high - low) / 2
    a, b, c = (math.radians(x) for x in (yaw, pitch, roll))
    turn = np.array([[math.cos(a), 0, math.sin(a)], [0, 1, 0], [-math.sin(a), 0, math.cos(a)]])     # about y
    tip = np.array([[1, 0, 0], [0, math.cos(b), math.sin(b)], [0, -math.sin(b), math.cos(b)]])      # nod: pitch > 0 looks from above
    lean = np.array([[math.cos(c), -math.sin(c), 0], [math.sin(c), math.cos(c), 0], [0, 0, 1]])
    m = lean @ tip @ turn
    over = 2
    n = size * over
    def project(p):
        v = ((p - centre) / radius) @ m.T                      # x right, y up, z into the picture (the bow at yaw 0)
        k = near / (near + v[:, 2])
        return np.stack([n / 2 + v[:, 0] * k * n * .47, n / 2 - v[:, 1] * k * n * .47, v[:, 2]], 1)
    s = project(points)
    t, w = s[faces], points[faces]
    normal = np.cross(w[:, 1] - w[:, 0], w[:, 2] - w[:, 0]); normal /= np.linalg.norm(normal, axis=1, keepdims=True) + 1e-9
    normal = normal @ m.T
    sun = np.array([light[0], light[1], -light[2]]); sun = sun / np.linalg.norm(sun)
    lit = normal @ sun
    tone = np.digitize(lit, (.02, .38, .74))
    shade = colours[faces].mean((1, 2))
    ramps = {'accent': [rgb(x) for x in accent], 'hull': [rgb(x) for x in hull]}
    ramps['rock'] = ramps['hull']; ramps['patch'] = [x * .86 for x in ramps['hull']]; ramps['dark_metal'] = [x * .45 for x in ramps['hull']]
    out, glow, depth = np.zeros((n, n, 4), np.float32), np.zeros((n, n, 3), np.float32), np.full((n, n), 1e9, np.float32)
    area = (t[:, 1, 0] - t[:, 0, 0]) * (t[:, 2, 1] - t[:, 0, 1]) - (t[:, 2, 0] - t[:, 0, 0]) * (t[:, 1, 1] - t[:, 0, 1])
    for i in np.nonzero(np.abs(area) > .3)[0]:
        x0, y0 = np.floor(t[i, :, :2].min(0)).astype(int); x1, y1 = np.ceil(t[i, :, :2].max(0)).astype(int) + 1
        x0, y0, x1, y1 = max(x0, 0), max(y0, 0), min(x1, n), min(y1, n)
        if x0 >= x1 or y0 >= y1: continue
        px, py = np.arange(x0, x1) + .5, (np.arange(y0, y1) + .5)[:, None]
        (ax, ay, az), (bx, by, bz), (cx, cy, cz) = t[i]
        u = ((bx - px) * (cy - py) - (cx - px) * (by - py)) / area[i]
        v = ((cx - px) * (ay - py) - (ax - px) * (cy - py)) / area[i]
        q = 1 - u - v
        z = u * az + v * bz + q * cz
        hit = (u >= 0) & (v >= 0) & (q >= 0) & (z < depth[y0:y1, x0:x1])
        if not hit.any(): continue
        depth[y0:y1, x0:x1][hit] = z[hit]
        kind = kinds[i]
        if kind.startswith('emissive'):
            colour = rgb({'emissive_engine': engine, 'emissive_lamp': '#ffffff'}.get(kind, window))
            glow[y0:y1, x0:x1][hit] = colour
        else:
            colour = ramps.get(kind, ramps['hull'])[tone[i]] * (.62 + .38 * min(1, round(shade[i] * 5) / 5 * 1.15))
            glow[y0:y1, x0:x1][hit] = 0
        out[y0:y1, x0:x1][hit] = (*colour, 1)
    half = lambda p: p.reshape(size, over, size, over, -1).mean((1, 3))
    jets = []
    for key, (at, way) in sockets.items():
        if key.startswith('engine'):
            p = project(np.array([at, at + way * radius * .5])) / over
            jets.append((p[0, 0], p[0, 1], p[1, 0] - p[0, 0], p[1, 1] - p[0, 1], size * .02))
    return half(out), half(glow), jets
