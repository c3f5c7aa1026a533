#!/usr/bin/env python3
"""Fails when a file includes a folder that its own folder does not stand on (the module table in CMakeLists.txt)."""
import argparse
import pathlib
import re
import sys

argparse.ArgumentParser(description=__doc__).parse_args()

root = pathlib.Path(__file__).resolve().parent.parent
table = re.findall(r"^(?:module\((\S+)|program\((\S+) \S+)\s+USES\s*([^)]*?)\s*(?:(?:LINKS|TEST_PROCESSES)[^)]*)?\)",
                   (root / "CMakeLists.txt").read_text(), re.M)
uses = {module or program: set(below.split()) for module, program, below in table}


def stands_on(folder, seen):
    for below in uses[folder] - seen:
        seen.add(below)
        stands_on(below, seen)
    return seen


def owner(path):
    return next((str(folder) for folder in path.parents if str(folder) in uses), None)


allowed = {folder: stands_on(folder, {folder}) for folder in uses}
wrong = []
for folder in uses:
    for path in (root / folder).rglob("*.[hc]*"):
        file = path.relative_to(root)
        if owner(file) != folder or path.suffix not in (".h", ".cpp"):
            continue
        for number, line in enumerate(path.read_text(encoding="utf8").splitlines(), 1):
            included = re.match(r'\s*#include "([^"]+)"', line)
            below = included and owner(pathlib.PurePath(included[1]))
            if below and below not in allowed[folder]:
                wrong.append(f"{file}:{number}: {folder} does not stand on {below}")
print("\n".join(wrong), file=sys.stderr, end="\n" if wrong else "")
sys.exit(bool(wrong))
