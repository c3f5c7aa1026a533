"""The one look of all pictures: round shapes with a soft gradient, a darker outline of the same hue and a highlight.

A picture is a list of SVG texts made by the functions here; a shape is the text of an SVG path, so that shapes can be
joined with +. Colours are "#rrggbb"."""

import colorsys
import math

RED, ORANGE, YELLOW, GREEN = "#f0483e", "#f58a2c", "#ffc928", "#56b83a"
TEAL, BLUE, PURPLE, PINK = "#2fb7a6", "#2f9df0", "#a95ce6", "#f27fb2"
WHITE, CREAM, SAND, WOOD = "#ffffff", "#fff1d4", "#f3cf8e", "#c98a4b"
GREY, IRON, NIGHT, SKY = "#a9b4c4", "#6f7f96", "#3b4668", "#a8def5"
SHINE, DUSK, INK = "#fff3b0", "#3b2a4a", "#2d2540"  # of warm light, of what lies on something, and of eyes


def mix(color, other, share):
    """A colour on its way to another."""
    parts = [(int(color[i : i + 2], 16), int(other[i : i + 2], 16)) for i in (1, 3, 5)]
    return "#" + "".join(f"{round(a + (b - a) * share):02x}" for a, b in parts)


def light(color, share=0.35):
    return mix(color, "#fffbe6", share)


def dark(color, share=0.3):
    """Darker and a little richer, as in a warm shadow: yellow turns to brown, not to olive."""
    hue, lightness, saturation = colorsys.rgb_to_hls(*(int(color[i : i + 2], 16) / 255 for i in (1, 3, 5)))
    if 0.07 < hue < 0.2:
        hue -= (hue - 0.07) * min(1, 1.3 * share)
    if lightness > 0.8:
        saturation = min(saturation, 0.5)  # what is nearly white has hardly a hue
    rgb = colorsys.hls_to_rgb(hue, lightness * (1 - share), min(1, saturation * (1 + share * 0.2)))
    return "#" + "".join(f"{round(part * 255):02x}" for part in rgb)


# ---- Shapes


def circle(x, y, rx, ry=None):
    ry = rx if ry is None else ry
    return f"M{x - rx} {y}a{rx} {ry} 0 1 1 {2 * rx} 0a{rx} {ry} 0 1 1 {-2 * rx} 0Z"


def box(x, y, width, height, radius=12):
    r = min(radius, width / 2, height / 2)
    return (
        f"M{x + r} {y}h{width - 2 * r}q{r} 0 {r} {r}v{height - 2 * r}q0 {r} {-r} {r}"
        f"h{2 * r - width}q{-r} 0 {-r} {-r}v{2 * r - height}q0 {-r} {r} {-r}Z"
    )


def polygon(*points):
    return "M" + "L".join(f"{x:.1f} {y:.1f}" for x, y in points) + "Z"


def star(x, y, outer, inner, points=5, turn=-90):
    angles = [math.radians(turn + i * 180 / points) for i in range(2 * points)]
    return polygon(
        *(
            (x + (inner if i % 2 else outer) * math.cos(a), y + (inner if i % 2 else outer) * math.sin(a))
            for i, a in enumerate(angles)
        )
    )


def flower(x, y, reach, radius, petals=5, turn=-90):
    return "".join(
        circle(
            round(x + reach * math.cos(math.radians(turn + i * 360 / petals)), 1),
            round(y + reach * math.sin(math.radians(turn + i * 360 / petals)), 1),
            radius,
        )
        for i in range(petals)
    )


# ---- What is painted


def gradient(color, top=0.4, bottom=0.2):
    """A fill, with its definition."""
    name = f"g{color[1:]}{round(top * 100)}-{round(bottom * 100)}"
    return name, (
        f'<linearGradient id="{name}" x2="0" y2="1"><stop stop-color="{light(color, top)}"/>'
        f'<stop offset=".55" stop-color="{color}"/><stop offset="1" stop-color="{dark(color, bottom)}"/>'
        f"</linearGradient>"
    )


def body(shape, color, line=5, **look):
    """A solid thing: its outline lies behind the whole shape, so that joined shapes melt into one."""
    name, definition = gradient(color)
    edge = (
        f'<path d="{shape}" fill="none" stroke="{dark(color, 0.5)}" stroke-width="{2 * line}" stroke-linejoin="round"/>'
    )
    return group(definition, edge if line else "", f'<path d="{shape}" fill="url(#{name})"/>', **look)


def flat(shape, color, opacity=1, **look):
    return f'<path d="{shape}" fill="{color}" opacity="{opacity}"{attributes(look)}/>'


def stroke(shape, color, width=5, opacity=1, **look):
    return (
        f'<path d="{shape}" fill="none" stroke="{color}" stroke-width="{width}" opacity="{opacity}" '
        f'stroke-linecap="round" stroke-linejoin="round"{attributes(look)}/>'
    )


def gloss(x, y, rx=15, ry=8, angle=-30, opacity=0.6):
    return flat(circle(x, y, rx, ry), WHITE, opacity, transform=f"rotate({angle} {x} {y})")


def glow(x, y, radius, color, opacity=1):
    """Light that fades outwards."""
    name = f"r{color[1:]}{round(opacity * 100)}"
    return (
        f'<radialGradient id="{name}"><stop stop-color="{color}" stop-opacity="{opacity}"/>'
        f'<stop offset=".4" stop-color="{color}" stop-opacity="{opacity * 0.55}"/>'
        f'<stop offset="1" stop-color="{color}" stop-opacity="0"/></radialGradient>'
        f'<circle cx="{x}" cy="{y}" r="{radius}" fill="url(#{name})"/>'
    )


def eyes(x, y, apart=16, size=8, look=(0, 1)):
    """A friendly pair."""
    parts = []
    for side in (-1, 1):
        cx = x + side * apart
        parts += [
            flat(circle(cx, y, size, size * 1.15), WHITE),
            flat(circle(cx + look[0], y + look[1], size * 0.65), INK),
            flat(circle(cx + look[0] - size * 0.2, y + look[1] - size * 0.25, size * 0.25), WHITE),
        ]
    return "".join(parts)


def smile(x, y, width=12, depth=7, color="#7a2f2a"):
    return stroke(f"M{x - width / 2} {y}q{width / 2} {depth} {width} 0", color, 3.5)


def group(*parts, **look):
    return f"<g{attributes(look)}>{''.join(parts)}</g>" if look else "".join(parts)


def attributes(look):
    return "".join(f' {name.replace("_", "-")}="{value}"' for name, value in look.items())


def turned(angle, *parts, x=64, y=64):
    return group(*parts, transform=f"rotate({angle} {x} {y})")


def scaled(factor, *parts, x=64, y=64):
    """About a point, with lines as thick as before in proportion."""
    return group(*parts, transform=f"translate({x} {y}) scale({factor}) translate({-x} {-y})")


def moved(x, y, *parts):
    return group(*parts, transform=f"translate({x} {y})")
