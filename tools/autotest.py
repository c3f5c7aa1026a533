#!/usr/bin/env python3
"""Plays levels by themselves, on all cores (fewer with taskset), and prints how hard they are.

    tools/autotest.py SETTINGS.json     the file says what to play: see AutoTestSettings in autotest/runner/AutoTestMgr.h
    tools/autotest.py --curve FOLDER    prints the table of an earlier run
    tools/autotest.py FOLDER            writes the table beside the reports, as a "Program" of a run: see AutoTestPipeline.h
    tools/autotest.py --moves 33 40     gives these levels (or one) the moves with which as many casual players win as
                                        Levels.json says; build the game before and after it

won: tries with no more than the level's own moves. left: moves that those kept. reshuffles: in a try.
"""
import argparse
import collections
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
PROGRAM = Path(os.environ.get("TOLVAR", ROOT / "build/release/tolvar"))
LEVELS = ROOT / "assets/GameData/Levels.json"


def play(settings, levels, **others):
    """A process plays levels, with saves of its own. Returns what has gone wrong, in a line."""
    chosen = {"LevelRanges": [], "LevelWhiteList": levels, "LevelBlackList": []}
    with tempfile.TemporaryDirectory() as saves:
        file = Path(saves, "levels.json")
        file.write_text(json.dumps(settings | chosen | others))
        done = subprocess.run([PROGRAM, "--headless", "--saves", saves, "--autotest", file], capture_output=True)
        if done.returncode == 0:
            return None
        told = done.stderr.decode(errors="replace").replace(f"--autotest {file}: ", "").replace(str(file), "the settings")
        reason = re.search(r"^error: (.*)", told, re.MULTILINE)
        return reason[1] if reason else f"the game has ended with the code {done.returncode}"


def levels_of(settings):
    levels = {level for first, last in settings.get("LevelRanges", []) for level in range(first, last + 1)}
    levels |= set(settings.get("LevelWhiteList", []))
    return sorted(levels - set(settings.get("LevelBlackList", [])))


def run(settings):
    """A process for each level; a last one, which plays nothing, has all reports worked on. False when one has failed."""
    if not PROGRAM.exists():
        sys.exit("The game is not built yet: ./play does that.")
    begin, levels = time.time(), levels_of(settings)
    failed = collections.defaultdict(list)  # by the reason
    with ThreadPoolExecutor(len(os.sched_getaffinity(0))) as cores:
        reasons = cores.map(lambda level: play(settings, [level], Pipeline={}), levels)
        for level, reason in zip(levels, reasons):
            failed[reason].append(level)
    if pipeline := settings.get("Pipeline"):
        nothing = {"WinStreakType": 1, "LoopCount": 0, "IsAutoGenerateLevelResConfig": False}
        reason = play(settings, levels, **nothing, Pipeline=pipeline | {"StartTime": begin})
        failed[reason].append("Pipeline")
    failed.pop(None, None)
    for reason, what in failed.items():
        print(f"{', '.join(map(str, what))}: {reason}", file=sys.stderr)
    return not failed


def curve(folder, since=0, levels=None):
    """The table of these levels, or all, as far as they have been played since a time."""
    files = {int(file.stem.split("_")[1]): file for file in Path(folder, "Details").glob("Details_*.json")
             if file.stat().st_mtime >= since}
    if not files:
        sys.exit(f"There are no reports in {folder}.")
    print("level  tries  won  left  reshuffles")
    for _, file in sorted(item for item in files.items() if not levels or item[0] in levels):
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
        settings = {"Player": "Casual", "WinStreakType": 1, "LoopCount": 300}
        if not run(settings | {"OutFolder": folder, "LevelRanges": [[first, last]]}):
            sys.exit(1)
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
    run = json.loads((folder / "initial_data.json").read_text())
    reports = run["OutputDataFolder"]
    with open(Path(reports, "curve.txt"), "w") as file, redirect_stdout(file):
        curve(reports, levels=run["Levels"])
    (folder / "running_data.json").write_text(json.dumps({"StringData": {"status": "finished"}}))


def read(file):
    """The settings of a run. The game itself tells what is wrong with their values."""
    try:
        settings = json.loads(Path(file).read_text())
        settings["OutFolder"] = str(Path(settings["OutFolder"]).resolve())
        if levels_of(settings):
            return settings
    except (OSError, ValueError) as error:
        sys.exit(f"{file} cannot be read: {error}")
    except (KeyError, TypeError):
        pass
    sys.exit(f"{file} must name an OutFolder and levels, see AutoTestSettings in autotest/runner/AutoTestMgr.h.")


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    ways = parser.add_mutually_exclusive_group(required=True)
    ways.add_argument("what", nargs="?", type=Path, metavar="SETTINGS.json or FOLDER")
    ways.add_argument("--curve", metavar="FOLDER")
    ways.add_argument("--moves", nargs="+", type=int, metavar="LEVEL")
    options = parser.parse_args()
    if options.curve:
        return curve(options.curve)
    if options.moves:
        first, last = options.moves[0], options.moves[-1]
        if len(options.moves) > 2 or not 1 <= first <= last <= len(json.loads(LEVELS.read_text())["levels"]):
            parser.error("--moves needs a level, or the first and the last one")
        return set_moves(first, last)
    if Path(options.what, "initial_data.json").exists():
        return work_on_reports(options.what)
    settings, begin = read(options.what), time.time()
    is_fine = run(settings)
    curve(settings["OutFolder"], begin)
    sys.exit(not is_fine)


if __name__ == "__main__":
    main()
