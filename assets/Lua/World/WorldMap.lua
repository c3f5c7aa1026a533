-- The map of all lands: islands in one sea. Those that cannot be reached yet lie under a cloud.
WorldMap = {}

local map           -- what Open was given, while the map is shown
local islands = {}  -- in that time: each with its row, its place, its object and the name above it

local Reach = 9      -- cells from an island's middle in which a tap means it
local Smaller = 0.3  -- than the land itself

function WorldMap.IsOpen() return map ~= nil end

-- It takes the place of a land. It is given
--   scene, camera and config of the home world, lands, the rows of their table, here, the one that was left,
--   isReachable, a function that is asked about rows, housesOf, which gives the pictures of what is built there with their
--   places from the land's middle, and choose, which is told the row of an island that is tapped.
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
        island.object:Find("Effect/Cloud"):SetActive(not map.isReachable(row))
        island.name = LuaHelper.InstantiateSync("template_ui_landname", GameHallView:Node("Tra_Bubbles"))
        island.name:Find("Tra_Zoom/Txt_Name"):Get("Label").Text = Localization.Translate(row.Name)
        island.name:Get("UISceneObjectPosUpdater"):Init_AreaItemType(Vector2(island.x + 6, island.y + 6), {island.name:Find("Tra_Zoom")})
        islands[#islands + 1] = island
        if row == map.here then
            map.camera:OnSetCameraPosition(island.x, nil, island.y, nil, look.MinZoom, nil, 0, nil, nil)
        end
    end
    local middle, ease = look.Scope // 2, Curve.Of(look.OrthographicSizeCurve)
    map.camera:OnSetCameraPosition(middle, ease, middle, ease, look.InitZoom, ease, look.ExitZoomTime, nil, nil)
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
