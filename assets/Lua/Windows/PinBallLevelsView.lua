-- Which level of marbles to play: all that have been reached.
PinBallLevelsView = NewWindow("PinBallLevels")

function PinBallLevelsView:Show()
    local state = Player.games.pinball
    self:Title("Levels")
    local list = self:Node("Tra_Anim/Tra_List"):Get("ZLoopScrollView")
    list.onItemRender = function(_, index, row)
        local open = index <= state.best
        row:Find("Txt_Name"):Get("Label").Text = Term("Level", index + 1)
        row:Find("Txt_Name"):Get("Label").Color = Color(1, 1, 1, open and 1 or 0.35)
        row:Find("Img_Check"):SetActive(PinBallView.IsWon(index) or false)
        row:Get("Button").Interactable = open
        self:OnRow(row, function()
            self:Close()
            PinBallView.Choose(index)
        end)
    end
    list.numItems = LuaHelper.PinBallLevelCount()
    LuaHelper.AddFrame(2, function()
        if LuaUIMgr.IsShowing(self.Name) then
            list:ScrollTo(state.level, 0)
        end
    end, 1)
end
