#!/usr/bin/python3
"""Teaches the model of moves what a player who looks ahead does, and writes it to assets/models/moves.txt.

    tools/autotest.py SETTINGS.json          "UseLookAheadPlayer": true; keeps the record of every try
    tolvar --headless --saves DIR -customData "readfolder=|outfolder=BOARDS|levelrange=0,0|logpath=…"
                                             DIR/RecordableData is the folder of those records
    boards2features assets BOARDS FEATURES
    tools/train_moves.py FEATURES

The model sees 11 rows of 9 cells. Numbers of what lies in a cell become 8 values each by tables, which join the cell's
bytes; layers of 3 x 3 cells follow, and the last one has a value for each of the five moves that begin in a cell.
autotest/ai/JxAIInference.cpp computes the same.
"""
import subprocess
import sys
from pathlib import Path

try:
    import torch
except ModuleNotFoundError:
    subprocess.run(["apt-get", "install", "-y", "python3-torch"], check=True)
    import torch
import numpy as np
from torch import nn

ROWS, COLUMNS, BYTES, IDS, KINDS, WIDTH, LAYERS = 11, 9, 57, 4, 59, 48, 4
SEED, EPOCHS, BATCH = 1, int(sys.argv[2]) if len(sys.argv) > 2 else 12, 256

sample = np.dtype([("valid", "u1"), ("won", "u1"), ("length", "<i4"), ("key", "S32"), ("level", "<i4", 3),
                   ("step", "<i4"), ("frame", "<i4"), ("move", "<i4"), ("bytes_length", "<i4"),
                   ("bytes", "u1", (ROWS, COLUMNS, BYTES)), ("ids_length", "<i4"), ("ids", "<i4", (ROWS, COLUMNS, IDS))])


class Model(nn.Module):
    def __init__(self):
        super().__init__()
        self.tables = nn.ModuleList(nn.Embedding(KINDS, 8) for _ in range(IDS))
        channels = [BYTES + IDS * 8] + [WIDTH] * (LAYERS - 1)
        self.layers = nn.ModuleList(nn.Conv2d(c, WIDTH, 3, padding=1) for c in channels)
        self.moves = nn.Conv2d(WIDTH, 5, 1)

    def forward(self, cells, ids):
        parts = [cells.float() / 255] + [table(ids[..., i]) for i, table in enumerate(self.tables)]
        x = torch.cat(parts, 3).permute(0, 3, 1, 2)
        for layer in self.layers:
            x = torch.relu(layer(x))
        right, left, up, down, click = self.moves(x).unbind(1)
        flat = [right[:, :, :-1], left[:, :, :-1], up[:, :-1], down[:, :-1], click]
        return torch.cat([plane.flatten(1) for plane in flat], 1)


def main():
    torch.manual_seed(SEED)
    files = sorted(Path(sys.argv[1]).glob("*.bin"))
    data = np.concatenate([np.fromfile(file, sample, offset=4) for file in files])
    data = data[data["move"] >= 0]
    order = np.random.default_rng(SEED).permutation(len(data))
    cells, ids = torch.from_numpy(data["bytes"][order]), torch.from_numpy(data["ids"][order].astype(np.int64))
    moves = torch.from_numpy(data["move"][order].astype(np.int64))
    test = len(moves) // 20
    print(len(moves), "moves")
    model = Model()
    optimizer = torch.optim.Adam(model.parameters(), 2e-3)
    schedule = torch.optim.lr_scheduler.CosineAnnealingLR(optimizer, EPOCHS)
    for epoch in range(EPOCHS):
        for batch in (torch.randperm(len(moves) - test) + test).split(BATCH):
            loss = nn.functional.cross_entropy(model(cells[batch], ids[batch]), moves[batch])
            optimizer.zero_grad()
            loss.backward()
            optimizer.step()
        schedule.step()
        with torch.no_grad():
            right = (model(cells[:test], ids[:test]).argmax(1) == moves[:test]).float().mean()
        print(f"epoch {epoch + 1}: {right:.1%} of unseen moves", flush=True)

    # As the game reads it: tables; each layer by row, column, input and output; then the biases.
    weights = [table.weight for table in model.tables]
    for layer in [*model.layers, model.moves]:
        weights += [layer.weight.permute(2, 3, 1, 0), layer.bias]
    output = Path(__file__).parent.parent / "assets/models/moves.txt"
    output.parent.mkdir(parents=True, exist_ok=True)
    with output.open("w") as file:
        for weight in weights:
            numbers = [f"{number:.4g}" for number in weight.detach().flatten().tolist()]
            file.writelines(" ".join(numbers[i:i + 20]) + "\n" for i in range(0, len(numbers), 20))


if __name__ == "__main__":
    main()
