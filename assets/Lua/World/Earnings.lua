-- What a land earns. Finished stages of its buildings give it stars; the more stars, the more a won level brings and its
-- guests spend. What they spend while the player is away lies in a pile on the beach, up to a limit.
Earnings = {}

Player.Begin {home = {collected = os.time()}}  -- when the pile was taken last

local Bricks = 60   -- of a full pile
local Least = 0.1   -- of it, before anybody is told

local Chests = {[100] = {60, 66}, [101] = {56, 62}}  -- their cells, near the piers, by land
local ChestAsset = 201

local pile          -- of the land that is shown: its view and its stack

function Earnings.StarsOf(land)
    local stages, stars = 0, 0
    for _, building in ipairs(Buildings.On(land)) do
        stages = stages + Buildings.StageOf(building)
    end
    for _, needed in ipairs(Numbers(land.LandStarXP)) do
        stars = stars + (stages >= needed and 1 or 0)
    end
    return stars
end

-- The row of what its stars are worth.
function Earnings.Of(land)
    local stars = Earnings.StarsOf(land)
    for _, row in pairs(Rows("StarLeveUp")) do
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
    local income, now = Earnings.Of(Ground.row), os.time()
    if Player.home.collected > now then  -- the device's clock was set back
        Player.Change(function() Player.home.collected = now end)
    end
    local hours = (now - Player.home.collected) / 3600
    return math.min(income.Max, math.floor(hours * income.HourlyEarning))
end

-- For a won level.
function Earnings.LevelCash() return Earnings.Of(Ground.row).LevelEndCashAdd end

function Earnings.Show()
    if not pile or not pile.view.Owner then
        return
    end
    local waiting, most = Earnings.Waiting(), Earnings.Of(Ground.row).Max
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

-- Puts the chest with the pile on the land.
function Earnings.Begin()
    local asset = Rows("MetaAsset")[ChestAsset]
    local view = Ground.Add(EBuildingType.Obstacles, {Id = Ground.row.Id, Scope = 2}, "1111", asset)
    Ground.Picture(view, asset.DoneSprite, asset.DoneSpritePos)
    LuaHelper.InstantiateSync(asset.BuildPart, view:OnGetPartRoot())
    view:OnSetPos(table.unpack(Chests[Ground.row.Id]))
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
    local star = LuaHelper.InstantiateSync("template_ui_landstar", GameHallView.Root)
    star:Find("Img_Star/Txt_Count"):Get("Label").Text = tostring(Earnings.StarsOf(Ground.row))
    star:Find("Txt_Name"):Get("Label").Text = Term("LandStars", Term(Ground.row.Name))
    star.LocalPosition, star.LocalScale = Vector3(0, 0, 0), Vector3(0, 0, 1)
    local function grow(size, seconds) return Tweens.Scale(star, Vector3(size, size, 1), seconds):SetEase(Ease.OutQuad) end
    Sequence():Append(grow(1, show.InTime)):Append(grow(1.25, show.GrowTime1)):Append(grow(1, show.GrowTime2))
        :AppendInterval(show.StarTime):Append(Tweens.MoveLocal(star, Vector3(0, show.StarV * show.OutTime, 0), show.OutTime))
        :Join(Tweens.Scale(star, Vector3(0, 0, 1), show.OutTime)):SetTarget(star):OnComplete(function() LuaHelper.ReleaseInstance(star) end)
    LuaHelper.PlaySound(Sound.BuildAreaUnlock)
end
