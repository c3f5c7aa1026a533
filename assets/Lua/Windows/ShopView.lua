-- Gold for money, and whatever the table "Goods" has for gold.
ShopView = NewWindow("Shop")

local Beside, Row, Most = 240, 320, 1640  -- heights: around the list, of a row of goods, and the highest window
local Columns = 3
local GoldText = "Tra_Anim/Img_Gold/Txt_Count"
local ListPath = "Tra_Anim/Tra_List"
local OffersPath = ListPath .. "/Content/Tra_Offers"

local whenClosed  -- told when the player has closed it, or bought gold
local sellsGold   -- as it is shown
local waiting = -1  -- the timer after which the list takes touches

local function List() return ShopView:Node(ListPath):Get("QsLuaGridScrollView") end

-- Beside each other, all that is sold as one.
local function ShowPieces(cell, pieces)
    local place = cell:Find("Tra_Pieces")
    for index = 1, math.max(#pieces, place.ChildCount - 1) do
        local name = "Img_Piece" .. index
        local picture = place:Find(name) or LuaHelper.CloneSceneObject(place:Find("Img_Piece"), place, name)
        local piece = pieces[index]
        picture:SetActive(piece ~= nil)
        if piece then
            local share = 1 / #pieces
            picture.LocalScale = Vector3(share ^ 0.4, share ^ 0.4, 1)
            picture.AnchoredPosition = Vector2(200 * share * (index - (#pieces + 1) / 2), 0)
            picture:Get("Picture").Sprite = LuaHelper.LoadSyncSprite(Rows("Item")[piece.item].Icon)
            picture:Find("Txt_Count"):Get("Label").Text = piece.count > 1 and "×" .. piece.count or ""
        end
    end
end

-- Nobody buys what has just come to where his finger was going.
local function WaitUntilSeen()
    local function takeTouches(isTaking)
        if ShopView:IsThere() then
            ShopView:Node(ListPath):Get("CanvasGroup").Interactable = isTaking
        end
    end
    takeTouches(false)
    LuaHelper.DeleteTimer(waiting)
    waiting = After(0.6, function() takeTouches(true) end)
end

local function ShowGoods(_, cell, id)
    local goods = Rows("Goods")[id]
    local pieces = ItemsOf(goods.Items)
    ShowPieces(cell, pieces)
    cell:Find("Txt_Owned"):Get("Label").Text = #pieces == 1 and Term("Owned", Player.Count(pieces[1].item)) or ""
    cell:Find("Btn_Buy/Txt_Name"):Get("Label").Text = string.format("%d", goods.Cost1)
    ShopView:OnRow(cell:Find("Btn_Buy"), function()
        if #pieces == 1 and pieces[1].item == Item.Heart and Player.HasAllHearts() then
            Say("HeartsFullTitle")
        elseif Shop.Buy(goods) then
            LuaUIMgr.GoOnIgnoringTaps(0.35)
            List():Refresh()  -- others may have the same
            UIMgr.Jump(cell:Find("Tra_Pieces"), 1.3)
            ShopView:Roll(GoldText, Player.gold)
        else
            Say("TooLittleGold")
        end
    end)
end

-- Those that this version can give.
local function AllGoods()
    local ids = {}
    for id, goods in pairs(Rows("Goods")) do
        if Shop.CanSell(goods) then
            ids[#ids + 1] = id
        end
    end
    table.sort(ids)
    return ids
end

function ShopView:ShowOffers()
    for index, offer in ipairs(Shop.Offers) do
        local path = OffersPath .. "/Img_Offer" .. index
        self:Number(path .. "/Txt_Gold", offer.gold)
        local product = IAPManager.GetProductInfo(offer.product)
        self:Node(path .. "/Btn_Buy"):SetActive(product ~= nil)
        self:Write(path .. "/Btn_Buy/Txt_Name", product and product.Price or "")
        self:OnClick(path .. "/Btn_Buy", function()
            Shop.Purchase(offer)
            self:Close()
        end)
    end
end

-- As high as what there is to buy, up to the screen's height: the rest is reached by moving the list.
function ShopView:ShowAll()
    local offers = self:Node(OffersPath)
    offers:SetActive(sellsGold)
    self:Text("Tra_Anim/Txt_Closed", sellsGold and "" or "ShopClosed")
    if sellsGold then
        self:ShowOffers()
    end
    local goods = AllGoods()
    local above = sellsGold and 0 or 80  -- the line that tells why there is no gold
    local long = (sellsGold and offers.SizeDelta.y or 0) + (#goods + Columns - 1) // Columns * Row
    local height = math.min(Most, Beside + above + long)
    self:Node("Tra_Anim").SizeDelta = Vector2(880, height)
    self:Node(ListPath).SizeDelta = Vector2(800, height - Beside - above)
    self:Node(ListPath).AnchoredPosition = Vector2(0, -190 - above)
    List():InitScrollView(self:Node("Tra_Anim/Img_Goods"), goods)
end

function ShopView.Start() List():AddItemUIRefreshListener(ShowGoods) end

function ShopView:Show(back)
    LuaUIMgr.IgnoreFurtherTaps(1.2, 6)  -- who goes on tapping for moves or hearts would pay for gold
    whenClosed = back
    sellsGold = nil  -- nothing is shown yet
    self:Title("Shop")
    self.Numbers[GoldText] = Player.gold
    self:EachSecond(function()
        self:Roll(GoldText, Player.gold)
        Shop.Connect()
        local isOpen = Shop.IsOpen()  -- connections come and go
        if isOpen ~= sellsGold then
            if sellsGold ~= nil then
                LuaUIMgr.GoOnIgnoringTaps(0.6)
            end
            WaitUntilSeen()
            sellsGold = isOpen
            self:ShowAll()
        end
    end)
end

function ShopView:Close()
    LuaHelper.CloseWindow(self.Name)
    if whenClosed then
        whenClosed()
    end
end
