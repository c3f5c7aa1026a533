-- Out of moves: a few more for gold, another try, or home. What helps comes first.
LevelFailView = NewWindow("LevelFail")

local MoreSteps = 5
local First, Second = 30, -130  -- places of buttons

function LevelFailView:Show()
    LuaUIMgr.IgnoreFurtherTapsEverywhere()  -- who taps about on the board would pay gold or a heart
    self:Text("Tra_Anim/Img_Title/Txt_Title", "OutOfMoves")
    local missing = -LuaHelper.PredictRemainStepInLevelFail() - MoreSteps * Player.spent.steps
    self:Text("Tra_Anim/Txt_Message", missing > 0 and "MovesMissing" or "DontGiveUp", missing)
    self:Text("Tra_Anim/Btn_More/Txt_Name", "MoreMoves", MoreSteps, LevelMgr.StepsPrice())
    self:Text("Tra_Anim/Btn_Again/Txt_Name", "TryAgain")
    self:Text("Tra_Anim/Btn_Quit/Txt_Name", "Home")
    self:ShowGoals()
    local isFar = missing > MoreSteps
    self:Node("Tra_Anim/Btn_More").AnchoredPosition = Vector2(0, isFar and Second or First)
    self:Node("Tra_Anim/Btn_Again").AnchoredPosition = Vector2(0, isFar and First or Second)
    self:Node("Tra_Anim/Img_Heart"):SetActive(LevelMgr.LeavingCosts())
    self:Text("Tra_Anim/Img_Heart/Txt_Costs", "LeavingCosts")
    self:EachSecond(function() self:Number("Tra_Anim/Img_Heart/Txt_Count", Player.Hearts()) end)

    self:OnClick("Tra_Anim/Btn_More", function()
        if LevelMgr.BuySteps() then
            self:Close()
            Player.ApplySwitches()
            LuaHelper.AddStep(MoreSteps, true)
            LuaHelper.PublishImmediately(GlobalEvent.Global_OnBuyAddStep)
            LuaHelper.SetLevelState(LevelState.Running)
        else
            Shop.GetGold()
        end
    end)
    local function leave(path, goOn)
        self:OnClick("Tra_Anim/" .. path, function()
            self:Close()
            LevelMgr.GiveUp(goOn)
        end)
    end
    leave("Btn_Again", LevelMgr.Again)
    leave("Btn_Quit", LuaHelper.BackToGameHall)
    leave("Btn_Close", LuaHelper.BackToGameHall)
end

-- What is missing.
function LevelFailView:ShowGoals()
    local slot = 0
    for _, goal in ipairs(LevelMgr.Goals()) do
        if goal.count > 0 and slot < 4 then
            slot = slot + 1
            local path = "Tra_Anim/HorGrp_Goals/Tra_Goal" .. slot
            self:Number(path .. "/Txt_GoalCount", goal.count)
            self:Picture(path .. "/Img_Goal", LuaHelper.GetCell(goal.id).GoalUISprite)
        end
    end
    for other = 1, 4 do
        self:Node("Tra_Anim/HorGrp_Goals/Tra_Goal" .. other):SetActive(other <= slot)
    end
end
