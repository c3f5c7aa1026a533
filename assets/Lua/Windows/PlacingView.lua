-- Below a decoration that is being placed: whether it shall stay there.
PlacingView = NewWindow("Placing")

function PlacingView:Show()
    LuaHelper.CloseWindow("GameHall")
    self:OnClick("Tra_Safe/Tra_Bar/Btn_Ok", function()
        if Decorations.Confirm() then
            self.Leave()
        end
    end)
    self:OnClick("Tra_Safe/Tra_Bar/Btn_Turn", Decorations.Turn)
    self:Node("Tra_Safe/Tra_Bar/Btn_Store"):SetActive(Decorations.CanStore())
    self:OnClick("Tra_Safe/Tra_Bar/Btn_Store", function()
        local row, place = Decorations.Store()
        self.Leave()
        Cards.Recover(row, place)
    end)
    self:OnClick("Tra_Safe/Tra_Bar/Btn_Back", function()
        Decorations.Cancel()
        self.Leave()
    end)
end

function PlacingView.Leave()
    PlacingView:Close()
    LuaUIMgr.OpenWindowSyncSafe("GameHall")
end
