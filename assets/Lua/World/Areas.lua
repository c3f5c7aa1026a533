-- Parts of a land that lie under clouds until the player has paid for them.
Areas = {}

Player.Begin {home = {areas = {}}}  -- those that were cleared, by their ids

local show, view = Ground.Config.AreaAnimationConfig, Ground.Config.BuildCameraConfig
local TextTime = 2  -- seconds in which the player reads that there is room

function Areas.IsOpen(area) return Ground.isFinished or Player.home.areas[area.Id] or area.Cost == "0" end

-- Over all closed areas of a land that Ground.Read has given.
function Areas.Cover(fog, land)
    local cells, open = {}, {}
    for _, area in ipairs(land.areas) do
        cells[area.row.Id] = {}
        if Areas.IsOpen(area.row) then
            open[#open + 1] = area.row.Id
        end
    end
    for place in land.dry:gmatch("()1") do
        local cell = {x = (place - 1) % land.scope, y = (place - 1) // land.scope}
        table.insert(cells[Ground.AreaOf(cell, land).Id], cell.x .. "," .. cell.y)
    end
    fog:Get("CloudFogView"):SetLandInfo(cells, land.scope, land.row.Id, open)
end

-- ---- An area opens

-- The clouds over it go, and there is a feast.
local function ShowExpansion(area)
    local x, y = table.unpack(Numbers(area.CenterCellPoint))
    local place = BuildMapMgr.OnCellePointTo3D(x, y)
    local begin = show.CameraMoveTime + show.CloudDelayTime
    local function feast(effect, around, interval, seconds)
        for index = 0, seconds // interval do
            Ground.Then(begin + index * interval, function() Ground.ShowEffect(effect, place, around, show.ExpandEffectShowTime) end)
        end
    end
    Ground.BeginShow(begin + show.UnlockExpandedUITime + TextTime)
    Ground.MoveCamera(x, y, show.CameraOrthographicSize, show.CameraMoveTime)
    Ground.Then(begin, function()
        local fog = Ground.root:Find("BgRoot/Fog"):Get("CloudFogView")
        fog.dissolveSpeed = 1 / show.CloudHideDurationTime
        fog:UnLoackAreaBtn(area.Id)
    end)
    Ground.Then(begin + show.CloudHideDurationTime / 2, function()
        Buildings.Appear(area)
        Buildings.ShowTerrain()
    end)
    feast(show.ExpandEffect, 0, 1, 0)
    feast(show.UnlockExpandedEffect, 2, show.UnlockExpandedEffectCreateInterval, show.CloudHideDurationTime)
    feast(show.ExpandFireworksEffect, 7, show.FireworksCreateInterval, show.FireworksCreateTime)
    feast(show.ExpandBalloonEffect, 3, show.BalloonCreateInterval, show.BalloonCreateTime)
    Ground.Then(begin + show.BuildExpandPlayerActionTime, function() Visitors.Celebrate(place, math.huge) end)
    Ground.Then(begin + show.UnlockExpandedUITime, function()
        if Ground.IsSeen() then
            Say("AreaOpened")
            HomeWorld.ShowOffers()
        end
    end)
end

-- Lifts the clouds, after the player has agreed to the price.
function Areas.AskFor(area)
    local price = math.tointeger(area.Cost)
    MessageView.OfferHere("sprite_world_cloud", price, "ClearFog", function()
        if Player.cash < price then
            Say("NotEnoughCash")
        elseif not Areas.IsOpen(area) then
            Player.Change(function()
                Player.cash = Player.cash - price
                Player.home.areas[area.Id] = true
            end)
            GameHallView.ShowMoney()
            Ground.PlaySound(Sound.BuildAreaUnlock)
            ShowExpansion(area)
        end
    end)
end

-- ---- The sign above the next one

local sign  -- its area and its object, which belongs to the hall's window
local PlaceOfSign, Higher = 0.2, 9  -- on the way from the first area to the sign's own, and cells above that

local function Next()
    local cheapest
    for _, area in ipairs(Ground.areas) do
        if not Areas.IsOpen(area.row) and
            (not cheapest or math.tointeger(area.row.Cost) < math.tointeger(cheapest.row.Cost)) then
            cheapest = area
        end
    end
    return cheapest
end

-- Where clouds begin, open areas have houses; near the middle, buttons cover the sides.
local function CellOfSign(area)
    local first = Ground.areas[1]
    for share = PlaceOfSign, 1, 0.05 do
        local function place(from, to) return math.floor(from + share * (to - from)) - Higher end
        local cell = {x = place(first.x, area.x), y = place(first.y, area.y)}
        if Ground.AreaOf(cell) == area.row then
            return cell
        end
    end
    return area
end

-- The player can pay for the next area.
function Areas.IsOffered()
    local area = Next()
    return area ~= nil and Player.cash >= math.tointeger(area.row.Cost)
end

-- False when there is none.
function Areas.LookAtSign()
    local area = Next()
    if area then
        local cell = CellOfSign(area)
        Ground.MoveCamera(cell.x, cell.y, view.InitZoom, show.CameraMoveTime)
    end
    return area ~= nil
end

-- Tells what the next area costs, in green when the player has so much.
function Areas.ShowSign()
    local area = LuaUIMgr.IsShowing("GameHall") and not WorldMap.IsOpen() and Next() or nil
    local isThere = sign and not LuaHelper.IsNullBySceneObject(sign.object)  -- closing the hall destroys it
    if isThere and sign.area ~= area then
        LuaHelper.ReleaseInstance(sign.object)
        isThere = false
    end
    if not area then
        sign = nil
        return
    end
    if not isThere then
        sign = {area = area, object = LuaHelper.InstantiateSync("template_ui_areaprice", GameHallView:Node("Tra_Safe/Tra_Sign"))}
        local cell = CellOfSign(area)
        sign.object:Get("UISceneObjectPosUpdater"):Init_AreaItemType(Vector2(cell.x, cell.y), {sign.object:Find("Tra_Zoom")})
        GameHallView:OnRow(sign.object:Find("Tra_Zoom/Img_Plate"), function() Areas.AskFor(area.row) end)
    end
    local price = sign.object:Find("Tra_Zoom/Img_Plate/Txt_Price"):Get("Label")
    price.Text = area.row.Cost
    price.Color = Areas.IsOffered() and Color(0.2, 0.6, 0.15, 1) or Color(0.37, 0.22, 0.11, 1)
end
