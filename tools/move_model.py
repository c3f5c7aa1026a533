"""The model of moves. It sees 11 rows of 9 cells. Numbers of what lies in a cell become 8 values each by tables, which join
the cell's bytes; a layer of single cells and others of 3 x 3 cells follow, and the last one says how good it is to swap a
cell with its right neighbour, with the one above, and to click it. autotest/ai/JxAIInference.cpp computes the same.
"""
import numpy as np
import torch
from torch import nn

ROWS, COLUMNS, BYTES, IDS, WIDTH, LAYERS = 11, 9, 57, 4, 32, 4
SEED, EPOCHS, BATCH = 1, 14, 256
UNIT = 2000  # weights are written as whole numbers of 1 / UNIT

# Where FeatureConst.h has something for each of the five colours: bytes, and numbers of what lies in a cell.
COLORED_BYTES, COLORED_IDS = (6, 17, 28, 39), (1, 32)
CAN_MOVE = 2

sample = np.dtype([("valid", "u1"), ("won", "u1"), ("length", "<i4"), ("key", "S32"), ("level", "<i4", 3),
                   ("step", "<i4"), ("frame", "<i4"), ("move", "<i4"), ("bytes_length", "<i4"),
                   ("bytes", "u1", (ROWS, COLUMNS, BYTES)), ("ids_length", "<i4"), ("ids", "<i4", (ROWS, COLUMNS, IDS))])


def pairs(cells):
    """One value for each move, as they are numbered, but that a swap is the same in both directions."""
    right, up, click = cells
    return torch.cat([right[:, :, :-1].flatten(1), up[:, :-1].flatten(1), click.flatten(1)], 1)


def without_direction(moves):
    return np.select([moves < 88, moves < 266, moves < 356], [moves, moves - 88, moves - 178], moves - 178)


class Model(nn.Module):
    def __init__(self, kinds):
        super().__init__()
        self.tables = nn.ModuleList(nn.Embedding(kinds, 8) for _ in range(IDS))
        around = [nn.Conv2d(WIDTH, WIDTH, 3, padding=1) for _ in range(LAYERS)]
        self.layers = nn.ModuleList([nn.Conv2d(BYTES + IDS * 8, WIDTH, 1), *around])
        self.moves = nn.Conv2d(WIDTH, 3, 1)

    def forward(self, cells, ids):
        """Moves of cells that can't be moved are out of the question."""
        parts = [cells.float() / 255] + [table(ids[..., i].long()) for i, table in enumerate(self.tables)]
        x = torch.cat(parts, 3).permute(0, 3, 1, 2)
        for layer in self.layers:
            x = torch.relu(layer(x))
        free = cells[..., CAN_MOVE] > 0
        possible = [free & free.roll(-1, 2), free & free.roll(-1, 1), free]
        return pairs(self.moves(x).unbind(1)).masked_fill(~pairs(possible), -1e4)


def recolored(cells, ids):
    """The same boards in other colours."""
    order = torch.randperm(5)
    byte, kind = torch.arange(BYTES), torch.arange(256, dtype=torch.uint8)
    for first in COLORED_BYTES:
        byte[first:first + 5] = first + order
    for first in COLORED_IDS:
        kind[first + order] = (first + torch.arange(5)).byte()
    return cells[..., byte], kind[ids.long()]


def train(files, output):
    """From files of features; the output is as the game reads it."""
    torch.manual_seed(SEED)
    torch.set_num_threads(1)  # the same numbers on every machine
    data = np.concatenate([np.fromfile(file, sample, offset=4) for file in files])
    data = data[(data["move"] >= 0) & (data["move"] <= 454)]  # others lie beyond those rows and columns
    boards = data["bytes"].reshape(len(data), -1)
    data = data[sorted(range(len(data)), key=lambda i: (boards[i].tobytes(), data["move"][i]))]  # files come in any order
    order = np.random.default_rng(SEED).permutation(len(data))
    cells, ids = torch.from_numpy(data["bytes"][order]), torch.from_numpy(data["ids"][order].astype(np.uint8))
    moves = torch.from_numpy(without_direction(data["move"][order]).astype(np.int64))
    test = len(moves) // 20
    print(len(moves), "moves")
    kinds = int(ids.max()) + 1
    model = Model(kinds)
    optimizer = torch.optim.AdamW(model.parameters(), 6e-3, weight_decay=0.05)
    steps = EPOCHS * -(-(len(moves) - test) // BATCH)
    schedule = torch.optim.lr_scheduler.OneCycleLR(optimizer, 6e-3, steps)
    for epoch in range(EPOCHS):
        for batch in (torch.randperm(len(moves) - test) + test).split(BATCH):
            loss = nn.functional.cross_entropy(model(*recolored(cells[batch], ids[batch])), moves[batch])
            optimizer.zero_grad()
            loss.backward()
            optimizer.step()
            schedule.step()
        with torch.no_grad():
            right = (model(cells[:test], ids[:test]).argmax(1) == moves[:test]).float().mean()
        print(f"epoch {epoch + 1}: {right:.1%} of unseen moves", flush=True)

    # The number of kinds; their tables; each layer by row, column, input and output; then the biases.
    weights = [table.weight for table in model.tables]
    for layer in [*model.layers, model.moves]:
        weights += [layer.weight.permute(2, 3, 1, 0), layer.bias]
    output.parent.mkdir(parents=True, exist_ok=True)
    with output.open("w") as file:
        file.write(f"{kinds}\n")
        for weight in weights:
            numbers = [str(round(number * UNIT)) for number in weight.detach().flatten().tolist()]
            file.writelines(" ".join(numbers[i:i + 30]) + "\n" for i in range(0, len(numbers), 30))
