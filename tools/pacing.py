#!/usr/bin/env python3
"""Lets casual players play for thirty days, and tells what they reach, earn and spend.

    tools/pacing.py TRIES.csv [PLAYERS]

TRIES.csv is what `build/release/tune_difficulty tries 1 100 60 > TRIES.csv` has measured; make it anew when levels or the
rules of the board have changed. Prices, prizes and goals are read from the game's own tables and scripts, so another one
shows at once. Assumed are three sessions of 20 minutes a day, 3 seconds of thought a move, and that boosters and gold are
used whenever a few moves are missing.
"""
import argparse
import collections
import csv
import functools
import json
import math
import random
import re
import statistics
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
DAYS, SESSIONS, MINUTES = 30, 3, 20
THOUGHT, TICKS, SHOW, HALL, WORK, TOKEN = 3, 30, 12, 10, 10, 2.2  # seconds, ticks a second; tokens are cleaned away
BOOSTER_WORTH, MOST_BOOSTERS = 2, 3  # moves; in a level
MOST_BOUGHT = 2  # times in a level; who is further away begins anew
PIECE_GOLD = 2.4  # of a special piece or a move that is left, on average (LevelSuccessConfig.json)
GUESTS = 1.0  # money that they leave in a minute, for each finished stage


@functools.cache
def table(name):
    return json.loads((ROOT / f"assets/GameData/Scheme/Json/{name}.json").read_text())[f"{name}List"]


def constants(script, names):
    """The numbers that a script gives names, one or several in a line."""
    text = (ROOT / f"assets/Lua/{script}.lua").read_text()
    return numbers(re.search(rf"\b{names} = ([\d, ]+)", text)[1])


def numbers(text):
    return [int(number) for number in re.split(r"[,|]", text) if number.strip()]


LEVELS = json.loads((ROOT / "assets/GameData/Levels.json").read_text())["levels"]
PRIZES = {row["Id"]: [(int(item), int(count)) for item, count in re.findall(r"(\d+);(\d+)[^|]*", row["CommonItem"])]
          for row in table("Reward")}
STARS = {(row["LandID"], row["LandStar"]): row for row in table("StarLeveUp")}
LANDS = {row["Id"]: numbers(row["LandStarXP"]) for row in table("Land")}
EVENTS = {row["Type"]: row for row in table("ActivityNew")}
(WIN,), (TOKENS,) = constants("LevelMgr", "WinReward"), constants("MiniGames", "TokensPerWin")
STEPS_PRICE, MORE_EACH_TIME = constants("LevelMgr", "StepsPrice, MoreEachTime")
(HEARTS_PRICE,), (HEARTS,), GROWS = constants("LevelMgr", "HeartsPrice"), constants("Player", "MostHearts"), 20 * 60
LEAST_OF_RIVALS, MORE_OF_RIVALS = constants("Activities", "LeastOfRivals, MoreOfRivals")
BOOSTER_PRICE = statistics.mean(row["Cost1"] for row in table("Goods"))
GOLD, CLEANING, MORE_MOVES = 5, 8, 5
MOVE_BERRIES, MOVE_POINTS = 5, 5  # for each move that is left: see EliminateActivityMgr.h and Activities.lua


class Player:
    def __init__(self, tries, chance):
        self.tries, self.chance = tries, chance
        self.level, self.gold, self.cash, self.tokens, self.boosters, self.streak = 1, 100, 0, 10, 9, 0
        self.hearts, self.heart_time, self.now = HEARTS, 0, 0
        self.stages = {row["Id"]: 0 for row in table("Building")}
        self.areas = {row["Id"] for row in table("Area") if row["Cost"] == "0"}
        self.collected = 0
        self.count = collections.Counter()
        self.berries, self.race, self.event_days = 0, 0, {1: 0, 2: 0}
        self.first_try = True
        self.days, self.rounds = [], collections.defaultdict(list)

    # ---- The island

    def land(self):
        """The second island, which earns more, as soon as each house of the first one stands."""
        return 101 if self.is_built(100, 1) else 100

    def is_built(self, land, stage=3):
        return all(self.stages[row["Id"]] >= stage for row in table("Building") if row["Land"] == land)

    def income(self):
        land = self.land()
        done = sum(self.stages[row["Id"]] for row in table("Building") if row["Land"] == land)
        return STARS[land, sum(done >= needed for needed in LANDS[land])]

    def build(self):
        """The cheapest thing of the islands that are open, as long as there is money."""
        while True:
            offers = [(int(row["Cost"]), "area", row["Id"]) for row in table("Area")
                      if row["Id"] not in self.areas and row["Land"] <= self.land()]
            offers += [(numbers(row["Cost"])[self.stages[row["Id"]]], "stage", row["Id"]) for row in table("Building")
                       if row["Area"] in self.areas and row["Land"] <= self.land() and self.stages[row["Id"]] < 3]
            if not offers or min(offers)[0] > self.cash:
                return
            price, what, which = min(offers)
            self.cash -= price
            self.now += WORK
            if what == "area":
                self.areas.add(which)
            else:
                self.stages[which] += 1

    # ---- Gold

    def receive(self, prize, source):
        for item, count in PRIZES[prize]:
            if item == GOLD:
                self.earn(count, source)
            elif 3000 < item < 3004:
                self.boosters += count

    def earn(self, gold, source):
        self.gold += gold
        self.count["gold of " + source] += gold

    def pay(self, gold, what):
        if self.gold < gold:
            self.count["wanted " + what] += 1
            return False
        self.gold -= gold
        self.count[what] += 1
        self.count["spent on " + what] += gold
        return True

    def events(self):
        day = self.now // 86400
        if day // 3 != self.event_days[1]:
            self.rounds["strawberries"].append(self.berries)
            self.event_days[1], self.berries = day // 3, 0
        if day // 2 != self.event_days[2]:
            self.event_days[2] = day // 2
            if self.race:
                self.rounds["race points"].append(self.race)
                rivals = [LEAST_OF_RIVALS + self.chance.randrange(MORE_OF_RIVALS) for _ in range(4)]
                place = sum(rival > self.race for rival in rivals)
                self.count[f"race place {place + 1}"] += 1
                prizes = numbers(EVENTS[2]["RankingReward"])
                if place < len(prizes):
                    self.receive(prizes[place], "events")
            self.race = 0

    # ---- A level

    def play(self):
        row = LEVELS[(self.level - 1) % len(LEVELS)]
        is_round = self.level > len(LEVELS)
        stage = self.streak % 4 if self.level >= 4 else 0
        one = self.chance.choice(self.tries[row["file"], stage])
        moves = one["moves"] + (row["round"] if is_round else 0)
        missing = one["needed"] - moves
        helped = missing > 0
        bought = 0
        if missing > 0:
            used = min(MOST_BOOSTERS, -(-missing // BOOSTER_WORTH))
            if missing - used * BOOSTER_WORTH <= MORE_MOVES * MOST_BOUGHT:
                for _ in range(used):
                    if self.boosters > 0:
                        self.boosters -= 1
                    elif not self.pay(BOOSTER_PRICE, "boosters"):
                        break
                    self.count["boosters used"] += 1
                    missing -= BOOSTER_WORTH
                while missing > 0 and bought < MOST_BOUGHT and self.pay(STEPS_PRICE + MORE_EACH_TIME * bought, "moves"):
                    missing -= MORE_MOVES
                    bought += 1
        played = min(one["needed"], moves + MORE_MOVES * bought)
        self.now += played * THOUGHT + one["ticks"] / TICKS * played / one["needed"] + HALL
        self.count["tries"] += 1
        self.count["won at the first try without help"] += self.first_try and not helped
        if missing > 0:
            self.count["lost"] += 1
            self.streak = 0
            self.first_try = False
            if self.hearts == HEARTS:
                self.heart_time = self.now
            self.hearts -= 1
            return
        self.count["won"] += 1
        left = max(0, -missing)
        self.now += SHOW
        self.earn(WIN + round(PIECE_GOLD * (one["pieces"] + left)), "levels")
        if row["wins"] < 60:
            self.receive(1, "levels")
        self.cash += self.income()["LevelEndCashAdd"]
        self.cash += round(HALL / 60 * GUESTS * sum(self.stages.values()))
        self.tokens += TOKENS
        self.level, self.streak, self.first_try = self.level + 1, self.streak + 1, True
        if self.level > int(EVENTS[1]["OpenCondition"]):
            before, self.berries = self.berries, self.berries + one["strawberries"] + MOVE_BERRIES * left
            for goal, prize in zip(numbers(EVENTS[1]["StagePoints"]), numbers(EVENTS[1]["StageReward"])):
                if before < goal <= self.berries:
                    self.count[f"strawberries {goal}"] += 1
                    self.receive(prize, "events")
        if self.level > int(EVENTS[2]["OpenCondition"]):
            self.race += one["race"] + MOVE_POINTS * left

    def grow_hearts(self):
        grown = int((self.now - self.heart_time) // GROWS)
        if self.hearts < HEARTS and grown > 0:
            self.hearts = min(HEARTS, self.hearts + grown)
            self.heart_time += grown * GROWS

    def session(self):
        end = self.now + MINUTES * 60
        while self.now < end:
            self.events()
            income = self.income()
            self.cash += min(income["Max"], int((self.now - self.collected) / 3600 * income["HourlyEarning"]))
            self.collected = self.now
            self.build()
            self.grow_hearts()
            if self.hearts == 0:
                if not self.pay(HEARTS_PRICE, "hearts"):
                    self.count["sessions that ended without hearts"] += 1
                    break
                self.hearts = HEARTS
            self.play()
            if self.tokens >= 60:  # six things
                self.now += 60 * TOKEN
                self.tokens -= 60
                for thing in range(6):
                    self.receive(CLEANING + (thing == 5), "mini-games")

    def month(self):
        for day in range(DAYS):
            for session in range(SESSIONS):
                self.now = max(self.now, day * 86400 + 8 * 3600 + session * 5 * 3600)
                self.session()
            self.days.append({
                "level": self.level, "gold": self.gold, "money": self.cash, "boosters": self.boosters,
                "stages": sum(self.stages.values()), "areas": len(self.areas), "first island": self.is_built(100),
                "both islands": self.is_built(100) and self.is_built(101)})


def read_tries(file):
    """What was measured, by the level's file and the stage of the streak. All levels must be there."""
    tries = collections.defaultdict(list)
    try:
        lines = Path(file).read_text().splitlines()
        for row in csv.DictReader(line for line in lines if re.fullmatch(r"[\w,]+", line)):  # the rest is the log's
            row = {name: int(value) for name, value in row.items()}
            tries[row["file"], row["streak"]].append(row)
    except (OSError, ValueError, KeyError, TypeError) as error:
        raise argparse.ArgumentTypeError(f"{file} cannot be read: {error!r}")
    missing = sorted({row["file"] for row in LEVELS for stage in range(4) if not tries[row["file"], stage]})
    if missing:
        raise argparse.ArgumentTypeError(f"{file} lacks tries at {len(missing)} levels; the first is {missing[0]}")
    return tries


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("tries", type=read_tries, metavar="TRIES.csv")
    parser.add_argument("players", nargs="?", type=int, default=40, metavar="PLAYERS")
    options = parser.parse_args()
    if options.players < 2:
        parser.error("at least two players are needed")
    players = [Player(options.tries, random.Random(seed)) for seed in range(options.players)]
    for player in players:
        player.month()

    columns = ["level", "gold", "money", "boosters", "stages", "areas"]
    print("end of day  " + "  ".join(f"{column:>8}" for column in columns))
    for day in [0, 1, 2, 3, 4, 6, 9, 13, 17, 20, 24, DAYS - 1]:
        means = [statistics.mean(player.days[day][column] for player in players) for column in columns]
        print(f"{day + 1:10}  " + "  ".join(f"{mean:8.0f}" for mean in means))
    for what in ("first island", "both islands"):
        days = [next((day + 1 for day, at in enumerate(player.days) if at[what]), math.inf) for player in players]
        print(f"{what} complete on day {statistics.median(days)}")
    for event in ("strawberries", "race points"):
        parts = statistics.quantiles((points for player in players for points in player.rounds[event][1:]), n=10)
        print(f"{event} in a round: {parts[0]:.0f} to {parts[8]:.0f}, half of the players {parts[4]:.0f}")
    total = collections.Counter()
    for player in players:
        total.update(player.count)
    begun = total["won"]
    print(f"won at the first try without help: {total['won at the first try without help'] / begun:.0%} of levels")
    for what, count in sorted(total.items()):
        print(f"{count / len(players) / DAYS:9.2f} a day  {what}")


if __name__ == "__main__":
    main()
