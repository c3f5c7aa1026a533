"""Writes pictures and scene objects where the data folder is made from."""

import json
import pathlib

folder = pathlib.Path()
written = set()


def write(address, text):
    binary(address, text.encode())


def binary(address, content):
    assert address not in written, f"{address} is made twice"
    written.add(address)
    file = folder / address
    file.parent.mkdir(parents=True, exist_ok=True)
    if not file.exists() or file.read_bytes() != content:
        file.write_bytes(content)


def has(address):
    """Whether it has been made, as a picture or as data."""
    return f"{address}.svg" in written or f"{address}.json" in written


def picture(address, *parts, size=(128, 128), margin=0, **settings):
    """Writes an SVG file below pictures/. A margin makes the drawing smaller. Settings are pivot, border and units, as
    the game's sprites know them, and trim=1, which cuts off the empty border."""
    extra = "".join(f' data-{name}="{value}"' for name, value in settings.items())
    if margin:
        extra += f' viewBox="{-margin} {-margin} {size[0] + 2 * margin} {size[1] + 2 * margin}"'
    write(
        f"pictures/{address}.svg",
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{size[0]}" height="{size[1]}"{extra}>{"".join(parts)}</svg>\n',
    )


def piece(name, *parts, margin=12, **settings):
    """The picture of something in a grid: the views draw those a little larger than they are."""
    picture(f"cells/sprite_elicell_{name}", *parts, margin=margin, **settings)


def data(address, value):
    write(f"{address}.json", json.dumps(rounded(value)) + "\n")


def rounded(value):
    """Numbers with no more digits than can be seen, which makes large files half as long."""
    if isinstance(value, dict):
        return {key: rounded(inner) for key, inner in value.items()}
    if isinstance(value, (list, tuple)):
        return [rounded(inner) for inner in value]
    return round(value, 4) if isinstance(value, float) else value


def animation(name, clips, **more):
    """Clips by their names, and skins where there are some."""
    data(f"animations/{name}", {"clips": clips} | more)


def course(way, seconds, steps):
    """A clip's curve that goes through its keys without a stop. The way tells the value at each share of the time."""
    near = 0.01
    return [
        [seconds * share, way(share), (way(share + near) - way(share - near)) / (2 * near * seconds)]
        for share in (i / steps for i in range(steps + 1))
    ]


def moves_by(name, play=None, **fields):
    """The component that plays the clips of an animation, one of them from the beginning."""
    return {"clips": f"animations/{name}.json"} | ({"play": play} if play else {}) | fields


def template(address, *children, **members):
    """A scene object as a file below templates/."""
    data(f"templates/{address}", node("", *children, **members))


def node(name, *children, **members):
    """An object of a template; members are its fields and components."""
    result = {"name": name} if name else {}
    result.update(members)
    if children:
        result["children"] = list(children)
    return result


def sprite(address=None, order=0, **fields):
    """The component that shows a picture, or none yet."""
    if address:
        fields["picture"] = f"pictures/{address}.svg"
    return fields | ({"order": order} if order else {})


def remove_others():
    """What earlier runs made and this one did not."""
    for file in folder.rglob("*"):
        if file.is_file() and file.relative_to(folder).as_posix() not in written:
            file.unlink()
