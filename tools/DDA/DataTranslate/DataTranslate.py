#!/usr/bin/python3
"""Writes the reports of players' tries into a spreadsheet, a sheet for each level and one that compares them.

  DataTranslate.py LEVELS VERSION FOLDER FILE.xlsx RESULTS GOAL

LEVELS and RESULTS are JSON lists: editor levels, and how tries may have ended (1 won, 2 out of moves, 3 left, 0 otherwise).
FOLDER has a folder of reports for each level, as development builds keep them ("LevelPlayData" among the saved files).
Of lost tries only those count that had at most the part GOAL of the goals left; 1 takes all.
Needs the Debian package python3-xlsxwriter.
"""
import argparse
import json
import sys
from datetime import datetime, timezone
from pathlib import Path

FIELDS = ["uid", "timestamp", "region", "resultState", "totalStep", "leftStep", "adjustLeftStep", "leftGoal", "useDDA"]


def read(folder, version):
    """The reports of one version of a level, the oldest first."""
    for file in sorted(folder.glob("*")):
        try:
            report = json.loads(file.read_text(encoding="utf8"))
            report["steps"] = json.loads(report["stepModelList"])
            report["model"] = json.loads(report["ddaModel"] or "null") or {}
        except (ValueError, KeyError, TypeError) as error:
            print(f"{file} is no report: {error!r}", file=sys.stderr)
            continue
        if report["levelVersion"] == version:
            yield report


def fits(report, results, goal):
    is_close = goal >= 1 or report["resultState"] == 1 or (report["leftGoal"] <= goal and report["leftStep"] <= 0)
    return report["resultState"] in results and is_close


def write_level(book, level, reports):
    """A line for each try, with what was left to do after each move, and that as curves."""
    sheet = book.add_worksheet(f"Level {level}")
    sheet.freeze_panes(1, 1)
    heads = FIELDS + ["DDA index", "left after each move"]
    sheet.write_row(0, 0, heads)
    chart = book.add_chart({"type": "line"})
    for line, report in enumerate(reports, 1):
        time = datetime.fromtimestamp(report["timestamp"] / 1000, timezone.utc)
        values = report | {"uid": str(report["uid"]), "timestamp": f"{time:%Y-%m-%d %H:%M:%S}"}
        sheet.write_row(line, 0, [values[field] for field in FIELDS] + [report["model"].get("Index")])
        curve = [step["LeftGoal"] for step in report["steps"]]
        first = len(heads) - 1
        sheet.write_row(line, first, curve)
        if curve:
            chart.add_series({"values": [sheet.name, line, first, line, first + len(curve) - 1]})
    if any(report["steps"] for report in reports):
        chart.set_title({"name": "What was left to do"})
        chart.set_legend({"none": True})
        sheet.insert_chart(len(reports) + 2, 1, chart)


def main(levels, version, folder, target, results, goal):
    found = {level: [report for report in read(folder / str(level), version) if fits(report, results, goal)]
             for level in levels}
    if not any(found.values()):
        sys.exit(f"There are no reports of such tries at the levels {levels} in {folder}.")
    import xlsxwriter

    with xlsxwriter.Workbook(target) as book:
        summary = book.add_worksheet("Levels")
        summary.write_row(0, 0, ["level", "tries", "won", "moves to spare, on average"])
        for line, (level, reports) in enumerate(found.items(), 1):
            won = sum(report["resultState"] == 1 for report in reports)
            spare = [report["adjustLeftStep"] for report in reports]
            summary.write_row(line, 0, [level, len(reports), won / len(reports) if reports else 0,
                                        sum(spare) / len(spare) if spare else 0])
            write_level(book, level, reports)
    print(f"{target} is written")


if __name__ == "__main__":
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    kinds = {"levels": json.loads, "version": int, "folder": Path, "target": str, "results": json.loads, "goal": float}
    for name, kind in kinds.items():
        parser.add_argument(name, type=kind)
    main(**vars(parser.parse_args()))
