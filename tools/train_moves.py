#!/usr/bin/python3
"""Teaches the model of moves what a player who looks ahead does, and writes it to assets/models/moves.txt.

    tools/train_moves.py FOLDER

keeps there what it learns from: tries at all levels, as records, as boards and as features. What is there already is not
made again. It takes the cores that it may have (see taskset) for most of an hour.
"""
import argparse
import json
import subprocess
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent


def run(program, *arguments):
    """What fails has told why."""
    if not program.exists():
        sys.exit(f"{program} is not built yet: cmake --build --preset release --target {program.name}")
    if subprocess.run([program, *arguments]).returncode != 0:
        sys.exit(f"{program.name} has failed.")


def make_features(folder):
    """By the tools that anybody may use: see docs/architecture.md."""
    tries, boards, features = folder / "tries", folder / "boards", folder / "features"
    if not tries.exists():
        levels = len(json.loads((ROOT / "assets/GameData/Levels.json").read_text())["levels"])
        settings = {"OutFolder": str(tries), "LevelRanges": [[1, levels]], "LoopCount": 50, "WinStreakType": 1, "StepAdjust": 0}
        (folder / "settings.json").write_text(json.dumps(settings))
        run(ROOT / "tools/autotest.py", folder / "settings.json")
    if not boards.exists():
        batch = f"readfolder=|outfolder={boards}|levelrange=0,0|logpath={folder / 'progress'}"
        run(ROOT / "build/release/tolvar", "--headless", "--saves", tries, "-customData", batch)
    if not features.exists():
        run(ROOT / "build/release/boards2features", ROOT / "assets", boards, features)
    return features


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("folder", type=Path, metavar="FOLDER")
    folder = parser.parse_args().folder.resolve()
    folder.mkdir(parents=True, exist_ok=True)
    try:
        from move_model import train
    except ModuleNotFoundError:
        subprocess.run(["apt-get", "install", "-y", "python3-torch"], check=True)
        from move_model import train
    train(sorted(make_features(folder).glob("*.bin")), ROOT / "assets/models/moves.txt")


if __name__ == "__main__":
    main()
