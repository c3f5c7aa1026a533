-- The decorations for the home world, to choose one.
DecorateView = NewWindow("Decorate")

function DecorateView:Show()
    self:Title("Decorate")
    for index, row in ipairs(HomeWorld.Decorations()) do
        local path = "Tra_Anim/Tra_List/Btn_Decoration" .. index
        if not self.Root:Find(path) then
            LuaHelper.CloneSceneObject(self:Node("Tra_Anim/Btn_Decoration"), self:Node("Tra_Anim/Tra_List"), "Btn_Decoration" .. index)
        end
        self:Node(path):SetActive(true)
        self:Picture(path .. "/Img_Icon", HomeWorld.IconOf(row))
        local stored = Cards.Count(row)
        self:Node(path .. "/Img_Cash"):SetActive(stored == 0)
        self:Write(path .. "/Txt_Price", stored > 0 and "× " .. stored or row.Cost)
        self:OnClick(path, function()
            if Player.cash < HomeWorld.PriceToPlace(row) then
                Say("NotEnoughCash")
                return
            end
            self:Close()
            HomeWorld.Place(row)
        end)
    end
end
