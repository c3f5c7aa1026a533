"""The home world: its lands, and what stands, grows and walks on them."""

from world import buildings, decorations, lands, scene, visitors


def make():
    lands.make()
    buildings.make()
    decorations.make()
    scene.make()
    visitors.make()
