#!/usr/bin/env python3
"""python3 tools/films.py PICTURES FOLDER makes the short films of the game from its own pictures, with the program ffmpeg.

A film is a background and what moves over it; places are formulas over the time t, in pixels of the film."""

import argparse
import pathlib
import subprocess

SIZE = 480
RATE = 24

# The background, how long it is, and each layer: picture, width, x and y.
FILMS = {
    "video_harbour": (
        "scenery/sprite_scene_garden",
        5,
        ("ui/sprite_scene_boat", 90, "-90+120*t", "170+5*sin(3*t)"),
        ("ui/sprite_scene_cloud", 130, "300-20*t", "20"),
    ),
    "video_gardener": (
        "scenery/sprite_scene_garden",
        2.5,
        ("celebrate/sprite_girl_gardener", 240, "120", "480-290*min(1,1.4*t)+6*sin(6*t)"),
    ),
    "video_waving": (
        "scenery/sprite_scene_garden",
        3,
        ("celebrate/sprite_girl_gardener", 240, "120+14*sin(2.1*t)", "190+6*sin(4.2*t)"),
        ("cells/sprite_elicell_fly", 60, "60+60*t", "120+50*sin(3*t)"),
    ),
    "video_pinball": (
        "pinball/sprite_pinball_board15x23",
        4,
        # The marble breaks the golden block in the middle.
        *(("pinball/sprite_pinball_block", 80, str(40 + 80 * i), f"250+{500 * (i == 2)}*gt(t,2)") for i in range(5)),
        ("pinball/sprite_pinball_double", 84, "70", "360"),
        ("pinball/sprite_pinball_bomb", 84, "326", "360"),
        ("pinball/sprite_pinball_invincible", 84, "198", "360"),
        ("pinball/sprite_pinball_turret", 130, "175", "-20"),
        ("pinball/sprite_pinball_marble", 44, "218+190*sin(1.571*t)", "60+150*abs(mod(t,2)-1)"),
    ),
    "video_coinpusher": (
        "coinpusher/sprite_coinpusher_stall",
        4,
        # The pusher comes and goes; it shoves the first row, that the next, and in the end a coin over the edge. A new
        # one takes its place.
        ("coinpusher/sprite_coinpusher_pusher", 400, "40", "130+20*sin(1.571*t)"),
        *(("coinpusher/sprite_coinpusher_coin", 84, str(x), "200+14*max(0,sin(1.571*t))") for x in (62, 152, 244, 334)),
        *(("coinpusher/sprite_coinpusher_coin", 92, str(x), "246+14*max(0,sin(1.571*t))") for x in (20, 112, 280, 372)),
        ("coinpusher/sprite_coinpusher_coin", 96, "190", "min(410,262+14*max(0,sin(1.571*t))+gt(t,1)*420*(t-1)*(t-1))"),
        ("coinpusher/sprite_coinpusher_coin", 96, "190", "min(262,-20+560*max(0,t-2.4)*max(0,t-2.4))"),
        ("coinpusher/sprite_coinpusher_front", SIZE, "0", "0"),
    ),
    "video_cleanup": (
        "cleanup/sprite_cleanup_floor",
        4,
        ("cleanup/sprite_cleanup_plate", 400, "40", "40"),
        ("cleanup/sprite_cleanup_leaf", 90, "120+40*t", "150-80*t"),
        ("cleanup/sprite_cleanup_sponge", 150, "165+130*sin(3.142*t)", "170+90*sin(1.571*t)"),
    ),
}


def make(pictures, file, background, seconds, *layers):
    inputs, filters = [], [f"[0]scale={SIZE}:-1,crop={SIZE}:{SIZE},loop=-1:1:0,fps={RATE}[film0]"]
    for picture in (background, *(layer[0] for layer in layers)):
        inputs += ["-i", f"{pictures}/{picture}.svg"]
    for i, (_, width, x, y) in enumerate(layers):
        filters.append(f"[{i + 1}]scale={width}:-1,loop=-1:1:0,fps={RATE}[layer{i}]")
        filters.append(f"[film{i}][layer{i}]overlay=x='{x}':y='{y}':alpha=premultiplied[film{i + 1}]")
    subprocess.run(
        ["ffmpeg", "-y", "-loglevel", "error", *inputs, "-filter_complex", ";".join(filters)]
        + ["-map", f"[film{len(layers)}]", "-t", str(seconds), "-c:v", "libvpx", "-b:v", "700k", "-deadline", "good"]
        + ["-cpu-used", "4", "-threads", "1", "-pix_fmt", "yuv420p", "-fflags", "+bitexact", str(file)],
        check=True,
    )


parser = argparse.ArgumentParser(description=__doc__)
parser.add_argument("pictures", type=pathlib.Path)
parser.add_argument("folder", type=pathlib.Path)
options = parser.parse_args()
options.folder.mkdir(parents=True, exist_ok=True)
for name, film in FILMS.items():
    make(options.pictures, options.folder / f"{name}.webm", *film)
