-- The level's screen: what is still to be done, how many moves are left, the boosters.
LevelView = NewWindow("Level")

local GoalSlots = 4
local FewSteps = 5
local AboveGoals = 12  -- in the order of drawing
local Steps = {"Cav_top/Steps/step_normal/Text_Steps", "Cav_top/Steps/step_hard/Text_StepsHard",
               "Cav_top/Steps/step_superhard/Text_StepsSuperHard"}
local MagicUsed = {GlobalEvent.Global_EliUseCompletedMagic1, GlobalEvent.Global_EliUseCompletedMagic2,
                   GlobalEvent.Global_EliUseCompletedMagic3}
local ShuffleDice = 3
local OpenGrids = {1, 2}  -- where the others can be used, as ShowGridMask has it: anywhere, or on pieces

local goals = {}  -- by id: the slot that shows it, and how many are left, with those that still fly there

local function GoalPath(slot) return "Cav_top/Goals/HorGrp_Goals/Tra_Goal" .. slot end
local function MagicPath(index) return "Tra_Bottom/MagicGroup/Btn_Magic" .. index end

-- ---- Goals

-- Over a goal's picture, by the name of its function.
local function PlayEffect(name, slot)
    LuaHelper[name](LevelView:Node(GoalPath(slot) .. "/Img_Goal"), LuaHelper.GetSortingOrder("Level") + AboveGoals)
end

local Countless = 2147483647  -- a goal without an end begins with it

-- What grows out of other goals, such as grass below flower beds, is done only after them.
local function ShowGoal(id)
    local goal = goals[id]
    local path = GoalPath(goal.slot)
    local done = goal.count <= 0 and LuaHelper.CheckConvertGoalCompleted(id)
    LevelView:Number(path .. "/Txt_GoalCount", goal.count > Countless // 2 and Countless - goal.count or goal.count)
    LevelView:Node(path .. "/Txt_GoalCount"):SetActive(not done)
    local check = LevelView:Node(path .. "/Img_GoalCheck" .. goal.slot)
    if done and not check.ActiveSelf then
        check:Get("LevelGoalCompleteCheckAnim"):Process_Anim()
        LuaHelper.PlayGoalCollectCompletedSound()
        PlayEffect("PlayUIGoalComplete", goal.slot)
    end
    check:SetActive(done)
end

local function ShowGoals()
    for id in pairs(goals) do
        ShowGoal(id)
    end
end

-- One or two goals have room for a larger picture, with the number beside it.
local function PlaceGoal(slot, isLarge)
    local goal = LevelView:Node(GoalPath(slot))
    local picture, count = goal:Find("Img_Goal"), goal:Find("Txt_GoalCount")
    goal.SizeDelta = Vector2(isLarge and 276 or 130, 170)
    picture.SizeDelta = isLarge and Vector2(156, 156) or Vector2(112, 112)
    picture.AnchoredPosition = isLarge and Vector2(-62, 0) or Vector2(0, 26)
    count.AnchoredPosition = isLarge and Vector2(78, 0) or Vector2(0, -54)
    count.LocalScale = isLarge and Vector3(1.3, 1.3, 1) or Vector3(1, 1, 1)
    goal:Find("Img_GoalCheck" .. slot).AnchoredPosition = isLarge and Vector2(74, 0) or Vector2(0, -50)
end

local function InitGoals()
    local list = LevelMgr.Goals()
    goals = {}
    for slot = 1, GoalSlots do
        local goal = list[slot]
        LevelView:Node(GoalPath(slot)):SetActive(goal ~= nil)
        PlaceGoal(slot, #list <= 2)
        if goal then
            goals[goal.id] = {slot = slot, count = goal.count}
            LevelView:Picture(GoalPath(slot) .. "/Img_Goal", LuaHelper.GetCell(goal.id).GoalUISprite)
        end
    end
    ShowGoals()
end

-- Where collected pieces fly to.
local function InitGoalPos()
    for id, goal in pairs(goals) do
        LuaHelper.AddGoalPos(id, LevelView:Node(GoalPath(goal.slot) .. "/Img_Goal").Position)
    end
end

-- One less when a piece has arrived, one more when there is more to do; also while a level is brought back to where it
-- was stopped.
local function CollectGoal(_, id, change)
    local goal = goals[id]
    if goal then
        goal.count = goal.count + change
        ShowGoals()
        LevelView:Pop(GoalPath(goal.slot) .. "/Img_Goal", 1.25)
        PlayEffect("PlayUISparkle", goal.slot)
    end
end

-- ---- Moves

local function ShowSteps(_, steps, animated)
    for _, path in ipairs(Steps) do
        LevelView:Number(path, steps)
        LevelView:Node(path):Get("Label").Color = steps <= FewSteps and Color(1, 0.92, 0.4, 1) or Color(1, 1, 1, 1)
    end
    LevelView:Node("Cav_top/Steps/Img_Few"):SetActive(steps <= FewSteps)
    if animated then
        LevelView:Pop("Cav_top/Steps", 1.2)
    end
end

-- ---- Boosters: chosen by their button, used where the board is touched

-- What a booster costs, unless a record is watched.
local function GoodsOf(index) return not LuaHelper.CheckIsLevelReshow() and Shop.GoodsOf(Item.Booster + index) end

local hint = ""  -- the notice that tells what to do with the selected booster

local function ShowMagic(selected)
    TipsUtil.TakeBack(hint)
    if OpenGrids[selected] then
        LuaHelper.ShowGridMask(OpenGrids[selected], "Level/" .. MagicPath(selected))
        hint = Term("Magic" .. selected)
        TipsUtil.Show(hint)
    else
        LuaHelper.HideGridMask()
    end
    for index = 1, Item.Boosters do
        local path, count = MagicPath(index), Player.magic[index]
        local isOffered = count == 0 and not not GoodsOf(index)
        LevelView:Number(path .. "/Item/Img_Count/Txt_Count", count)
        LevelView:Node(path .. "/Item/Img_Count"):SetActive(not isOffered)
        LevelView:Node(path .. "/Item/Img_Add"):SetActive(isOffered)
        LevelView:Node(path).LocalScale = selected == index and Vector3(1.15, 1.15, 1) or Vector3(1, 1, 1)
        LevelView:Node(path):Get("Button").Interactable = count > 0 or isOffered
    end
end

-- Some have been bought.
function LevelView.ShowBoosters() ShowMagic() end

local function BuyMagic(index)
    local goods = GoodsOf(index)
    MessageView.Offer(Item.Booster + index, goods.Cost1, goods.Desc, function()
        if Shop.Buy(goods) then
            LevelView:Pop(MagicPath(index) .. "/Item", 1.3)
        else
            Shop.GetGold(function()
                if Player.magic[index] == 0 then  -- the shop has them, too
                    BuyMagic(index)
                end
            end)
        end
    end)
end

local function ClickMagic(index)
    local selected = LuaHelper.GetSelectedMagicIndex()
    if selected > 0 then
        LuaHelper.CancleUseMagic()
    end
    if selected ~= index and LuaHelper.CheckLevelStateCanUseMagic() then
        if Player.magic[index] == 0 then
            BuyMagic(index)
        else
            LuaHelper.PublishImmediately(GlobalEvent.Global_EliChangeMagicSelectedState, tostring(index))
            if index == ShuffleDice then
                LuaHelper.UseMagicShuffleDice()
            end
        end
    end
    local nowSelected = LuaHelper.GetSelectedMagicIndex()
    if nowSelected ~= selected then
        LuaUIMgr.IgnoreFurtherTaps(0.5)  -- it would undo the first one, or use another of them
    end
    ShowMagic(not LuaHelper.CheckIsUsingMagic() and nowSelected)  -- one that still acts is chosen no more
end

local function UseMagic(event)
    for index, used in ipairs(MagicUsed) do
        if used == event then
            LevelMgr.UseMagic(index)
        end
    end
    ShowMagic()
end

-- A selected booster is given up.
function LevelView.CancelMagic()
    LuaHelper.CancleUseMagic()
    ShowMagic()
end

-- A won level needs its lower edge for the show.
local function ShowControls(shown)
    LevelView:Node("Tra_Bottom"):SetActive(shown)
end

-- By its colour.
local function ShowHardness()
    local type = ABTestMgr.GetLevelType(LuaHelper.GetLevel())
    for index, path in ipairs(Steps) do
        LevelView:Node(path).Parent:SetActive(index == type)
    end
end

-- The window may still be open from the level before.
local function BeginLevel()
    LuaUIMgr.IgnoreFurtherTaps(1)  -- a booster lies below the button that has begun the level
    ShowHardness()
    InitGoals()
    ShowControls(true)
    ShowMagic()
end

-- ---- The window

function LevelView.Start()
    LuaHelper.Subscribe(GlobalEvent.Global_InitGoalData, BeginLevel)
    LuaHelper.Subscribe(GlobalEvent.Global_InitGoalPos, InitGoalPos)
    LuaHelper.Subscribe(GlobalEvent.Global_UICollectGoalEnd, CollectGoal)
    LuaHelper.Subscribe(GlobalEvent.Global_SetStep, ShowSteps)
    LuaHelper.Subscribe(GlobalEvent.Global_EliLevelSuccess, function() ShowControls(false) end)
    for _, event in ipairs(MagicUsed) do
        LuaHelper.Subscribe(event, UseMagic)
    end
    LuaHelper.Subscribe(GlobalEvent.Global_ClickGuideMask, LevelView.CancelMagic)
end

function LevelView:Show()
    self:Text("Cav_top/Steps/Txt_Moves", "Moves")
    for _, layer in ipairs({"", "1", "2", "3"}) do
        self:Text("Tra_imgwelldone" .. layer .. "/Txt_Name", "WellDone")
    end
    self:Text("Btn_skipSuccess/txt", "TapToSkip")
    self:Text("Btn_continue/Img_Button/txt", "Continue")
    self:OnClick("Tra_Bottom/Btn_Setting", function() LuaUIMgr.OpenWindowSyncSafe("Setting") end)
    for index = 1, Item.Boosters do
        self:OnClick(MagicPath(index), function() ClickMagic(index) end)
    end
end

-- ---- What the show after a won level asks: whether it has brought something to events of the home world, which the
-- rewards' window tells

function LevelView.SuccessAniVarInit() end
-- A tap that was meant for the show before it does not end it yet.
function LevelView.ShowSettlementAni(_, completed) After(1, completed) end
function LevelView.HFHasReward() return false end
function LevelView.HFIsActive() return #Activities.gained > 0 end

-- ---- For developers who want to see many visitors

function LevelView.CreateVisitorForTest(count) Visitors.ArriveForTest(count) end
-- 0 for figures of single parts, 1 for baked ones; those that come from now on.
function LevelView.SetNpcMan(kind) Settings.SetInt("EnableGPUAnimation", kind) end
