-- The map of all lands: islands in one sea. Those that cannot be reached yet lie under a cloud.
WorldMap = {}

Player.Begin {home = {reached = {}}}  -- further lands whose box was opened, by their ids

local look = LuaHelper.LoadSettingsAssetConfig("WorldLandConfig")
local show = Ground.Config.WorldLandUnlockConfig
local ease = Curve.Of(look.OrthographicSizeCurve)

-- While the map is shown: each land with its row, its place and its object; and everything that was put there for it.
local islands, shown
local chosen  -- the island that the camera goes to, until the player has changed his mind
local isBoxClosed = false  -- what is in it is the player's, but has not been seen

local Reach = 9      -- cells from an island's middle in which a tap means it
local Smaller = 0.3  -- than the land itself

function WorldMap.IsOpen() return islands ~= nil end

-- The hall does not tell yet how gold has grown.
function WorldMap.IsBoxClosed() return isBoxClosed end

-- The first house makes the player curious about other islands.
function WorldMap.IsKnown() return next(Player.home.buildings) ~= nil end

local function LandBefore(land)
    for _, other in pairs(Rows("Land")) do
        if other.LandIndex == land.LandIndex - 1 then
            return other
        end
    end
end

-- One after the other: each when everything on the last one is built.
function WorldMap.CanReach(land)
    local before = LandBefore(land)
    return not before or #Buildings.On(before, function(building) return Buildings.StageOf(building) == 0 end) == 0
end

-- ---- The first time that a land can be reached

-- Its box is the player's; the row tells what is in it.
local function OpenBox(land)
    for _, box in pairs(Rows("WorldBox")) do
        if box.LandId == land.Id and not Player.home.reached[land.Id] and WorldMap.CanReach(land) then
            Player.Change(function()
                Player.home.reached[land.Id] = true
                MiniGames.Pay(box.RewardId)
            end)
            return box
        end
    end
end

-- The camera goes there, the cloud leaves, and the box opens.
local function ShowFirstTime(island, box)
    local map = islands
    isBoxClosed = true
    local function Then(seconds, act)
        After(seconds, function()
            if islands == map and Ground.root.Active then
                act()
            end
        end)
    end
    local function effect(name, place)
        local seen = LuaHelper.InstantiateSync(name, Ground.root)
        seen.Position = place
        After(3, function() LuaHelper.ReleaseInstance(seen) end)
    end
    local cloud, chest = island.object:Find("Effect/Cloud"), island.object:Find("Effect/Chest")
    local place = BuildMapMgr.OnCellePointTo3D(table.unpack(Numbers(box.CellPoint)))
    chest.Position = place
    chest:Get("Sprite").Sprite = LuaHelper.LoadSyncSprite("sprite_world_chestclosed")
    chest:SetActive(true)
    cloud:SetActive(true)
    Then(look.ExitZoomTime, function()
        Ground.camera:OnSetCameraPosition(island.x, ease, island.y, ease, show.CameraOrthographicSize, ease, show.CameraMoveTime, nil, nil)
    end)
    Then(show.UnlockEffectTime, function() effect(show.UnlockEffect, island.object.Position) end)
    Then(show.CloudClearTime, function()
        LuaHelper.PlaySound(Sound.BuildAreaUnlock)
        Tweens.Scale(cloud, Vector3(0, 0, 0), 0.6):SetEase(Ease.InBack):SetTarget(cloud)
    end)
    Then(show.UnlockUIRefreshTime, function() Say("LandReached", Term(island.row.Name)) end)
    Then(show.BoxOpenTime, function()
        chest:Get("Sprite").Sprite = LuaHelper.LoadSyncSprite("sprite_world_chest")
        effect(box.Effect, place)
    end)
    Then(show.BoxRewardTime, function()
        isBoxClosed = false
        GameHallView.ShowGold()
        MiniGames.Tell(MiniGames.Prize(box.RewardId))
    end)
end

-- ---- The map

-- The land with everything on it, or room for the map.
local function ShowGround(isLand)
    for _, path in ipairs({"BgRoot/BgTransform/Land", "BgRoot/Fog", "BgRoot/BgEffect", "BuildingRoot", "ObstaclesRoot",
        "TerrainRoot", "PlayerRoot", "BoatRouteRoot"}) do
        Ground.root:Find(path):SetActive(isLand)
    end
end

-- It goes with the map.
local function Put(template, parent)
    local object = LuaHelper.InstantiateSync(template, parent)
    shown[#shown + 1] = object
    return object
end

-- What is built and what grows there, places that are free, and clouds over all that is closed.
local function ShowPlaces(island)
    local land, root = island.row, island.object:Find("SpriteRoot")
    local size = Ground.Config.Cell / 100 / math.sin(math.pi / 4) * Smaller
    local function add(cell, picture)
        local x, y = table.unpack(Numbers(cell))
        local one = Put("template_world_islandhouse", root)
        one.LocalPosition = Vector3((x - y) * size, 0, (land.Scope - x - y) * size)
        one:Find("Picture"):Get("Sprite").Sprite = LuaHelper.LoadSyncSprite(picture)
    end
    Areas.Cover(island.object:Find("Fog/Clouds"), Ground.Read(land))
    for _, building in ipairs(Buildings.On(land)) do
        if Areas.IsOpen(Rows("Area")[building.Area]) then
            add(building.CellPoint, Buildings.PictureOf(building, Buildings.StageOf(building)))
        end
    end
    for _, piece in ipairs(Buildings.TerrainOf(land)) do
        if Areas.IsOpen(Rows("Area")[piece.UnlockAreaId]) then
            add(piece.CellPoint, piece.Sprite)
        end
    end
end

local function AddIsland(row)
    local x, y = table.unpack(Numbers(row.MinBgPos))
    local object = Put("template_world_island", Ground.root)
    local island = {row = row, x = x, y = y, object = object}
    islands[#islands + 1] = island
    local view = object:Get("WorldLandView")
    view:OnLoadSprite(LuaHelper.LoadSyncSprite(row.Bg))
    view:OnSetCellPoint({x, y})
    local cloud = object:Find("Effect/Cloud")
    cloud.LocalScale = Vector3(1, 1, 1)
    cloud:SetActive(not WorldMap.CanReach(row))
    object:Find("Fog"):SetActive(WorldMap.CanReach(row))
    if WorldMap.CanReach(row) then
        ShowPlaces(island)
    end
    local name = Put("template_ui_landname", GameHallView:Node("Tra_Bubbles"))
    name:Find("Tra_Zoom/Txt_Name"):Get("Label").Text = Term(row.Name)
    name:Get("UISceneObjectPosUpdater"):Init_AreaItemType(Vector2(x + 6, y + 6), {name:Find("Tra_Zoom")})
    if row == Ground.row then
        Ground.camera:OnSetCameraPosition(x, nil, y, nil, look.MinZoom, nil, 0, nil, nil)
    end
end

-- The sea, what is drawn on it, and what flies over it.
local function ShowSea()
    local picture = Put("template_world_mapground", Ground.root)
    picture:Get("Sprite").Sprite = LuaHelper.LoadSyncSprite(look.Bg)
    picture.Position = Vector3(table.unpack(look.BgPos))
    Put(look.BgEffect, Ground.root)
    Ground.ShowSea(1)  -- by day, wherever the player is
end

-- It takes the place of the land.
function WorldMap.Open()
    islands, shown = {}, {}
    ShowSea()
    ShowGround(false)
    Visitors.HideBubbles()
    FMODAudioEmitterRootMgr.Instance():RemoveBgmEmitter()
    LuaHelper.PlayBGM(Bgm.WorldMap)
    BuildMapMgr.OnInitConfig(look.Cell, look.Scope)
    Ground.SetCamera(look, look.CameraMoveRange[1], look.CameraMoveRange[2])
    for _, row in pairs(Rows("Land")) do
        AddIsland(row)
    end
    local middle = look.Scope // 2
    Ground.camera:OnSetCameraPosition(middle, ease, middle, ease, look.InitZoom, ease, look.ExitZoomTime, nil, nil)
    for _, island in ipairs(islands) do
        local box = OpenBox(island.row)
        if box then
            ShowFirstTime(island, box)
        end
    end
    HomeWorld.ShowOffers()
    GameHallView.ShowButtons()
end

function WorldMap.Close()
    if not islands then
        return
    end
    for index = #shown, 1, -1 do  -- what stands on an island goes before it does
        if not LuaHelper.IsNullBySceneObject(shown[index]) then  -- names may have gone with the hall's window
            LuaHelper.ReleaseInstance(shown[index])
        end
    end
    islands, shown, chosen, isBoxClosed = nil, nil, nil, false
    ShowGround(true)
    GameHallView.ShowButtons()
end

-- From the land to the map, and back.
function WorldMap.Toggle()
    LuaUIMgr.CutSoftly()
    if islands then
        HomeWorld.ShowLand(Ground.row.Id)
    else
        WorldMap.Open()
    end
end

-- Where an island was tapped, the player goes.
function WorldMap.Tap(cell)
    for _, island in ipairs(islands) do
        if math.abs(island.x - cell.x) <= Reach and math.abs(island.y - cell.y) <= Reach then
            if island == chosen then
                return  -- he is on the way there
            elseif not WorldMap.CanReach(island.row) then
                Say("LandLocked", Term(LandBefore(island.row).Name))
                return
            end
            chosen = island
            Ground.camera:OnSetCameraPosition(island.x, ease, island.y, ease, look.MinZoom, ease, look.ExitZoomTime, function()
                if not Ground.root.Active or chosen ~= island then
                    return  -- a level has begun meanwhile, or the player has left the map or tapped another island
                end
                LuaUIMgr.CutSoftly()
                Player.Change(function() Player.home.land = island.row.Id end)
                HomeWorld.ShowLand(island.row.Id)
                Story.GoOn()
            end, nil)
            return
        end
    end
end
