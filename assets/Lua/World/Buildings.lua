-- What is built on a land, stage by stage, and what has grown there with it.
Buildings = {}

Player.Begin {home = {buildings = {}}}  -- how many stages each has, by its id

local show = Ground.Config.BuildAnimationConfig
local offered = {}  -- buildings with a mark, by their ids
local terrain = {}  -- pieces of it that can be seen, by their ids

-- ---- What it is

function Buildings.CountStages(building) return #Numbers(building.Cost) end

function Buildings.StageOf(building)
    local last = Buildings.CountStages(building)  -- the stored stage may come from a version with more of them
    return Ground.isFinished and last or math.min(math.tointeger(Player.home.buildings[building.Id]) or 0, last)
end

-- What the next stage costs; nil when it is fully built.
function Buildings.PriceOf(building) return Numbers(building.Cost)[Buildings.StageOf(building) + 1] end

-- The decoration that its next stage brings, or nil.
function Buildings.RewardOf(building)
    return Rows("GlobalDecoration")[Numbers(building.Reward)[Buildings.StageOf(building) + 1]]
end

-- Before the first stage it is a free place.
function Buildings.PictureOf(building, stage)
    local asset = Rows("MetaAsset")[building.AssetID]
    return stage == 0 and asset.TodoSprite or (asset.DoneSprite:gsub("%d$", tostring(stage)))
end

-- Those of a land, in their order, of which a question is answered with yes.
function Buildings.On(land, isWanted)
    local found = {}
    for _, building in pairs(Rows("Building")) do
        if building.Land == land.Id and (not isWanted or isWanted(building)) then
            found[#found + 1] = building
        end
    end
    table.sort(found, function(one, other) return one.Id < other.Id end)
    return found
end

local function IsBuilt(building) return Buildings.StageOf(building) > 0 end

function Buildings.Built() return Buildings.On(Ground.row, IsBuilt) end

function Buildings.IsOffered(building)
    return not IsBuilt(building) and Areas.IsOpen(Rows("Area")[building.Area]) and Player.cash >= Buildings.PriceOf(building)
end

-- ---- What is seen of it

-- Marks what the player can afford.
function Buildings.ShowOffers()
    for _, building in ipairs(Buildings.On(Ground.row)) do
        local view, isOffered = BuildMapMgr.OnGetBuilding3DViewById(building.Id), Buildings.IsOffered(building)
        if view and offered[building.Id] ~= isOffered then
            offered[building.Id] = isOffered
            view:OnSetEffect(false, isOffered and "template_build_offer" or "", EBuildingType.Building, BuildState.Todo, false,
                Vector3(0, 0, 0))
        end
    end
end

-- Finished buildings have a lamp before them, and it is shady behind them.
local function ShowLights()
    local lights = Ground.root:Find("Lights")
    for index, building in ipairs(Buildings.Built()) do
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
function Buildings.TerrainOf(land)
    local pieces = {}
    for _, piece in pairs(Rows("Terrain")) do
        local building = Rows("Building")[piece.UnlockBuildId]
        if Rows("Area")[piece.UnlockAreaId].Land == land.Id and (not building or IsBuilt(building)) then
            pieces[#pieces + 1] = piece
        end
    end
    return pieces
end

function Buildings.ShowTerrain()
    for _, row in ipairs(Buildings.TerrainOf(Ground.row)) do
        if not terrain[row.Id] and Areas.IsOpen(Rows("Area")[row.UnlockAreaId]) then
            local view = Ground.Add(EBuildingType.Terrain, {Id = row.Id, Scope = 2}, "1111", row)
            Ground.Picture(view, row.Sprite, row.SpritePos)
            view:OnSetPos(table.unpack(Numbers(row.CellPoint)))
            Ground.Take(view, true)
            terrain[row.Id] = view
        end
    end
end

local function ShowStage(view, building)
    local stage, parts, asset = Buildings.StageOf(building), view:OnGetPartRoot(), Rows("MetaAsset")[building.AssetID]
    local picture = Buildings.PictureOf(building, stage)
    Ground.Picture(view, picture, asset.DoneSpritePos)
    if asset.Box == "" then  -- each picture has its own shape that can be touched
        view:OnSetIs3D(asset.Is3D, (picture:gsub("sprite_world_", "template_build_box")))
    end
    if stage > 1 and asset.BuildPart ~= "" and parts.ChildCount == 0 then
        local pet = LuaHelper.InstantiateSync(asset.BuildPart, parts):Find("Root/Pet")
        if pet then
            LuaHelper.BakeSingleInstance(pet)
        end
    end
end

local function Add(building)
    local view = Ground.Add(EBuildingType.Building, building, building.DoneCells, Rows("MetaAsset")[building.AssetID])
    view:OnSetBuildingId(building.Id)
    view:OnSetPos(table.unpack(Numbers(building.CellPoint)))
    Ground.Take(view, true)
    view.Owner:SetActive(not not Areas.IsOpen(Rows("Area")[building.Area]))  -- clouds lie on the ground, behind houses
    ShowStage(view, building)
    view:OnSetCallBack(function()
        if Areas.IsOpen(Rows("Area")[building.Area]) and not Decorations.IsPlacing() then
            view:OnPlayAnimation("Touch", nil)
            UIMgr.Touch()
            LuaHelper.Publish(GlobalEvent.Global_ClickButton, "HomeWorld/Building")
            UIMgr.Open("Building", building)
        end
    end, nil)
end

-- All that belong to the land that is shown.
function Buildings.Show()
    offered, terrain = {}, {}
    for _, building in ipairs(Buildings.On(Ground.row)) do
        Add(building)
    end
    Buildings.ShowTerrain()
    ShowLights()
end

-- Places of an area whose clouds are going.
function Buildings.Appear(area)
    for _, building in ipairs(Buildings.On(Ground.row)) do
        local view = building.Area == area.Id and BuildMapMgr.OnGetBuilding3DViewById(building.Id)
        if view then
            view.Owner:SetActive(true)
            view:OnPlayAnimation("Appear", nil)
        end
    end
end

-- How long the camera takes.
function Buildings.LookAt(building)
    local x, y = table.unpack(Numbers(building.CellPoint))
    local seconds = Ground.camera:OnCalculateFocusDuration(x, y, Vector3(0, 0, 0), show.MaxFocusSpeed, show.CameraMoveTime)
    Ground.MoveCamera(x, y, math.min(Ground.camera:GetCameraOrthSize(), show.CameraOrthographicSize), seconds)
    return seconds
end

-- ---- The next stage

-- The camera goes there, workers are at it, and then everybody is glad about it and about what it has brought.
local function ShowWork(building, gift, hasNewStar)
    local view, asset = BuildMapMgr.OnGetBuilding3DViewById(building.Id), Rows("MetaAsset")[building.AssetID]
    local place, size = BuildMapMgr.OnCellePointTo3D(table.unpack(Numbers(building.CellPoint))), Ground.camera:GetCameraOrthSize()
    local moving = Buildings.LookAt(building)
    local built = moving + show.BuildDoingSwitchTime
    Ground.Then(moving + show.BuildStateSwitchTime, function()
        Ground.Picture(view, asset.DoingSprite, asset.DoneSpritePos)
        view:OnPlayAnimation("Appear", nil)
        Ground.ShowEffect("template_world_dust", place, 0, show.BuildEffectShowTime)
    end)
    Ground.Then(built, function()
        ShowStage(view, building)
        Buildings.ShowTerrain()
        ShowLights()
        view:OnPlayAnimation("Appear", nil)
        Ground.PlaySound(Sound.BuildingComplete)
        Ground.ShowEffect("template_world_done", place, 0, 3)
        Visitors.Celebrate(place, 9)
    end)
    if hasNewStar then
        Ground.Then(built + show.BuildRewardShowTime, Earnings.ShowStar)
        built = built + Earnings.SecondsForStar
    end
    Ground.BeginShow(built + show.BuildRewardShowTime)
    Story.ShowGift(gift)
    Ground.Then(built + show.BuildDoneSwitchTime, function()
        if Ground.camera:GetCameraOrthSize() == show.CameraOrthographicSize then  -- else the player has chosen another one
            Ground.Zoom(size, show.CameraResetMoveTime)
        end
    end)
end

-- It is the player's at once, together with what it brings; the rest only shows that. False when there is not enough money.
function Buildings.Build(building)
    local price, stars, gift = Buildings.PriceOf(building), Earnings.StarsOf(Ground.row), Buildings.RewardOf(building)
    if not price or Player.cash < price then
        return false
    end
    Player.Change(function()
        Player.cash = Player.cash - price
        Player.home.buildings[building.Id] = Buildings.StageOf(building) + 1
        if gift then
            Cards.Add(gift, 1)
        end
    end)
    GameHallView.ShowMoney()
    GameHallView.ShowButtons()  -- the first house brings one
    ShowWork(building, gift, Earnings.StarsOf(Ground.row) > stars)
    return true
end

-- ---- Guests

-- What they can use of a building; nil before there is something.
function Buildings.PartOf(building)
    local parts = BuildMapMgr.OnGetBuilding3DViewById(building.Id):OnGetPartRoot()
    return parts.ChildCount > 0 and parts:Child(0):Get("BuildPartView") or nil
end

-- What one of them leaves there.
function Buildings.ReceiveFrom(building)
    if not Ground.isFinished then
        Player.Change(function() Player.cash = Player.cash + Buildings.StageOf(building) end)
        GameHallView.ShowMoney()
    end
end
