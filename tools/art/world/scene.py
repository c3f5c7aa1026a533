"""The scene of the home world and the templates of what stands in it."""

from interface import hammer, money
from meshes import cuboid, mesh
from output import animation, data, moves_by, node, picture, sprite, template
from style import *
from windows.parts import image, label, place
from world.effects import butterflies
from world.iso import block, shadow, stand, standing, touch_shape

HEIGHT = 48.82  # of the camera above the ground
BUILDINGS = 12  # of a land, at most
BLOCKS = 16  # of two by two cells, below the largest building
FOG = {"Mesh": {"order": -10, "material": "world/fog.json"}, "CloudFogView": {}}


def marker(name, order, color):
    return [
        node(
            f"{name}{i}",
            layer="3D",
            active=False,
            angles=[90, 0, 0],
            scale=[1, 1.41421, 1],
            Sprite=sprite(f"world/sprite_world_{name}", order) | {"color": color},
        )
        for i in range(BLOCKS)
    ]


def building():
    """Whatever stands on cells. See Building3DView for the parts."""
    cells, edges = marker("cell", 200, "#ffffff00"), marker("celledge", 100, "#ffffff00")
    arrows = [
        node(
            f"Arrow{i}",
            layer="3D",
            active=False,
            angles=[90, turn, 0],
            scale=[1, 1.41421, 1],
            Sprite=sprite("world/sprite_world_arrow", 290),
        )
        for i, turn in enumerate((-45, 135, -135, 45))
    ]
    touched = [node(str(i), Collider={"shape": "box", "size": [0.9, 0.3, 0.9]}) for i in (1, 2, 3, 4)]
    template(
        "world/template_build_view",
        node(
            "Content",
            node("SpriteRoot", node("Texture", layer="3D", Sprite={})),
            node("DirectionRoot", *arrows, node("DirectionPos", *touched, active=False)),
            node("Cells", *cells, *edges),
            node("EffectRoot"),
            node("SkeletalEffectRoot"),
            node("PartRoot"),
        ),
        layer="3D",
        Building3DView={
            "mContent": "Content",
            "mSpriteRoot": "Content/SpriteRoot",
            "mSpriteRenderer": "Content/SpriteRoot/Texture",
            "mDirectionRoot": "Content/DirectionRoot",
            "mDirectionPos": "Content/DirectionRoot/DirectionPos",
            "mEffectRoot": "Content/EffectRoot",
            "mSkeletalEffectRoot": "Content/SkeletalEffectRoot",
            "mPartRoot": "Content/PartRoot",
            "mDirectionList": [f"Content/DirectionRoot/Arrow{i}" for i in range(4)],
            "mCellList": [f"Content/Cells/cell{i}" for i in range(BLOCKS)],
            "mBlackCellList": [f"Content/Cells/celledge{i}" for i in range(BLOCKS)],
        },
        Skeleton=moves_by("building"),
    )


def cash():
    """A bundle of notes with a band around it, for piles of them: dark at the edge, lighter where they are printed."""
    notes = cuboid(0.128, 0.044, 0.084, "#4aa552") + cuboid(0.112, 0.045, 0.068, "#93e07c")
    mesh("world/figures/cash", *notes, *cuboid(0.032, 0.046, 0.086, "#ffc247"))
    look = {"mesh": "world/figures/cash.json", "material": "world/figure.json"}
    template("world/template_buildpart_base_cash", layer="3D", Mesh=look)


def chest(is_open):
    lid = (
        block(-0.75, -0.62, 0.75, -0.42, 34, 76, WOOD)
        if is_open
        else block(-0.75, -0.5, 0.75, 0.3, 34, 52, light(WOOD, 0.1))
    )
    gold = (
        "".join(flat(circle(x, y, 9), YELLOW) for x, y in [(-26, -24), (-8, -30), (12, -30), (28, -22), (2, -20)])
        if is_open
        else ""
    )
    return (
        shadow(-0.8, -0.5, 0.8, 0.35)
        + lid
        + block(-0.75, -0.5, 0.75, 0.3, 0, 34, WOOD)
        + gold
        + standing(0, 0.3, body(box(-9, -30, 18, 20, 4), YELLOW, 3))
    )


def pile():
    """Where the money lies that guests have left."""
    stand("sprite_world_chest", 2, 150, chest(True))
    stand("sprite_world_chestclosed", 2, 70, chest(False))
    heap = node("BrickStack", node("BrickStackTop"), node("BrickStackContent"))
    stack = {"GridCountX": 3, "GridCountY": 3, "MaxStackHeight": 8, "BrickWidth": 0.27, "BrickLength": 0.18}
    template(
        "world/template_buildpart_pile",
        node("Root", node("Content", heap, position=[0.72, 0, 0.05], scale=0.9)),
        layer="3D",
        BrickStack=stack,
    )


def lights():
    """From the upper left. The script brings a lamp and a shade to every building."""
    return node(
        "Lights",
        *(node(f"{kind}{i}", scale=[0, 1, 1]) for kind in ("Lamp", "Shade") for i in range(1, BUILDINGS + 1)),
        angles=[48, 42, 0],
        LightSystemSetting={
            "ArtDarkColor": "#b8b8c0",
            "ArtBrightColor": WHITE,
            "ArtBrightFactor": 1.06,
            "RampThreshold": 0.05,
            "RampSmooth": 0.2,
            "PointLightDataList": [
                {"Trans": f"Lights/Lamp{i}", "LightColor": "#ffd98a", "Intensity": 0.16}
                for i in range(1, BUILDINGS + 1)
            ],
            "PointShadowDataList": [
                {"Trans": f"Lights/Shade{i}", "LightColor": "#0000002a"} for i in range(1, BUILDINGS + 1)
            ],
        },
    )


SEAS = {  # their colours, deep and shallow
    "quarn0": {},
    "quarn1": {
        "_DeepColor": "#2c4a9c",
        "_ShallowColor": "#436bc0",
        "_SkyColor": "#b79ae6",
        "keywords": ["EnableCubeMapReflection", "EnableStarsEffect"],
    },
}
FEATURES = {
    "fast": [],
    "realistic": ["EnableCausticsEffect", "EnableCubeMapReflection", "EnableFoamEffect", "EnableSparklesEffect"],
    "2d": ["EnableFoamEffect", "EnableSparklesEffect"],
}


def water(material):
    """All the sea around a land."""
    plane = {"mesh": "world/ground.json", "order": -1000, "material": f"world/{material}.json"}
    return node("Water", layer="3D", position=[0, -0.5, 0], angles=[90, 0, 0], scale=[150, 150, 1], Mesh=plane)


def seas():
    """Each land has one; three others can take its place."""
    for land, colors in SEAS.items():
        data(f"world/sea_{land}", {"shader": "Custom/World/Sea", "keywords": FEATURES["realistic"]} | colors)
        template(
            f"world/template_effectbuild_water_{land}",
            water(f"sea_{land}"),
            StaticWaterEffect={"BloomMat": "world/bloom.json"},
        )
    for name, keywords in FEATURES.items():
        data(f"world/sea_{name}", {"shader": "Custom/World/Sea", "keywords": keywords})
    # Developers cover the sea with it, to see what it costs.
    cover = sprite("ui/sprite_ui_white", -950) | {"color": "#1c1a33a0"}
    template(
        "world/template_watermask_quarn03",
        layer="3D",
        position=[0, -0.4, 0],
        angles=[90, 0, 0],
        scale=[9000, 9000, 1],
        Sprite=cover,
    )
    data("world/bloom", {"shader": "Custom/World/Bloom"})
    return node(
        "Seas",
        *(node(name, water(f"sea_{name}"), active=False, StaticWaterEffect={}) for name in FEATURES),
        FocusFieldController={
            "WaterEffectFast": "Seas/fast",
            "WaterEffectRealistic": "Seas/realistic",
            "WaterEffect2D": "Seas/2d",
        },
    )


def islands():
    """A land on the map of all lands, and its name."""
    # A heap of puffs like those over closed areas, see Fog.glsl.
    rows = ((96, 190, 430), (150, 110, 520), (206, 70, 560), (256, 130, 500))
    puffs = [
        (x, y + 9 * (i % 2), 50 + 7 * ((i + row) % 3))
        for row, (y, left, right) in enumerate(rows)
        for i, x in enumerate(range(left, right, 64))
    ]
    picture(
        "world/sprite_world_cloud",
        '<linearGradient id="puff" x1=".3" y1="0" x2=".6" y2="1">'
        f'<stop offset=".4" stop-color="{WHITE}"/><stop offset="1" stop-color="#c2dbf3"/></linearGradient>',
        stroke("".join(circle(*puff) for puff in puffs), "#99c2e6", 10),
        "".join(flat(circle(*puff), "url(#puff)") for puff in puffs),
        size=(610, 320),
        margin=18,
    )
    drift = {"": {"x": [[0, -0.3], [4, 0.3], [8, -0.3]]}}
    animation("cloud", {"Drift": {"length": 8, "nodes": drift}})
    clouds = [
        node(
            f"Puff{i}",
            node(
                "Picture", layer="3D", angles=[45, 0, 0], scale=size, Sprite=sprite("world/sprite_world_cloud", 60 + i)
            ),
            position=[x, 0.5, z],
            Skeleton=moves_by("cloud", "Drift", speed=0.8 + 0.2 * i),
        )
        for i, (x, z, size) in enumerate([(-1.6, 1.8, 0.85), (1.7, 1.2, 0.8), (-0.9, -0.6, 0.95), (1.2, -1.9, 0.85)])
    ]
    template(
        "world/template_world_island",
        node(
            "SpriteRoot",
            node("Texture", layer="3D", angles=[90, 0, 0], scale=[0.3, 0.3 * 1.41421, 1], Sprite={"order": -900}),
        ),
        node("Fog", node("Clouds", layer="3D", angles=[0, 45, 0], **FOG), scale=0.3),
        node(
            "Effect",
            node("Cloud", *clouds),
            node("Chest", layer="3D", active=False, angles=[45, 0, 0], scale=0.7, Sprite={"order": 30}),
        ),
        layer="3D",
        WorldLandView={},
    )
    stands = node("Picture", layer="3D", angles=[45, 0, 0], scale=0.36, Sprite={})
    template("world/template_world_islandhouse", stands)
    # What is drawn on the sea of the map.
    rose = "".join(
        group(
            flat("M150 150L132 132L150 20Z", WHITE) + flat("M150 150L168 132L150 20Z", color),
            transform=f"rotate({turn} 150 150)",
        )
        for turn, color in ((0, RED), (90, "#bfe6f7"), (180, "#bfe6f7"), (270, "#bfe6f7"))
    )
    rays = "".join(
        group(flat("M150 150L138 138L150 62L162 138Z", "#d9f1fb"), transform=f"rotate({turn} 150 150)")
        for turn in (45, 135, 225, 315)
    )
    picture(
        "world/sprite_world_compass",
        stroke(circle(150, 150, 104) + circle(150, 150, 92), WHITE, 5, 0.8),
        rays,
        rose,
        size=(300, 300),
    )
    template(
        "world/template_world_mapground",
        layer="3D",
        angles=[90, 0, 0],
        scale=[1, 1.41421, 1],
        Sprite={"order": -910, "color": "#ffffff90"},
    )
    template(
        "world/template_ui_landname",
        place("Tra_Zoom", label("Txt_Name", "", 64, box=(560, 90), layer="UI"), layer="UI"),
        layer="UI",
        rect={},
        UISceneObjectPosUpdater={"sceneObjectPosUpdaterType": "AreaItem"},
    )


def over_hall():
    """What the home world shows in the hall: a land's new star, what an area costs, a decoration that is taken away."""
    template(
        "world/template_ui_landstar",
        image("Img_Rays", "ui/sprite_ui_rays", size=(900, 900), fields={"color": "#fff3b0a0"}),
        image("Img_Star", "items/sprite_item_star", label("Txt_Count", "", 110, box=(200, 150), y=-6), size=(380, 380)),
        label("Txt_Name", "", 60, box=(900, 100), y=-270),
        layer="UI",
        rect={},
    )
    # The price of an area, above the clouds that cover it.
    board = body(box(14, 24, 322, 104, 34) + "M198 120L175 152L152 120Z", CREAM, 5)
    cloud = circle(50, 82, 17) + circle(72, 70, 23) + circle(96, 82, 18) + box(46, 78, 54, 22, 11)
    picture("world/sprite_world_areaprice", board, stroke(cloud, "#4d86b8", 8), flat(cloud, WHITE), size=(350, 160))
    price = (
        image("Img_Icon", "items/sprite_item_money", size=(78, 78), x=-12, y=4),
        label("Txt_Price", "", 54, WHITE, False, box=(120, 70), x=90, y=4),
    )
    template(
        "world/template_ui_areaprice",
        place(
            "Tra_Zoom",
            image(
                "Img_Plate",
                "world/sprite_world_areaprice",
                *price,
                touch=True,
                size=(350, 160),
                Button={"pressedScale": 0.94},
            ),
            layer="UI",
        ),
        layer="UI",
        rect={},
        UISceneObjectPosUpdater={"sceneObjectPosUpdaterType": "AreaItem", "staysInParent": True},
    )
    template(
        "world/template_ui_decorationcard",
        image("Img_Panel", "ui/sprite_ui_inset", sliced=True, at="fill"),
        image("Img_Picture", "ui/sprite_ui_white", size=(110, 110), fields={"preserveAspect": True}),
        layer="UI",
        rect={"size": [150, 150]},
    )


def scene():
    template(
        "world/template_build_scene",
        node(
            "BgRoot",
            node("BgBottom"),
            node(
                "BgTransform",
                node("Land", layer="3D", angles=[90, 0, 0], scale=[1, 1.41421, 1], Sprite={"order": -900}),
            ),
            node("BgEffect", *butterflies()),
            node("Fog", layer="3D", angles=[0, 45, 0], **FOG),
        ),
        node("Ground", layer="3D", position=[0, -0.5, 0], Collider={"shape": "box", "size": [200, 1, 200]}),
        node("BuildingRoot"),
        node("ObstaclesRoot"),
        node("TerrainRoot"),
        node("PlayerRoot"),
        node("BoatRouteRoot"),
        node("EffectRoot"),
        seas(),
        lights(),
        node(
            "3DCameraRoot",
            node(
                "3DCamera",
                position=[0, HEIGHT, -HEIGHT],
                angles=[45, 0, 0],
                Camera={"size": 10, "far": 200, "depth": 0.5, "background": "#4fb8dd", "layers": ["3D"]},
            ),
            node(
                "Listener",
                position=[0, 5, 0],
                AudioListener={},
                QuarnFMODListenerFollowCamera={"targetCamera": "3DCameraRoot/3DCamera"},
            ),
            BuildCameraView={},
        ),
        node("Sounds", EntityBase={}),
        PhysicsWorld={"manual": True},
        BuildSceneView={},
    )


def make():
    picture(
        "world/sprite_world_cell",
        flat(polygon((2, 53.2), (74.4, 2), (146.8, 53.2), (74.4, 104.4)), WHITE),
        size=(149, 106),
    )
    picture(
        "world/sprite_world_celledge",
        stroke(polygon((5, 53.2), (74.4, 4), (143.8, 53.2), (74.4, 102.4)), "#23402a", 4),
        size=(149, 106),
    )
    picture("world/sprite_world_arrow", body("M40 6L74 40H54V74H26V40H6Z", YELLOW, 4), size=(80, 80))
    picture("world/sprite_world_shadow", flat(circle(32, 32, 30), "#1d4a2a", 0.3), size=(64, 64))
    building()
    for side, top in ((2, 1.2), (4, 1.63), (8, 3.76)):  # the last is for later tables
        touch_shape(side, *((x * side * 0.31, y) for x, y in ((-1, -0.18 * side), (1, -0.18 * side), (1, top), (-1, top))))
    template(
        "world/template_build_enteredit",
        node("Hand", layer="3D", angles=[45, 0, 0], Sprite=sprite("world/sprite_world_lift", 320)),
    )
    picture(
        "world/sprite_world_lift",
        flat(circle(48, 48, 44), WHITE, 0.85),
        stroke("M48 74V26M28 44L48 24L68 44", GREEN, 11),
        size=(96, 96),
    )
    bob = {"Hand": {"y": [[0, 0], [0.45, 0.14], [0.9, 0]]}}
    animation("offer", {"Bob": {"length": 0.9, "nodes": bob}})
    for name, icon in (("offer", hammer()), ("earned", money())):  # bubbles over what can be tapped
        bubble = body(circle(56, 52, 46) + "M72 92L56 118L40 92Z", CREAM, 5) + scaled(0.62, *icon, x=56, y=52)
        picture(f"world/sprite_world_{name}", bubble, size=(112, 124), pivot="0.5 0")
        touched = node(
            "Touched",
            tag="BuildBoxCollider",
            layer="3D",
            position=[0, 0.62, 0],
            Collider={"shape": "box", "size": [1.1, 1.2, 0.1]},
        )
        hand = node(
            "Hand",
            touched,
            layer="3D",
            position=[0, 0.9, 0.3],
            angles=[45, 0, 0],
            Sprite=sprite(f"world/sprite_world_{name}", 20),
        )
        template(f"world/template_build_{name}", hand, Skeleton=moves_by("offer", "Bob"))
    jump = {
        "y": [[0, 0], [0.12, 0.35], [0.26, 0], [0.34, 0.1], [0.42, 0]],
        "scaleY": [[0, 1], [0.06, 1.06], [0.28, 0.93], [0.42, 1]],
    }
    grow = {"scale": [[0, 0.2], [0.22, 1.12], [0.34, 0.96], [0.45, 1]]}
    still = {"y": [[0, 0], [0.1, 0]]}
    clips = {"Idle": still, "Touch": jump, "Appear": grow}
    animation(
        "building",
        {
            name: {"length": max(c[-1][0] for c in curves.values()), "nodes": {"Content/SpriteRoot": curves}}
            for name, curves in clips.items()
        },
    )
    cash()
    pile()
    islands()
    over_hall()
    scene()
