"""python3 build.py [name ...]: builds these models, or all, with Blender 3.4; one .glb each, and one _far.glb."""
import importlib
import json
import os
import subprocess
import sys
import traceback

HERE = os.path.dirname(os.path.abspath(__file__))
MODELS = f'{HERE}/../../resources/Models'
RECIPE_FILES = 'player', 'watch', 'moored', 'mews', 'outlaws', 'haulers', 'drones', 'structures'
AT_ONCE = 3
sys.path.insert(0, HERE)


def mounts_by_name():
    """size in units, guns and tubes by the bearing in which they rest, and hangars of every hull; "also" names the ships that share one"""
    with open(f'{HERE}/hulls.json') as file: ships = json.load(file)
    return {name: mounts for first, mounts in ships.items() for name in (first, *mounts.get('also', ()))}


def build(names):
    for file in RECIPE_FILES: importlib.import_module(file)
    from shipkit import RECIPES, Ship
    data = mounts_by_name()
    for name in names or data:
        try:
            shape, how = RECIPES[name]
            for far in False, True:
                ship = Ship(name, mounts=data[name], far=far, **how)
                shape(ship)
                print('BUILT', ship.finish(f'{MODELS}/{name}{"_far" * far}.glb'), flush=True)
        except Exception: print('FAILED', name, traceback.format_exc().replace('\n', '\n   '), flush=True)


def share_out(names):
    """several Blenders, each with its part of the work"""
    command = 'blender', '-b', '--python-exit-code', '1', '--python', __file__, '--'
    plain = dict(os.environ, PATH=os.defpath)       # else Blender may pick up a private Python that lacks numpy
    runs = [subprocess.Popen([*command, *names[i::AT_ONCE]], env=plain, stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True)
            for i in range(min(AT_ONCE, len(names)))]
    failed = False
    for run in runs:
        output, _ = run.communicate()
        print(*(line for line in output.splitlines() if line.startswith(('BUILT', 'SIZE', 'FAILED', '   '))), sep='\n')
        failed |= 'FAILED' in output or run.returncode != 0
    return failed


if __name__ == '__main__':
    if 'bpy' in sys.modules: build(sys.argv[sys.argv.index('--') + 1:])
    else: sys.exit(share_out(sys.argv[1:] or list(mounts_by_name())))
