"""Paints everything into resources/Images and contact sheets into build/art: about 2 minutes. `build.py scenes e0m0` paints one."""
import os, subprocess, sys

os.chdir(os.path.dirname(os.path.abspath(__file__)))
for part in sys.argv[1:2] or ['icons', 'logo', 'portraits', 'scenes', 'tutorials', 'sheets']:
    if subprocess.run([sys.executable, '-B', part + '.py', *sys.argv[2:]]).returncode: sys.exit(part + ' failed')
