"""The templates of windows: NAMEview.py has the WINDOW of template_ui_NAMEview."""

import importlib
import pathlib

from output import data


def make():
    for file in sorted(pathlib.Path(__file__).parent.glob("*view.py")):
        data(f"templates/ui/template_ui_{file.stem}", importlib.import_module(f"windows.{file.stem}").WINDOW)
