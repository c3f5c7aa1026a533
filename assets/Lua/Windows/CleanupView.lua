-- The cleaning game: wipe a thing until it shines.
CleanupView = NewWindow("Cleanup")

local Things = {"plate", "rug", "cushion", "board", "mat", "window"}
local Tools = {"sponge", "vacuum", "vacuum", "sponge", "vacuum", "sponge"}
local Price = 10       -- tokens for each thing
local Enough = 0.95    -- of it, to count as clean
local FirstReward = 8  -- a row of the table "Reward"; the last thing brings the next one

-- paid: the tokens for this thing have been given, and it is not clean yet.
Player.Begin {games = {cleanup = {thing = 1, paid = false}}}

local game
local shown, running

local function State() return Player.games.cleanup end

function CleanupView:Refresh()
    self:Roll("Tra_Safe/Tra_Tokens/Txt_Count", Player.tokens)
    self:Node("Btn_Start"):SetActive(not running)
    self:Text("Btn_Start/Txt_Name", State().paid and "CleanOn" or "Clean", Price)
    self:Node("Btn_Start/Img_Icon"):SetActive(not State().paid)
end

-- Each thing is a stage of the bar, 100 long.
local function ShowProgress(share)
    local from, to = shown, math.max(shown, math.floor(100 * math.min(share / Enough, 1)))
    if to > from or to == 0 then
        shown = to
        local bar = CleanupView:Node("Tra_Safe/Sld_Progress"):Get("CustomProgress")
        bar:Init({1, 2}, {0, 100}, from, to, false, nil, nil, nil)
        bar:CanStart()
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
        state.paid = false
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
    shown = 0
    game:SetCleanupAudio(-1, 2428, -1)
    game:SetCleanupInfo("template_cleanup_" .. Things[thing], Tools[thing], "area_" .. Things[thing],
                        "template_effect_cleanup_" .. Tools[thing], function(share)
        ShowProgress(share)
        if running and share >= Enough then
            OnClean()
        end
    end)
    game:SwitchToolState(true)
    ShowProgress(0)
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
end
