-- The map of all lands: islands in one sea. Those that cannot be reached yet lie under a cloud.
WorldMap = {}

local map           -- what Open was given, while the map is shown
local islands = {}  -- in that time: each with its row, its place, its object and the name above it

local Reach = 9      -- cells from an island's middle in which a tap means it
local Smaller = 0.3  -- than the land itself

function WorldMap.IsOpen() return map ~= nil end

-- The camera goes there, the cloud leaves, and a box opens.
local function ShowFirstTime(island, box)
    local show, object = map.config.WorldLandUnlockConfig, island.object
    local function Then(seconds, act)
        After(seconds, function()
            if map and islands[1] and not LuaHelper.IsNullBySceneObject(object) then
                act()
            end
        end)
    end
    local function effect(name, place)
        local seen = LuaHelper.InstantiateSync(name, map.scene)
        seen.Position = place
        After(3, function() LuaHelper.ReleaseInstance(seen) end)
    end
    local cloud, ease = object:Find("Effect/Cloud"), Curve.Of(map.config.WorldLandConfig.OrthographicSizeCurve)
    local x, y = box.CellPoint:match("(%d+),(%d+)")
    local place = BuildMapMgr.OnCellePointTo3D(math.tointeger(x), math.tointeger(y))
    local chest = object:Find("Effect/Chest")
    chest.Position = place
    chest:Get("Sprite").Sprite = LuaHelper.LoadSyncSprite("sprite_world_chestclosed")
    chest:SetActive(true)
    cloud:SetActive(true)
    Then(map.config.WorldLandConfig.ExitZoomTime, function()
        map.camera:OnSetCameraPosition(island.x, ease, island.y, ease, show.CameraOrthographicSize, ease, show.CameraMoveTime, nil, nil)
    end)
    Then(show.UnlockEffectTime, function() effect(show.UnlockEffect, object.Position) end)
    Then(show.CloudClearTime, function()
        LuaHelper.PlaySound(Sound.BuildAreaUnlock)
        Tweens.Scale(cloud, Vector3(0, 0, 0), 0.6):SetEase(Ease.InBack):SetTarget(cloud)
    end)
    Then(show.UnlockUIRefreshTime, function()
        Say("LandReached", Term(island.row.Name))
    end)
    Then(show.BoxOpenTime, function()
        chest:Get("Sprite").Sprite = LuaHelper.LoadSyncSprite("sprite_world_chest")
        effect(box.Effect, place)
    end)
    Then(show.BoxRewardTime, function()
        GameHallView.ShowGold()
        MiniGames.Tell(MiniGames.Prize(box.RewardId))
    end)
end

-- It takes the place of a land. It is given
--   scene, camera and config of the home world, lands, the rows of their table, here, the one that was left,
--   isReachable, a function that is asked about rows, housesOf, which gives the pictures of what is built there with their
--   places from the land's middle, choose, which is told the row of an island that is tapped, and open, which gives the
--   player the box of a land that can be reached for the first time, and returns its row; else nil.
function WorldMap.Open(given)
    map = given
    local look = map.config.WorldLandConfig
    BuildMapMgr.OnInitConfig(look.Cell, look.Scope)
    map.camera:OnSetMoveScope(Vector2(look.CameraMoveRange[1], look.CameraMoveRange[2]))
    for _, row in pairs(map.lands) do
        local x, y = row.MinBgPos:match("(%d+),(%d+)")
        local island = {row = row, x = math.tointeger(x), y = math.tointeger(y)}
        island.object = LuaHelper.InstantiateSync("template_world_island", map.scene)
        local view = island.object:Get("WorldLandView")
        view:OnLoadSprite(LuaHelper.LoadSyncSprite(row.Bg))
        view:OnSetCellPoint({island.x, island.y})
        local house = island.object:Find("SpriteRoot/House")
        for index, built in ipairs(map.housesOf(row)) do
            local one = LuaHelper.CloneSceneObject(house, house.Parent, "House" .. index)
            one:Get("Sprite").Sprite = LuaHelper.LoadSyncSprite(built.picture)
            one.LocalAngles = house.LocalAngles
            one.LocalPosition = Vector3(built.x * Smaller, 0, built.z * Smaller)
            one:SetActive(true)
        end
        local cloud = island.object:Find("Effect/Cloud")
        cloud.LocalScale = Vector3(1, 1, 1)
        cloud:SetActive(not map.isReachable(row))
        island.name = LuaHelper.InstantiateSync("template_ui_landname", GameHallView:Node("Tra_Bubbles"))
        island.name:Find("Tra_Zoom/Txt_Name"):Get("Label").Text = Term(row.Name)
        island.name:Get("UISceneObjectPosUpdater"):Init_AreaItemType(Vector2(island.x + 6, island.y + 6), {island.name:Find("Tra_Zoom")})
        islands[#islands + 1] = island
        if row == map.here then
            map.camera:OnSetCameraPosition(island.x, nil, island.y, nil, look.MinZoom, nil, 0, nil, nil)
        end
    end
    local middle, ease = look.Scope // 2, Curve.Of(look.OrthographicSizeCurve)
    map.camera:OnSetCameraPosition(middle, ease, middle, ease, look.InitZoom, ease, look.ExitZoomTime, nil, nil)
    for _, island in ipairs(islands) do
        local box = map.open(island.row)
        if box then
            ShowFirstTime(island, box)
        end
    end
end

function WorldMap.Close()
    for _, island in ipairs(islands) do
        LuaHelper.ReleaseInstance(island.object)
        if not LuaHelper.IsNullBySceneObject(island.name) then  -- else it has gone with the hall's window
            LuaHelper.ReleaseInstance(island.name)
        end
    end
    map, islands = nil, {}
end

function WorldMap.Tap(x, y)
    for _, island in ipairs(islands) do
        if math.abs(island.x - x) <= Reach and math.abs(island.y - y) <= Reach then
            if not map.isReachable(island.row) then
                map.choose(island.row)
                return
            end
            local look, choose = map.config.WorldLandConfig, map.choose
            local ease = Curve.Of(look.OrthographicSizeCurve)
            map.camera:OnSetCameraPosition(island.x, ease, island.y, ease, look.MinZoom, ease, look.ExitZoomTime,
                function() choose(island.row) end, nil)
            return
        end
    end
end
