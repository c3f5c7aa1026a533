-- What gold costs.
ShopView = NewWindow("Shop")

function ShopView:Show()
    self:Title("Shop")
    for index, offer in ipairs(Shop.Offers) do
        local path = "Tra_Anim/Img_Offer" .. index
        self:Number(path .. "/Txt_Gold", offer.gold)
        local product = IAPManager.GetProductInfo(offer.product)
        self:Node(path .. "/Btn_Buy"):SetActive(product ~= nil)
        self:Write(path .. "/Btn_Buy/Txt_Name", product and product.Price or "")
        self:OnClick(path .. "/Btn_Buy", function()
            self:Close()
            if not IAPManager.PurchaseClicked(offer.product, "") then
                Say("PurchaseFailed")
            end
        end)
    end
end
