#!/usr/bin/env python3
"""Fails where a co_await expression makes an object that GCC 12 breaks.

That compiler moves lambdas, brace-initialised objects and what "? :" chooses in such an expression bit by bit, which
destroys short strings in them. Lambdas that capture references or this are safe; everything else is made in a statement
of its own before:

    auto arrived = [name] { return Find(name); };
    co_await Until(arrived);
"""
import argparse
import pathlib
import re
import sys

argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter).parse_args()

root = pathlib.Path(__file__).resolve().parent.parent


def skip(text, at, opening, closing):
    """The place behind the bracket that closes the one at this place."""
    depth = 0
    while at < len(text):
        depth += (text[at] == opening) - (text[at] == closing)
        at += 1
        if depth == 0:
            break
    return at


def breaks(text, at):
    """Whether the co_await expression that goes on at this place makes such an object."""
    depth = 0
    while at < len(text) and text[at] != ";" and depth >= 0:
        char = text[at]
        if char == "[" and not re.search(r"[\w\])]\s*$", text[max(0, at - 20):at]):
            end = skip(text, at, "[", "]")
            captures = [capture.strip() for capture in text[at + 1:end - 1].split(",")]
            if any(capture and capture != "this" and not capture.startswith("&") for capture in captures):
                return True
            at = skip(text, text.find("{", end), "{", "}")
            continue
        if char == "{":
            return depth > 0 or text[at - 1] != " "  # "if (co_await x) {" begins a block
        if char == "?" and depth > 0:
            return True
        depth += (char == "(") - (char == ")")
        at += 1
    return False


wrong = []
for path in sorted(root.rglob("*.[hc]*")):
    file = path.relative_to(root)
    if path.suffix not in (".h", ".cpp") or file.parts[0].startswith("build"):
        continue
    text = re.sub(r'"(\\.|[^"\\\n])*"|//[^\n]*', lambda found: " " * len(found[0]), path.read_text(encoding="utf8"))
    for found in re.finditer(r"\bco_await\b", text):
        if breaks(text, found.end()):
            line = text.count("\n", 0, found.start()) + 1
            wrong.append(f"{file}:{line}: make the lambda, {{...}} or ? : in a statement before this co_await (GCC 12 breaks it)")
print("\n".join(wrong), file=sys.stderr, end="\n" if wrong else "")
sys.exit(bool(wrong))
