"""Shapes for all pictures. Everything is SVG text; light comes from the right."""
import io, itertools, math, os
import cairo, gi, numpy as np
gi.require_version('Rsvg', '2.0')
from gi.repository import Rsvg

IMAGES = '../../resources/Images'     # build.py starts each script in this folder

_ids = itertools.count()


def smooth(points, closed=True, tension=0.5):
    """A curve through points; a third value 1 makes a point a sharp corner."""
    n = len(points)
    at = lambda i: points[i % n] if closed else points[max(0, min(n - 1, i))]
    d = f'M{points[0][0]:.1f} {points[0][1]:.1f}'
    for i in range(n if closed else n - 1):
        a, p, q, b = at(i - 1), at(i), at(i + 1), at(i + 2)
        k = tension / 3 * 2
        pull = lambda u, v, w: (0, 0) if len(v) > 2 and v[2] else ((w[0] - u[0]) * k / 2, (w[1] - u[1]) * k / 2)
        (ux, uy), (vx, vy) = pull(a, p, q), pull(p, q, b)
        d += f'C{p[0]+ux:.1f} {p[1]+uy:.1f} {q[0]-vx:.1f} {q[1]-vy:.1f} {q[0]:.1f} {q[1]:.1f}'
    return d + ('Z' if closed else '')


def S(*xy, closed=True, tension=0.9):
    """smooth() for flat lists: S(x,y, x,y, ...). A pair written as (x,y) is a corner."""
    points, i = [], 0
    while i < len(xy):
        if isinstance(xy[i], tuple): points.append((*xy[i], 1)); i += 1
        else: points.append((xy[i], xy[i + 1])); i += 2
    return smooth(points, closed, tension)


def fill(d, colour, opacity=1, more=''):
    return f'<path d="{d}" fill="{colour}" fill-opacity="{opacity}" {more}/>'


def line(d, colour, width=3, opacity=1, cap='round', more=''):
    return f'<path d="{d}" fill="none" stroke="{colour}" stroke-width="{width}" stroke-opacity="{opacity}" stroke-linecap="{cap}" stroke-linejoin="round" {more}/>'


def clip(d, inner, more=''):
    i = next(_ids)
    return f'<clipPath id="c{i}"><path d="{d}" {more}/></clipPath><g clip-path="url(#c{i})"><g style="isolation:isolate" opacity=".9999">{inner}</g></g>'


def lit(d, dark, mid, light, a=9, b=30, dy=3, inner=''):
    """A shape in three flat tones: the tones are the shape itself, moved away from the light."""
    return clip(d, fill('M-2000 -2000 H4000 V4000 H-2000Z', light) + f'<g transform="translate({-a} {dy})">{fill(d, mid)}</g><g transform="translate({-b} {dy*2})">{fill(d, dark)}</g>' + inner)


def halved(d, dark, mid, light, x, a=5, dy=4):
    """Like lit(), for arched shapes: dark left of x, a bright rim to the right of it."""
    return clip(d, fill('M-2000 -2000 H4000 V4000 H-2000Z', light) + f'<g transform="translate({-a} {dy})">{fill(d, mid)}</g>' + fill(f'M-2000 -2000 H{x} V4000 H-2000Z', dark))


def gradient(stops, x1=0, y1=0, x2=0, y2=1, radial=None, units='objectBoundingBox'):
    """Returns (definition, reference)."""
    i = f'g{next(_ids)}'
    s = ''.join(f'<stop offset="{o}" stop-color="{c}" stop-opacity="{a[0] if a else 1}"/>' for o, c, *a in stops)
    if radial:
        cx, cy, r = radial
        return f'<radialGradient id="{i}" gradientUnits="{units}" cx="{cx}" cy="{cy}" r="{r}">{s}</radialGradient>', f'url(#{i})'
    return f'<linearGradient id="{i}" gradientUnits="{units}" x1="{x1}" y1="{y1}" x2="{x2}" y2="{y2}">{s}</linearGradient>', f'url(#{i})'


def glow(x, y, r, colour, strength=1):
    g, ref = gradient([(0, colour, strength), (0.25, colour, strength * .45), (0.6, colour, strength * .1), (1, colour, 0)], radial=(.5, .5, .5))
    return f'{g}<circle cx="{x}" cy="{y}" r="{r}" fill="{ref}"/>'


def blur(inner, r):
    i = next(_ids)
    return f'<filter id="b{i}" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="{r}"/></filter><g filter="url(#b{i})">{inner}</g>'


def group(inner, x=0, y=0, scale=1, turn=0, opacity=1):
    return f'<g transform="translate({x} {y}) rotate({turn}) scale({scale if not isinstance(scale, tuple) else "%g %g" % scale})" opacity="{opacity}">{inner}</g>'


def svg(width, height, inner):
    return f'<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="{width}" height="{height}" viewBox="0 0 {width} {height}">{inner}</svg>'


def surface(text, width, height):
    """Paints SVG text on a cairo surface of the given size."""
    target = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, height)
    box = Rsvg.Rectangle()
    box.x = box.y = 0; box.width = width; box.height = height
    Rsvg.Handle.new_from_data(text.encode()).render_document(cairo.Context(target), box)
    return target


def pixels(text, width, height):
    """Premultiplied RGBA in 0..1."""
    s = surface(text, width, height)
    a = np.ndarray((height, width, 4), np.uint8, s.get_data()).astype(np.float32) / 255
    return a[..., [2, 1, 0, 3]].copy()


def mix(a, b, t):
    pa, pb = ([int(c[i:i + 2], 16) for i in (1, 3, 5)] for c in (a, b))
    return '#%02x%02x%02x' % tuple(round(x + (y - x) * t) for x, y in zip(pa, pb))
