-- What gold costs.
ShopView = NewWindow("Shop")

local whenClosed  -- told when the player has closed it, or bought something

function ShopView:Show(back)
    whenClosed = back
    self:Title("Shop")
    for index, offer in ipairs(Shop.Offers) do
        local path = "Tra_Anim/Img_Offer" .. index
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
end

function ShopView:Close()
    LuaHelper.CloseWindow(self.Name)
    if whenClosed then
        whenClosed()
    end
end
