-- The coin game: a token buys a coin, and what falls over the edge counts towards the next goal.
CoinPusherView = NewWindow("CoinPusher")

local Scores = {1, 5, 2, 10, 3, 3}  -- of the kinds of coins, from CoinNormal on
local Specials = {{type = 1, percent = 8}, {type = 2, percent = 5}, {type = 4, percent = 6}, {type = 5, percent = 1}}
local Compensation = {[2] = 5, [4] = 4}  -- coins after a bomb, and after a long push
local LandingSounds = {[2] = Sound.CoinPusherBombLand, [3] = Sound.CoinPusherPackageLand}

-- coins are those on the shelf, and moves what the pusher has still to do for special ones; score counts from the last
-- goal that was reached.
Player.Begin {games = {coinpusher = {stage = 1, score = 0, coins = {}, moves = {}}}}

local game
local dirty  -- coins have moved since they were written

local function State() return Player.games.coinpusher end

local function Stage()
    local stages = Rows("CoinPusherStageConfig")
    return stages[(State().stage - 1) % #stages + 1]
end

-- The shelf is written every second in which coins have been dropped or have come in other ways, and with everything
-- that the player gains.
local function Keep()
    State().coins, State().moves = game:GetAllCoinsData(), game.PusherSync:PendingMoves()
    dirty = false
end

local function Draw()
    local dice = LuaHelper.Chance(100)
    for _, special in ipairs(Specials) do
        dice = dice - special.percent
        if dice <= 0 then
            return special.type
        end
    end
    return 0
end

function CoinPusherView:Refresh()
    self:Roll("Tra_Safe/Tra_Tokens/Txt_Count", Player.tokens)
    self:Text("Tra_Safe/Txt_Stage", "Goal", State().stage)
end

function CoinPusherView:ShowScore(before)
    local bar = self:Node("Tra_Safe/Sld_Progress"):Get("MultiStageCustomProgress")
    local goal = Stage().Score
    bar:InitProgress({goal}, math.min(before, goal), math.min(State().score, goal), nil, nil, nil)
    bar:PlayProgressAnim()
    self:Write("Tra_Safe/Txt_Score", math.min(State().score, goal) .. " / " .. goal)
    self.shown = State().score
end

local function OnTap()
    if MiniGames.CanPay(1) then
        game:SpawnCoin({Draw()})
        Player.Change(function()  -- whoever has paid has the coin, too
            Player.tokens = Player.tokens - 1
            Keep()
        end)
        CoinPusherView:Refresh()
        dirty = true
    end
end

-- The coin is off the shelf, its score is the player's, and so is what a goal brings: all in one write.
local gained, paid = 0, nil
local function Count()
    local state = State()
    state.score = state.score + gained
    gained = 0
    while state.score >= Stage().Score do
        state.score = state.score - Stage().Score
        paid = MiniGames.Pay(Stage().Reward)
        state.stage = state.stage + 1
    end
    Keep()
end

local function Show()
    local self = CoinPusherView
    if not LuaUIMgr.IsShowing(self.Name) then
        return
    end
    if paid then
        LuaHelper.PlaySound(Sound.PinballStagecompleted)
        MiniGames.Tell(paid)
    end
    self:ShowScore(paid and 0 or self.shown)
    self:Refresh()
    paid = nil
end

local function OnCollect(type)
    gained = gained + Scores[type + 1]
    MiniGames.Changed(Count)
    LuaHelper.AddFrame(2, Show, 1)
end

local writing
function CoinPusherView:Show()
    game = CoinPusherManager.Instance()
    game.MainCamera.Owner:Get("PostProcessingEffect").Enabled = not IsSlowDevice()
    game:SetOnClickSpawnCoinCallback(OnTap)
    game:SetOnCollectCoinCallback(OnCollect)
    game:SetOnCollectInvalidCoinsCallback(function() MiniGames.Changed(Keep) end)
    game:SetOnTriggerCompensationCoinsCallback(function(type) game:SpawnCompensationCoins(Compensation[type] or 0) end)
    game:SetOnTriggerCoinsFallToPusherCallback(function(type)
        LuaHelper.PlaySound(LandingSounds[type] or Sound.CoinPusherCoinLand)
    end)
    self:OnClick("Tra_Safe/Btn_Back", function() MiniGames.Leave("CoinPusher") end)
    if #State().coins > 0 then
        for _, coin in ipairs(State().coins) do
            game:RestoreCoin(coin)
        end
    else
        game:InitCoinMountain()
    end
    for _, move in ipairs(State().moves) do
        game.PusherSync:AddMoveIndexToQueue(move)
    end
    self:ShowScore(State().score)
    self:Refresh()
    writing = LuaHelper.AddTimer(1, TimeUnit.Second, function()
        if dirty or #game:GetAllCoinsData() ~= #State().coins then
            MiniGames.Changed(Keep)
        end
    end, 0)
end

function CoinPusherView.OnHide()
    LuaHelper.DeleteTimer(writing)
    MiniGames.Changed(Keep)
    MiniGames.Write()
end
