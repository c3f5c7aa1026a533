-- A building of the home world: what it is, and what its next stage costs.
BuildingView = NewWindow("Building")

-- A star for each stage.
function BuildingView:ShowStars(stage, stages)
    local row = self:Node("Tra_Anim/Tra_Stars")
    while row.ChildCount < stages do
        LuaHelper.CloneSceneObject(row:Child(0), row, "Img_Star")
    end
    for index = 1, row.ChildCount do
        local star = row:Child(index - 1)
        star:SetActive(index <= stages)
        star:Get("Picture").Color = index <= stage and Color(1, 1, 1, 1) or Color(0.35, 0.3, 0.3, 0.35)
    end
end

function BuildingView:Show(building)
    local stage, price = Buildings.StageOf(building), Buildings.PriceOf(building)
    local stages = Buildings.CountStages(building)
    self:Title(building.Name)
    self:Picture("Tra_Anim/Img_Picture", Buildings.PictureOf(building, math.min(stage + 1, stages)))
    self:ShowStars(stage, stages)
    local gift = Buildings.RewardOf(building)
    self:Node("Tra_Anim/Img_Gift"):SetActive(gift ~= nil)
    if gift then
        self:Picture("Tra_Anim/Img_Gift/Img_Icon", Decorations.IconOf(gift))
    end
    self:Node("Tra_Anim/Btn_Build"):SetActive(price ~= nil)
    self:Node("Tra_Anim/Txt_Done"):SetActive(price == nil)
    self:Text("Tra_Anim/Txt_Done", "FullyBuilt")
    if price then
        LuaUIMgr.IgnoreFurtherTapsEverywhere()  -- who taps about on the land would pay
        self:Text("Tra_Anim/Btn_Build/Txt_Name", stage == 0 and "Build" or "Upgrade")
        self:Number("Tra_Anim/Btn_Build/Txt_Price", price)
        self:OnClick("Tra_Anim/Btn_Build", function()
            if Buildings.Build(building) then
                self:Close()
            else
                Say("NotEnoughCash")
            end
        end)
    end
end
