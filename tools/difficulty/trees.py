"""Trees that predict the move that wins a level."""
import collections
import re

import numpy
from sklearn.tree import DecisionTreeRegressor

FEATURES = ["step", "goal1", "goal2", "goal3", "goal4", "goal_layers", "row", "col", "fly", "bomb", "rainbow",
            "velocity", "acceleration", "operation", "pure_success_rate"]
QUANTILES = {"2%": 2, "10%": 10, "20%": 20, "80%": 80, "90%": 90, "97%": 97}


def grow(plays):
    """A level's tree, and how far it is off at each move: four of five plays teach it, the fifth tells that."""
    seeds, ends, features = plays[:, 1], plays[:, 2], plays[:, 3:]
    unseen = seeds % 5 == 0
    params = {"max_leaf_nodes": 64, "min_samples_leaf": 40, "random_state": 0}
    model = DecisionTreeRegressor(**params).fit(features[~unseen], ends[~unseen])
    tree = model.tree_
    errors = collections.defaultdict(list)
    for step, error in zip(features[unseen][:, 0], ends[unseen] - model.predict(features[unseen])):
        errors[int(step)].append(error)
    return {
        "feature_names": FEATURES, "n_features": len(FEATURES), "params": params,
        "tree": {"node_count": tree.node_count, "children_left": tree.children_left.tolist(),
                 "children_right": tree.children_right.tolist(), "feature": tree.feature.tolist(),
                 "threshold": tree.threshold.round(3).tolist(), "value": tree.value[:, 0, 0].round(2).tolist()}
    }, {step: {"quantiles": {name: round(numpy.percentile(errors[step], at), 1) for name, at in QUANTILES.items()}}
        for step in sorted(errors) if len(errors[step]) >= 20}


def train(levels, lines):
    """From what tune_difficulty tells of their plays: (level, tree, errors) for each."""
    plays = numpy.array([line.split(",") for line in lines.splitlines() if re.match(r"\d+,", line)], dtype=float)
    for level in levels:
        yield level, *grow(plays[plays[:, 0] == level])
