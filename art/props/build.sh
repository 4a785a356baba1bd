#!/bin/sh
# Builds every small model into resources/Models, in about half a minute.
cd "$(dirname "$0")" || exit 1
log=$(mktemp)
for script in turrets missiles craft rocks wrecks things hangar; do
  blender -b --python-exit-code 1 --python $script.py > "$log" 2>&1 || { cat "$log"; exit 1; }
done
rm -rf "$log" __pycache__
