#!/usr/bin/env bash
# Makes the fonts of the interface: art/fonts/make.sh [folder with Barlow's woff2 files]
# The Chinese ones are cut down to the 6763 characters of GB 2312 and the letters of European languages, from 20 MB to 1.5.
# Greek and Cyrillic letters, for the names that players give, come from Noto Sans.
# Debian packages: fonts-noto-cjk, fonts-noto-core, libharfbuzz-bin, python3; for Barlow also woff2, and the npm packages
# @fontsource/barlow-condensed and @fontsource/barlow-semi-condensed.
set -euo pipefail
cd "$(dirname "$0")"
fonts=../../resources/Interface/fonts
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT

python3 - >"$work/characters" <<'END'
chinese = [bytes([row, column]) for row in [0xA1, 0xA3, *range(0xB0, 0xF8)] for column in range(0xA1, 0xFF)]
print("".join(c.decode("gb2312", "ignore") for c in chinese) + "".join(map(chr, range(0xA0, 0x180))) + "•–—−×…’‘“”←↑→↓", end="")
END
for weight in Regular Bold; do
  hb-subset "/usr/share/fonts/opentype/noto/NotoSansCJK-$weight.ttc" --face-index=2 --text-file="$work/characters" --no-hinting \
    --layout-features= --drop-tables+=GSUB,GPOS,GDEF,BASE,VORG,vhea,vmtx --output-file="$fonts/NotoSansSC-$weight.otf"
  hb-subset "/usr/share/fonts/truetype/noto/NotoSans-$weight.ttf" --unicodes=370-52F --no-hinting \
    --layout-features= --drop-tables+=GSUB,GPOS,GDEF --output-file="$fonts/NotoSans-$weight.ttf"
done

[ $# -eq 1 ] || exit 0
while read -r from to; do
  cp "$1/barlow-$from-normal.woff2" "$work/$to.woff2"
  woff2_decompress "$work/$to.woff2"
  cp "$work/$to.ttf" "$fonts/"
done <<'END'
semi-condensed-latin-500 BarlowSemiCondensed-Medium
semi-condensed-latin-700 BarlowSemiCondensed-Bold
condensed-latin-500 BarlowCondensed-Medium
condensed-latin-600 BarlowCondensed-SemiBold
END
