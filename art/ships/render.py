"""Pictures of the models, with Blender's own renderer (no display needed).

  python3 render.py above  out.png 1600x900 name ... / name ...     from above, at true relative size; / starts a row,
                                                                    and words in capitals are a heading for what follows
  python3 render.py battle out.png 1600x900 name ... / name ...     the same as the battle shows them, from behind and above
  python3 render.py hangar out.png 1200x700 name                    as the hangar shows it; also: behind, side, front

QA=1 paints back faces magenta: the game would not draw them. SAMPLES=64 makes a finer picture."""
import json
import math
import os
import subprocess
import sys

HERE = os.path.dirname(os.path.abspath(__file__))
ANGLES = dict(hangar=(146, 22), behind=(22, 36), side=(90, 10), front=(195, 16))    # round the ship from its stern, up
TILTS = dict(above=0, battle=45)
SAMPLES = int(os.environ.get('SAMPLES', 24))
GAP = 14        # metres between ships

if 'bpy' in sys.modules:
    import bpy
    import numpy
    from mathutils import Matrix, Vector
    sys.path.insert(0, HERE)
    from build import MODELS, mounts_by_name
    numpy.bool = bool       # Blender 3.4's importer wants a numpy older than Debian's


def load(path):
    known = set(bpy.data.objects)
    bpy.ops.import_scene.gltf(filepath=path)
    return [thing for thing in bpy.data.objects if thing not in known]


def place(name, x=0, y=0):
    """a ship with its guns on their mounts and interceptors on its deck"""
    ship = load(f'{MODELS}/{name}.glb')
    next(thing for thing in ship if not thing.parent).location = x, y, 0
    bpy.context.view_layer.update()
    sockets = {thing.name.partition('.')[0]: thing.matrix_world.copy() for thing in ship if thing.type == 'EMPTY'}
    paint = {material.name.partition('.')[0]: material for thing in ship if thing.type == 'MESH' for material in thing.data.materials}
    guests = {f'turret_{i + 1}': f'turret_{gun}' for i, gun in enumerate(guns_of(name))}
    guests.update((socket, 'interceptor') for socket in sockets if socket.startswith('deck_'))
    for kind in sorted(set(guests.values())):
        if not os.path.exists(f'{MODELS}/{kind}.glb'): continue
        parts = load(f'{MODELS}/{kind}.glb')
        for socket, wanted in guests.items():
            if wanted == kind and socket in sockets: put(parts, sockets[socket], paint)
        for part in parts: bpy.data.objects.remove(part)


def ships():
    """every record of the three ship lists"""
    for file in 'defaultShips', 'enemyShips', 'friendlyShips':
        with open(f'{HERE}/../../resources/Defaults/{file}.json') as source: yield from json.load(source)['ships']


def guns_of(name):
    record = next((ship for ship in ships() if ship['id'] == name), {})
    return [gun['prefabName'].partition('_turret_')[2] for gun in record.get('turretLoadout', ())]


def put(parts, frame, paint):
    """a copy of a gun or a craft, in the colours of its ship"""
    for part in parts:
        if part.type != 'MESH': continue
        mesh = part.data.copy()
        for i, material in enumerate(mesh.materials): mesh.materials[i] = paint.get(material.name.partition('.')[0], material)
        add(bpy.data.objects.new(part.name, mesh)).matrix_world = frame @ part.matrix_world


def add(thing):
    bpy.context.scene.collection.objects.link(thing)
    return thing


def title(text, x, y, size=3.4, colour=(.50, .62, .74), align='CENTER'):
    curve = bpy.data.curves.new('title', 'FONT')
    curve.body, curve.size, curve.align_x = text, size, align
    paint = bpy.data.materials.new('title')
    paint.use_nodes = True
    glow = paint.node_tree.nodes.new('ShaderNodeEmission')
    glow.inputs[0].default_value = *colour, 1
    paint.node_tree.links.new(glow.outputs[0], paint.node_tree.nodes['Material Output'].inputs[0])
    curve.materials.append(paint)
    text = add(bpy.data.objects.new('title', curve))
    text.location, text.rotation_euler = (x, y, 0), (0, 0, math.pi)


def rows_from_above(names):
    """lines the ships up, bow upwards; returns how wide and high the whole is. The camera stands on its head, because a
    ship's bow is at Blender's -y"""
    sizes, y, widest = mounts_by_name(), 0, 0
    for row in ' '.join(names).split(' / '):
        names = [name for name in row.split() if name in sizes]
        slots = {name: max(sizes[name]['width'] * 2.5, 20) + GAP for name in names}
        height, x, heading = max(sizes[name]['length'] * 2.5 for name in names), sum(slots.values()) / 2, []
        for word in row.split():
            if word not in sizes: heading.append(word); continue
            if heading: title(' '.join(heading), x - GAP / 2, y - 8, 5, (.90, .93, .96), 'LEFT')
            heading = []
            place(word, x - slots[word] / 2, y + height / 2)
            title(word.partition('_')[2].replace('_', ' '), x - slots[word] / 2, y + height / 2 + sizes[word]['length'] * 1.25 + 7)
            x -= slots[word]
        y, widest = y + height + 2 * GAP, max(widest, sum(slots.values()))
    return widest, y


def materials():
    """as the game does it: base colour times vertex colour"""
    layer = next(mesh.color_attributes[0].name for mesh in bpy.data.meshes if mesh.color_attributes)
    for material in bpy.data.materials:
        tree = material.node_tree
        surface = next((node for node in tree.nodes if node.type == 'BSDF_PRINCIPLED'), None) if tree else None
        if not surface: continue
        if material.name.startswith('emissive'):
            surface.inputs['Emission Strength'].default_value = 1.8 if 'window' in material.name else 2.8
        else:
            base = surface.inputs['Base Color']
            shade, mix = tree.nodes.new('ShaderNodeVertexColor'), tree.nodes.new('ShaderNodeMixRGB')
            shade.layer_name, mix.blend_type, mix.inputs[0].default_value = layer, 'MULTIPLY', 1
            mix.inputs[2].default_value = colour_of(base)
            for link in list(base.links): tree.links.remove(link)
            tree.links.new(shade.outputs[0], mix.inputs[1])
            tree.links.new(mix.outputs[0], base)
        if os.environ.get('QA'): show_back_faces(tree, surface)


def colour_of(socket):
    """the importer may have put the vertex colours in front of the base colour already"""
    if not socket.links: return tuple(socket.default_value)
    return next((tuple(i.default_value) for i in socket.links[0].from_node.inputs if i.type == 'RGBA' and not i.links), (1, 1, 1, 1))


def show_back_faces(tree, surface):
    side, magenta, mix = (tree.nodes.new(f'ShaderNode{kind}') for kind in ('NewGeometry', 'Emission', 'MixShader'))
    magenta.inputs[0].default_value = 1, 0, 1, 1
    tree.links.new(side.outputs['Backfacing'], mix.inputs[0])
    tree.links.new(surface.outputs[0], mix.inputs[1])
    tree.links.new(magenta.outputs[0], mix.inputs[2])
    tree.links.new(mix.outputs[0], next(node for node in tree.nodes if node.type == 'OUTPUT_MATERIAL').inputs[0])


def light():
    for source, strength, colour in ((.72, .25, .80), 4.2, (1, .94, .85)), ((-.8, .5, .25), 1.3, (.45, .62, 1)):
        sun = bpy.data.lights.new('sun', 'SUN')
        sun.energy, sun.color, sun.angle = strength, colour, .04
        add(bpy.data.objects.new('sun', sun)).rotation_euler = (-Vector(source)).to_track_quat('-Z', 'Y').to_euler()
    world = bpy.context.scene.world = bpy.data.worlds.new('space')
    world.use_nodes = True
    tree = world.node_tree
    seen, mix = tree.nodes.new('ShaderNodeLightPath'), tree.nodes.new('ShaderNodeMixRGB')
    mix.inputs[1].default_value, mix.inputs[2].default_value = (.20, .24, .32, 1), (.0065, .0105, .019, 1)      # what lights, what is seen
    tree.links.new(seen.outputs['Is Camera Ray'], mix.inputs[0])
    tree.links.new(mix.outputs[0], tree.nodes['Background'].inputs[0])


def camera():
    lens = bpy.data.cameras.new('camera')
    eye = bpy.context.scene.camera = add(bpy.data.objects.new('camera', lens))
    lens.clip_end = 1e5
    return eye


def look_at_rows(width, height, tilt):
    """without perspective, so that sizes can be compared; tilt: degrees from straight above towards the sterns"""
    tilt, eye, scene = math.radians(tilt), camera(), bpy.context.scene.render
    back, up = Vector((0, math.sin(tilt), math.cos(tilt))), Vector((0, -math.cos(tilt), math.sin(tilt)))
    eye.matrix_world = Matrix((up.cross(back), up, back)).transposed().to_4x4()
    eye.location = Vector((0, height / 2 - GAP, 0)) + back * 500
    aspect, height = scene.resolution_x / scene.resolution_y, height * math.cos(tilt) + 2 * GAP
    eye.data.type, eye.data.ortho_scale = 'ORTHO', max(width + GAP, height * aspect) * max(1, 1 / aspect)


def look_at_ship(view):
    eye = camera()
    around, up = map(math.radians, ANGLES[view])
    towards = Vector((math.sin(around) * math.cos(up), math.cos(around) * math.cos(up), math.sin(up)))
    eye.rotation_euler = (-towards).to_track_quat('-Z', 'Y').to_euler()
    bpy.context.view_layer.update()
    points = [c for thing in bpy.data.objects if thing.type == 'MESH' for v in list(thing.data.vertices)[::3]
              for c in thing.matrix_world @ v.co]
    eye.location, _ = eye.camera_fit_coords(bpy.context.evaluated_depsgraph_get(), points)
    eye.location += towards * eye.location.length * .03


def picture(path):
    scene = bpy.context.scene
    scene.render.engine, scene.render.filepath = 'CYCLES', path
    scene.cycles.samples, scene.cycles.max_bounces, scene.cycles.use_denoising = SAMPLES, 2, False
    scene.render.threads_mode, scene.render.threads = 'FIXED', 6
    scene.view_settings.view_transform, scene.use_nodes = 'Standard', True
    scene.render.image_settings.color_mode, scene.render.image_settings.compression = 'RGB', 100
    nodes, links = scene.node_tree.nodes, scene.node_tree.links
    glare = nodes.new('CompositorNodeGlare')
    glare.glare_type, glare.threshold, glare.size, glare.mix = 'FOG_GLOW', 1.0, 6, -.3
    links.new(next(n for n in nodes if n.type == 'R_LAYERS').outputs[0], glare.inputs[0])
    links.new(glare.outputs[0], next(n for n in nodes if n.type == 'COMPOSITE').inputs[0])
    bpy.ops.render.render(write_still=True)


def main(view, path, size, *names):
    bpy.ops.wm.read_factory_settings(use_empty=True)
    render = bpy.context.scene.render
    render.resolution_x, render.resolution_y = map(int, size.split('x'))
    if view in TILTS: look_at_rows(*rows_from_above(names), TILTS[view])
    else:
        place(names[0])
        look_at_ship(view)
    materials()
    light()
    picture(os.path.abspath(path))


if __name__ == '__main__':
    if 'bpy' in sys.modules: main(*sys.argv[sys.argv.index('--') + 1:])
    else: sys.exit(subprocess.call(['blender', '-b', '--python-exit-code', '1', '--python', __file__, '--', *sys.argv[1:]],
                                   env=dict(os.environ, PATH=os.defpath), stdout=subprocess.DEVNULL))
