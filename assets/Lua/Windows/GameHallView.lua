-- The hall: the way into the next level.
GameHallView = NewWindow("GameHall")

local PlayLooks = {  -- the harder the level, the warmer
    {term = "Level", color = "green"}, {term = "HardLevel", color = "orange"}, {term = "SuperHardLevel", color = "red"}
}
local GoldText = "Tra_Safe/Btn_Gold/Txt_Count"
local CashText = "Tra_Safe/Tra_Cash/Txt_Count"
local buttons = {}

function GameHallView.ShowButtons()
    if not LuaUIMgr.IsShowing("GameHall") then
        return  -- it asks when it opens
    end
    local self = GameHallView
    for _, button in ipairs(buttons) do
        local column = "Tra_Safe/Tra_" .. (button.side or "Right")
        local path = column .. "/Btn_" .. button.name
        if not self.Root:Find(path) then
            LuaHelper.CloneSceneObject(self:Node("Tra_Safe/Btn_Entry"), self:Node(column), "Btn_" .. button.name)
            self:Picture(path, "sprite_ui_round_" .. (button.color or "blue"))
            self:Picture(path .. "/Img_Icon", "sprite_ui_icon_" .. button.icon)
        end
        self:Node(path):SetActive(not button.isShown or not not button.isShown())
        self:Node(path):Get("Button"):RemoveAllListeners()
        self:OnClick(path, button.click)
        if button.term then
            self:Text(path .. "/Txt_Name", button.term)
        end
    end
end

-- A button at the edge, below those that are there already. It has
--   name, icon (a picture "sprite_ui_icon_ICON") and click, a function; and if wanted
--   term for the text below it, side = "Left" in place of "Right", color by its purpose: "blue" for the island, "violet"
--   for games and "orange" for events, and isShown, a function that is asked whenever the hall opens or
--   GameHallView.ShowButtons() is called.
function GameHallView.AddButton(button)
    buttons[#buttons + 1] = button
    GameHallView.ShowButtons()
end

GameHallView.AddButton {
    name = "Setting", icon = "setting", click = function() LuaUIMgr.OpenWindowSyncSafe("Setting") end
}

-- Boosters wait where the next level begins.
local BoosterFlights = {
    [Item.Booster + 1] = RewardFlyAnimType.HammerFlyReward, [Item.Booster + 2] = RewardFlyAnimType.FlyerFlyReward,
    [Item.Booster + 3] = RewardFlyAnimType.DiceFlyReward
}

local function FlyGold(text, from, last, number, icon, final)
    return LuaHelper.PlayCoinReward(text, from, last, number, icon, Vector3(0, 0, 0),
        RewardFlyAnimType.LevelRewardGoldInHall, final, -1)
end

local function FlyCash(text, from, last, number, icon, final)
    return LuaHelper.PlayCashReward(text, from, last, number, icon, RewardFlyAnimType.LevelRewardCashInHall, final, -1, nil,
        Vector3(0, 0, 0))
end

local function FlyHearts(text, from, last, number, icon, final)
    return LuaHelper.PlayGoldCashKeyReward(text, from, last, number, icon, RewardFlyAnimType.HeartFlyReward, final, 2056, 2178)
end

GameHallView.AddButton {
    name = "Decorate", icon = "tree", term = "Decorate", side = "Left",
    isShown = function() return next(Player.home.buildings) ~= nil end,  -- houses come first
    click = function() LuaUIMgr.OpenWindowSyncSafe("Decorate") end
}
GameHallView.AddButton {
    name = "Travel", icon = "travel", term = "Travel", side = "Left",
    isShown = function() return WorldMap.IsKnown() and not WorldMap.IsOpen() end, click = function() WorldMap.Toggle() end
}
GameHallView.AddButton {  -- the phone's back key looks for this name
    name = "Back", icon = "back", term = "BackToLand", side = "Left", isShown = function() return WorldMap.IsOpen() end,
    click = function() WorldMap.Toggle() end
}

-- Something new is there: its button jumps.
local function PointAt(name)
    local jumps, seconds = 8, 0.3
    Ground.BeginShow(jumps * seconds)
    for _, side in ipairs({"Left", "Right"}) do
        local button = GameHallView.Root:Find("Tra_Safe/Tra_" .. side .. "/Btn_" .. name)
        if button then
            Tweens.Scale(button, Vector3(1.3, 1.3, 1), seconds):SetEase(Ease.InOutQuad):SetLoops(jumps, true):SetTarget(button)
        end
    end
end

function GameHallView:Show()
    LuaUIMgr.IgnoreFurtherTaps(0.8)  -- of who taps through a dialogue or a reward: he would begin a level
    LuaHelper.SetCurrentBottomLayer(BottomLayerType.GameHall)
    LevelMgr.SetLevel()
    Activities.Settle()
    local look = PlayLooks[ABTestMgr.GetLevelType(LuaHelper.GetLevel())]
    self:Text("Btn_Play/Txt_Name", look.term, Player.level)
    self:Picture("Btn_Play", "sprite_ui_button_" .. look.color)
    self:OnClick("Btn_Play", LevelMgr.Play)
    self:OnClick("Tra_Safe/Btn_Heart", function()
        if Player.SecondsToHeart() then
            LevelMgr.BuyHearts(function() self:Refresh(true) end)
        else
            Say("HeartsFullTitle")
        end
    end)
    self:OnClick("Tra_Safe/Btn_Gold", function() Shop.Open() end)
    self.ShowButtons()
    -- Gold starts in the middle, money below it, and boosters at both sides.
    local middle, below = self.Root.Position, self:Node("Btn_Play").Position
    local apart = (middle.y - below.y) / 2
    self.EarnCash(Vector3(middle.x, middle.y - apart, middle.z))
    self:EachSecond(function() self:Refresh() end)
    local side = -1
    for item, count in pairs(LevelMgr.brought) do
        if BoosterFlights[item] then
            LuaHelper.PlayRewardFlyAnim(Vector3(middle.x + side * apart, middle.y, middle.z), BoosterFlights[item], count,
                self:Node("Btn_Play"), Vector3(0, 0, 0), -1)
            side = -side
        end
    end
    LevelMgr.brought = {}
    Visitors.Resume()
    Services.Report("HallStart", {level = Player.level, gold = Player.gold})
    Services.OnHall()
    if self.pointed then
        PointAt(self.pointed)
        self.pointed = nil
    end
    Story.GoOn()
end

function GameHallView.OnHide()
    Services.Report("HallEnd")
    LuaHelper.SetCurrentBottomLayer(BottomLayerType.UI)  -- what still flies is not seen elsewhere
end

-- The player is back in the game, perhaps after days.
function GameHallView.OnReturn()
    if LuaUIMgr.IsShowing("GameHall") then
        GameHallView.ShowMoney()
        Activities.Settle()
        GameHallView:Refresh()
        Story.GoOn()
    end
end

function GameHallView.ShowMoney()
    if LuaUIMgr.IsShowing("GameHall") then
        GameHallView:Roll(CashText, Player.cash)
        HomeWorld.ShowOffers()
    end
end

-- More of it comes flying, from a place of the window if there is one.
function GameHallView.EarnCash(from)
    if LuaUIMgr.IsShowing("GameHall") then
        GameHallView:Earn(CashText, Player.cash, FlyCash, from)
        HomeWorld.ShowOffers()
    end
end

function GameHallView.ShowGold()
    if LuaUIMgr.IsShowing("GameHall") and not WorldMap.IsBoxClosed() then
        GameHallView:Earn(GoldText, Player.gold, FlyGold)
    end
end

function GameHallView.IsGoldComing()
    return GameHallView:IsEarning(GoldText) or false
end

-- The player has seen elsewhere how his gold has grown: it does not come flying again.
function GameHallView.KnowGold()
    GameHallView.Numbers[GoldText] = Player.gold
end

-- Hearts that were bought come flying; others have merely grown.
function GameHallView:Refresh(hasBought)
    if not LuaUIMgr.IsShowing("GameHall") then
        return  -- a question that began here was answered elsewhere
    end
    self.ShowGold()
    local showHearts = hasBought and self.Earn or self.Roll
    showHearts(self, "Tra_Safe/Btn_Heart/Img_Icon/Txt_Count", Player.Hearts(), FlyHearts)
    local seconds = Player.SecondsToHeart()
    if seconds then
        self:Write("Tra_Safe/Btn_Heart/Txt_Time", Minutes(seconds))
    else
        self:Text("Tra_Safe/Btn_Heart/Txt_Time", "AllHearts")
    end
    self:Node("Tra_Safe/Btn_Heart/Img_Add"):SetActive(seconds ~= nil)
end
