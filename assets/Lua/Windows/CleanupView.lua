-- The cleaning game: wipe a thing until it shines.
CleanupView = NewWindow("Cleanup")

local Things = {"plate", "rug", "cushion", "board", "mat", "window"}
local Tools = {"sponge", "vacuum", "vacuum", "sponge", "vacuum", "sponge"}
local Price = 10       -- tokens for each thing
local Enough = 0.95    -- of it, to count as clean
local FirstReward = 8  -- a row of the table "Reward"; the last thing brings the next one

-- paid: the tokens for this thing have been given, and it is not clean yet. spots: where it is.
Player.Begin {games = {cleanup = {thing = 1, paid = false, spots = ""}}}

local game
local shown    -- by the bar; nothing yet for a new thing
local running, writing

local function State() return Player.games.cleanup end

function CleanupView:Refresh()
    self:Roll("Tra_Safe/Tra_Tokens/Txt_Count", Player.tokens)
    self:Node("Btn_Start"):SetActive(not running)
    self:Text("Btn_Start/Txt_Name", State().paid and "CleanOn" or "Clean", Price)
    self:Node("Btn_Start/Img_Icon"):SetActive(not State().paid)
    self:Node("Btn_Start/Txt_Name").AnchoredPosition = Vector2(State().paid and 0 or -36, 6)
end

-- Each thing is a stage of the bar, 100 long.
local function ShowProgress(share)
    local to = math.max(shown or 0, math.floor(100 * math.min(share / Enough, 1)))
    if to ~= shown then
        local from = shown or to
        shown = to
        local bar = CleanupView:Node("Tra_Safe/Sld_Progress"):Get("CustomProgress")
        bar:Init({1, 2}, {0, 100}, from, to, false, nil, nil, nil)
        bar:CanStart()
    end
end

local function Keep()
    if running then
        State().spots = game:GetCleanSpots()
    end
end

-- The reward and the next thing are one write, made before anything shines.
local function OnClean()
    running = false
    game:DragEnable(false)
    local paid
    Player.Change(function()
        local state = State()
        paid = MiniGames.Pay(state.thing == #Things and FirstReward + 1 or FirstReward)
        state.thing = state.thing % #Things + 1
        state.paid, state.spots = false, ""
    end)
    game:FadeOutCurrentCleanMask()
    game:SwitchAnimatorState(true)
    game:SwitchToolState(false)
    LuaHelper.PlaySound(Sound.PinballStagecompleted)
    MiniGames.Tell(paid)
    After(2.5, function()
        if LuaUIMgr.IsShowing("Cleanup") and not running then  -- who has left and come back may be at the next one
            CleanupView.Load()
        end
    end)
end

function CleanupView.Load()
    local thing = State().thing
    shown = nil
    game:SetCleanupAudio(-1, 2428, -1)
    game:SetCleanupInfo("template_cleanup_" .. Things[thing], Tools[thing], "area_" .. Things[thing],
                        "template_effect_cleanup_" .. Tools[thing], function(share)
        ShowProgress(share)
        if running and share >= Enough then
            OnClean()
        end
    end)
    game:SetCleanSpots(State().spots)
    game:SwitchToolState(true)
    CleanupView:Refresh()
end

function CleanupView:Show()
    game = CleanupSceneView.Instance()
    running = false
    self:OnClick("Tra_Safe/Btn_Back", function() MiniGames.Leave("Cleanup") end)
    self:OnClick("Btn_Start", function()
        if State().paid or MiniGames.CanPay(Price) then
            if not State().paid then
                Player.Change(function()
                    Player.tokens = Player.tokens - Price
                    State().paid = true
                end)
            end
            running = true
            game:DragEnable(true)
            self:Refresh()
        end
    end)
    self.Load()
    writing = LuaHelper.AddTimer(1, TimeUnit.Second, function()
        if running and State().spots ~= game:GetCleanSpots() then
            MiniGames.Changed(Keep)
        end
    end, 0)
end

function CleanupView.OnHide()
    LuaHelper.DeleteTimer(writing)
    MiniGames.Changed(Keep)
    MiniGames.Write()
end
