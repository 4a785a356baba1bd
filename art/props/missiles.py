"""missiles and mines: blender -b --python missiles.py [-- missile_fast ...]
Nose to +z, node engine_0 at the exhaust; at most 200 triangles each. Mines lie with +y up."""
import os, sys; sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from propkit import *

def start(r, z, glow=CYAN, name='missile', n=8):
    """body with exhaust at z"""
    k = Prop(name, 3, glow); k.part('body')
    k.lathe([(r*.62, z+r*.5), (r*.95, z), (r*.72, z), (r*.1, z+r*.25)], n, mats=[(DARK, .8), (DARK, 1), (ENG, 1)], caps=(False, False))
    k.node('engine_0', (0, 0, z), (0, 0, -1), parent='body')
    return k

def tube(k, prof, n=8, **kw): k.lathe(prof, n, caps=(True, prof[-1][0] > .05), **kw)

def fins(k, r, z0, z1, h, sweep=.4, n=4, turn=45, mat=ACC, tip=.45, t=.05):
    """flat fins: two-sided blades, tall h, chord z0..z1"""
    for i in range(n):
        with k.at(R(turn+360*i/n, 'Z')):
            a, b = (V((r*.8, 0, z1)), V((r*.8, 0, z0))); c, d = V((r+h, 0, z0-sweep*.4+(z1-z0)*tip)), V((r+h, 0, z0-sweep*.4))
            for y in (.0007, -.0007): k.emit([p+V((0, y, 0)) for p in (a, b, d, c)], [((0, 1, 2, 3), mat, .95 if y > 0 else .8)], out=(0, y, 0))      # apart, or welding makes them one

def standard():
    k = start(.34, -2.3); tube(k, [(.34, -2.0), (.34, -.6), (.34, .9), (.34, 1.3), (.25, 1.9), (.02, 2.3)], mats=[(HULL, .8), (HULL, .95), (DARK, 1), (ACC, .9), (ACC, 1)])
    fins(k, .34, -2.3, -1.2, .55); return k
def fast():
    k = start(.20, -2.5); tube(k, [(.20, -2.3), (.21, -.3), (.15, .9), (.07, 1.9), (.005, 3.0)], 6, mats=[(HULL, .85), (ACC, .95), (HULL, .95), (HULL, 1)])
    fins(k, .2, -2.6, -.6, .62, .9, 3, 90, HULL, .12); fins(k, .17, .5, .9, .25, .2, 3, 90, ACC, .2); return k
def heavy():
    k = start(.66, -2.9); tube(k, [(.45, -2.6), (.74, -2.1), (.74, -.4), (.80, -.3), (.80, .5), (.74, .6), (.74, 1.7), (.46, 2.5), (.02, 2.5)], mats=[(DARK, .9), (HULL, .75), (DARK, 1), (ACC, .9), (DARK, 1), (HULL, .85), (HULL, .95), (DARK, 1)])
    fins(k, .74, -2.8, -1.5, .55, .1, 4, 0, HULL, .8); return k
def armor():
    k = start(.34, -2.4); tube(k, [(.34, -2.1), (.34, .7), (.50, 1.0), (.50, 1.25), (.14, 1.35), (.11, 2.6), (.003, 3.0)], mats=[(HULL, .8), (ACC, .9), (HULL, 1), (DARK, 1), (HULL, .9), (HULL, 1)])
    fins(k, .34, -2.4, -1.5, .5, .1, 4, 0, DARK, .9); return k
def cluster():
    k = start(.42, -2.5, n=6); tube(k, [(.42, -2.2), (.42, -.3), (.30, .0), (.30, .6)], 6, mats=[(HULL, .8), (ACC, .9), (DARK, 1)])
    for i in range(4):
        a = 2*math.pi*(i+.5)/4
        with k.at(T(.42*math.cos(a), .42*math.sin(a), 0)): tube(k, [(.20, .1), (.22, 1.4), (.01, 2.1)], 5, mats=[(HULL, .9), (ACC, 1)])
    fins(k, .42, -2.6, -1.7, .45, .1, 4, 45, HULL, .7); return k
def sub():
    k = start(.19, -.95); tube(k, [(.2, -.8), (.22, .3), (.01, 1.0)], 5, mats=[(HULL, .9), (ACC, 1)]); fins(k, .18, -1.0, -.5, .28, 0, 3, 90, HULL, .6); return k
def engine_kill():
    k = start(.32, -2.5); tube(k, [(.32, -2.2), (.32, .5), (.24, .9), (.20, 1.3)], mats=[(HULL, .8), (ACC, .9), (DARK, 1)])
    with k.both():              # the open jaw of a wrench
        k.loft([[V(p) for p in q] for q in (((.05, -.16, 1.1), (.42, -.16, 1.25), (.42, .16, 1.25), (.05, .16, 1.1)), ((.42, -.16, 1.7), (.78, -.16, 1.7), (.78, .16, 1.7), (.42, .16, 1.7)), ((.30, -.12, 2.7), (.62, -.12, 2.35), (.62, .12, 2.35), (.30, .12, 2.7)))], mat=HULL, shade=.95)
    k.rod(.13, 1.2, 1.65, 6, GLOW, 1); fins(k, .32, -2.5, -1.6, .5, .2, 4, 45, DARK); return k
def ion():
    k = start(.32, -2.3, CYAN); tube(k, [(.32, -2.0), (.32, .4), (.16, .8), (.16, 2.0), (.02, 2.4)], 7, mats=[(HULL, .8), (ACC, .9), (DARK, 1), (GLOW, 1)])
    with k.at(T(0, 0, 1.35)): k.ring(.62, .14, 10, 3, GLOW, 1)
    for a in (0, 120, 240):
        with k.at(R(a+90, 'Z')): [k.emit([V((.1, y, 1.1)), V((.1, y, 1.6)), V((.6, y, 1.35))], [((0, 1, 2), HULL, 1)], out=(0, y, 0)) for y in (.0007, -.0007)]
    fins(k, .32, -2.3, -1.5, .5, .2, 3, 90, HULL); return k
def lock():
    k = start(.30, -2.4, RED); tube(k, [(.30, -2.1), (.30, .8), (.42, 1.15), (.42, 1.65), (.30, 1.85)], mats=[(HULL, .8), (HULL, .9), (ACC, .95), (DARK, 1)]); tube(k, [(.30, 1.85), (.20, 2.1), (.01, 2.2)], mat=GLOW)
    fins(k, .30, -2.4, -1.7, .6, .2, 4, 0, HULL, .6); fins(k, .3, .0, .4, .42, -.1, 4, 0, ACC, .4); return k
def mine_layer():
    k = start(.36, -2.2, AMBER); tube(k, [(.36, -1.9), (.36, -.2), (.58, .2), (.62, .8), (.50, 1.4), (.10, 1.7)], mats=[(HULL, .8), (DARK, 1), (HULL, .75), (ACC, .9), (DARK, 1)])
    for i in range(6):
        with k.at(R(60*i+30, 'Z') @ T(.58, 0, .75)): k.emit([V((0, -.1, -.25)), V((0, .1, -.25)), V((0, 0, .3)), V((.24, 0, -.75))], [((0, 1, 3), DARK, 1), ((1, 2, 3), DARK, 1), ((2, 0, 3), DARK, 1)])
    fins(k, .36, -2.2, -1.4, .45, .1, 4, 45, HULL); return k
def claw():
    k = start(.28, -2.2); tube(k, [(.28, -1.9), (.28, .5), (.40, .8), (.40, 1.1), (.12, 1.3)], mats=[(HULL, .8), (ACC, .9), (HULL, .9), (DARK, 1)])
    for i in range(3):
        with k.at(R(120*i+90, 'Z')):
            k.loft([[V((x-w, 0, z)), V((x, -w*.8, z)), V((x+w, 0, z+.06)), V((x, w*.8, z))] for x, z, w in ((.34, .85, .11), (.98, 1.45, .12), (.80, 2.25, .10), (.28, 2.55, .01))], mats=[(HULL, .9), (HULL, 1), (ACC, 1)], caps=(False, False))
    return k
def swarm():
    k = start(.24, -1.7); tube(k, [(.24, -1.4), (.30, -.2), (.24, .8), (.01, 1.5)], 7, mats=[(HULL, .8), (ACC, .9), (HULL, 1)])
    for i in range(3):          # crooked vanes: it never flies straight
        with k.at(R(120*i+90, 'Z') @ T(.26, 0, -.5) @ R(24, 'X')): fins(k, -.05, -1.0, .2, .72, .5, 1, 0, HULL if i else ACC, .25)
    fins(k, .24, .35, .7, .3, 0, 3, 30, DARK, .3); return k
def torpedo():
    k = start(.80, -5.0, RED, n=6)
    with k.at(S(1.0, .8, 1)): tube(k, [(.55, -4.6), (1.0, -3.6), (1.06, -2.9), (1.06, -2.5), (1.06, 2.0), (1.06, 2.6), (.92, 3.9), (.45, 4.9), (.02, 5.0)], mats=[(DARK, 1), (HULL, .75), (ACC, .9), (HULL, .82), (ACC, .9), (HULL, .88), (HULL, .95), (DARK, 1)])
    for i in range(5): k.light((0, .79, -1.9+i*.85), .7, .34, mat=DARK)           # black keys
    fins(k, .95, -5.2, -3.4, .85, .2, 4, 45, HULL, .7); k.light((0, .66, 3.4), .18, .5, (0, .97, .25)); return k
def interceptor():
    k = start(.13, -1.1); tube(k, [(.13, -1.0), (.13, .6), (.01, 1.2)], 5, mats=[(HULL, .9), (ACC, 1)]); fins(k, .13, -1.1, -.6, .3, .1, 4, 45, HULL, .5); return k
def small():
    k = start(.15, -1.0); tube(k, [(.16, -.85), (.16, .4), (.01, .9)], 6, mats=[(HULL, .85), (ACC, 1)]); fins(k, .15, -1.0, -.5, .24, .1, 3, 90, HULL, .6); return k
def strike():
    k = start(.40, -3.0); tube(k, [(.40, -2.7), (.40, .9), (.40, 1.3), (.24, 2.3), (.01, 3.0)], mats=[(HULL, .85), (DARK, 1), (ACC, .9), (ACC, 1)])
    fins(k, .4, -3.0, -2.0, .8, .3); fins(k, .4, -.6, .6, .95, .7, 2, 0, HULL, .3); return k
def emp():
    k = start(.44, -2.8, CYAN, n=6); z = [(.44, -2.5), (.44, -.2), (.22, .1)]; m = [(HULL, .85), (ACC, .9)]
    for i in range(3): h = .2+i*.6; z += [(.50, h), (.50, h+.26), (.22, h+.36)]; m += [(DARK, 1), (GLOW, 1), (DARK, 1)]
    tube(k, z+[(.01, 2.6)], 6, mats=m+[(HULL, 1)]); fins(k, .44, -2.8, -1.9, .6, n=3, turn=90); return k
def toxic():
    k = start(.42, -2.8, GREEN); tube(k, [(.40, -2.5), (.40, -1.0), (.58, -.7), (.62, 1.0), (.40, 1.5), (.30, 2.0), (.01, 2.2)], 7, mats=[(HULL, .85), (DARK, 1), (HULL, .9), (DARK, 1), (ACC, 1), (ACC, 1)])
    for i in range(5):
        with k.at(R(360*i/7+.5*360/7*2, 'Z')): k.light((.58, 0, .1), .16, 1.1, (1, 0, 0), up=(0, 0, 1))
    fins(k, .42, -2.8, -1.9, .6, .2, 4, 45); return k
def nuke():
    k = start(.62, -3.6, RED); tube(k, [(.6, -3.2), (.6, -1.2), (.98, -.6), (1.02, 1.2), (.95, 1.5), (.6, 2.6), (.02, 3.0)], mats=[(HULL, .8), (DARK, 1), (HULL, .95), (ACC, .9), (HULL, .95), (ACC, 1)])
    fins(k, .6, -3.6, -2.2, .9, .3, 4, 45, ACC); 
    for a in (0, 180): 
        with k.at(R(a, 'Z')): k.light((0, .97, .3), .3, .9)
    return k

def mine(r=.9, glow=AMBER):
    """what a Caltrop turns into: four legs, one eye"""
    k = Prop('mine', 3, glow); k.part('body')
    with k.at(R(-90, 'X')): k.lathe([(.2, -.55), (.72, -.30), (.80, .05), (.62, .32), (.30, .46), (.30, .52), (.01, .66)], 8, mats=[(DARK, .8), (HULL, .75), (HULL, .9), (ACC, .9), (DARK, 1), (GLOW, 1)], caps=(True, False), smooth=False)
    for i in range(4):
        with k.at(R(90*i+45, 'Y')):
            k.loft([[V((x, y-w, 0)), V((x, y+w*.4, -w)), V((x, y+w*.4, w))] for x, y, w in ((.6, .05, .20), (1.35, .32, .16), (2.0, -.62, .02))], mats=[(HULL, .9), (DARK, 1)], caps=(False, False))
    k.node('lamp', (0, .66, 0), parent='body'); return k
def mine_old():
    """left over from somebody's war: a horned ball, chained to nothing"""
    k = Prop('mine', 3, RED); k.part('body')
    with k.at(R(-90, 'X')): k.lathe([(.02, -1.05), (.75, -.75), (1.05, -.12), (1.05, .12), (.75, .75), (.30, .98), (.01, 1.18)], 8, mats=[(DARK, .7), (DARK, .9), (ACC, .55), (DARK, 1), (DARK, 1), (GLOW, 1)], caps=(False, False))
    for i in range(4):
        for e in (28, -28):
            with k.at(R(90*i+(45 if e < 0 else 0), 'Y') @ R(e, 'Z') @ R(90, 'Y')): k.lathe([(.17, .95), (.04, 1.46)], 4, mat=HULL, shade=.7, caps=(False, True))
    k.pipe([(0, -1.0, 0), (.1, -1.5, .05), (.02, -2.0, .2)], .06, 3); k.node('lamp', (0, 1.18, 0), parent='body'); return k

M = dict(standard=standard, fast=fast, heavy=heavy, armor=armor, cluster=cluster, cluster_part=sub, engine_kill=engine_kill, ion=ion, lock=lock, mine=mine_layer, claw=claw, swarm=swarm, torpedo=torpedo,
         interceptor=interceptor, small=small, strike=strike, strike_emp=emp, strike_toxic=toxic, strike_nuke=nuke)
MODELS = {'missile_'+n: f for n, f in M.items()}; MODELS.update(mine=mine, mine_old=mine_old)
if __name__ == '__main__': build(MODELS)
