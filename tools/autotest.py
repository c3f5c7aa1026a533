#!/usr/bin/env python3
"""Plays levels by themselves, on all cores (fewer with taskset), and prints how hard they are.

    tools/autotest.py SETTINGS.json     the file says what to play: see AutoTestSettings in autotest/runner/AutoTestMgr.h
    tools/autotest.py --curve FOLDER    prints the table of an earlier run
    tools/autotest.py FOLDER            writes the table beside the reports, as a "Program" of a run: see AutoTestPipeline.h
    tools/autotest.py --moves 33 40     gives these levels (or one) the moves with which as many casual players win as
                                        Levels.json says; build the game before and after it

won: tries with no more than the level's own moves. left: moves that those kept. reshuffles: in a try.
"""
import json
import math
import os
import re
import subprocess
import sys
import tempfile
import time
from concurrent.futures import ThreadPoolExecutor
from contextlib import redirect_stdout
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
PROGRAM = ROOT / "build/release/tolvar"
LEVELS = ROOT / "assets/GameData/Levels.json"


def play(settings, levels, **others):
    """A process plays levels, with saves of its own."""
    chosen = {"LevelRanges": [], "LevelWhiteList": levels, "LevelBlackList": []}
    with tempfile.TemporaryDirectory() as saves:
        file = Path(saves, "levels.json")
        file.write_text(json.dumps(settings | chosen | others))
        done = subprocess.run([PROGRAM, "--headless", "--saves", saves, "--autotest", file], capture_output=True)
        if done.returncode != 0:
            print(f"levels {levels} failed:\n{done.stderr.decode(errors='replace')[-1000:]}", file=sys.stderr)


def run(settings):
    """A process for each level; a last one, which plays nothing, has all reports worked on."""
    begin = time.time()
    levels = {level for first, last in settings.get("LevelRanges", []) for level in range(first, last + 1)}
    levels |= set(settings.get("LevelWhiteList", []))
    levels -= set(settings.get("LevelBlackList", []))
    with ThreadPoolExecutor(len(os.sched_getaffinity(0))) as cores:
        list(cores.map(lambda level: play(settings, [level], Pipeline={}), sorted(levels)))
    if pipeline := settings.get("Pipeline"):
        play(settings, sorted(levels), WinStreakType=1, LoopCount=0, IsAutoGenerateLevelResConfig=False, Pipeline=pipeline | {"StartTime": begin})


def curve(folder):
    print("level  tries  won  left  reshuffles")
    files = Path(folder, "Details").glob("Details_*.json")
    for file in sorted(files, key=lambda file: int(file.stem.split("_")[1])):
        (level,) = json.loads(file.read_text())["Details"].values()
        moves = level["LevelTryInfo"]["InitialStep"]
        tries = [one for stage in level["ListArray"] for one in stage]
        left = [moves - one["UseStep"] for one in tries if one["IsValid"] and one["UseStep"] <= moves]
        reshuffles = sum(one["ReshuffleCount"] for one in tries) / len(tries)
        print(f"{level['LevelTryInfo']['Level']:5}  {len(tries):5}  {len(left) / len(tries):4.0%}"
              f"  {sum(left) / max(len(left), 1):4.1f}  {reshuffles:10.1f}")


def set_moves(first, last):
    """Rounds after the last level are won by 85 of 100 who win the level itself."""
    lines = LEVELS.read_text().splitlines(keepends=True)
    with tempfile.TemporaryDirectory() as folder:
        run({"OutFolder": folder, "LevelRanges": [[first, last]], "Player": "Casual", "WinStreakType": 1, "LoopCount": 300})
        for place in range(first, last + 1):
            (level,) = json.loads(Path(folder, f"Details/Details_{place}.json").read_text())["Details"].values()
            tries = level["ListArray"][0]
            needed = sorted(one["UseStep"] if one["IsValid"] else math.inf for one in tries)
            row = json.loads(lines[place].rstrip(",\n"))
            moves, round_moves = (needed[math.ceil(len(needed) * row["wins"] / 100 * share) - 1] for share in (1, 0.85))
            print(f"{place:5}  {row['wins']}% win with {moves} moves, {row['wins'] * 0.85:.0f}% with {round_moves}")
            drawing = ROOT / f"assets/GameData/LevelMaps/level_001_{row['file']:03}.json"
            drawing.write_text(re.sub(r'"moves": \d+', f'"moves": {moves}', drawing.read_text(), count=1))
            fewer = min(round_moves - moves, -1)
            lines[place] = re.sub(r'"round": -?\d+', f'"round": {fewer}', lines[place])
    LEVELS.write_text("".join(lines))


def work_on_reports(folder):
    reports = json.loads((folder / "initial_data.json").read_text())["OutputDataFolder"]
    with open(Path(reports, "curve.txt"), "w") as file, redirect_stdout(file):
        curve(reports)
    (folder / "running_data.json").write_text(json.dumps({"StringData": {"status": "finished"}}))


def main():
    if len(sys.argv) == 3 and sys.argv[1] == "--curve":
        return curve(sys.argv[2])
    if len(sys.argv) in (3, 4) and sys.argv[1] == "--moves":
        return set_moves(int(sys.argv[2]), int(sys.argv[-1]))
    if len(sys.argv) != 2:
        sys.exit(__doc__)
    if Path(sys.argv[1]).is_dir():
        return work_on_reports(Path(sys.argv[1]))
    settings = json.loads(Path(sys.argv[1]).read_text())
    settings["OutFolder"] = str(Path(settings["OutFolder"]).resolve())
    run(settings)
    curve(settings["OutFolder"])


if __name__ == "__main__":
    main()
