"""The home world: its lands, and what stands, grows and walks on them."""

from world import buildings, decorations, effects, lands, pets, scene, terrain, visitors


def make():
    lands.make()
    buildings.make()
    decorations.make()
    terrain.make()
    effects.make()
    scene.make()
    visitors.make()
    pets.make()
