-- The home world: lands in the sea that the player builds on and decorates with what won levels bring. The compiled side
-- knows cells, cameras and views; what stands where, what it costs and what happens then is decided here.
local json = require "rapidjson"
require "Cards"
require "Earnings"
require "Visitors"
require "WorldMap"

local FirstLand = 100

HomeWorld = {}

Player.Begin {
    cash = 200,
    home = {
        land = FirstLand,
        areas = {},        -- those that were cleared of fog, by their ids
        reached = {},      -- further lands whose box was opened, by their ids
        buildings = {},    -- how far each is built, 1 to 3, by its id
        decorations = {},  -- {id = 3, x = 40, y = 52, turned = false}
    },
}

local config = LuaHelper.LoadSettingsAssetConfig("BuildConfig")
config.WorldLandConfig = LuaHelper.LoadSettingsAssetConfig("WorldLandConfig")
local animation = config.BuildAnimationConfig

-- Tables by the ids of their rows.
local function Rows(name)
    local rows = {}
    for _, row in ipairs(LuaHelper.GetScheme(name)) do
        rows[row.Id or row.ID] = row
    end
    return rows
end

-- "200,400" as numbers.
local function Numbers(text)
    local numbers = {}
    for number in (text or ""):gmatch("-?[%d.]+") do
        numbers[#numbers + 1] = math.tointeger(number) or tonumber(number)
    end
    return numbers
end

local tables = {}    -- rows by their ids
local root, camera   -- of the scene
local land           -- that is shown: its row, its text "cells" and its areas with their middles
local views = {}     -- of everything that stands there
local placing        -- the decoration that is being moved: its view, row and record, which lies in Player once it stands
local offered = {}   -- buildings with a mark, by their ids
local terrain = {}   -- pieces of it that can be seen, by their ids
local taken = {}     -- cells with something on them, by their places in the land's text
local goal           -- the sign above the next area that can be cleared of clouds: its area and its object
local isFinished     -- everything counts as built, for those who measure a land; nothing of that is the player's

-- ---- Cells

local function IndexOf(cell) return cell.x + cell.y * land.scope end

-- The fog lifts from whole areas; a cell belongs to the nearest one.
function HomeWorld.AreaOf(cell)
    local nearest, least
    for _, area in ipairs(land.areas) do
        local distance = (area.x - cell.x) ^ 2 + (area.y - cell.y) ^ 2
        if not least or distance < least then
            nearest, least = area.row, distance
        end
    end
    return nearest
end

function HomeWorld.IsOpen(area)
    return isFinished or Player.home.areas[area.Id] or area.Cost == "0"
end

-- ---- What is shown of a change

-- Over this time, again and again.
local function Repeat(interval, seconds, act)
    for index = 0, seconds // interval do
        After(0.01 + index * interval, act)
    end
end

local function MoveCamera(x, y, size, seconds, done)
    local view = config.BuildCameraConfig
    camera:OnSetCameraPosition(x, Curve.Of(view.MoveXCurve), y, Curve.Of(view.MoveYCurve), size, Curve.Of(view.OrthographicSizeCurve),
        seconds, done, nil)
end

-- An effect above the land, around a place.
local function ShowEffect(name, place, around, seconds)
    if not root.Active then
        return  -- a level is played by now
    end
    local effect = LuaHelper.InstantiateSync(name, root:Find("EffectRoot"))
    local aside, high = (math.random() * 2 - 1) * around, math.random() * around
    effect.Position = Vector3(place.x + aside, place.y + high, place.z - 1)
    After(seconds, function() LuaHelper.ReleaseInstance(effect) end)
end

local ShowTerrain

-- The clouds over an area go, and there is a feast.
local function ShowExpansion(area)
    local show, middle = config.AreaAnimationConfig, Numbers(area.CenterCellPoint)
    local place = BuildMapMgr.OnCellePointTo3D(middle[1], middle[2])
    local function feast(effect, around)
        return function() ShowEffect(effect, place, around, show.ExpandEffectShowTime) end
    end
    MoveCamera(middle[1], middle[2], show.CameraOrthographicSize, show.CameraMoveTime, nil)
    After(show.CameraMoveTime + show.CloudDelayTime, function()
        if land.row.Id == area.Land then
            local fog = root:Find("BgRoot/Fog"):Get("CloudFogView")
            fog.dissolveSpeed = 1 / show.CloudHideDurationTime
            fog:UnLoackAreaBtn(area.Id)
            ShowTerrain()
            ShowEffect(show.ExpandEffect, place, 0, show.ExpandEffectShowTime)
            Repeat(show.UnlockExpandedEffectCreateInterval, show.CloudHideDurationTime, feast(show.UnlockExpandedEffect, 2))
            Repeat(show.FireworksCreateInterval, show.FireworksCreateTime, feast(show.ExpandFireworksEffect, 7))
            Repeat(show.BalloonCreateInterval, show.BalloonCreateTime, feast(show.ExpandBalloonEffect, 3))
            After(show.BuildExpandPlayerActionTime, function() Visitors.Celebrate(place, math.huge) end)
            After(show.UnlockExpandedUITime, function()
                Say("AreaOpened")
                HomeWorld.ShowOffers()
            end)
        end
    end)
end

-- Lifts the fog from an area, after the player has agreed to the price.
local function AskForArea(area)
    local price = math.tointeger(area.Cost)
    MessageView.Ask("ClearFog", function()
        if Player.cash < price then
            Say("NotEnoughCash")
            return
        end
        Player.Change(function()
            Player.cash = Player.cash - price
            Player.home.areas[area.Id] = true
        end)
        GameHallView.ShowMoney()
        LuaHelper.PlaySound(Sound.BuildAreaUnlock)
        ShowExpansion(area)
    end, nil, nil, price)
end

local function ShowFog()
    local cells, open = {}, {}
    for _, area in ipairs(land.areas) do
        cells[area.row.Id] = {}
        if HomeWorld.IsOpen(area.row) then
            open[#open + 1] = area.row.Id
        end
    end
    for index = 0, land.scope * land.scope - 1 do
        if land.dry:byte(index + 1) == 49 then
            local cell = {x = index % land.scope, y = index // land.scope}
            table.insert(cells[HomeWorld.AreaOf(cell).Id], cell.x .. "," .. cell.y)
        end
    end
    root:Find("BgRoot/Fog"):Get("CloudFogView"):SetLandInfo(cells, land.scope, land.row.Id, open)
end

local function CanStand(cell)
    local isInside = cell.x >= 0 and cell.y >= 0 and cell.x < land.scope and cell.y < land.scope
    local index = isInside and IndexOf(cell)
    return isInside and land.cells:sub(index + 1, index + 1) == "2" and not taken[index] and
        HomeWorld.IsOpen(HomeWorld.AreaOf(cell))
end

local function Take(cells, isTaken)
    for _, cell in ipairs(cells) do
        taken[IndexOf(cell)] = isTaken or nil
    end
end

-- ---- Views

local function NewView(kind, row, digits, asset)
    local parent = root:Find(kind == EBuildingType.Building and "BuildingRoot" or kind == EBuildingType.Terrain and "TerrainRoot" or
        "ObstaclesRoot")
    local view = LuaHelper.InstantiateSync("template_build_view", parent):Get("Building3DView")
    view.Owner.Name = tostring(row.Id)
    asset = asset or tables.MetaAsset[row.AssetID]
    view:OnSetBuildType(kind)
    view:OnSetCellConfig(row.Scope, digits, false)
    view:OnSetIs3D(asset.Is3D, asset.Box)
    views[#views + 1] = view
    return view, asset
end

local function SetPicture(view, asset, picture)
    local place = Numbers(asset.DoneSpritePos)
    view:OnSetSprite(EBuildingType.Building, picture, place[1] or 0, place[2] or 0, place[3] or 0)
end

-- ---- Buildings

function HomeWorld.StageOf(building)
    local last = #Numbers(building.Cost)  -- the stored stage may come from a version with more stages
    return isFinished and last or math.min(math.tointeger(Player.home.buildings[building.Id]) or 0, last)
end

-- What the next stage costs; nil when it is fully built.
function HomeWorld.PriceOf(building) return Numbers(building.Cost)[HomeWorld.StageOf(building) + 1] end

-- The decoration that its next stage brings, or nil.
function HomeWorld.RewardOf(building)
    return tables.GlobalDecoration[Numbers(building.Reward)[HomeWorld.StageOf(building) + 1]]
end

function HomeWorld.PictureOf(building, stage)
    return (tables.MetaAsset[building.AssetID].DoneSprite:gsub("%d$", tostring(stage)))
end

local function IsOffered(building)
    return HomeWorld.StageOf(building) == 0 and HomeWorld.IsOpen(tables.Area[building.Area]) and
        Player.cash >= HomeWorld.PriceOf(building)
end

-- What could be built on this land now.
function HomeWorld.Offers()
    local offers = {}
    for _, building in pairs(tables.Building) do
        if building.Land == land.row.Id and IsOffered(building) then
            offers[#offers + 1] = building
        end
    end
    return offers
end

-- A sign above the clouds tells what the next area costs.
local function ShowNextArea()
    local cheapest
    for _, area in ipairs(WorldMap.IsOpen() and {} or land.areas) do
        if not HomeWorld.IsOpen(area.row) and
            (not cheapest or math.tointeger(area.row.Cost) < math.tointeger(cheapest.row.Cost)) then
            cheapest = area
        end
    end
    local isThere = goal and not LuaHelper.IsNullBySceneObject(goal.object)  -- closing the hall destroys the price
    if isThere and goal.area == cheapest then
        return
    end
    if isThere then
        LuaHelper.ReleaseInstance(goal.object)
    end
    goal = nil
    if cheapest and LuaUIMgr.IsShowing("GameHall") then
        goal = {area = cheapest, object = LuaHelper.InstantiateSync("template_ui_areaprice", GameHallView:Node("Tra_Bubbles"))}
        goal.object:Find("Tra_Zoom/Img_Plate/Txt_Price"):Get("Label").Text = cheapest.row.Cost
        -- The price stands a quarter of the way from the first area to its own, and higher: buttons cover the sides.
        local first = land.areas[1]
        local function place(from, to) return (3 * from + to) // 4 - 6 end
        local function nearer(from, to) return from + (to > from and 1 or to < from and -1 or 0) end
        local cell = {x = place(first.x, cheapest.x), y = place(first.y, cheapest.y)}
        while HomeWorld.AreaOf(cell) ~= cheapest.row do  -- open areas between them have houses
            cell = {x = nearer(cell.x, cheapest.x), y = nearer(cell.y, cheapest.y)}
        end
        goal.object:Get("UISceneObjectPosUpdater"):Init_AreaItemType(Vector2(cell.x, cell.y), {goal.object:Find("Tra_Zoom")})
    end
end

-- Marks what the player can afford.
function HomeWorld.ShowOffers()
    if not land then
        return
    end
    Earnings.Show()
    ShowNextArea()
    for _, building in pairs(tables.Building or {}) do
        local view = BuildMapMgr.OnGetBuilding3DViewById(building.Id)
        local isOffered = IsOffered(building)
        if view and offered[building.Id] ~= isOffered then
            offered[building.Id] = isOffered
            view:OnSetEffect(false, isOffered and "template_build_offer" or "", EBuildingType.Building, BuildState.Todo, false,
                Vector3(0, 0, 0))
        end
    end
end

-- Finished buildings have a lamp before them, and it is shady behind them.
local function ShowLights()
    local lights = root:Find("Lights")
    for index, building in ipairs(HomeWorld.Built()) do
        local place = BuildMapMgr.OnGetBuilding3DViewById(building.Id):OnGetFocusCellPos()
        for name, side in pairs({Lamp = -2.2, Shade = 2.6}) do
            local light = lights:Find(name .. index)
            light.Position = Vector3(place.x, place.y, place.z + side)
            light.LocalScale = Vector3(5, 1, 1)
        end
    end
    lights:Get("LightSystemSetting"):SetLightSystem(true)
end

-- What grows and lies on a land, and what has come there with its buildings.
local function IsSeen(piece, on)
    local building = tables.Building[piece.UnlockBuildId]
    return tables.Area[piece.UnlockAreaId].Land == on.Id and (not building or HomeWorld.StageOf(building) > 0)
end

function ShowTerrain()
    for _, row in pairs(tables.Terrain) do
        if not terrain[row.Id] and IsSeen(row, land.row) and HomeWorld.IsOpen(tables.Area[row.UnlockAreaId]) then
            local view = NewView(EBuildingType.Terrain, {Id = row.Id, Scope = 2}, "1111", {Is3D = row.Is3D, Box = ""})
            SetPicture(view, {DoneSpritePos = row.SpritePos}, row.Sprite)
            local place = Numbers(row.CellPoint)
            view:OnSetPos(place[1], place[2])
            terrain[row.Id] = view
        end
    end
end

local function ShowBuilding(view, building, asset)
    local stage, parts = HomeWorld.StageOf(building), view:OnGetPartRoot()
    SetPicture(view, asset, stage == 0 and asset.TodoSprite or HomeWorld.PictureOf(building, stage))
    if stage > 1 and parts.ChildCount == 0 then
        local pet = LuaHelper.InstantiateSync(asset.BuildPart, parts):Find("Root/Pet")
        if pet then
            LuaHelper.BakeSingleInstance(pet)
        end
    end
end

-- What visitors can use of a building; nil before there is something.
function HomeWorld.PartOf(building)
    local parts = BuildMapMgr.OnGetBuilding3DViewById(building.Id):OnGetPartRoot()
    return parts.ChildCount > 0 and parts:Child(0):Get("BuildPartView") or nil
end

local function AddBuilding(building)
    local view, asset = NewView(EBuildingType.Building, building, building.DoneCells)
    view:OnSetBuildingId(building.Id)
    local place = Numbers(building.CellPoint)
    view:OnSetPos(place[1], place[2])
    Take(view:GetWorldCells(), true)
    ShowBuilding(view, building, asset)
    view:OnSetCallBack(function()
        if HomeWorld.IsOpen(tables.Area[building.Area]) and not placing then
            view:OnPlayAnimation("Touch", nil)
            LuaHelper.PlaySound(Sound.UIClick20001)
            LuaHelper.Publish(GlobalEvent.Global_ClickButton, "HomeWorld/Building")
            UIMgr.Open("Building", building)
        end
    end, nil)
end

-- The next stage and what it brings are the player's at once, what follows only shows it. False when there is not enough
-- money.
function HomeWorld.Build(building)
    local price, stars = HomeWorld.PriceOf(building), Earnings.StarsOf(land.row)
    if not price or Player.cash < price then
        return false
    end
    local won = HomeWorld.RewardOf(building)
    Player.Change(function()
        Player.cash = Player.cash - price
        Player.home.buildings[building.Id] = HomeWorld.StageOf(building) + 1
        if won then
            Cards.Add(won, 1)
        end
    end)
    GameHallView.ShowMoney()
    if LuaUIMgr.IsShowing("GameHall") then
        GameHallView.ShowButtons()  -- the first house brings one
    end
    local view, asset = BuildMapMgr.OnGetBuilding3DViewById(building.Id), tables.MetaAsset[building.AssetID]
    local place, size = BuildMapMgr.OnCellePointTo3D(table.unpack(Numbers(building.CellPoint))), camera:GetCameraOrthSize()
    local function Then(seconds, act)
        After(seconds, function()
            if view.Owner then  -- the land may have changed meanwhile
                act()
            end
        end)
    end
    local moving = HomeWorld.LookAt(building)
    local built = moving + animation.BuildDoingSwitchTime
    Then(moving + animation.BuildStateSwitchTime, function()
        SetPicture(view, asset, asset.DoingSprite)
        view:OnPlayAnimation("Appear", nil)
        ShowEffect("template_world_dust", place, 0, animation.BuildEffectShowTime)
    end)
    Then(built, function()
        ShowBuilding(view, building, asset)
        ShowTerrain()
        ShowLights()
        view:OnPlayAnimation("Appear", nil)
        LuaHelper.PlaySound(Sound.BuildingComplete)
        ShowEffect("template_world_done", place, 0, 3)
        Visitors.Celebrate(place, 9)
    end)
    if Earnings.StarsOf(land.row) > stars then
        Then(built + animation.BuildRewardShowTime, Earnings.ShowStar)
        built = built + Earnings.SecondsForStar
    end
    Then(built + animation.BuildRewardShowTime, function()
        if won and LuaUIMgr.IsShowing("GameHall") and not placing then
            UIMgr.Open("BuildReward", won)
        end
    end)
    Then(built + animation.BuildDoneSwitchTime, function()
        if camera:GetCameraOrthSize() == animation.CameraOrthographicSize then  -- else the player has chosen another one
            camera:OnSetCameraOrthoSize(size, Curve.Of(config.BuildCameraConfig.OrthographicSizeCurve), animation.CameraResetMoveTime, nil)
        end
    end)
    return true
end

-- How long the camera takes.
function HomeWorld.LookAt(building)
    local x, y = table.unpack(Numbers(building.CellPoint))
    local seconds = camera:OnCalculateFocusDuration(x, y, Vector3(0, 0, 0), animation.MaxFocusSpeed, animation.CameraMoveTime)
    MoveCamera(x, y, math.min(camera:GetCameraOrthSize(), animation.CameraOrthographicSize), seconds, nil)
    return seconds
end

-- All that stand on the land that is shown.
function HomeWorld.Built()
    local built = {}
    for _, building in pairs(tables.Building) do
        if building.Land == land.row.Id and HomeWorld.StageOf(building) > 0 then
            built[#built + 1] = building
        end
    end
    return built
end

-- What a visitor leaves at a building.
function HomeWorld.ReceiveFrom(building)
    if isFinished then
        return
    end
    Player.Change(function() Player.cash = Player.cash + HomeWorld.StageOf(building) end)
    GameHallView.ShowMoney()
end

-- ---- Decorations

local function CanStandOn(cells)
    for _, cell in ipairs(cells) do
        if not CanStand(cell) then
            return false
        end
    end
    return true
end

local function OnMoved(cells)
    local can, cannot = {}, {}
    for index, cell in ipairs(cells) do
        local list = CanStand(cell) and can or cannot
        list[#list + 1] = index - 1
    end
    placing.view:OnCanBuild(can, cannot)
    placing.view:OnSetDirection(placing.row.Scope, placing.row.Scope)
end

local function BeginPlacing(view, row, record, isNew)
    placing = {view = view, row = row, record = record, isNew = isNew, turned = record.turned}
    camera.isDrag = true
    view:OnSetDrag(true)
    OnMoved(view:GetWorldCells())
    LuaUIMgr.OpenWindowSyncSafe("Placing")
end

local function AddDecoration(record)
    local row = tables.GlobalDecoration[record.id]
    local view, asset = NewView(EBuildingType.GlobalDecoration, row, row.Cells)
    SetPicture(view, asset, asset.DoneSprite)
    if record.turned then
        view:OnOverturn(true, row.Cells)
    end
    view:OnSetPos(record.x, record.y)
    view:OnSetGlobalDecorationCallBack(function(isPressing, isPressingTips)
        view:OnShowTips(isPressing)
    end, nil, nil, function()
        if not placing then  -- a long press lifts it
            Take(view:GetWorldCells(), false)
            BeginPlacing(view, row, record, false)
        end
    end, nil, function(cells)
        if placing and placing.view == view then
            OnMoved(cells)
        end
    end)
    return view, row
end

-- A new one, as near to the middle of the screen as there is room.
function HomeWorld.Place(row)
    local Reach = 12  -- cells
    local cell = BuildMapMgr.OnMainUICentreToCellPoint()
    if WorldMap.IsOpen() then
        HomeWorld.ShowLand(land.row.Id)
        cell = land.areas[1]  -- where the camera will be in the next frame
    end
    local record = {id = row.Id, x = cell.x, y = cell.y, turned = false}
    local view = AddDecoration(record)
    local nearest, least = cell, math.huge
    for x = cell.x - Reach, cell.x + Reach, 2 do
        for y = cell.y - Reach, cell.y + Reach, 2 do
            local distance = (x - cell.x) ^ 2 + (y - cell.y) ^ 2
            if distance < least then
                view:OnSetPos(x, y)
                if CanStandOn(view:GetWorldCells()) then
                    nearest, least = {x = x, y = y}, distance
                end
            end
        end
    end
    view:OnSetPos(nearest.x, nearest.y)
    BeginPlacing(view, row, record, true)
end

function HomeWorld.TurnPlaced()
    placing.turned = not placing.turned
    placing.view:OnOverturn(placing.turned, placing.row.Cells)
end

local function EndPlacing()
    placing.view:OnSetDrag(false)
    Take(placing.view:GetWorldCells(), true)
    camera.isDrag = false
    placing = nil
end

local function RemoveView(view)
    for index, other in ipairs(views) do
        if other == view then
            table.remove(views, index)
        end
    end
    local parts = view:OnGetPartRoot()
    if parts.ChildCount > 0 then
        LuaHelper.ReleaseInstance(parts:Child(0))
    end
    view:OnClear()
    LuaHelper.ReleaseInstance(view.Owner)
end

-- True when it stands now.
function HomeWorld.ConfirmPlaced()
    if not CanStandOn(placing.view:GetWorldCells()) then
        Say("CannotStand")
        return false
    end
    local cell, price = placing.view:GetCellPoint(), HomeWorld.PriceToPlace(placing.row)
    if placing.isNew and Player.cash < price then
        Say("NotEnoughCash")
        return false
    end
    Player.Change(function()
        if placing.isNew then
            Player.cash = Player.cash - price
            Cards.Add(placing.row, -1)
            table.insert(Player.home.decorations, placing.record)
            placing.record.land = land.row.Id
        end
        placing.record.x, placing.record.y, placing.record.turned = cell.x, cell.y, placing.turned
    end)
    GameHallView.ShowMoney()
    placing.view:OnPlayAnimation("Appear", nil)
    LuaHelper.PlaySound(Sound.DecorationPutDown)
    EndPlacing()
    return true
end

function HomeWorld.CanStore() return not placing.isNew end

local function PutAway(record)
    Player.Change(function()
        for index, other in ipairs(Player.home.decorations) do
            if other == record then
                table.remove(Player.home.decorations, index)
            end
        end
        Cards.Add(tables.GlobalDecoration[record.id], 1)
    end)
end

-- Takes the decoration that is being placed off the land. Returns its row and its last place.
function HomeWorld.StorePlaced()
    local view, row = placing.view, placing.row
    PutAway(placing.record)
    placing = nil
    camera.isDrag = false
    local place = view:OnGetPos()
    RemoveView(view)
    return row, place
end

-- Back to where it was, or away.
function HomeWorld.CancelPlaced()
    local view, record = placing.view, placing.record
    if placing.isNew then
        placing = nil
        camera.isDrag = false
        RemoveView(view)
        return
    end
    if placing.turned ~= record.turned then
        HomeWorld.TurnPlaced()
    end
    view:OnSetPos(record.x, record.y)
    EndPlacing()
end

-- What the player has comes first.
function HomeWorld.Decorations()
    local rows = {}
    for _, row in pairs(tables.GlobalDecoration) do
        rows[#rows + 1] = row
    end
    local function place(row) return Cards.Count(row) > 0 and row.Order - #rows or row.Order end
    table.sort(rows, function(one, other) return place(one) < place(other) end)
    return rows
end

-- What the player has is free.
function HomeWorld.PriceToPlace(row) return Cards.Count(row) > 0 and 0 or math.tointeger(row.Cost) end

function HomeWorld.IconOf(row) return tables.MetaAsset[row.AssetID].Icon end

-- ---- Lands

-- The sea, its birds and the pier are heard for as long as the land is seen.
local function PlaySounds(isHeard)
    local sounds = FMODAudioEmitterRootMgr.Instance()
    if not sounds then
        return  -- the game ends
    end
    sounds:OnRemoveQuarnAudioEmitterNode()
    if isHeard then
        sounds:OnLoadQuarnAudioEmitter(land.row.Id)
        local pier = Numbers(land.row.NpcPos)
        LuaHelper.UpdateTargetQuarnPortPos(land.row.Id, BuildMapMgr.OnCellePointTo3D(pier[1], pier[2]))
    end
end

-- The land with everything on it, or room for the map.
local function ShowGround(isLand)
    for _, path in ipairs({"BgRoot/BgTransform/Land", "BgRoot/Fog", "BgRoot/BgEffect", "BuildingRoot", "ObstaclesRoot",
        "TerrainRoot", "PlayerRoot", "BoatRouteRoot"}) do
        root:Find(path):SetActive(isLand)
    end
end

-- Decorations whose place is taken, since another version has changed the land, go back to the player's cards.
local function ShowDecorations()
    local homeless = {}
    for _, record in ipairs(Player.home.decorations) do
        if type(record) == "table" and record.land == land.row.Id and tables.GlobalDecoration[record.id] then
            local view = AddDecoration(record)
            if CanStandOn(view:GetWorldCells()) then
                Take(view:GetWorldCells(), true)
            else
                homeless[record] = view
            end
        end
    end
    for record, view in pairs(homeless) do
        RemoveView(view)
        PutAway(record)
    end
end

function HomeWorld.ShowLand(id, finished)
    if WorldMap.IsOpen() then
        WorldMap.Close()
        ShowGround(true)
    end
    isFinished = finished
    while #views > 0 do
        RemoveView(views[#views])
    end
    taken, offered, terrain = {}, {}, {}
    local row = tables.Land[id]
    local ground = json.decode(LuaHelper.LoadTextSync(row.LandAsset).text)
    land = {row = row, scope = ground.scope, cells = ground.cells, dry = ground.dry, areas = {}}
    for _, area in ipairs(Numbers(row.AreaContain)) do
        local middle = Numbers(tables.Area[area].CenterCellPoint)
        table.insert(land.areas, {row = tables.Area[area], x = middle[1], y = middle[2]})
    end

    BuildMapMgr.OnInitConfig(config.Cell, land.scope)
    BuildMapMgr.OnSetPathCells(land.scope, land.cells)
    local scope = Numbers(row.MoveScope)
    camera:OnSetMoveScope(Vector2(scope[1], scope[2]))
    root:Find("BgRoot/BgTransform/Land"):Get("Sprite").Sprite = LuaHelper.LoadSyncSprite(row.Bg)
    local sea = root:Find("BgRoot/BgBottom")
    if sea.ChildCount > 0 then
        LuaHelper.ReleaseInstance(sea:Child(0))
    end
    LuaHelper.InstantiateSync("template_effectbuild_water_quarn" .. row.LandIndex - 1, sea)
    for _, building in pairs(tables.Building) do
        if building.Land == id then
            AddBuilding(building)
        end
    end
    ShowDecorations()
    ShowTerrain()
    local chest = Earnings.PlaceOf(row)
    local view, asset = NewView(EBuildingType.Obstacles, chest, "1111")
    SetPicture(view, asset, asset.DoneSprite)
    LuaHelper.InstantiateSync(asset.BuildPart, view:OnGetPartRoot())
    view:OnSetPos(chest.x, chest.y)
    Earnings.Begin(view)
    ShowFog()
    ShowLights()
    HomeWorld.ShowOffers()
    Visitors.Begin(root, row, tables.Vistor)
    PlaySounds(root.Active)
    local first = land.areas[1]
    camera:OnSetCameraPosition(first.x, nil, first.y, nil, config.BuildCameraConfig.InitZoom, nil, 0, nil, nil)
end

-- The next land can be reached when everything on the first one is built.
function HomeWorld.CanTravel()
    for _, building in pairs(tables.Building or {}) do
        if building.Land == FirstLand and HomeWorld.StageOf(building) == 0 then
            return false
        end
    end
    return true
end

-- Shows the map, from which the player comes to a land; or the land again.
function HomeWorld.Travel()
    LuaUIMgr.CutSoftly()
    if WorldMap.IsOpen() then
        HomeWorld.ShowLand(land.row.Id)
        return
    end
    local function isReachable(row) return row.LandIndex == 1 or HomeWorld.CanTravel() end
    local function housesOf(row)
        local houses, size = {}, config.Cell / 100 / math.sin(math.pi / 4)
        local function add(cell, picture)
            local x, y = table.unpack(Numbers(cell))
            houses[#houses + 1] = {picture = picture, x = (x - y) * size, z = (row.Scope - x - y) * size}
        end
        for _, building in pairs(tables.Building) do
            if building.Land == row.Id and HomeWorld.StageOf(building) > 0 then
                add(building.CellPoint, HomeWorld.PictureOf(building, HomeWorld.StageOf(building)))
            end
        end
        for _, piece in pairs(tables.Terrain) do
            if IsSeen(piece, row) then
                add(piece.CellPoint, piece.Sprite)
            end
        end
        return houses
    end
    ShowGround(false)
    Visitors.HideBubbles()
    WorldMap.Open {
        scene = root, camera = camera, config = config, lands = tables.Land, here = land.row, isReachable = isReachable,
        housesOf = housesOf,
        open = function(row)
            for _, box in pairs(tables.WorldBox) do
                if box.LandId == row.Id and not Player.home.reached[row.Id] and isReachable(row) then
                    Player.Change(function()
                        Player.home.reached[row.Id] = true
                        MiniGames.Pay(box.RewardId)
                    end)
                    return box
                end
            end
        end,
        choose = function(row)
            if isReachable(row) then
                LuaUIMgr.CutSoftly()
                Player.Change(function() Player.home.land = row.Id end)
                HomeWorld.ShowLand(row.Id)
            else
                Say("LandLocked", Term(tables.Land[FirstLand].Name))
            end
        end
    }
    HomeWorld.ShowOffers()
end

-- The first house makes the player curious about other islands.
function HomeWorld.KnowsMap() return next(Player.home.buildings) ~= nil end

function HomeWorld.Land() return land.row end
function HomeWorld.LandId() return land.row.Id end
function HomeWorld.Rows(name) return tables[name] end
function HomeWorld.Lands() return tables.Land end

-- As much of the land as the camera can take in.
function HomeWorld.LookAtAll()
    local middle = land.scope // 2
    camera:OnSetCameraPosition(middle, nil, middle, nil, config.BuildCameraConfig.MaxZoom, nil, animation.CameraMoveTime, nil, nil)
end

-- It rests while something else takes the screen.
function HomeWorld.Show(isShown) root:SetActive(isShown) end

-- What a won level brings for building.
function HomeWorld.LevelCash() return Earnings.Of(land.row).LevelEndCashAdd end

-- The camera zooms out a little whenever the land appears, and further at the start of the game.
local hasArrived
local function Arrive()
    local view, size = config.BuildCameraConfig, camera:GetCameraOrthSize()
    if not BuildMapMgr.OnGetIsCameraPos() then  -- a camera that is on its way to a place keeps its zoom
        camera.Camera.OrthographicSize = hasArrived and size * view.OrthographicSizeRate or view.ExitZoom
        camera:OnSetCameraOrthoSize(size, Curve.Of(view.OrthographicSizeCurve),
            hasArrived and view.ExitZoomTime or view.ExitLoginTime, nil)
    end
    hasArrived = true
end

function HomeWorld.Init()
    for _, name in ipairs({"Land", "Area", "Building", "GlobalDecoration", "MetaAsset", "Terrain", "Vistor", "StarLeveUp", "WorldBox"}) do
        tables[name] = Rows(name)
    end
    root = LuaHelper.InstantiateSync("template_build_scene")
    root.Name = "[BuildSceneRoot]"
    root:SetActive(false)  -- until the hall opens
    camera = root:Find("3DCameraRoot"):Get("BuildCameraView")
    BuildMapMgr.OnSetBuildCamera(camera)
    local view = config.BuildCameraConfig
    camera:OnSetCameraConfig(view.AddZoomSpeed, view.ReduceZoomSpeed, view.MinZoom, view.InitZoom, view.MaxZoom, view.DragSpeed,
        view.ZoomLimit, view.ZoomLimitResetTime, view.BoundaryMoveSpeed, view.BoundaryArea, view.DragThresholdTrigger,
        view.DragThresholdSpeed, view.DragThresholdResistance, view.DragTriggerDistance, true)
    camera:OnSetCallBack(nil, nil, nil, nil, Visitors.Greet, nil, nil)
    LuaHelper.LoadBank(BankConfig.GetAudioPath("Lands"))
    FMODAudioEmitterRootMgr.Instance():OnSetLoadFModFinish(true)
    local sounds = root:Find("Sounds"):Get("EntityBase")
    sounds:OnSetEnableCallBack(function()
        if WorldMap.IsOpen() then  -- a level came between
            HomeWorld.ShowLand(land.row.Id)
        else
            PlaySounds(true)
        end
        Arrive()
    end)
    sounds:OnSetDisableCallBack(function()
        PlaySounds(false)
        Visitors.Rest()
    end)
    local scene = root:Get("BuildSceneView")
    scene:OnSetDoubleClickCallBack(function() end)
    scene:OnClickCallBack(function(x, y)
        if WorldMap.IsOpen() then
            WorldMap.Tap(x, y)
            return
        end
        local area = HomeWorld.AreaOf({x = x, y = y})
        local index = x + y * land.scope
        if not placing and not HomeWorld.IsOpen(area) and land.dry:sub(index + 1, index + 1) == "1" then
            AskForArea(area)
        end
    end)
    HomeWorld.ShowLand(tables.Land[Player.home.land] and Player.home.land or FirstLand)
end
