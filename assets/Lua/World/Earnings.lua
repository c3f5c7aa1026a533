-- What a land earns. Finished stages of its buildings give it stars; the more stars, the more a won level brings and its
-- guests spend. What they spend while the player is away lies in a pile on the beach, up to a limit.
Earnings = {}

Player.Begin {home = {collected = os.time()}}  -- when the pile was taken last

local Bricks = 60   -- of a full pile
local Least = 0.1   -- of it, before anybody is told

local Chests = {[100] = {x = 60, y = 66}, [101] = {x = 56, y = 62}}  -- near the piers, by land

local pile          -- of the land that is shown: its view and its stack

local function StagesOf(land)
    local stages = 0
    for _, building in pairs(HomeWorld.Rows("Building")) do
        stages = stages + (building.Land == land.Id and HomeWorld.StageOf(building) or 0)
    end
    return stages
end

function Earnings.StarsOf(land)
    local stages, stars = StagesOf(land), 0
    for needed in land.LandStarXP:gmatch("%d+") do
        stars = stars + (stages >= math.tointeger(needed) and 1 or 0)
    end
    return stars
end

-- The row of what its stars are worth.
function Earnings.Of(land)
    local stars = Earnings.StarsOf(land)
    for _, row in pairs(HomeWorld.Rows("StarLeveUp")) do
        if row.LandID == land.Id and row.LandStar == stars then
            return row
        end
    end
    error("Nobody knows what the land " .. land.Id .. " earns with " .. stars .. " stars")
end

-- How much lies there now.
function Earnings.Waiting()
    if not next(Player.home.buildings) then
        return 0
    end
    local income, now = Earnings.Of(HomeWorld.Land()), os.time()
    if Player.home.collected > now then  -- the device's clock was set back
        Player.Change(function() Player.home.collected = now end)
    end
    local hours = (now - Player.home.collected) / 3600
    return math.min(income.Max, math.floor(hours * income.HourlyEarning))
end

function Earnings.Show()
    if not pile or not pile.view.Owner then
        return
    end
    local waiting, most = Earnings.Waiting(), Earnings.Of(HomeWorld.Land()).Max
    local isMuch = waiting >= Least * most
    pile.stack:OnUpdateStack(math.ceil(Bricks * waiting / most))
    if pile.isMuch ~= isMuch then
        pile.isMuch = isMuch
        pile.view:OnSetEffect(false, isMuch and "template_build_earned" or "", EBuildingType.Obstacles, BuildState.Todo, false,
            Vector3(0, 0, 0))
    end
end

function Earnings.Collect()
    local waiting, place = Earnings.Waiting(), pile.view:OnGetPos()
    if waiting == 0 then
        Say("NothingEarned")
        return
    end
    Player.Change(function()
        Player.cash = Player.cash + waiting
        Player.home.collected = os.time()
    end)
    pile.stack:OnSmoothUpdateStack(0, 0.5, true, nil, nil)
    GameHallView.EarnCash(BuildMapMgr.OnPosToMainUIPoint(place))
end

-- As a row of a table that names what stands there.
function Earnings.PlaceOf(land)
    local cell = Chests[land.Id]
    return {Id = land.Id, AssetID = 201, Scope = 2, x = cell.x, y = cell.y}
end

-- The view is that of the chest, with the pile.
function Earnings.Begin(view)
    pile = {view = view, stack = view:OnGetPartRoot():Child(0):Get("BrickStack")}
    view:OnSetCallBack(Earnings.Collect, nil)
    Earnings.Show()
end

-- ---- A new star

local show = LuaHelper.LoadSettingsAssetConfig("StarConfig")
Earnings.SecondsForStar = show.InTime + show.GrowTime1 + show.GrowTime2 + show.StarTime + show.OutTime

function Earnings.ShowStar()
    if not LuaUIMgr.IsShowing("GameHall") then
        return
    end
    local land = HomeWorld.Land()
    local star = LuaHelper.InstantiateSync("template_ui_landstar", GameHallView.Root)
    star:Find("Img_Star/Txt_Count"):Get("Label").Text = tostring(Earnings.StarsOf(land))
    star:Find("Txt_Name"):Get("Label").Text = Term("LandStars", Term(land.Name))
    star.LocalPosition, star.LocalScale = Vector3(0, 0, 0), Vector3(0, 0, 1)
    local function grow(size, seconds) return Tweens.Scale(star, Vector3(size, size, 1), seconds):SetEase(Ease.OutQuad) end
    Sequence():Append(grow(1, show.InTime)):Append(grow(1.25, show.GrowTime1)):Append(grow(1, show.GrowTime2))
        :AppendInterval(show.StarTime):Append(Tweens.MoveLocal(star, Vector3(0, show.StarV * show.OutTime, 0), show.OutTime))
        :Join(Tweens.Scale(star, Vector3(0, 0, 1), show.OutTime)):SetTarget(star):OnComplete(function() LuaHelper.ReleaseInstance(star) end)
    LuaHelper.PlaySound(Sound.BuildAreaUnlock)
end
