-- What gold costs.
ShopView = NewWindow("Shop")

function ShopView:Show()
    self:Text("Tra_Anim/Img_Title/Txt_Title", "Shop")
    self:OnClick("Tra_Anim/Btn_Close", function() self:Close() end)
    for index, offer in ipairs(Shop.Offers) do
        local path = "Tra_Anim/Img_Offer" .. index
        self:Number(path .. "/Txt_Gold", offer.gold)
        local product = IAPManager.GetProductInfo(offer.product)
        self:Node(path .. "/Btn_Buy"):SetActive(product ~= nil)
        self:Node(path .. "/Btn_Buy/Txt_Name"):Get("Label").Text = product and product.Price or ""
        self:OnClick(path .. "/Btn_Buy", function()
            self:Close()
            if not IAPManager.PurchaseClicked(offer.product, "") then
                TipsUtil.Show(Localization.Translate("PurchaseFailed"))
            end
        end)
    end
end
