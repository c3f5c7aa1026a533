-- Gold for money, and boosters for gold.
ShopView = NewWindow("Shop")

local Height, HeightWithoutGold = 1240, 670
local GoldText = "Tra_Anim/Img_Gold/Txt_Count"

local whenClosed  -- told when the player has closed it, or bought gold

function ShopView:Show(back)
    whenClosed = back
    self:Title("Shop")
    local isOpen = Shop.IsOpen()
    self:Node("Tra_Anim").SizeDelta = Vector2(880, isOpen and Height or HeightWithoutGold)
    self:Text("Tra_Anim/Txt_Closed", isOpen and "" or "ShopClosed")
    for index, offer in ipairs(Shop.Offers) do
        local path = "Tra_Anim/Img_Offer" .. index
        self:Node(path):SetActive(isOpen)
        self:Number(path .. "/Txt_Gold", offer.gold)
        local product = IAPManager.GetProductInfo(offer.product)
        self:Node(path .. "/Btn_Buy"):SetActive(product ~= nil)
        self:Write(path .. "/Btn_Buy/Txt_Name", product and product.Price or "")
        self:OnClick(path .. "/Btn_Buy", function()
            if not IAPManager.PurchaseClicked(offer.product, "") then
                Say("PurchaseFailed")
            end
            self:Close()
        end)
    end
    for index, goods in ipairs(Rows("Goods")) do
        self:ShowGoods("Tra_Anim/Img_Goods" .. index, goods, ItemsOf(goods.Items)[1].item)
    end
    self.Numbers[GoldText] = Player.gold
    self:EachSecond(function() self:Roll(GoldText, Player.gold) end)
end

function ShopView:ShowGoods(path, goods, item)
    local function count() self:Number(path .. "/Img_Count/Txt_Count", Player.magic[item - Item.Booster]) end
    count()
    self:Picture(path .. "/Img_Item", Rows("Item")[item].Icon)
    self:Number(path .. "/Btn_Buy/Txt_Name", goods.Cost1)
    self:OnClick(path .. "/Btn_Buy", function()
        if Shop.Buy(goods) then
            count()
            self:Pop(path .. "/Img_Count", 1.4)
            self:Roll(GoldText, Player.gold)
        else
            Say("TooLittleGold")
        end
    end)
end

function ShopView:Close()
    LuaHelper.CloseWindow(self.Name)
    if whenClosed then
        whenClosed()
    end
end
