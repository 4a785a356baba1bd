"""Ears for those who have none: measures every sound in resources/ and says what is wrong. Ends with an error if anything is.

measure.py                     the judgement, and a summary by class
measure.py turret_rail menu    the figures of the files whose names contain these words
measure.py … picture.png       draws them as well

`attack` is the time from the first sound to 70 % of the highest peak. `sub … air` is the share of energy in per cent below
80 Hz, to 300, to 2000, to 6000, and above. `small` is what a speaker without bass loses in loudness. `seam` is explained in
synth.py; `step` is the level after the joint of a loop against before it.
"""
import sys
from collections import defaultdict
from multiprocessing import Pool
from pathlib import Path

import numpy as np
from scipy import signal

import effects
import music
import radio
from synth import SR, band, load, loudness, seam

OUT = Path(__file__).resolve().parents[2] / "resources"
BANDS = (0, 80, 300, 2000, 6000, 24000)
MOST_MEGABYTES = 60


def expected():
    """Every file that must be there: (class, loudness, whether that is meant over the whole file, whether it loops)."""
    files = {}
    for name, sound in effects.ALL.items():
        files[f"Sound/{name}"] = sound.split("_")[0], effects.SOUNDS[sound][1], False, name.endswith("_loop")
    for name, (_, loud) in music.ALL.items():
        files[f"Music/{name}"] = "Music", loud, True, name in music.LOOPS
    for name in radio.ALL:
        files[f"Voices/{name}"] = name.split("/")[0], radio.loud(name), False, False
    return files


def decibels(x):
    return 20 * np.log10(max(x, 1e-9))


def figures(name):
    x = load(OUT / f"{name}.ogg")
    loud = np.abs(x).max(axis=1)
    audible = np.nonzero(loud > 0.01 * loud.max())[0]
    power, f = np.abs(np.fft.rfft(x, axis=0)) ** 2, np.fft.rfftfreq(len(x), 1 / SR)
    whole, loudest = loudness(x if x.shape[1] == 2 else x[:, 0])
    ends = [np.sqrt(np.mean(part ** 2)) for part in (x[:4800], x[-4800:])]
    return dict(name=name, length=len(x) / SR, channels=x.shape[1], integrated=whole, loudest=loudest,
                small=loudness(band(x if x.shape[1] == 2 else x[:, 0], low=200, order=4))[1] - loudest,
                peak=decibels(np.abs(signal.resample_poly(x, 4, 1, axis=0)).max()), dc=abs(x.mean(axis=0)).max() * 100,
                lead=audible[0] / SR * 1000, attack=(np.argmax(loud > 0.7 * loud.max()) - audible[0]) / SR * 1000,
                rest=(len(x) - audible[-1]) / SR * 1000, end=decibels(loud[-240:].max() / loud.max()), seam=seam(x),
                step=decibels(ends[0]) - decibels(ends[1]),
                **{key: 100 * power[(f >= a) & (f < b)].sum() / power.sum()
                   for key, a, b in zip(("sub", "low", "mid", "high", "air"), BANDS, BANDS[1:])})


def faults(row, loud, whole, loops):
    """What is wrong with one file, in words."""
    heard = row["integrated" if whole else "loudest"]
    if abs(heard - loud) > 1.5:
        yield f"{heard:.1f} LUFS instead of {loud}"
    if row["peak"] > -0.3:
        yield f"peaks at {row['peak']:.1f} dBFS"
    if row["dc"] > 0.3:
        yield f"{row['dc']:.2f} % of direct current"
    if loops and row["seam"] > (2.5 if whole else 1.5):  # music has a beat there
        yield f"the joint is heard ({row['seam']:.1f})"
    if not loops and row["lead"] > 150:
        yield f"{row['lead']:.0f} ms of silence before it"
    if not loops and row["end"] > -40:
        yield f"cut off {-row['end']:.0f} dB below its peak"
    if not loops and row["rest"] > (4000 if whole else 1200):
        yield f"{row['rest']:.0f} ms of silence after it"


def judge():
    files = expected()
    there = {str(path.relative_to(OUT).with_suffix("")) for path in OUT.rglob("*.ogg")}
    wrong = [f"{name}: missing" for name in files if name not in there] + [
        f"{name}: nobody asked for it" for name in there - files.keys()]
    classes = defaultdict(list)
    with Pool(3) as pool:
        for row in pool.imap_unordered(figures, sorted(files.keys() & there)):
            kind, loud, whole, loops = files[row["name"]]
            classes[kind].append(row)
            wrong += [f"{row['name']}: {fault}" for fault in faults(row, loud, whole, loops)]
    for pair in there:
        if pair.startswith("Music/Normal/") and abs(len(load(OUT / f"{pair}.ogg")) - len(
                                                        load(OUT / f"{pair.replace('Normal', 'Intense')}.ogg"))):
            wrong.append(f"{pair}: not as long as its intense partner")
    size = sum(path.stat().st_size for path in OUT.rglob("*.ogg")) / 1e6
    if size > MOST_MEGABYTES:
        wrong.append(f"{size:.0f} MB are more than {MOST_MEGABYTES}")
    print("class         files   seconds   loudest 0.4 s, LUFS   highest peak")
    for kind, rows in sorted(classes.items()):
        loud, peak = [row["loudest"] for row in rows], max(row["peak"] for row in rows)
        seconds = sum(row["length"] for row in rows)
        print(f"{kind:13}{len(rows):6}{seconds:10.0f}{min(loud):12.1f} to {max(loud):5.1f}{peak:15.1f}")
    print(f"{sum(map(len, classes.values()))} files, {size:.1f} MB, {len(wrong)} faults", *sorted(wrong), sep="\n")
    return bool(wrong)


COLUMNS = dict(length=".2f", channels=".0f", integrated=".1f", loudest=".1f", small=".1f", peak=".1f", dc=".2f", attack=".1f",
               end=".0f", sub=".0f", low=".0f", mid=".0f", high=".0f", air=".0f", seam=".2f", step=".1f")


def show(names):
    print(f"{'':41}" + "".join(f"{column[:7]:>8}" for column in COLUMNS))
    for name in names:
        row = figures(name)
        print(f"{name[-40:]:41}" + "".join(f"{row[column]:8{form}}" for column, form in COLUMNS.items()))


def draw(names, picture, columns=5):
    """The wave of each file, and under it its spectrum over time."""
    import matplotlib
    matplotlib.use("Agg")
    import matplotlib.pyplot as plt
    rows = -(-len(names) // columns)
    figure, axes = plt.subplots(rows * 2, columns, figsize=(4 * columns, 2.8 * rows), squeeze=False,
                                gridspec_kw={"height_ratios": [1, 2.2] * rows})
    for axis in axes.flat:
        axis.axis("off")
    for k, name in enumerate(names):
        x = load(OUT / f"{name}.ogg").mean(axis=1)
        wave, spectrum = axes[k // columns * 2][k % columns], axes[k // columns * 2 + 1][k % columns]
        wave.plot(np.arange(len(x)) / SR, x, lw=0.4)
        wave.set(ylim=(-1, 1), xlim=(0, len(x) / SR), title=name.split("/")[-1])
        size = 1024 if len(x) < SR * 10 else 8192
        f, t, power = signal.spectrogram(x, SR, nperseg=size,
                                         noverlap=size - min(size // 4, max(64, len(x) // 600)) if len(x) < SR * 10 else 0)
        spectrum.pcolormesh(t, f[1:], 10 * np.log10(power[1:] + 1e-14), vmin=-110, vmax=-30, cmap="magma", shading="auto",
                            rasterized=True)
        spectrum.set(yscale="log", ylim=(30, 20000))
        spectrum.axis("on")
    figure.tight_layout()
    figure.savefig(picture, dpi=60)


if __name__ == "__main__":
    words, pictures = [a for a in sys.argv[1:] if not a.endswith(".png")], [a for a in sys.argv[1:] if a.endswith(".png")]
    if not words:
        sys.exit(judge())
    chosen = [name for name in expected() if any(word in name for word in words) and (OUT / f"{name}.ogg").exists()]
    show(chosen)
    for picture in pictures:
        draw(chosen, picture)
