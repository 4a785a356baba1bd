"""Contact sheets for judging, at the sizes in which the game shows the pictures: build/art/pictures-*.png."""
import glob, os
import icons
from PIL import Image
from paint import *

LOOK = '../../build/art'
INK = (12, 18, 27)


def words(x, y, text, size=12, colour='#9db0c1', anchor='middle'):
    return f'<text x="{x}" y="{y}" fill="{colour}" font-family="Roboto Condensed" font-size="{size}" text-anchor="{anchor}">{text}</text>'


def over(sheet, text):
    w, h = sheet.size
    s = surface(svg(w, h, text), w, h)
    layer = Image.frombuffer('RGBA', (w, h), bytes(s.get_data()), 'raw', 'BGRA', 0, 1)
    sheet.paste(layer, (0, 0), layer)
    return sheet


def portraits():
    import portraits as p
    w, cell = 1280, 180
    names = list(p.CAST)
    rows = -(-len(names) // 7)
    sheet, text = Image.new('RGB', (w, rows * (cell + 24) + 190), INK), ''
    for i, n in enumerate(names):
        x, y = 8 + i % 7 * (cell + 1), 8 + i // 7 * (cell + 24)
        sheet.paste(Image.open(f'{IMAGES}/Characters/avatar_{n}.png').convert('RGB').resize((cell - 4, cell - 4), Image.LANCZOS), (x, y)); text += words(x + cell / 2, y + cell + 10, n)
        small = Image.open(f'{IMAGES}/Characters/avatar_{n}.png').convert('RGB')
        sheet.paste(small.resize((64, 64), Image.LANCZOS), (8 + i % 18 * 70, rows * (cell + 24) + 20 + i // 18 * 72))
    over(sheet, text).save(f'{LOOK}/pictures-portraits.png')
    moods = [(n, m) for n, (_, ms) in p.CAST.items() if ' ' in ms for m in ms.split()]
    sheet, text = Image.new('RGB', (7 * 182 + 6, 3 * 200 + 6), INK), ''
    for i, (n, m) in enumerate(moods):
        x, y = 6 + i // 3 * 182, 6 + i % 3 * 200
        sheet.paste(Image.open(f'{IMAGES}/Characters/avatar_{n}{"" if m == "calm" else "_" + m}.png').convert('RGB').resize((176, 176), Image.LANCZOS), (x, y)); text += words(x + 88, y + 190, m)
    over(sheet, text).save(f'{LOOK}/pictures-moods.png')


def signs():
    o, y, columns, cell = '', 6, 18, 71
    for folder, entries in list(icons.I.items()) + [('Cursors', icons.CURSORS)]:
        o += words(10, y + 14, folder, 15, '#74d2f6', 'start'); y += 22
        for i, (name, body) in enumerate(entries.items()):
            x, v = i % columns * cell, y + i // columns * 56
            o += group(body, x + cell / 2 - 16, v, 32 / (48 if folder == 'Cursors' else 24)) + words(x + cell / 2, v + 45, name.replace('map_indicator_', '')[:15], 10)
        y += -(-len(entries) // columns) * 56 + 4
    surface(svg(columns * cell, y, f'<rect width="{columns*cell}" height="{y}" fill="#0c121b"/>' + o), columns * cell, y).write_to_png(f'{LOOK}/pictures-icons.png')


def cards(name, files, columns=4, width=316):
    height = width * 9 // 16
    sheet, text = Image.new('RGB', (columns * (width + 4) + 4, -(-len(files) // columns) * (height + 22) + 4), INK), ''
    for i, f in enumerate(files):
        x, y = 4 + i % columns * (width + 4), 4 + i // columns * (height + 22)
        sheet.paste(Image.open(f).convert('RGB').resize((width, height), Image.LANCZOS), (x, y))
        text += words(x + width / 2, y + height + 14, f.split('Levels/')[1][:-4].replace('Missions/', ''))
    over(sheet, text).save(f'{LOOK}/pictures-{name}.png')


def logos():
    sheet = Image.new('RGB', (1280, 480), INK)
    for name, x, y in (('logo', 20, 10), ('logo_zh_cn', 460, 170), ('mark', 60, 320)):
        i = Image.open(f'{IMAGES}/Logo/{name}.png'); sheet.paste(i, (x, y), i)
    sheet.save(f'{LOOK}/pictures-logo.png')


def build():
    os.makedirs(LOOK, exist_ok=True)
    portraits(); signs(); logos()
    levels = f'{IMAGES}/Levels/'
    cards('keyart', sorted(glob.glob(levels + 'Missions/*/mission.jpg')) + sorted(glob.glob(levels + 'Hazards/*')) + sorted(glob.glob(levels + 'Outlaws/*.jpg')) + sorted(glob.glob(levels + 'Outlaws/Boss/*')))
    cards('tutorials', sorted(glob.glob(levels + 'Missions/*/img_*.jpg')))


if __name__ == '__main__': build()
