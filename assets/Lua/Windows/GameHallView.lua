-- The hall: the way into the next level.
GameHallView = NewWindow("GameHall")

local PlayLooks = {  -- the harder the level, the warmer
    {term = "Level", color = "green"}, {term = "HardLevel", color = "orange"}, {term = "SuperHardLevel", color = "red"}
}
local growing = -1  -- the timer that shows hearts which have grown

function GameHallView.OnShow()
    local self = GameHallView
    LevelMgr.SetLevel()
    local look = PlayLooks[ABTestMgr.GetLevelType(LuaHelper.GetLevel())]
    self:Text("Btn_Play/Txt_Name", look.term, Player.level)
    self:Node("Btn_Play"):Get("Picture").Sprite = LuaHelper.LoadSyncSprite("sprite_ui_button_" .. look.color)
    self:OnClick("Btn_Play", LevelMgr.Play)
    self:OnClick("Tra_Heart/Btn_Add", function() LevelMgr.BuyHearts(function() self:Refresh() end) end)
    self:Node("Tra_Gold/Btn_Add"):SetActive(false)
    self:OnClick("Btn_Setting", function() LuaUIMgr.OpenWindowSyncSafe("Setting") end)
    self:Refresh()
    growing = LuaHelper.AddTimer(5, TimeUnit.Second, function() self:Refresh() end, 0)
    LuaHelper.StopAllBgm()
    LuaHelper.PlayBGM(11001)
    Player.ApplySwitches()
end

function GameHallView.OnHide()
    LuaHelper.DeleteTimer(growing)
end

function GameHallView:Refresh()
    self:Number("Tra_Gold/Txt_Count", Player.gold)
    self:Number("Tra_Heart/Txt_Count", Player.Hearts())
    self:Node("Tra_Heart/Btn_Add"):SetActive(not Player.HasAllHearts())
end
