-- The land that is shown: its cells, what stands on them, and the camera above. What is put there is decided by the files
-- beside this one.
local json = require "rapidjson"

-- While a land is shown, it has its row, scope (how many cells it is wide and deep), areas with their middles: {row, x, y},
-- and start, the cell that the camera sees first. isFinished lets everything count as built, for those who measure a land;
-- nothing of that is the player's.
Ground = {}

Ground.Config = LuaHelper.LoadSettingsAssetConfig("BuildConfig")
local view = Ground.Config.BuildCameraConfig

local Lower = 5      -- cells: at first the camera looks below the middle of the open area, so that clouds cover little
local views = {}     -- of everything that stands there
local taken = {}     -- cells with something on them, by their places in the text "cells"

function Ground.Init()
    Ground.root = LuaHelper.InstantiateSync("template_build_scene")
    Ground.root.Name = "[BuildSceneRoot]"
    Ground.root:SetActive(false)  -- until the hall opens
    Ground.camera = Ground.root:Find("3DCameraRoot"):Get("BuildCameraView")
    BuildMapMgr.OnSetBuildCamera(Ground.camera)
end

-- How the camera follows fingers, and how far it goes: on a land, or on the map.
function Ground.SetCamera(look, width, height)
    Ground.camera:OnSetCameraConfig(look.AddZoomSpeed, look.ReduceZoomSpeed, look.MinZoom, look.InitZoom, look.MaxZoom,
        look.DragSpeed, look.ZoomLimit, look.ZoomLimitResetTime, look.BoundaryMoveSpeed, look.BoundaryArea,
        look.DragThresholdTrigger, look.DragThresholdSpeed, look.DragThresholdResistance, LuaUIMgr.TapReach(), true)
    Ground.camera:OnSetMoveScope(Vector2(width, height))
end

-- A land's row, scope and areas, and its texts "cells" and "dry", which have a digit for each cell.
function Ground.Read(row)
    local land = json.decode(LuaHelper.LoadTextSync(row.LandAsset).text)
    land.row, land.areas = row, {}
    for place, id in ipairs(Numbers(row.AreaContain)) do
        local area = Rows("Area")[id]
        local x, y = table.unpack(Numbers(area.CenterCellPoint))
        land.areas[place] = {row = area, x = x, y = y}
    end
    return land
end

-- Another one, with nothing on it.
function Ground.Begin(row)
    while #views > 0 do
        Ground.Remove(views[#views])
    end
    taken = {}
    Ground.land = Ground.Read(row)
    Ground.row, Ground.scope, Ground.areas = row, Ground.land.scope, Ground.land.areas
    Ground.start = {x = Ground.areas[1].x + Lower, y = Ground.areas[1].y + Lower}
    BuildMapMgr.OnInitConfig(Ground.Config.Cell, Ground.scope)
    BuildMapMgr.OnSetPathCells(Ground.scope, Ground.land.cells)
    Ground.SetCamera(view, table.unpack(Numbers(row.MoveScope)))
end

-- Each land lies in a sea of its own.
function Ground.ShowSea(landIndex)
    local sea = Ground.root:Find("BgRoot/BgBottom")
    if sea.ChildCount > 0 then
        LuaHelper.ReleaseInstance(sea:Child(0))
    end
    local water = LuaHelper.InstantiateSync("template_effectbuild_water_quarn" .. landIndex - 1, sea)
    if IsSlowDevice() then
        water:Get("StaticWaterEffect"):EnableStarsEffect(false)
    end
end

-- ---- Cells

local function IndexOf(cell) return cell.x + cell.y * Ground.scope end

local function DigitOf(digits, cell)
    local isInside = cell.x >= 0 and cell.y >= 0 and cell.x < Ground.scope and cell.y < Ground.scope
    return isInside and digits:sub(IndexOf(cell) + 1, IndexOf(cell) + 1)
end

function Ground.IsDry(cell) return DigitOf(Ground.land.dry, cell) == "1" end

-- The fog lifts from whole areas; a cell belongs to the nearest one, of the land that is shown if no other is given.
function Ground.AreaOf(cell, other)
    local nearest, least
    for _, area in ipairs((other or Ground).areas) do
        local distance = (area.x - cell.x) ^ 2 + (area.y - cell.y) ^ 2
        if not least or distance < least then
            nearest, least = area.row, distance
        end
    end
    return nearest
end

function Ground.IsFree(cell)
    return DigitOf(Ground.land.cells, cell) == "2" and not taken[IndexOf(cell)] and Areas.IsOpen(Ground.AreaOf(cell))
end

function Ground.HasRoomFor(building)
    for _, cell in ipairs(building:GetWorldCells()) do
        if not Ground.IsFree(cell) then
            return false
        end
    end
    return true
end

-- Its cells belong to what stands on them, or are free again.
function Ground.Take(building, isTaken)
    for _, cell in ipairs(building:GetWorldCells()) do
        taken[IndexOf(cell)] = isTaken or nil
    end
end

-- ---- What stands there

local Roots = {[EBuildingType.Building] = "BuildingRoot", [EBuildingType.Terrain] = "TerrainRoot"}

-- A view for a row with a scope, on whose cells the digits lie; its picture is one of the asset's.
function Ground.Add(kind, row, digits, asset)
    local parent = Ground.root:Find(Roots[kind] or "ObstaclesRoot")
    local added = LuaHelper.InstantiateSync("template_build_view", parent):Get("Building3DView")
    added.Owner.Name = tostring(row.Id)
    added:OnSetBuildType(kind)
    added:OnSetCellConfig(row.Scope, digits, false)
    added:OnSetIs3D(asset.Is3D, asset.Box or "")
    views[#views + 1] = added
    return added
end

function Ground.Picture(building, picture, place)
    local x, y, z = table.unpack(Numbers(place))
    building:OnSetSprite(EBuildingType.Building, picture, x or 0, y or 0, z or 0)
end

function Ground.Remove(building)
    for index, other in ipairs(views) do
        if other == building then
            table.remove(views, index)
        end
    end
    local parts = building:OnGetPartRoot()
    if parts.ChildCount > 0 then
        LuaHelper.ReleaseInstance(parts:Child(0))
    end
    building:OnClear()
    LuaHelper.ReleaseInstance(building.Owner)
end

-- ---- What is shown of a change

-- False while a level, another game or the map is played in its place.
function Ground.IsSeen() return Ground.root.Active and not WorldMap.IsOpen() end

-- After so many seconds, unless another land is shown by then. What the player only sees and hears also asks IsSeen().
function Ground.Then(seconds, act)
    local areas = Ground.areas  -- new ones whenever a land begins
    After(seconds, function()
        if Ground.areas == areas then
            act()
        end
    end)
end

local shows = 0  -- how many go on there now

-- Something is shown there for so many seconds, and nothing shall cover it.
function Ground.BeginShow(seconds)
    shows = shows + 1
    After(seconds, function() shows = shows - 1 end)
end

function Ground.HasShow() return shows > 0 end

function Ground.PlaySound(sound)
    if Ground.IsSeen() then
        LuaHelper.PlaySound(sound)
    end
end

-- An effect above the land, around a place.
function Ground.ShowEffect(name, place, around, seconds)
    if Ground.IsSeen() then
        local effect = LuaHelper.InstantiateSync(name, Ground.root:Find("EffectRoot"))
        local aside, high = (math.random() * 2 - 1) * around, math.random() * around
        effect.Position = Vector3(place.x + aside, place.y + high, place.z - 1)
        After(seconds, function() LuaHelper.ReleaseInstance(effect) end)
    end
end

function Ground.MoveCamera(x, y, size, seconds)
    Ground.camera:OnSetCameraPosition(x, Curve.Of(view.MoveXCurve), y, Curve.Of(view.MoveYCurve), size,
        Curve.Of(view.OrthographicSizeCurve), seconds, nil, nil)
end

function Ground.Zoom(size, seconds)
    Ground.camera:OnSetCameraOrthoSize(size, Curve.Of(view.OrthographicSizeCurve), seconds, nil)
end
