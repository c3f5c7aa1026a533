#!/usr/bin/env python3
"""The developers' console of a running game, from another machine or this one.

  tools/remote_console.py                       asks for lines, runs them, and shows what the game logs
  tools/remote_console.py "JumpLevel 7" ...     runs these lines and ends; fails when one of them does

The game must be exposed: enter ConnectRemoteConsole in its own console, or start it so:
  ./play --developer --console ConnectRemoteConsole

Releases want a password, which is asked for or taken from the variable CONSOLE_PASSWORD.
"""
import argparse
import getpass
import os
import re
import socket
import sys
import threading
import time

ANNOUNCE_PORT, PORTS = 50001, range(50020, 50030)
ESCAPES = {"\t": "\\t", "\n": "\\n", "\r": "\\r", " ": "\\s", "\\": "\\\\"}


def escape(text):
    return "".join(ESCAPES.get(letter, letter) for letter in text)


def unescape(text):
    plain, escaped = "", False
    letters = {code[1]: letter for letter, code in ESCAPES.items()}
    for letter in text:
        if escaped:
            plain += letters.get(letter, "\\" + letter)
            escaped = False
        elif letter == "\\":
            escaped = True
        else:
            plain += letter
    return plain + "\\" * escaped


def colored(text):
    """With the colours of the game's texts, if somebody looks at them."""
    def ansi(tag):
        red, green, blue = (int(tag[1][i:i + 2], 16) for i in (0, 2, 4))
        return f"\033[38;2;{red};{green};{blue}m"
    on, off = (ansi, "\033[0m") if sys.stdout.isatty() else ("", "")
    return re.sub("</color>", off, re.sub("<color=#([0-9A-Fa-f]{6})[^>]*>", on, text))


def is_here(address):
    """Whether an address is one of this machine's own."""
    with socket.socket(socket.AF_INET, socket.SOCK_DGRAM) as anybody:
        try:
            anybody.bind((address, 0))
            return True
        except OSError:
            return False


def find():
    """Exposed games, their names by address and port: those that tell the network, which each does every three seconds, and
    those on this machine that are not heard."""
    games = {}
    with socket.socket(socket.AF_INET, socket.SOCK_DGRAM) as listener:
        listener.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
        end = time.monotonic() + 3.5
        try:
            listener.bind(("", ANNOUNCE_PORT))
            while (left := end - time.monotonic()) > 0:
                listener.settimeout(left)
                text, (address, _) = listener.recvfrom(4096)
                words = text.decode(errors="replace").split()
                if words[:1] == ["ANNOUNCE"] and len(words) > 4 and words[4].isdigit():
                    games["127.0.0.1" if is_here(address) else address, int(words[4])] = unescape(words[3])
        except OSError:
            pass
    for port in PORTS:
        with socket.socket() as probe:
            if ("127.0.0.1", port) not in games and probe.connect_ex(("127.0.0.1", port)) == 0:
                games["127.0.0.1", port] = "on this machine"
    return games


def choose():
    games = find()
    if not games:
        sys.exit("No game is exposed; see --help.")
    if len(games) > 1:
        lines = [f"  --game {address}:{port}  {name}" for (address, port), name in sorted(games.items())]
        sys.exit("\n".join(["Several games are exposed. Choose one of them:", *lines]))
    return next(iter(games))


class Console:
    def __init__(self, address, password):
        self.socket = socket.create_connection(address, timeout=3)
        self.socket.settimeout(None)
        self.lines = self.socket.makefile(encoding="utf8", errors="replace", newline="\n")
        self.sequence = 0
        self.results = {}
        self.changed = threading.Condition()
        self.is_open = True
        self.send("HELLO " + escape(os.environ.get("USER", "developer")) + (" " + escape(password) if password else ""))
        kind, _, rest = self.read()
        if kind != "WELCOME":
            raise PermissionError(unescape(rest))

    def send(self, line):
        self.socket.sendall(line.encode() + b"\n")

    def read(self):
        return self.lines.readline().rstrip("\n").partition(" ")

    def listen(self, show_log):
        """Takes what the game says until it closes the connection."""
        while True:
            kind, _, rest = self.read()
            if kind == "LOG" and show_log:
                level, _, text = rest.partition(" ")
                print(("" if level == "Log" else level + ": ") + colored(unescape(text)), file=sys.stderr)
            elif kind == "RESULT":
                sequence, code, text = rest.split(" ", 2)
                with self.changed:
                    self.results[int(sequence)] = code == "OK", unescape(text)
                    self.changed.notify()
            elif kind in ("BYE", ""):
                with self.changed:
                    self.is_open = False
                    self.changed.notify()
                return

    def run(self, command):
        self.sequence += 1
        self.send(f"EXEC {self.sequence} {escape(command)}")
        with self.changed:
            self.changed.wait_for(lambda: self.sequence in self.results or not self.is_open)
            return self.results.pop(self.sequence, (False, "The game has closed the connection."))


def connect(address):
    password = os.environ.get("CONSOLE_PASSWORD", "")
    try:
        try:
            return Console(address, password)
        except PermissionError:
            if password or not sys.stdin.isatty():
                raise
            return Console(address, getpass.getpass("Password: "))
    except PermissionError as refused:
        sys.exit(f"Refused: {refused}")
    except OSError as error:
        sys.exit(f"{address[0]}:{address[1]} does not answer: {error}")


def game(text):
    """The address and port of --game."""
    address, _, port = text.rpartition(":")
    return address, int(port)


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("--game", type=game, metavar="ADDRESS:PORT", help="which one, if several are exposed")
    parser.add_argument("line", nargs="*")
    options = parser.parse_args()
    lines = options.line
    console = connect(options.game or choose())
    threading.Thread(target=console.listen, args=(not lines,), daemon=True).start()
    failed = False
    try:
        for line in lines or iter(lambda: input("> "), None):
            if line.strip():
                fine, text = console.run(line)
                print(colored(text), file=sys.stdout if fine else sys.stderr)
                failed |= not fine
    except (EOFError, KeyboardInterrupt):
        pass
    except BrokenPipeError:
        failed = True
    sys.exit(failed and bool(lines))


if __name__ == "__main__":
    main()
