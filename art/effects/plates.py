#!/usr/bin/env python3
"""Makes the torn plates of armour that fly off a ship: resources/Models/plate_1.glb to plate_3.glb.

Each is a bent piece, 1 unit of the game from its middle to its edge, so that effects can give it any size. Its rim is made
of "emissive_glow": it leaves the ship white-hot, and the effect lets it cool."""
import json
import math
import random
import struct
from pathlib import Path

METRES = 2.5  # for one unit of the game
MODELS = Path(__file__).parents[2] / "resources" / "Models"
MATERIALS = {
    "hull": {"baseColorFactor": [0.46, 0.49, 0.53, 1], "metallicFactor": 0.3, "roughnessFactor": 0.5},
    "dark_metal": {"baseColorFactor": [0.08, 0.09, 0.11, 1], "metallicFactor": 0.6, "roughnessFactor": 0.42},
    "emissive_glow": {"baseColorFactor": [0.05, 0.045, 0.04, 1], "metallicFactor": 0.3, "roughnessFactor": 0.6},
}


def plate(number):
    """Triangles by material: a list of (three corners, shade)."""
    rng = random.Random(number * 31 + 5)
    long = 1.7 if number == 2 else 1.0
    edge = []
    for i in range(7):
        angle, far = 2 * math.pi * (i + rng.uniform(-0.25, 0.25)) / 7, rng.uniform(0.55, 1.1)
        edge.append((math.cos(angle) * far * long, rng.uniform(-0.16, 0.16), math.sin(angle) * far))
    at = lambda p, share, lift: (p[0] * share, 0.14 * (1 - share) + p[1] * share + lift, p[2] * share)
    faces = {name: [] for name in MATERIALS}
    for i, a in enumerate(edge):
        b = edge[(i + 1) % len(edge)]
        shade = rng.uniform(0.75, 1)
        for lift, flip, name in ((0.06, False, "hull"), (-0.06, True, "dark_metal")):
            ring = [at(p, share, lift) for share in (0.8, 1) for p in (a, b)]
            middle = at(a, 0, lift)
            for corners, material in (((middle, ring[1], ring[0]), name), ((ring[0], ring[1], ring[3]), "emissive_glow"),
                                      ((ring[0], ring[3], ring[2]), "emissive_glow")):
                faces[material].append((corners[::-1] if flip else corners, shade))
        top, bottom = [at(p, 1, 0.06) for p in (a, b)], [at(p, 1, -0.06) for p in (a, b)]
        faces["emissive_glow"] += [((top[0], top[1], bottom[1]), 1), ((top[0], bottom[1], bottom[0]), 1)]
    return faces


def normal(a, b, c):
    u, v = [b[i] - a[i] for i in range(3)], [c[i] - a[i] for i in range(3)]
    n = [u[1] * v[2] - u[2] * v[1], u[2] * v[0] - u[0] * v[2], u[0] * v[1] - u[1] * v[0]]
    size = math.sqrt(sum(x * x for x in n)) or 1
    return [x / size for x in n]


def write(path, faces):
    data, views, accessors, primitives = b"", [], [], []

    def add(values, form, component, kind, count, **more):
        nonlocal data
        data += b"\0" * (-len(data) % 4)
        views.append({"buffer": 0, "byteOffset": len(data), "byteLength": struct.calcsize(form) * len(values)})
        data += b"".join(struct.pack(form, v) for v in values)
        accessors.append({"bufferView": len(views) - 1, "componentType": component, "type": kind, "count": count, **more})
        return len(accessors) - 1

    for material, triangles in enumerate(faces.values()):
        points = [[x * METRES for x in corner] for corners, _ in triangles for corner in corners]
        normals = [normal(*corners) for corners, _ in triangles for _ in range(3)]
        shades = [round(shade * 65535) for _, shade in triangles for _ in range(3)]
        flat = lambda rows: [x for row in rows for x in row]
        limits = {"min": [min(c) for c in zip(*points)], "max": [max(c) for c in zip(*points)]}
        primitives.append({
            "material": material,
            "attributes": {"POSITION": add(flat(points), "<f", 5126, "VEC3", len(points), **limits),
                           "NORMAL": add(flat(normals), "<f", 5126, "VEC3", len(points)),
                           "COLOR_0": add(flat([s, s, s, 65535] for s in shades), "<H", 5123, "VEC4", len(points), normalized=True)},
            "indices": add(range(len(points)), "<H", 5123, "SCALAR", len(points))})
    data += b"\0" * (-len(data) % 4)
    text = json.dumps({
        "asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"name": "plate", "mesh": 0}],
        "meshes": [{"primitives": primitives}], "materials": [{"name": name, "pbrMetallicRoughness": look} for name, look in MATERIALS.items()],
        "accessors": accessors, "bufferViews": views, "buffers": [{"byteLength": len(data)}]}, separators=(",", ":")).encode()
    text += b" " * (-len(text) % 4)
    path.write_bytes(struct.pack("<4sII", b"glTF", 2, 28 + len(text) + len(data)) + struct.pack("<I4s", len(text), b"JSON") + text
                     + struct.pack("<I4s", len(data), b"BIN\0") + data)


for number in (1, 2, 3):
    write(MODELS / f"plate_{number}.glb", plate(number))
