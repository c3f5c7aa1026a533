-- The marble game: break all golden blocks.
PinBallView = NewWindow("PinBall")

local MarblesPerShot = 3
local Patience = 15  -- seconds after which marbles that break nothing are taken away
local FirstReward = 3  -- a row of the table "Reward"; every fifth level brings the next one

-- blocks are those that are left of the level, none for a new one, and marbles those that fly; best is the last level
-- that may be chosen; won has those that have paid, each once in a round through all levels.
Player.Begin {games = {pinball = {level = 0, best = 0, won = {}, marbles = {}}}}

local game    -- the compiled side
local timer
local quiet   -- seconds since something has broken
local cleared -- the level is won or left, and the next one not there yet
local loads = 0  -- only the latest one counts

local function State() return Player.games.pinball end

local function Keep()
    if not cleared then
        State().blocks, State().marbles = game:ExportAliveBlocksForSave(), game:ExportMarblesForSave()
    end
end

function PinBallView:Refresh()
    if not self:IsThere() then
        return
    end
    self:Roll("Tra_Safe/Tra_Tokens/Txt_Count", Player.tokens)
    self:Text("Tra_Safe/Btn_Levels/Txt_Name", "Level", State().level + 1)
end

function PinBallView:ShowTargets(before)
    if not self:IsThere() then
        return
    end
    local all = game:GetInitialTargetBlockCount()
    local stages = {math.ceil(all / 3), math.ceil(all * 2 / 3), all}
    local bar = self:Node("Tra_Safe/Sld_Progress"):Get("SegmentCustomProgress")
    bar:InitProgress(stages, all - before, all - game:GetTargetBlockCount(), nil, nil, nil)
    bar:PlayProgressAnim()
end

local function IsWon(level) return State().won["level" .. level] end
PinBallView.IsWon = IsWon

function PinBallView.Load()
    local self, last = PinBallView, LuaHelper.PinBallLevelCount() - 1
    if State().best > last or State().level > last then  -- an update has brought fewer
        Player.Change(function()
            local state = State()
            state.best = math.min(state.best, last)
            if state.level > last then
                state.level, state.blocks = last, nil
            end
        end)
    end
    local level = State().level
    game:SetCanFire(false)
    loads = loads + 1
    local load = loads
    PinBallMgr.OnPreload(level, game:GetCurrentGuideLineVal(), function()
        if load ~= loads or not LuaUIMgr.IsShowing("PinBall") then
            return
        end
        local blocks = State().level == level and State().blocks
        cleared = false
        if blocks and #blocks > 0 and game:BuildLevelFromSave(level, blocks) then
            for _, marble in ipairs(State().marbles) do
                game:RestoreMarble(marble)
            end
        elseif not game:LoadLevel(level) then
            MiniGames.Leave("PinBall")
            return
        end
        MiniGames.Changed(Keep)
        quiet = 0
        game:SetCanFire(not cleared and Player.tokens > 0)  -- what was saved may have been won
        game:CompleteSwitchLevelEffect(function() end)
        self:ShowTargets(game:GetTargetBlockCount())
        self:Text("Tra_Safe/Btn_Levels/Txt_Name", "Level", level + 1)
    end)
end

-- Another level, from its beginning.
function PinBallView.Choose(level)
    if not cleared and level ~= State().level then
        cleared = true  -- what is left of the old one is no longer kept
        game:SetCanFire(false)
        game:RecycleAllMarbles(true)
        Player.Change(function()
            State().level = level
            State().blocks, State().marbles = nil, {}
        end)
        game:PlaySwitchLevelEffect()
        PinBallView.Load()
    end
end

-- The win is the player's before it is shown.
local function OnWon()
    cleared = true
    game:SetCanFire(false)
    local paid
    Player.Change(function()
        local state, count = State(), LuaHelper.PinBallLevelCount()
        if not IsWon(state.level) then
            paid = MiniGames.Pay(FirstReward + ((state.level + 1) % 5 == 0 and 1 or 0))
            state.won["level" .. state.level] = true
        end
        local next, left = state.level, count
        repeat
            next, left = (next + 1) % count, left - 1
        until left == 0 or not IsWon(next)
        if IsWon(next) then  -- all of them: another round
            next, state.won = 0, {}
        end
        state.level, state.blocks, state.marbles = next, nil, {}
        state.best = math.max(state.best, next)
    end)
    LuaHelper.PlaySound(Sound.PinballStagecompleted)
    if paid then
        MiniGames.Tell(paid)
    end
    PinBallView:Refresh()
end

local function OnCleared()
    game:PlaySwitchLevelEffect()
    PinBallView.Load()
end

function PinBallView:Show()
    game, cleared = PinBallGameManager.Instance(), true
    game:SetStagePerShotConfig(MarblesPerShot, 1)
    game:SetStageLuckyShotRules({{{0, 20, 30}, {21, 400, 12}}, nil, 0})
    game:SetOnLevelRewardSettlementCallback(OnWon)
    game:SetOnLevelClearedCallback(OnCleared)
    game:SetOnTargetBlockEliminatedCallback(function(left) self:ShowTargets(left + 1) end)
    game:SetOnBlocksHitCallback(function() MiniGames.Changed(Keep) end)
    game:SetOnComboChangedCallback(function(combo) quiet = combo > 0 and 0 or quiet end)
    game:SetOnMarblesFiredCallback(function()
        quiet = 0
        Player.Change(function()  -- whoever has paid has the marbles, too
            Player.tokens = Player.tokens - game:GetStageTokensPerShot()
            Keep()
        end)
        game:SetCanFire(Player.tokens > 0)
        self:Refresh()
    end)
    game:SetOnMarbleKilledCallback(function() MiniGames.Changed(Keep) end)
    game:SetOnFireBlockedCallback(function() MiniGames.CanPay(1) end)
    -- Ten quick clicks open the panel for developers; meanwhile nobody shoots.
    LuaHelper.AddListenerButton(self.Name, self:Node("Tra_Safe/Tra_Tokens"):Get("Button"), function() game:ShowDebugPanel() end)
    game:SetOnVisibilityChangedCallback(function(isShown) game:SetCanFire(not isShown and Player.tokens > 0) end)
    self:OnClick("Tra_Safe/Btn_Back", function() MiniGames.Leave("PinBall") end)
    self:OnClick("Tra_Safe/Btn_Levels", function() LuaUIMgr.OpenWindowSyncSafe("PinBallLevels") end)
    self:Refresh()
    game:FitCamerasToUIRect(self:Node("Tra_Safe/Tra_Board"))
    timer = LuaHelper.AddTimer(1, TimeUnit.Second, function()
        quiet = game:GetActiveMarbleCount() > 0 and quiet + 1 or 0
        if quiet >= Patience then
            game:RecycleAllMarbles(true)
            MiniGames.Changed(Keep)
        end
    end, 0)
    PinBallView.Load()
end

function PinBallView.OnHide()
    LuaHelper.DeleteTimer(timer)
    MiniGames.Changed(Keep)
    MiniGames.Write()
end
