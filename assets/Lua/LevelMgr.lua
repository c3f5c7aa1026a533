-- Levels from outside: which one is next, what a win brings, what a loss costs.
LevelMgr = {
    round = -1,  -- of the top levels, below 0 before them
    coins = 0,   -- of the level that was won last, and what else it has brought: see Player.Receive
    brought = {},
}

local WinReward = 5
local HeartsPrice = 100
local StepsPrice, MoreEachTime = 150, 50  -- of a few more moves, in the same level
local isNew = false  -- the level, until it can be played

function LevelMgr.Init()
    if Player.abTestId < 0 then
        DDAMgr.SetTestId(LuaHelper.InitABTestId())
    end
    LuaHelper.RefreshABTestId(Player.abTestId)
    LuaHelper.Subscribe(GlobalEvent.Global_SetABTestId, function(_, id)  -- a developer has chosen another group
        DDAMgr.SetTestId(id)
        LuaHelper.RefreshABTestId(id)
    end)
    LevelMgr.MeetNewLevels()
    LevelMgr.SetLevel()
    LuaHelper.Subscribe(GlobalEvent.Global_InitGoalData, LevelMgr.OnBegin)
    LuaHelper.Subscribe(GlobalEvent.Global_ChangeLevelState, LevelMgr.OnState)
    LuaHelper.Subscribe(GlobalEvent.Global_EliLevelSuccess, LevelMgr.OnWon)
    LuaHelper.Subscribe(GlobalEvent.Global_EliLevelNoStep, LevelMgr.OnNoStep)
    LuaHelper.Subscribe(GlobalEvent.Global_EliLevelDead, LevelMgr.OnDead)
    LuaHelper.Subscribe(GlobalEvent.Global_AdjustRewardCoinInBonusTime, LevelMgr.OnMoreCoins)
    LuaHelper.Subscribe(GlobalEvent.EventLoadingfinish, LevelMgr.OnLoaded)
    LuaHelper.Subscribe(GlobalEvent.Global_SetTopMatchRoundNum, function(_, round) LevelMgr.round = round end)
end

-- Who had won all levels, and was in the rounds, goes on with those that have come since.
function LevelMgr.MeetNewLevels()
    local count = #LuaHelper.GetScheme("Level1")
    if count > Player.levels then
        Player.Change(function()
            if Player.levels > 0 then
                Player.level = math.min(Player.level, Player.levels + 1)
            end
            Player.levels = count
        end)
    end
end

-- After the last level the rounds of the top levels begin.
function LevelMgr.SetLevel()
    LevelMgr.round = -1
    LuaHelper.SetLevelMode(-1)
    LuaHelper.InitLevelNum(Player.level)
    if not LuaHelper.CheckLevelExist(Player.level) then
        LevelMgr.round = Player.level
        LuaHelper.SetLevelMode(LevelMgr.round)
    end
end

-- Developers go on with the rounds, or with the usual levels.
function LevelMgr.SetTopLevel(isTop) LevelMgr.round = isTop and math.max(LevelMgr.round, 1) or -1 end

-- The level has had it.
local function ForgetSpent()
    for index, count in ipairs(Player.spent.gifts) do
        Player.gifts[index] = Player.gifts[index] - count
    end
    Player.spent = {magic = {0, 0, 0}, steps = 0, gifts = {}}
end

-- What the next moves cost.
function LevelMgr.StepsPrice() return StepsPrice + MoreEachTime * Player.spent.steps end

-- They are paid before the level has them: should the game stop between the two, GiveBack() settles it.
function LevelMgr.BuySteps()
    return Player.Buy("moves", LevelMgr.StepsPrice(), function() Player.spent.steps = Player.spent.steps + 1 end)
end

function LevelMgr.BuyHearts(bought, refused)
    MessageView.Offer(Item.Heart, HeartsPrice, "BuyHearts", function()
        if Player.HasAllHearts() or Player.Buy("hearts", HeartsPrice, Player.FillHearts) then
            bought()
        else
            Shop.GetGold(function() LevelMgr.BuyHearts(bought, refused) end)
        end
    end, refused, function()
        local seconds = Player.SecondsToHeart()
        return seconds and Minutes(seconds)
    end)
end

-- The next level begins with one of each.
local function PlaceGifts()
    Player.Change(function()
        Player.spent.gifts = {}
        for index = 1, Item.Gifts do
            Player.spent.gifts[index] = math.min(Player.gifts[index], 1)
            if Player.gifts[index] > 0 then
                LuaHelper.SetBooster(Item.Gift + index)
            end
        end
    end)
end

function LevelMgr.Play()
    if Player.Hearts() == 0 then
        LevelMgr.BuyHearts(LevelMgr.Play)
        return
    end
    PlaceGifts()
    local level = LuaHelper.GetLevel()
    if LuaHelper.CheckLevelExist(level) then
        LuaHelper.CloseWindow("GameHall")  -- at once, or another of its buttons could lead elsewhere, too
        if LuaHelper.CheckNeedLoadingViewFromHallToLevel() then
            LuaUIMgr.OpenWindowSyncSafe("Loading")
        end
    end
    LuaHelper.StartLevel(level, LevelProcessMode.FirstIn)
end

function LevelMgr.Again()
    if Player.Hearts() == 0 then
        LevelMgr.BuyHearts(LevelMgr.Again, LuaHelper.BackToGameHall)
        return
    end
    PlaceGifts()
    LuaHelper.RestartLevel(LuaHelper.GetLevel())
end

-- Whether there is a level that has not ended.
function LevelMgr.CanLeave()
    local state = LuaHelper.GetLevelState()
    return state ~= LevelState.None and state ~= LevelState.Success and state ~= LevelState.Quit
end

-- One that was not begun costs nothing, nor does a record that is watched.
function LevelMgr.LeavingCosts()
    local magic = Player.spent.magic
    local isBegun = LuaHelper.GetCurLevelUsedStep() > 0 or magic[1] + magic[2] + magic[3] > 0
    return isBegun and not LuaHelper.CheckIsLevelReshow()
end

-- Without having won.
function LevelMgr.GiveUp(goOn)
    if not LevelMgr.CanLeave() then
        return  -- the answer came too late
    end
    if LevelMgr.LeavingCosts() then
        Player.Change(function()
            Player.streak = 0
            Player.LoseHeart()
            DDAMgr.OnLost()
            ForgetSpent()
            LuaHelper.ForgetLevel()
        end)
        Services.Report("LevelEnd", {level = Player.level, won = false, movesLeft = LuaHelper.GetCurLevelRemainStep()})
    elseif not LuaHelper.CheckIsLevelReshow() then
        LuaHelper.ForgetLevel()
    end
    LuaHelper.SetLevelState(LevelState.Quit)  -- pieces that still fall can no longer win or lose it
    LuaHelper.PublishImmediately(GlobalEvent.Global_AfterLevelLose)
    goOn()
end

-- A booster has acted.
function LevelMgr.UseMagic(index)
    Player.Change(function()
        Player.magic[index] = math.max(0, Player.magic[index] - 1)
        Player.spent.magic[index] = Player.spent.magic[index] + 1
    end)
end

-- One that goes on keeps what it has cost. What the last one had cost comes back unless that was won or lost.
function LevelMgr.OnBegin()
    Services.Report("LevelStart", {level = Player.level, goesOn = LuaHelper.CheckIsLevelRecover()})
    isNew = not LuaHelper.CheckIsLevelRecover()
    if isNew then
        LevelMgr.GiveBack({0, 0, 0}, 0)
    end
end

-- Introductions are over when a level is running for the first time. Bought moves let it run again.
function LevelMgr.OnState(_, state)
    if state == LevelState.Running and isNew then
        isNew = false
        if LevelMgr.WinStreakIsActive() then
            Say("WinStreak", Player.streak)
        end
    end
end

function LevelMgr.OnLoaded()
    for _, window in ipairs({"Loading", "BackLoading", "LevelFail", "Shop", "Message"}) do
        LuaHelper.CloseWindow(window)  -- also what the last level has asked on its way out
    end
end

-- ---- The end of a level

-- The last pieces may still fall while the player thinks of leaving, or of a booster: that is no choice any more.
local function CloseWaysOut()
    LevelView.CancelMagic()
    for _, window in ipairs({"Setting", "Shop", "Message"}) do
        LuaHelper.CloseWindow(window)
    end
end

-- How the show turns what is left over into coins, by the setting LevelSuccessForm: on the board, on a stack, or where
-- moves and goals are counted. Each gives the coins that are there before, and those in the end.
local GoalWorth = 5
local CoinsBy = {
    [ShowForm.Pieces] = function(collected)
        return collected, collected + LuaHelper.CalculateTriggerPropCoinRewardCountInBonusTime()
    end,
    [ShowForm.CoinStack] = function(collected, moveCoin) return collected, collected + moveCoin end,
    [ShowForm.Counters] = function(collected, moveCoin)
        for _ in pairs(LuaHelper.GetLevelGoals(LuaHelper.GetLevel(), true)) do
            collected = collected + GoalWorth
        end
        return collected, collected + moveCoin
    end
}

-- The win is the player's before it is shown.
function LevelMgr.OnWon()
    CloseWaysOut()
    local steps = LuaHelper.GetCurLevelRemainStep()
    local collected = math.max(0, LuaHelper.GetCoinLevelCoinCollectCount())
    local form = Settings.GetInt("LevelSuccessForm", ShowForm.Pieces)
    local moveCoin = LuaHelper.GetMoveCoins(steps)
    local before, coins = (CoinsBy[form] or CoinsBy[ShowForm.Pieces])(WinReward + collected, moveCoin)
    LevelMgr.coins = coins
    local cash = Earnings.LevelCash()
    if not LuaHelper.CheckIsLevelReshow() then  -- who watches a record wins nothing
        LevelMgr.brought = LuaHelper.GetLevelRewards(coins)
        Settings.OneWrite(function()
            Activities.Win(steps)  -- first: the win may open another event, which begins with the next level
            Player.Change(function()
                Player.level = Player.level + 1
                Player.streak = Player.streak + 1
                DDAMgr.OnWon(steps)
                ForgetSpent()
                Player.tokens = Player.tokens + MiniGames.TokensPerWin
                Player.cash = Player.cash + cash
                Player.Receive(LevelMgr.brought)
            end)
        end)
        Services.Report("LevelEnd", {level = Player.level - 1, won = true, movesLeft = steps})
    end
    LevelSuccessMgr.Process(before, coins, steps, cash, function()
        if form == ShowForm.Counters then  -- it ends with the coins on their way to the player's gold
            GameHallView.KnowGold()
        end
        LuaHelper.BackToGameHall()
    end, form)
end

-- What is still to be done, always in the same order: {id =, count =}.
function LevelMgr.Goals()
    local goals = {}
    for id, count in pairs(LuaHelper.GetCurLevelRemainGoals()) do
        goals[#goals + 1] = {id = id, count = count}
    end
    table.sort(goals, function(one, other) return one.id < other.id end)
    return goals
end

function LevelMgr.OnMoreCoins(_, more)
    local known = LuaHelper.GetLevelRewards(LevelMgr.coins)[Item.Gold]
    LevelMgr.coins = LevelMgr.coins + more
    if not LuaHelper.CheckIsLevelReshow() then
        Player.AddGold(LuaHelper.GetLevelRewards(LevelMgr.coins)[Item.Gold] - known)
    end
end

function LevelMgr.OnNoStep()
    CloseWaysOut()
    LuaUIMgr.OpenWindowSyncSafe("LevelFail")
end

-- No move is left on the board that could be made.
function LevelMgr.OnDead()
    CloseWaysOut()
    MessageView.Ask("NoMatches", LevelMgr.Again, LuaHelper.BackToGameHall)
end

-- ---- What the compiled side asks

-- The background changes to the next place after every five levels.
local Places = {"beach", "meadow", "evening", "reef", "night"}
local LevelsInPlace = 5

function LevelMgr.GetLevelBgPathFunc()
    local number = LevelMgr.round > 0 and LevelMgr.round or LuaHelper.GetLevel()  -- a round's level is that of its file
    return "sprite_scene_" .. Places[(number - 1) // LevelsInPlace % #Places + 1]
end

function LevelMgr.CheckIsEnableHint() return true end

-- A streak of wins brings special pieces into the next level: more with each of three wins, none after the fourth, and
-- then from the beginning. After every tenth win, rainbows are stronger.
local StreakStages, FirstStreakLevel, RainbowWins = 4, 4, 10

function LevelMgr.GetCurWinStreak() return Player.level >= FirstStreakLevel and Player.streak % StreakStages or 0 end
function LevelMgr.WinStreakIsActive() return LevelMgr.GetCurWinStreak() > 0 end
function LevelMgr.GetIsSuperRainbowActive() return Player.streak > 0 and Player.streak % RainbowWins == 0 end
function LevelMgr.AddTotalSdbGenCountFromCs(count) Services.Report("SuperRainbows", {level = Player.level, count = count}) end

function LevelMgr.GetTopMatchRoundNum() return LevelMgr.round end

function LevelMgr.OpenBackLoading() LuaUIMgr.OpenWindowSyncSafe("Loading") end

-- A level goes on in which the game was stopped, with so many boosters of each kind and so many bought moves. What else
-- it had cost comes back.
function LevelMgr.GiveBack(magic, steps)
    Player.Change(function()
        local spent = Player.spent
        for index, count in ipairs(spent.magic) do
            spent.magic[index] = math.min(count, magic[index] or 0)  -- a save from later content may have more kinds
            Player.magic[index] = Player.magic[index] + count - spent.magic[index]
        end
        while spent.steps > steps do
            spent.steps = spent.steps - 1
            Player.gold = Player.gold + LevelMgr.StepsPrice()
        end
    end)
end

-- It cannot go on, and begins anew.
function LevelMgr.OnNotRecovered()
    LevelMgr.GiveBack({0, 0, 0}, 0)
    Say("LevelBeginsAnew")
end
