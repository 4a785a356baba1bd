"""Writes the sounds of the game into resources/: build.py [Sound|Music|Voices] [part of a name …]; everything without a word more."""
import sys
import time
from importlib import import_module
from multiprocessing import Pool
from pathlib import Path

OUT = Path(__file__).resolve().parents[2] / "resources"
MAKERS = {"Sound": "effects", "Music": "music", "Voices": "radio"}


def work(job):
    kind, name = job
    started = time.time()
    return import_module(MAKERS[kind]).build(name, OUT / kind), time.time() - started


if __name__ == "__main__":
    kinds, parts = sys.argv[1:2] or MAKERS, sys.argv[2:]
    jobs = [(kind, name) for kind in kinds for name in import_module(MAKERS[kind]).ALL
            if not parts or any(part in name for part in parts)]
    with Pool(3) as pool:
        for path, seconds in pool.imap(work, jobs):
            print(f"{seconds:6.1f} s {path.stat().st_size / 1024:7.0f} KB  {path.relative_to(OUT)}", flush=True)
