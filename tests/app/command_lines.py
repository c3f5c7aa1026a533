#!/usr/bin/env python3
"""Whatever developers ask the program or a tool for and do not get, they are told in a line, and by the exit code.

    tests/app/command_lines.py build/release/tolvar
"""
import json
import os
import re
import subprocess
import sys
import tempfile
import time
import unittest
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
PROGRAM = Path(sys.argv.pop(1)).resolve()
os.environ["TOLVAR"] = str(PROGRAM)  # for tools/autotest.py


def run(*command, **environment):
    done = subprocess.run(command, cwd=ROOT, env=os.environ | environment, capture_output=True, text=True,
                          errors="replace", timeout=120)
    return done.returncode, done.stdout + done.stderr


def play(*options):
    return run(PROGRAM, "--headless", *options)


class CommandLines(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = Path(folder.name)

    def file(self, name, value):
        (self.folder / name).write_text(json.dumps(value))
        return self.folder / name

    def test_what_fails_says_so(self):
        nowhere = "/proc/nowhere"
        levels = {"OutFolder": str(self.folder), "LevelWhiteList": [3], "LoopCount": 1, "WinStreakType": 1}
        console = ["--developer", "--frames", "400", "--console"]
        play("--autotest", self.file("records", levels))
        for reason, *options in [
            ("There is no level 999", *console, "JumpLevel 999"),
            ("key : nix", *console, "Tool LevelRecovery Recover nix"),
            ("of the type Nix", *console, "OpenTargetLog Nix"),
            ("no ticks in common", *console, 'Tool RunComparison CompareDataStates "5 one other"'),
            ("[PinBall]", *console, "ReloadPinBallCurrentLevelJson"),
            ("There are no reports", *console, "Tool DataTranslate TranslateToExcel"),
            ("needs a JSON object", "--set", "Player=7"),
            ("has no Colour", "--set", "Device.Colour=red"),
            ("needs a number from 1", "--set", "Device.ScreenWidth=wide"),
            ("a part of the screen", "--set", "Device.SafeArea=0,60,1080,2160"),
            ("cannot be written", "--saves", nowhere, "--frames", "1"),
            ("cannot be written", "--saves", __file__, "--frames", "1"),
            ("cannot be read", "--autotest", "nix"),
            ("no player Nix", "--autotest", self.file("player", levels | {"Player": "Nix"})),
            ("Playr is no field", "--autotest", self.file("field", levels | {"Playr": "Casual"})),
            (nowhere, "--autotest", self.file("folder", levels | {"OutFolder": nowhere})),
            (nowhere, "--saves", self.folder, "-customData", f"readfolder=|outfolder={nowhere}|levelrange=3,3|logpath="),
            ("records to replay", "-customData", f"readfolder=nix|outfolder={self.folder}|levelrange=0,0|logpath="),
        ]:
            with self.subTest(options):
                code, told = play(*options)
                self.assertNotEqual(code, 0)
                self.assertIn(reason, told)

    def test_a_run_lists_only_its_own_levels(self):
        settings = {"OutFolder": str(self.folder), "Player": "Casual", "LoopCount": 1, "WinStreakType": 1}
        autotest = ROOT / "tools/autotest.py"
        self.assertEqual(run(autotest, self.file("first", settings | {"LevelWhiteList": [3]}))[0], 0)
        code, told = run(autotest, self.file("second", settings | {"LevelWhiteList": [4, 999]}))
        self.assertEqual(code, 1)
        self.assertIn("999: the list of levels has no level 999", told)
        self.assertEqual(re.findall(r"^ +(\d+) ", told, re.MULTILINE), ["4"])

    def test_the_player_keeps_what_is_not_set(self):
        saves = ["--saves", self.folder, "--frames", "400"]
        player = lambda: json.loads(json.loads((self.folder / "settings.json").read_text())["Player"])
        play(*saves, "--set", 'Player={"level": 46, "gold": 777}')
        self.assertEqual(play(*saves, "--set", 'Player={"level": 47}')[0], 0)
        self.assertEqual((player()["level"], player()["gold"]), (47, 777))

    def test_without_a_display_the_players_saves_stay_alone(self):
        code, told = run(PROGRAM, "--frames", "10", DISPLAY="", WAYLAND_DISPLAY="", HOME=str(self.folder), XDG_DATA_HOME="")
        self.assertEqual(code, 0)
        self.assertIn("headless", told)
        self.assertEqual(list(self.folder.rglob("settings.json")), [])

    def test_games_are_reached_from_far_away(self):
        def expose():
            with tempfile.TemporaryFile("w+", errors="replace") as log:
                game = subprocess.Popen([PROGRAM, "--headless", "--developer", "--console", "ConnectRemoteConsole"], stdout=log)
                self.addCleanup(game.wait)
                self.addCleanup(game.terminate)
                while game.poll() is None:
                    time.sleep(0.1)
                    if port := re.search(r"TCP 监听 (\d+)", os.pread(log.fileno(), 1 << 20, 0).decode(errors="replace")):
                        return f"127.0.0.1:{port[1]}"
            self.fail("The game has ended.")

        console = ROOT / "tools/remote_console.py"
        games = [expose(), expose()]
        code, told = run(console, "DeviceScore")
        self.assertEqual(code, 1)
        for game in games:
            self.assertIn(f"--game {game}", told)
            self.assertEqual(run(console, "--game", game, "JumpLevel 7")[0], 0)
            code, reason = run(console, "--game", game, "JumpLevel 999")
            self.assertEqual(code, 1)
            self.assertIn("There is no level 999", reason)
            self.assertEqual(reason.count("\n"), 1, reason)

    def test_scripts_explain_themselves(self):
        scripts = [script for script in ROOT.glob("tools/**/*.py") if os.access(script, os.X_OK)]
        for script in [*scripts, ROOT / "tools/difficulty/make", ROOT / "check"]:
            with self.subTest(script.name):
                code, told = run(script, "--help")
                self.assertEqual(code, 0, told)
                self.assertTrue(told)


if __name__ == "__main__":
    unittest.main()
